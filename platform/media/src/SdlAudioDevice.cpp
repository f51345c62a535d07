#include <PlatformMedia/SdlAudioDevice.h>

#include <PlatformOs/Threads.h>

#include <SDL.h>

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <deque>
#include <future>
#include <mutex>
#include <optional>
#include <string_view>

namespace media {
namespace {

constexpr std::chrono::seconds responseLimit{3};

// Opens and closes the devices, one after the other. SDL waits without a limit for a sound server that hangs, so nobody
// can wait for the end of this thread.
class DeviceThread
{
public:
    static DeviceThread &instance()
    {
        static auto *const instance = new DeviceThread;
        return *instance;
    }

    // Returns false when that takes too long. The task is carried out all the same.
    bool run(std::function<void()> task)
    {
        std::packaged_task<void()> queued(std::move(task));
        const std::future<void> end = queued.get_future();
        std::unique_lock lock(m_mutex);
        m_tasks.push_back(std::move(queued));
        lock.unlock();
        m_isQueued.notify_one();
        return !isHanging() && end.wait_for(responseLimit) == std::future_status::ready;
    }

    bool isHanging()
    {
        const std::lock_guard lock(m_mutex);
        return m_taskStart && Clock::now() - *m_taskStart >= responseLimit;
    }

private:
    using Clock = std::chrono::steady_clock;

    DeviceThread()
    {
        os::startThread("sound devices", [this] { runTasks(); }).detach();
    }

    void runTasks()
    {
        std::unique_lock lock(m_mutex);
        while (true) {
            m_isQueued.wait(lock, [this] { return !m_tasks.empty(); });
            std::packaged_task<void()> task = std::move(m_tasks.front());
            m_tasks.pop_front();
            m_taskStart = Clock::now();
            lock.unlock();
            task();
            lock.lock();
            m_taskStart.reset();
        }
    }

    std::mutex m_mutex; // guards the following two
    std::deque<std::packaged_task<void()>> m_tasks;
    std::optional<Clock::time_point> m_taskStart; // of the task that runs
    std::condition_variable m_isQueued;
};

// Without a microphone, PulseAudio records what the loudspeaker plays, also in a stream that began with a microphone.
// SDL's list leaves that out.
bool lacksMicrophone()
{
    return std::string_view(SDL_GetCurrentAudioDriver()) == "pulseaudio" &&
           SDL_GetNumAudioDevices(SdlAudioDevice::Capture) == 0;
}

} // namespace

// What SDL's audio thread uses. It lives until SDL has closed the device, which may be long after its owner.
struct SdlAudioDevice::Stream
{
    std::string open(Direction direction);
    void close();
    void endCallbacks();

    SDL_AudioSpec format;
    std::atomic<SDL_AudioDeviceID> id{0};
    std::mutex mutex; // guards isWanted; held while the callback runs
    bool isWanted = true;
};

std::string SdlAudioDevice::Stream::open(Direction direction)
{
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0)
        return std::string("SDL_InitSubSystem: ") + SDL_GetError();
    SDL_AudioSpec own = format;
    own.userdata = this;
    own.callback = [](void *user, Uint8 *data, int size) {
        auto *self = static_cast<Stream *>(user);
        const std::lock_guard lock(self->mutex);
        if (self->isWanted)
            self->format.callback(self->format.userdata, data, size);
        else
            std::fill_n(data, size, 0);
    };
    const bool isMissing = direction == Capture && lacksMicrophone();
    id = isMissing ? 0 : SDL_OpenAudioDevice(nullptr, direction, &own, nullptr, 0);
    if (id == 0) {
        const std::string error = isMissing ? "no microphone" : std::string("SDL_OpenAudioDevice: ") + SDL_GetError();
        SDL_QuitSubSystem(SDL_INIT_AUDIO);
        return error;
    }
    SDL_PauseAudioDevice(id, 0);
    return {};
}

void SdlAudioDevice::Stream::close()
{
    if (id == 0)
        return;
    SDL_CloseAudioDevice(id);
    id = 0;
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

void SdlAudioDevice::Stream::endCallbacks()
{
    const std::lock_guard lock(mutex);
    isWanted = false;
}

std::string SdlAudioDevice::open(Direction direction, const SDL_AudioSpec &format)
{
    close();
    DeviceThread &thread = DeviceThread::instance();
    if (thread.isHanging())
        return "the sound server does not respond";
    m_stream = std::make_shared<Stream>();
    m_stream->format = format;
    const auto error = std::make_shared<std::string>();
    const bool isDone = thread.run([=, stream = m_stream] { *error = stream->open(direction); });
    if (isDone && error->empty())
        return {};
    close();
    return isDone ? *error : "the sound server does not respond";
}

void SdlAudioDevice::close()
{
    if (!m_stream)
        return;
    m_stream->endCallbacks();
    DeviceThread::instance().run([stream = m_stream] { stream->close(); });
    m_stream.reset();
}

bool SdlAudioDevice::isOpen() const
{
    return m_stream && m_stream->id != 0;
}

bool SdlAudioDevice::hasMicrophone() const
{
    return SDL_GetAudioDeviceStatus(m_stream->id) != SDL_AUDIO_STOPPED && !lacksMicrophone();
}

} // namespace media
