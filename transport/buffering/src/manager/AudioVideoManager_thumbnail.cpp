// Live thumbnails: a fresh one that a session holds already, else a new one over the link that can deliver it.

#include "manager/AudioVideoManager.h"

#include "common/CInfoReport.h"
#include "common/Strings.h"

namespace KESH {

// Returns an empty string on failure. Only one fetch runs at a time, and a call that comes during
// another returns empty at once instead of queueing, so that callers do not pile up behind a slow
// link.
std::string AudioVideoManager::GetLiveThumbnail(int width, int height, const char *requestId, int timeout)
{
    const Millis start = GetTickMs();
    const std::unique_lock fetching(m_thumbnailMutex, std::try_to_lock);
    if (!fetching) {
        CORVANE_LOG("%p: already in query proc\n", static_cast<void *>(this));
        return {};
    }
    if (m_bExiting)
        return {};
    const std::string id = OrEmpty(requestId);
    CORVANE_LOG("%p:%p: start GetLiveThumbnail,reqid=%s timeout %d\n", static_cast<void *>(this),
                static_cast<void *>(&m_relayBuf), id.c_str(), timeout);

    std::string image = fetchThumbnail(width, height, requestId, timeout);
    const int status = image.empty() ? -1 : 0;
    const Millis cost = GetTickMs() - start;
    CORVANE_LOG(" after GetLiveThumbnail %d, reqid %s, timeout %d\n", status, id.c_str(), timeout);
    if (image.empty())
        CORVANE_LOG("GetLiveThumbnail failed,cost time:%lld(ms)!\n", cost);
    const Json::Value report = JsonObject({{"action", "thumb"},
                                           {"cost", JsonInt64(cost)},
                                           {"status", status},
                                           {"peerid", peer()},
                                           {"size", image.size()},
                                           {"channelno", m_relayBuf.context().params()->channelno}});
    CInfoReport::GetInstance().ReportStatisitcs(report, id, 1);
    return image;
}

// Tries the cheapest source first: the relay's buffered picture, then the peer-to-peer one, then a
// new request. The request goes over the peer-to-peer link only if the strategy and the relay's
// queries allow it and an active session exists, otherwise over the relay.
std::string AudioVideoManager::fetchThumbnail(int width, int height, const char *requestId, int timeout)
{
    std::string image = m_relayBuf.thumbnails().GetBufferedThumbnail(requestId);
    if (!image.empty()) {
        CORVANE_LOG("get thumb from relay buffer\n");
        return image;
    }
    if (m_p2pBuf && !(image = m_p2pBuf->thumbnails().GetBufferedThumbnail(requestId)).empty()) {
        CORVANE_LOG("get thumb from p2p buffer\n");
        return image;
    }
    if (m_liveStrategy.isThumbByP2P() && m_relayBuf.queries().supportsP2PThumbnails() && m_p2pBuf &&
        m_p2pBuf->HasSession() && m_p2pBuf->thumbnails().IsActive())
        return fetchThumbnailOverP2P(width, height, requestId, timeout);
    requestRelayThumbnail(width, height, requestId, timeout);
    return GetLiveThumbnailRelay(timeout);
}

// After a failure the next fetch asks both links at once.
std::string AudioVideoManager::fetchThumbnailOverP2P(int width, int height, const char *requestId, int timeout)
{
    const Millis start = GetTickMs();
    // Kept in a local because m_bThumbTryRelay is overwritten below with the result of this
    // attempt, while the fallback depends on whether the relay was asked this time.
    const bool asksRelayToo = m_bThumbTryRelay;
    m_p2pBuf->SetLiveThumbnailParam(width, height, requestId, timeout);
    if (asksRelayToo) {
        CORVANE_LOG("will try relay\n");
        requestRelayThumbnail(width, height, requestId, timeout);
    }
    CORVANE_LOG(" start GetLiveThumbnail\n");
    const std::string image = m_p2pBuf->thumbnails().GetLiveThumbnail(timeout, true);
    m_bThumbTryRelay = image.empty();
    // If the relay was not asked, it has no picture to wait for. The failure is returned, and the
    // flag just set brings the relay in at the next fetch.
    if (!image.empty() || !asksRelayToo)
        return image;
    const Millis elapsed = GetTickMs() - start;
    CORVANE_LOG("try relay after %lld\n", elapsed);
    // The relay gets only what is left: with a timeout of 5000 and 3200 ms spent, it waits 1800
    // ms. With nothing left, GetLiveThumbnailRelay would return empty without looking, so the
    // relay's buffer is asked directly.
    return elapsed < timeout ? GetLiveThumbnailRelay(timeout - elapsed) : m_relayBuf.thumbnails().GetLiveThumbnail();
}

void AudioVideoManager::requestRelayThumbnail(int width, int height, const char *requestId, int timeout)
{
    // The parameters must be in place before the wake, so that the woken side finds the request.
    m_relayBuf.thumbnails().SetLiveThumbnailParam(width, height, requestId, timeout);
    m_relayBuf.context().wake();
}

// A timeout of zero or less gives an empty string without asking the relay.
std::string AudioVideoManager::GetLiveThumbnailRelay(Millis timeout)
{
    CORVANE_LOG(" start GetLiveThumbnail\n");
    return timeout > 0 ? m_relayBuf.thumbnails().GetLiveThumbnail(timeout) : std::string();
}

} // namespace KESH
