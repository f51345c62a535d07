#include "p2p/PacedVideo.h"

#include "helpers/Log.h"
#include "helpers/Threads.h"
#include "protocol/Protocol.h"

#include <algorithm>
#include <cstring>

namespace netsdk {

using std::chrono::milliseconds;

void PacedVideo::setFrameRates(std::array<int, 2> rates)
{
    std::lock_guard lock(m_lock);
    m_rates = rates;
}

void PacedVideo::choose(int stream)
{
    std::lock_guard lock(m_lock);
    if (stream < 0 || stream > 1 || m_rates[stream] <= 0)
        return;
    m_rate = m_rates[stream];
    m_interval = milliseconds(1000 / m_rate);
}

void PacedVideo::hold()
{
    std::lock_guard lock(m_lock);
    m_isHeld = true;
}

void PacedVideo::release()
{
    std::lock_guard lock(m_lock);
    m_isHeld = false;
    m_lastFrameTime = 0;
}

void PacedVideo::put(std::int64_t time, bool isKey, std::string_view frame)
{
    const std::uint8_t keyFlag = isKey;
    m_queue.putRecord({bytesOf(time), bytesOf(keyFlag), frame});
    std::lock_guard lock(m_lock);
    if (m_firstArrival == Clock::time_point())
        m_firstArrival = Clock::now();
}

void PacedVideo::clear()
{
    m_queue.clear();
    std::lock_guard lock(m_lock);
    m_firstArrival = {};
}

bool PacedVideo::isGathering() const
{
    constexpr std::chrono::seconds longestWait{1};
    return m_lastDelivery == Clock::time_point() && m_queue.recordCount() <= std::size_t(m_rate) &&
           Clock::now() < m_firstArrival + longestWait && m_queue.hasRoomFor(PictureQueue::longestPicture);
}

int PacedVideo::take(void *destination)
{
    bool isWaiting = false;
    {
        std::lock_guard lock(m_lock);
        isWaiting = m_isHeld || isGathering();
    }
    const std::uint32_t length = isWaiting || !destination ? 0 : m_queue.takeRecord(destination, UINT32_MAX);
    if (length == 0) {
        sleep_ms(1);
        return 0;
    }
    std::int64_t frameTime = 0;
    std::memcpy(&frameTime, destination, sizeof frameTime);
    const milliseconds wait = timeUntilDue(frameTime);
    if (wait.count() > 0)
        sleep_ms(int(wait.count()));
    return int(length);
}

milliseconds PacedVideo::timeUntilDue(std::int64_t frameTime)
{
    const auto now = Clock::now();
    std::lock_guard lock(m_lock);
    const bool isPaced = m_lastDelivery != Clock::time_point() && frameTime != m_lastFrameTime;
    // The last delivery is still to come when another thread waits for it.
    const auto elapsed = std::max(std::chrono::duration_cast<milliseconds>(now - m_lastDelivery), milliseconds(0));
    milliseconds wait{0};
    const std::size_t count = m_queue.recordCount();
    if (isPaced && elapsed < m_interval && count <= std::size_t(m_rate / 2)) {
        wait = m_interval - elapsed;
        NETSDK_LOG("get_video_data sleep time :%d m_video_frame_count:%d mfps:%d", int(wait.count()), int(count),
                   m_rate);
    }
    m_lastDelivery = now + wait;
    m_lastFrameTime = frameTime;
    return wait;
}

} // namespace netsdk
