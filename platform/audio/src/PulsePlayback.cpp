/*
 * Plays pulled samples through the sound server. Streams share one Connection, whose loop thread
 * runs their callbacks; a connection that is no longer ready is replaced for the next stream,
 * while older streams keep theirs until they are destroyed. open() creates a paused stream, play()
 * fills its buffer and starts it, and from then on the server's write requests lead to fill(),
 * which pulls blocks and writes them. Control methods and callbacks exclude each other by the
 * loop's lock.
 */
#include <PlatformAudio/Playback.h>

#include "PulseSupport.h"
#include "SharedInstance.h"

#include <PlatformOs/Threads.h>

#include <atomic>
#include <cstring>
#include <vector>

namespace audio {
namespace {

// The connection to the sound server that all streams share.
class Connection
{
public:
    Connection()
        : loop(pa_threaded_mainloop_new())
        , context(loop ? pa_context_new(pa_threaded_mainloop_get_api(loop), nullptr) : nullptr)
    {
        // Any early return leaves m_isReady false, so the streams refuse to open and
        // sharedInstance() makes a new connection next time.
        if (!context || isServerHanging())
            return;
        pa_context_set_state_callback(context, &onStateChanged, this);
        if (pa_context_connect(context, nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr) < 0)
            return;
        // Queued on the loop so that it runs on the loop's thread, not on the caller's.
        pa_mainloop_api_once(
            pa_threaded_mainloop_get_api(loop), [](pa_mainloop_api *, void *) { os::prepareThread("audio"); }, nullptr);

        LoopLock lock(loop);
        if (pa_threaded_mainloop_start(loop) < 0)
            return;
        awaitServer(loop, context, [this] { return m_isReady || !PA_CONTEXT_IS_GOOD(pa_context_get_state(context)); });
    }

    ~Connection()
    {
        // With the thread ended, the context can be torn down without the lock. Disconnecting may
        // still call onStateChanged(), which signals the loop, so the loop is freed last.
        if (loop)
            pa_threaded_mainloop_stop(loop);
        if (context) {
            pa_context_disconnect(context);
            pa_context_unref(context);
        }
        if (loop)
            pa_threaded_mainloop_free(loop);
    }

    bool isUsable() const { return m_isReady; }

    pa_threaded_mainloop *const loop;
    pa_context *const context;

private:
    static void onStateChanged(pa_context *context, void *user)
    {
        auto *self = static_cast<Connection *>(user);
        self->m_isReady = pa_context_get_state(context) == PA_CONTEXT_READY;
        pa_threaded_mainloop_signal(self->loop, 0);
    }

    // Atomic because isUsable() reads it without the loop's lock.
    std::atomic<bool> m_isReady{false};
};

class PulsePlayback : public Playback
{
public:
    PulsePlayback(std::size_t blockSize, Pull pull) : m_block(blockSize), m_pull(std::move(pull)) {}

    ~PulsePlayback() override
    {
        if (!m_stream)
            return;
        // The lock waits for a running callback. Without callbacks, nothing can reach this object
        // through the stream afterwards.
        LoopLock lock(m_connection->loop);
        pa_stream_set_state_callback(m_stream, nullptr, nullptr);
        pa_stream_set_write_callback(m_stream, nullptr, nullptr);
        pa_stream_disconnect(m_stream);
        pa_stream_unref(m_stream);
    }

    bool open(const PcmFormat &format)
    {
        // The connection may be ready although its server has stopped responding, so the pause
        // after a hang is checked here too.
        if (!m_connection->isUsable() || isServerHanging() || (format.bits != 8 && format.bits != 16))
            return false;
        const pa_sample_spec samples{format.bits == 8 ? PA_SAMPLE_U8 : PA_SAMPLE_S16LE, format.rate,
                                     std::uint8_t(format.channels)};

        LoopLock lock(m_connection->loop);
        m_stream = pa_stream_new(m_connection->context, "Camera", &samples, nullptr);
        if (!m_stream)
            return false;
        pa_stream_set_state_callback(m_stream, &onStateChanged, this);
        pa_stream_set_write_callback(
            m_stream, [](pa_stream *, std::size_t, void *self) { static_cast<PulsePlayback *>(self)->fill(); }, this);

        // About two blocks are on their way to the speaker at any time.
        constexpr auto byDefault = std::uint32_t(-1);
        // For a block of 3552 bytes the server aims to hold 7104, starts playing once it has 3552
        // and asks for more in portions of at least 888.
        const auto block = std::uint32_t(m_block.size());
        const pa_buffer_attr buffering{byDefault, 2 * block, block, block / 4, byDefault};
        // The stream starts corked, so it stays silent until play(). The timing flags keep the
        // latency for delay() up to date without a request to the server at every pull.
        const auto flags = pa_stream_flags_t(PA_STREAM_START_CORKED | PA_STREAM_ADJUST_LATENCY |
                                             PA_STREAM_INTERPOLATE_TIMING | PA_STREAM_AUTO_TIMING_UPDATE);
        if (pa_stream_connect_playback(m_stream, nullptr, &buffering, flags, nullptr, nullptr) < 0)
            return false;
        awaitServer(m_connection->loop, m_connection->context,
                    [this] { return pa_stream_get_state(m_stream) != PA_STREAM_CREATING; });

        // The name is null unless the stream has become ready, which also covers a server that
        // took too long. The dummy sink is refused because nobody would hear it.
        const char *sink = pa_stream_get_device_name(m_stream);
        return !m_hasFailed && sink && std::strcmp(sink, dummySink) != 0;
    }

    void play() override
    {
        LoopLock lock(m_connection->loop);
        m_isPlaying = true;
        // Requests that came while the stream was paused were ignored and are not repeated, so the
        // buffer is filled here. The pull function therefore also runs on the caller's thread.
        fill();
        letRun(pa_stream_cork(m_stream, 0, nullptr, nullptr));
    }

    void pause() override
    {
        // Waits until a running pull has finished; later write requests find m_isPlaying false.
        LoopLock lock(m_connection->loop);
        m_isPlaying = false;
        letRun(pa_stream_cork(m_stream, 1, nullptr, nullptr));
    }

    void stop() override
    {
        pause();
        LoopLock lock(m_connection->loop);
        // Drops what the server has buffered, which a mere pause keeps.
        letRun(pa_stream_flush(m_stream, nullptr, nullptr));
    }

    bool hasFailed() const override { return m_hasFailed; }

private:
    static void onStateChanged(pa_stream *stream, void *user)
    {
        auto *self = static_cast<PulsePlayback *>(user);
        self->m_hasFailed = !PA_STREAM_IS_GOOD(pa_stream_get_state(stream));
        pa_threaded_mainloop_signal(self->m_connection->loop, 0);
    }

    // Writes whole blocks even if less is wanted: a request for 888 bytes is met with a block of
    // 3552. Silence is 0x80 for unsigned samples, the middle of their range, and 0 for signed
    // ones.
    void fill()
    {
        while (m_isPlaying && !m_hasFailed && pa_stream_writable_size(m_stream) > 0) {
            const std::size_t size = m_pull(m_block.data(), m_block.size(), delay());
            // The server asks only once for each byte, so an empty block is made up for with silence.
            if (size == 0)
                std::memset(m_block.data(), pa_stream_get_sample_spec(m_stream)->format == PA_SAMPLE_U8 ? 0x80 : 0,
                            m_block.size());
            // The server library copies the data, as no free function is given, so the block can
            // be reused at once.
            if (pa_stream_write(m_stream, m_block.data(), size ? size : m_block.size(), nullptr, 0, PA_SEEK_RELATIVE) <
                0)
                m_hasFailed = true;
        }
    }

    std::chrono::milliseconds delay() const
    {
        pa_usec_t latency = 0;
        int isNegative = 0;
        // The latency is unknown until the first timing data has arrived; the delay is then given
        // as 0.
        const bool isKnown = pa_stream_get_latency(m_stream, &latency, &isNegative) == 0 && !isNegative;
        return std::chrono::milliseconds(isKnown ? latency / 1000 : 0);
    }

    // Declared first and so destroyed last: the loop outlives the stream's other members.
    const std::shared_ptr<Connection> m_connection = sharedInstance<Connection>();
    // Guarded by the main loop's lock.
    pa_stream *m_stream = nullptr;
    std::vector<std::uint8_t> m_block;
    const Pull m_pull;
    bool m_isPlaying = false;
    std::atomic<bool> m_hasFailed{false};
};

} // namespace

std::unique_ptr<Playback> Playback::openDevice(const PcmFormat &format, std::size_t blockSize, Pull pull)
{
    auto playback = std::make_unique<PulsePlayback>(blockSize, std::move(pull));
    return playback->open(format) ? std::move(playback) : nullptr;
}

} // namespace audio
