/*
 * Consumes samples at their natural pace without any output, for use where no device plays them.
 * Each playing stream registers a task with the Pacer that the streams share; its thread pulls a
 * block when the task is due and schedules the next pull by the block's duration. Pausing takes
 * the task out and keeps the time left, so that playing again continues in the middle of the
 * block.
 */
#include <PlatformAudio/Playback.h>

#include "SharedInstance.h"

#include <PlatformOs/Threads.h>

#include <algorithm>
#include <condition_variable>
#include <map>
#include <utility>
#include <vector>

namespace audio {
namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

// Runs periodic tasks on one thread. A task returns the time from its deadline to its next one.
class Pacer
{
public:
    using Task = std::function<Clock::duration()>;

    Pacer() : m_thread(os::startThread("silent audio", [this] { run(); })) {}

    ~Pacer()
    {
        {
            std::lock_guard lock(m_mutex);
            m_isStopping = true;
        }
        // Wakes the thread from either wait in run(), so that it sees the flag and can be joined.
        m_changed.notify_all();
        m_thread.join();
    }

    bool isUsable() const { return true; }

    void add(const Task *task, Clock::duration delay)
    {
        std::lock_guard lock(m_mutex);
        m_tasks.emplace(Clock::now() + delay, task);
        m_changed.notify_all();
    }

    // Returns the time that was left until the task's deadline.
    Clock::duration remove(const Task *task)
    {
        std::unique_lock lock(m_mutex);
        // While a task runs, its entry is not in the map. Waiting brings it back and ensures that
        // the task is not running on return. A task that removed itself would wait forever.
        m_changed.wait(lock, [&] { return m_running != task; });
        const auto entry =
            std::find_if(m_tasks.begin(), m_tasks.end(), [&](auto &each) { return each.second == task; });
        // The task must have been added, as the entry is used unchecked; m_isPlaying takes care of
        // that.
        const Clock::duration left = entry->first - Clock::now();
        m_tasks.erase(entry);
        return std::max(left, Clock::duration::zero());
    }

private:
    void run()
    {
        // After a longer stall, such as a suspended machine, a task goes on from now and does not catch up.
        constexpr auto longestBacklog = 1s;
        // Tasks that are due within one tick share a wake-up.
        using Tick = std::chrono::duration<Clock::rep, std::centi>;

        std::unique_lock lock(m_mutex);
        while (!m_isStopping) {
            if (m_tasks.empty()) {
                m_changed.wait(lock);
            } else if (const auto deadline = m_tasks.begin()->first; deadline > Clock::now()) {
                // Waking late does not add up, since the next deadline counts from the last one.
                // With blocks of 80.5 ms, deadlines at 80.5 and 161 ms wake the thread within the
                // ticks that end after them.
                m_changed.wait_until(lock, std::chrono::ceil<Tick>(deadline));
            } else {
                auto entry = m_tasks.extract(m_tasks.begin());
                m_running = entry.mapped();
                // The pull runs unlocked, so that other streams can be added or removed meanwhile.
                lock.unlock();
                const auto now = Clock::now();
                entry.key() = (now - deadline > longestBacklog ? now : deadline) + (*entry.mapped())();
                lock.lock();
                // The entry returns before m_running is cleared, both under the lock, so remove()
                // always finds it.
                m_tasks.insert(std::move(entry));
                m_running = nullptr;
                m_changed.notify_all();
            }
        }
    }

    std::mutex m_mutex; // guards the three fields below
    std::multimap<Clock::time_point, const Task *> m_tasks;
    const Task *m_running = nullptr;
    bool m_isStopping = false;
    std::condition_variable m_changed;
    // Declared last, because the thread uses the other members as soon as it starts.
    std::thread m_thread;
};

class SilentPlayback : public Playback
{
public:
    SilentPlayback(const PcmFormat &format, std::size_t blockSize, Pull pull)
        : m_bytesPerSecond(format.bytesPerSecond()), m_block(blockSize), m_pull(std::move(pull))
    {
    }

    // The task refers to members of this object, so it must be gone before they are destroyed.
    ~SilentPlayback() override { SilentPlayback::pause(); }

    void play() override
    {
        // A repeated play() must not add the task twice, as remove() takes out a single entry.
        if (!std::exchange(m_isPlaying, true))
            m_pacer->add(&m_task, m_restOfBlock);
    }

    void pause() override
    {
        if (std::exchange(m_isPlaying, false))
            m_restOfBlock = m_pacer->remove(&m_task);
    }

    void stop() override
    {
        pause();
        // The next play() pulls at once.
        m_restOfBlock = {};
    }

private:
    Clock::duration pullBlock()
    {
        const std::uint64_t size = m_pull(m_block.data(), m_block.size(), 0ms);
        // At 44100 bytes per second, 3552 bytes last about 80.5 ms. An empty pull is tried again
        // after 10 ms, which also keeps the thread from spinning.
        return size ? std::chrono::nanoseconds(size * 1'000'000'000 / m_bytesPerSecond) : 10ms;
    }

    const std::uint64_t m_bytesPerSecond;
    std::vector<std::uint8_t> m_block;
    const Pull m_pull;
    const Pacer::Task m_task = [this] { return pullBlock(); };
    const std::shared_ptr<Pacer> m_pacer = sharedInstance<Pacer>();
    Clock::duration m_restOfBlock{};
    bool m_isPlaying = false;
};

} // namespace

std::unique_ptr<Playback> Playback::openSilent(const PcmFormat &format, std::size_t blockSize, Pull pull)
{
    // The rate is a divisor in pullBlock(). It is also 0 for fewer than 8 bits, as bits / 8 is
    // rounded down.
    if (format.bytesPerSecond() == 0)
        return nullptr;
    return std::make_unique<SilentPlayback>(format, blockSize, std::move(pull));
}

} // namespace audio
