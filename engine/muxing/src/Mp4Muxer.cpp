/*
 * Passes packets from the callers' threads to one thread that writes the MP4. `send` parses
 * configuration packets, opens the file at a key frame and queues what follows; `loop` takes the
 * packets out and writes them; `stop` lets the loop empty the queue, joins its thread and returns
 * the outcome. `m_mutex` guards the state and the queue but is not held while packets are written
 * or errors reported. Write errors and progress are reported on the muxing thread, so those
 * callbacks must not call `stop`, which joins it.
 */
#include <Muxing/Mp4Muxer.h>

#include "Mp4File.h"

#include <Muxing/Log.h>
#include <PlatformOs/Threads.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cinttypes>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace muxing {

// Once the file is open, a full queue makes `send` wait; before that, packets beyond the limit are
// dropped.
constexpr size_t maxQueuedPackets = 300;

// Milliseconds of the system clock, but never the same value twice within the process. Three calls
// within millisecond 5000 give 5000, 5001 and 5002.
int64_t uniqueTime()
{
    static std::atomic<int64_t> last{0};
    const int64_t now = std::chrono::system_clock::now().time_since_epoch() / std::chrono::milliseconds(1);
    int64_t previous = last, time;
    // When another thread was faster, the failed exchange loads its value into `previous`, and the
    // next round counts on from there.
    do
        time = std::max(now, previous + 1);
    while (!last.compare_exchange_weak(previous, time));
    return time;
}

class Mp4Muxer::Impl
{
public:
    Impl(Settings settings, std::function<void(Failure)> onError, std::function<void(uint64_t)> onProgress)
        : reportError(std::move(onError)), m_settings(std::move(settings)), m_reportProgress(std::move(onProgress))
    {
    }

    bool start(const std::string &file, bool hasFragments, bool keepsGaps);
    std::optional<Result> stop();
    void send(Packet packet);

    const std::function<void(Failure)> reportError;

private:
    // `Created` differs from `Stopped` in that configuration packets are already accepted. `start`
    // leads from either to `Running`.
    enum class State { Created, Running, Stopped };

    Failure parse_media_config(const Packet &packet);
    std::vector<Failure> prepare(const Packet &keyFrame);

    void loop();
    void checkForWriteError(const Mp4File &file);

    const Settings m_settings;
    const std::function<void(uint64_t)> m_reportProgress;

    std::mutex m_mutex; // guards the members up to m_queue
    State m_state = State::Created;
    std::string m_fileName;
    bool m_hasFragments = false;
    bool m_keepsGaps = false;
    InputStreams m_input;
    Failure m_openFailure = SetupFailed;
    std::unique_ptr<Mp4File> m_file; // once set, only the muxing thread uses the file
    std::deque<Packet> m_queue;
    std::condition_variable m_hasWork, m_hasRoom;

    std::mutex m_threadMutex; // guards the thread, so that a second stop waits for the first
    std::thread m_thread;
    bool m_hasReportedWriteError = false;
};

bool Mp4Muxer::Impl::start(const std::string &file, bool hasFragments, bool keepsGaps)
{
    const std::scoped_lock lock(m_threadMutex, m_mutex);
    if (m_state == State::Running) {
        MUXER_LOG("Warning: muxer already started!!!\n");
        return false;
    }
    m_fileName = file;
    m_hasFragments = hasFragments;
    m_keepsGaps = keepsGaps;
    // What `stop` returns if the recording ends before opening a file was ever tried.
    m_openFailure = SetupFailed;
    m_hasReportedWriteError = false;
    try {
        // The new thread first locks `m_mutex`, which is held here until the state is `Running`.
        // With the earlier state it would end at once.
        m_thread = os::startThread("mp4-muxer", [this] { loop(); });
    } catch (const std::system_error &) {
        return false;
    }
    m_state = State::Running;
    return true;
}

std::optional<Mp4Muxer::Result> Mp4Muxer::Impl::stop()
{
    const std::lock_guard threadLock(m_threadMutex);
    std::unique_lock lock(m_mutex);
    if (m_state != State::Running) {
        MUXER_LOG("Warning: muxer not running!!!\n");
        return {};
    }
    m_state = State::Stopped;
    // The loop locks `m_mutex` after each packet, so holding it during the join would block both
    // threads for good.
    lock.unlock();
    m_hasWork.notify_all();
    // Senders waiting for room see the new state and drop their packets.
    m_hasRoom.notify_all();
    m_thread.join();

    lock.lock();
    // With an open file the loop has emptied the queue. What can be left are packets that were
    // waiting for a file.
    m_queue.clear();
    const std::unique_ptr<Mp4File> file = std::move(m_file);
    if (!file)
        return Result{m_openFailure, false};
    return Result{file->hasFailed() ? WriteFailed : NoFailure, true};
}

void Mp4Muxer::Impl::send(Packet packet)
{
    std::unique_lock lock(m_mutex);
    // Waiting makes sense only with an open file, since the loop takes nothing out before.
    if (m_file && m_queue.size() >= maxQueuedPackets) {
        MUXER_LOG("wait for pkts size < %zu\n", maxQueuedPackets);
        m_hasRoom.wait(lock, [this] { return m_queue.size() < maxQueuedPackets || m_state != State::Running; });
    }
    if (m_state == State::Stopped)
        return;

    const bool isConfig = packet.type == AudioConfig || packet.type == VideoConfig;
    std::vector<Failure> failures;
    // Configuration that arrives once the file is open is ignored, as its streams are already laid
    // down.
    if (isConfig && !m_file) {
        failures = {parse_media_config(packet)};
    } else if (!isConfig && m_state == State::Running) {
        // Without a file nothing empties the queue, so a full one gives way to the new key frame,
        // from which the file can begin afresh.
        const bool isKeyFrame = packet.type == VideoFrame && packet.isKey;
        if (!m_file && m_queue.size() >= maxQueuedPackets && isKeyFrame)
            m_queue.clear();
        // The configuration of the first key frame may still follow: the file begins there all the same.
        const bool isFirst = isKeyFrame && !m_input.input_video_codecpar_;
        if (!m_file && isKeyFrame)
            failures = prepare(packet);
        // With an open file every packet is queued. Without one, only a key frame that precedes
        // its configuration can begin the queue, and others follow it while there is room.
        if (m_file || ((isFirst || !m_queue.empty()) && m_queue.size() < maxQueuedPackets))
            m_queue.push_back(std::move(packet));
        else
            MUXER_LOG("Info: cache buffer not start, drop packets!\n");
    }
    // The loop sleeps only while the queue is empty or there is no file. So it needs waking for
    // the first packet in the queue, and when this call has opened the file, where the queue may
    // already hold several.
    const bool mustWake = m_file && (m_queue.size() == 1 || !failures.empty());
    lock.unlock();
    if (mustWake)
        m_hasWork.notify_one();
    // Reported after unlocking, so that the callback can use the muxer here.
    for (const Failure failure : failures) {
        if (failure != NoFailure)
            reportError(failure);
    }
}

Failure Mp4Muxer::Impl::parse_media_config(const Packet &packet)
{
    return packet.type == AudioConfig ? m_input.parse_audio_codecpar(m_settings.audioCodec, packet.data)
                                      : m_input.parse_video_codecpar(m_settings.videoCodec, packet.data);
}

// Opens the file. After a failure the next key frame tries again.
std::vector<Failure> Mp4Muxer::Impl::prepare(const Packet &keyFrame)
{
    if (const Failure failure = m_input.parseKeyFrame(keyFrame.data))
        return {failure};
    // A queue without a file begins with an earlier key frame that came before its configuration.
    // If that frame can be parsed now, the file begins there: with key frames at 1000 and 3000,
    // two seconds are kept. Otherwise the newer frame begins the file.
    if (!m_queue.empty() && m_input.parseKeyFrame(m_queue.front().data) != NoFailure)
        m_queue.clear();
    const uint64_t firstTime = m_queue.empty() ? keyFrame.time : m_queue.front().time;

    auto file = std::make_unique<Mp4File>(VideoClock(firstTime, m_settings, m_keepsGaps), m_reportProgress);
    const Failure failure = file->open(m_fileName, m_input, m_settings, m_hasFragments);
    if (failure == NoFailure) {
        MUXER_LOG("Info: first IDR frame pts[%" PRIu64 "]\n", firstTime);
        m_file = std::move(file);
    } else {
        MUXER_LOG("Error: init_output_fmt_ctx failed!\n");
        m_openFailure = failure;
        m_queue.clear();
    }
    // A missing font is reported even if the file opens, hence two results; `send` skips those
    // that are `NoFailure`.
    return {m_settings.waterMark && m_settings.waterMark->fontPath.empty() ? NoFont : NoFailure, failure};
}

void Mp4Muxer::Impl::loop()
{
    std::unique_lock lock(m_mutex);
    for (;;) {
        // `stop` ends the wait, but the loop is left only when no packet remains, so what was
        // queued before is still written.
        m_hasWork.wait(lock, [this] { return (m_file && !m_queue.empty()) || m_state != State::Running; });
        if (!m_file || m_queue.empty())
            break;
        const Packet packet = std::move(m_queue.front());
        m_queue.pop_front();
        // Waking a producer for every packet would cost more than writing the packet.
        if (m_queue.size() == maxQueuedPackets / 2)
            m_hasRoom.notify_all();
        // Valid without the lock, because `m_file` is taken away only by `stop`, after the join.
        Mp4File &file = *m_file;
        lock.unlock();
        file.process_frame(packet);
        checkForWriteError(file);
        lock.lock();
    }

    Mp4File *file = m_file.get();
    lock.unlock();
    // Runs before the join in `stop` returns, so the result there includes errors from the
    // trailer.
    if (file) {
        file->finish();
        checkForWriteError(*file);
    }
    MUXER_LOG("Info: process looper stopped!!!\n");
}

void Mp4Muxer::Impl::checkForWriteError(const Mp4File &file)
{
    // Reported once per recording. The flag needs no lock: `start` resets it before the thread
    // exists, and then only that thread uses it.
    if (file.hasFailed() && !std::exchange(m_hasReportedWriteError, true))
        reportError(WriteFailed);
}

Mp4Muxer::Mp4Muxer(Settings settings, std::function<void(Failure)> onError, std::function<void(uint64_t)> onProgress)
    : m_impl(std::make_unique<Impl>(std::move(settings), std::move(onError), std::move(onProgress)))
{
}

Mp4Muxer::~Mp4Muxer()
{
    // Finishes a file that is still being written. Destroying a `std::thread` that was not joined
    // would end the program.
    m_impl->stop();
}

bool Mp4Muxer::start(const std::string &file, bool hasFragments, bool keepsGaps)
{
    return m_impl->start(file, hasFragments, keepsGaps);
}

std::optional<Mp4Muxer::Result> Mp4Muxer::stop()
{
    return m_impl->stop();
}

Failure Mp4Muxer::send(PacketType type, uint64_t time, bool isKey, const uint8_t *data, size_t size)
{
    MUXER_LOG("recv_packet: [pkt_type=%d, is_sync=%d, pts=%" PRIu64 ", pkt_size=%zu]\n", type, isKey, time, size);
    if (!data || size == 0) {
        MUXER_LOG("Error: invalid parameters!!!\n");
        m_impl->reportError(InvalidPacket);
        return InvalidPacket;
    }
    m_impl->send({type, isKey, time, {data, data + size}});
    // Says only that the packet was well-formed; later errors come through the callback.
    return NoFailure;
}

} // namespace muxing
