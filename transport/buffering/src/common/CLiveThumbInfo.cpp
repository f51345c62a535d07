/*
 * Passes thumbnail requests from a caller to the sending thread, and the images that answer them
 * back to callers. A request waits in one slot until TakeRequest empties it; an image waits in
 * another until one of the two getters moves it out. Both slots, the active flag and the
 * empty-answer flag share one mutex, and the condition variable wakes GetLiveThumbnail when an
 * image comes or Disable is called.
 */
#include "common/CLiveThumbInfo.h"

#include "common/Log.h"
#include "common/Strings.h"

#include <utility>

namespace KESH {

void CLiveThumbInfo::SetLiveThumbnailParam(int width, int height, const char *requestId, int timeout)
{
    CORVANE_LOG(" start set live thumbnail param, reqid=%s, timeout=%d\n", OrEmpty(requestId).c_str(), timeout);
    const std::lock_guard lock(m_mutex);
    if (!m_isActive)
        return;
    CORVANE_LOG(" width %d, height %d\n", width, height);
    // A newer request replaces one that was not taken yet; the two are not queued.
    m_request = Request{width, height, RequestId(requestId)};
    // Forgets an empty answer to an earlier request, which would otherwise end a wait for this one
    // at once.
    m_wasResponseEmpty = false;
}

std::optional<CLiveThumbInfo::Request> CLiveThumbInfo::TakeRequest()
{
    const std::lock_guard lock(m_mutex);
    return std::exchange(m_request, std::nullopt);
}

void CLiveThumbInfo::SetLiveThumbnail(std::string_view image, Millis now)
{
    const std::lock_guard lock(m_mutex);
    CORVANE_LOG("live thumbnail package received, m_pLiveThumbnailBuffer %p!\n",
                m_image.empty() ? nullptr : m_image.data());
    if (!m_image.empty())
        CORVANE_LOG("live thumbnail buffer not NULL, free the memory!\n");
    m_image = image;
    m_receivedAt = now;
    // An answer also withdraws a request that is still untaken.
    m_request.reset();
    m_wasResponseEmpty = image.empty();
    m_changed.notify_all();
}

std::string CLiveThumbInfo::GetBufferedThumbnail(const char *requestId, Millis now)
{
    CORVANE_LOG(" start to get buffered thumbnail,reqid=%s\n", OrEmpty(requestId).c_str());
    const std::lock_guard lock(m_mutex);
    if (!m_isActive || m_image.empty())
        return {};
    // Moved out before its age is checked, so an expired image is freed as well.
    std::string image = std::exchange(m_image, {});
    // An image received at 1000 is still given at 30999, but not at 31000.
    if (now - m_receivedAt < lifetime)
        return image;
    CORVANE_LOG(" thumbnail is expired!\n");
    return {};
}

std::string CLiveThumbInfo::GetLiveThumbnail(Millis timeout, bool endOnEmptyResponse)
{
    std::unique_lock lock(m_mutex);
    // The condition is tested before any sleep, so a timeout of 0 just polls.
    m_changed.wait_for(lock, std::chrono::milliseconds(timeout),
                       [&] { return !m_isActive || !m_image.empty() || (endOnEmptyResponse && m_wasResponseEmpty); });
    return m_isActive ? std::exchange(m_image, {}) : std::string();
}

void CLiveThumbInfo::Disable()
{
    const std::lock_guard lock(m_mutex);
    m_isActive = false;
    m_changed.notify_all();
}

bool CLiveThumbInfo::IsActive() const
{
    const std::lock_guard lock(m_mutex);
    return m_isActive;
}

} // namespace KESH
