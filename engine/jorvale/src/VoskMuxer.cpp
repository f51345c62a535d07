#include <Jorvale/VoskMuxer.h>

#include "Mp4File.h"
#include "MuxerLog.h"

#include <PlatformOs/Threads.h>

#include <chrono>
#include <cinttypes>
#include <condition_variable>
#include <deque>
#include <thread>
#include <utility>

namespace vosk {
namespace {

constexpr std::size_t maxQueuedPackets = 300;

std::string outputFileName(const std::string &path)
{
    constexpr std::string_view extension = ".mp4";
    if (path.size() >= extension.size() && path.substr(path.size() - extension.size()) == extension)
        return path;
    const auto now = std::chrono::system_clock::now().time_since_epoch() / std::chrono::milliseconds(1);
    return path + '/' + std::to_string(now) + ".mp4";
}

} // namespace

class VoskMuxer::Impl
{
public:
    Impl(std::string name, TavCodecID videoCodec, TavCodecID audioCodec, std::optional<WaterMark> waterMark)
        : fileName(std::move(name))
        , m_videoCodec(videoCodec)
        , m_audioCodec(audioCodec)
        , m_waterMark(std::move(waterMark))
    {
    }

    int start();
    int stop();
    void send_packet(TavPacket packet);
    int onError(int code);

    std::string fileName;
    std::atomic<IVoskMuxerCallback *> callback{nullptr};
    bool hasFragments = false;

private:
    enum class State { Created, Running, Stopped };

    // These return the errors to report once the mutex is released.
    std::vector<int> parse(const TavPacket &packet);
    std::vector<int> prepare(const TavPacket &keyFrame);

    void loop();
    void checkForWriteError(const Mp4File &file);

    const TavCodecID m_videoCodec, m_audioCodec;
    const std::optional<WaterMark> m_waterMark;

    std::mutex m_mutex; // guards the next four
    State m_state = State::Created;
    InputStreams m_input;
    std::unique_ptr<Mp4File> m_file; // once set, only the muxing thread uses the file
    std::deque<TavPacket> m_queue;
    std::condition_variable m_hasWork, m_hasRoom;

    std::mutex m_threadMutex; // guards the thread, so that a second stop waits for the first
    std::thread m_thread;
    bool m_hasReportedWriteError = false;
};

int VoskMuxer::Impl::start()
{
    const ScopeLog scope(__func__);
    const std::scoped_lock lock(m_threadMutex, m_mutex);
    if (m_state == State::Running) {
        MUXER_LOG("Warning: muxer already started!!!\n");
        return -1;
    }
    m_state = State::Running;
    m_hasReportedWriteError = false;
    m_thread = os::startThread("mp4-muxer", [this] { loop(); });
    return 0;
}

int VoskMuxer::Impl::stop()
{
    const ScopeLog scope(__func__);
    std::unique_lock threadLock(m_threadMutex);
    std::unique_lock lock(m_mutex);
    if (m_state != State::Running) {
        MUXER_LOG("Warning: muxer not running!!!\n");
        return -1;
    }
    m_state = State::Stopped;
    lock.unlock();
    m_hasWork.notify_all();
    m_hasRoom.notify_all();
    m_thread.join();

    lock.lock();
    const std::unique_ptr<Mp4File> file = std::move(m_file);
    if (!file)
        fileName.clear();
    const std::string name = fileName;
    lock.unlock();
    threadLock.unlock();
    if (IVoskMuxerCallback *receiver = callback)
        receiver->onCompleted(!file ? MUXER_ERROR_INIT : file->hasFailed() ? MUXER_ERROR_WRITE : 0, name);
    return 0;
}

void VoskMuxer::Impl::send_packet(TavPacket packet)
{
    std::unique_lock lock(m_mutex);
    if (m_queue.size() >= maxQueuedPackets) {
        MUXER_LOG("wait for pkts size < %zu\n", maxQueuedPackets);
        m_hasRoom.wait(lock, [this] { return m_queue.size() < maxQueuedPackets || m_state != State::Running; });
    }
    if (m_state == State::Stopped)
        return;

    const std::vector<int> errors = m_file ? std::vector<int>() : parse(packet);
    if (m_file)
        m_queue.push_back(std::move(packet));
    else
        MUXER_LOG("Info: cache buffer not start, drop packets!\n");
    const bool wasIdle = m_queue.size() == 1;
    lock.unlock();
    if (wasIdle)
        m_hasWork.notify_one();
    for (const int error : errors) {
        if (error != 0)
            onError(error);
    }
}

std::vector<int> VoskMuxer::Impl::parse(const TavPacket &packet)
{
    switch (packet.type) {
    case TAV_PACKET_AUDIO_CONFIG:
        return {m_input.parseAudioConfig(m_audioCodec, packet)};
    case TAV_PACKET_VIDEO_CONFIG:
        return {m_input.parseVideoConfig(m_videoCodec, packet)};
    case TAV_PACKET_VIDEO:
        if (packet.is_sync)
            return prepare(packet);
        MUXER_LOG("Warning: not a valid IDR video packet!!!\n");
    }
    return {};
}

// After a failure the next key frame tries again, and the file begins there.
std::vector<int> VoskMuxer::Impl::prepare(const TavPacket &keyFrame)
{
    if (const int error = m_input.parseKeyFrame(keyFrame))
        return {error};
    auto file = std::make_unique<Mp4File>(keyFrame.pts, [this](std::uint64_t time) {
        if (IVoskMuxerCallback *receiver = callback)
            receiver->onProgressUpdate(time);
    });
    const int error = file->open(fileName, m_input, m_waterMark, hasFragments);
    if (error == 0) {
        MUXER_LOG("Info: first IDR frame pts[%u]\n", keyFrame.pts);
        m_file = std::move(file);
    } else {
        MUXER_LOG("Error: init_output_fmt_ctx failed!\n");
    }
    return {m_waterMark && m_waterMark->fontPath.empty() ? MUXER_ERROR_FONT_PATH : 0, error};
}

void VoskMuxer::Impl::loop()
{
    std::unique_lock lock(m_mutex);
    for (;;) {
        m_hasWork.wait(lock, [this] { return !m_queue.empty() || m_state != State::Running; });
        if (m_queue.empty())
            break;
        const TavPacket packet = std::move(m_queue.front());
        m_queue.pop_front();
        // Waking a producer for every packet would cost more than writing the packet.
        if (m_queue.size() == maxQueuedPackets / 2)
            m_hasRoom.notify_all();
        Mp4File &file = *m_file;
        lock.unlock();
        file.process_frame(packet);
        checkForWriteError(file);
        lock.lock();
    }

    Mp4File *file = m_file.get();
    lock.unlock();
    if (file) {
        const ScopeLog scope("flush");
        file->finish();
        checkForWriteError(*file);
    }
    MUXER_LOG("Info: process looper stopped!!!\n");
}

void VoskMuxer::Impl::checkForWriteError(const Mp4File &file)
{
    if (file.hasFailed() && !std::exchange(m_hasReportedWriteError, true))
        onError(MUXER_ERROR_WRITE);
}

int VoskMuxer::Impl::onError(int code)
{
    if (IVoskMuxerCallback *receiver = callback)
        receiver->onError(code, {});
    return code;
}

VoskMuxer::VoskMuxer(const std::string &path, TavCodecID videoCodec, TavCodecID audioCodec, bool withWaterMark,
                     std::int64_t waterMarkStartTime, const std::string &fontPath, unsigned, unsigned, bool, bool)
    : m_impl(
          std::make_unique<Impl>(outputFileName(path), videoCodec, audioCodec,
                                 withWaterMark ? std::optional(WaterMark{waterMarkStartTime, fontPath}) : std::nullopt))
{
}

VoskMuxer::~VoskMuxer()
{
    const ScopeLog scope(__func__);
    m_impl->stop();
}

void VoskMuxer::write_fragments()
{
    m_impl->hasFragments = true;
}

int VoskMuxer::start()
{
    return m_impl->start();
}

int VoskMuxer::stop()
{
    return m_impl->stop();
}

int VoskMuxer::send_packet(TavPacketType type, std::uint64_t pts, int is_sync, const std::uint8_t *data, unsigned size)
{
    MUXER_LOG("recv_packet: [pkt_type=%d, is_sync=%d, pts=%" PRIu64 ", pkt_size=%u]\n", type, is_sync, pts, size);
    if (!data || size == 0) {
        MUXER_LOG("Error: invalid parameters!!!\n");
        return m_impl->onError(MUXER_ERROR_INVALID_PARAM);
    }
    m_impl->send_packet({type, is_sync != 0, 0, size, std::uint32_t(pts), {data, data + size}});
    return 0;
}

int VoskMuxer::send_packet(std::shared_ptr<TavPacket> packet)
{
    if (!packet) {
        MUXER_LOG("Error: pkt is null!!!\n");
        return m_impl->onError(MUXER_ERROR_INVALID_PARAM);
    }
    return send_packet(TavPacketType(packet->type), packet->pts, packet->is_sync, packet->payload.data(),
                       unsigned(packet->payload.size()));
}

const char *VoskMuxer::outfile_name() const
{
    return m_impl->fileName.c_str();
}

void VoskMuxer::set_callback(IVoskMuxerCallback *callback)
{
    m_impl->callback = callback;
}

void VoskMuxer::av_log_callback(void *, int, const char *format, va_list arguments)
{
    std::vector<char> message(40960);
    std::vsnprintf(message.data(), message.size(), format, arguments);
    VoskLog::instance().info("[LIBAV]  %s", message.data());
}

} // namespace vosk
