#pragma once

#include "common/Clock.h"

#include <condition_variable>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

namespace KESH {

// A session's pending thumbnail request and the last thumbnail it received, which is handed out once. Thread-safe.
class CLiveThumbInfo
{
public:
    struct Request
    {
        int width = 0;
        int height = 0;
        std::string requestId;
    };

    static constexpr Millis lifetime = 30000;

    void SetLiveThumbnailParam(int width, int height, const char *requestId, int timeout);
    // For the sending thread: the request, once.
    std::optional<Request> TakeRequest();
    void SetLiveThumbnail(std::string_view image, Millis now = GetTickMs());

    // These give an empty string when there is no image. The first frees one that has expired; the second takes an
    // image of any age and waits for one up to `timeout`.
    std::string GetBufferedThumbnail(const char *requestId, Millis now = GetTickMs());
    std::string GetLiveThumbnail(Millis timeout = 0, bool endOnEmptyResponse = false);

    // Ends every wait; nothing is handed out afterwards.
    void Disable();
    bool IsActive() const;

private:
    mutable std::mutex m_mutex; // guards all below
    std::condition_variable m_changed;
    bool m_isActive = true;
    std::optional<Request> m_request;
    bool m_wasResponseEmpty = false;
    std::string m_image;
    Millis m_receivedAt = 0;
};

} // namespace KESH
