#include "player/ZdrPlayerController.h"
#include "player/ZdrPlayerUse.h"
#include "streams/PlayerLog.h"
#include "streams/ZdrWebSocketSession.h"

using namespace streamurls;

namespace {

constexpr char startLogName[] = "ZdrPlayerUse::startTcpbufferStreaming";

} // namespace

SessionPtr ZdrPlayerUse::openTableSession(GbIds ids)
{
    const Qv_DEVICE_INFO record = device();
    const SessionPtr session = qv::GetSessionManager()->GetSession(&record, std::move(ids));
    SessionPtr previous; // released after the lock
    const std::lock_guard lock(m_mutex);
    previous = std::exchange(m_tableSession, session);
    return session;
}

SessionPtr ZdrPlayerUse::findTableSession() const
{
    std::unique_lock lock(m_mutex);
    const std::string key = ZdrSessionManager::KeyOf(m_device);
    lock.unlock();
    return qv::GetSessionManager()->FindSession(key);
}

SessionPtr ZdrPlayerUse::openOwnSession(GbIds ids)
{
    const std::lock_guard lock(m_mutex);
    if (!ownSession)
        ownSession = qv::CreateTcpbufferSession(&m_device, std::move(ids));
    else if (ids)
        ownSession->setGbIds(std::move(ids));
    return ownSession;
}

void ZdrPlayerUse::ReleaseOwnSession()
{
    SessionPtr session; // disconnects after the lock is released
    const std::lock_guard lock(m_mutex);
    session.swap(ownSession);
}

std::string ZdrPlayerUse::GetTcpLiveUrl()
{
    void *const stream = openTableSession()->handle();
    return stream ? liveUrl(tcpLivePrefix, stream) : std::string(tcpLivePrefix) + device().deviceId;
}

std::string ZdrPlayerUse::GetRtpLiveUrl()
{
    return liveUrl(rtpLivePrefix, openTableSession()->handle());
}

void ZdrPlayerUse::startTcpbufferStreaming(std::int64_t start, std::int64_t end, bool useOwnSession)
{
    const Qv_DEVICE_INFO record = device();
    ZdrStreamRequest request = makeStreamRequest(record, start, end);
    if (!isLive())
        request.gbRecordings = ZdrPeriod{start, end};
    const GbIds ids = record.nationalStandard ? wakeUp(record, start, end) : nullptr;
    if (record.nationalStandard && !ids && m_controller->isCancelled())
        return;
    if (useOwnSession) {
        openOwnSession(ids)->startStreaming(request);
        if (ids)
            gbstream::control(*ids, "speed", "1");
        return;
    }
    const SessionPtr session = openTableSession(ids);
    if (record.apMode)
        session->updateApModeParam(ZdrSessionParam::forAccessPoint(record));
    session->startStreaming(request);
}

ZdrStreamRequest ZdrPlayerUse::makeStreamRequest(const Qv_DEVICE_INFO &device, std::int64_t start,
                                                 std::int64_t end) const
{
    std::unique_lock lock(m_mutex);
    const QvSeekParam seek = seekParam;
    const KESH::EuChannelMode link = linkPlan.current();
    lock.unlock();

    if (seek.startTime > 0) {
        qv::GetSessionManager()->GetWebSocketSession()->sendStartPlayMessage(device.deviceId);
        return {link, seek.startTime, playbackParam(seek), {}};
    }
    // The cloud recordings of a national-standard device are chosen by the wake-up and arrive like live video.
    if (!isLive() && (!device.nationalStandard || device.detail.timelineType == VIEW_TIMELINE_SD_CARD))
        return memoryCardRequest(device, {seek.hdSd, start, end}, startLogName);

    const bool hasPolicy = !device.detail.livePolicy.empty();
    PlayerLog::info(startLogName, hasPolicy ? "live play support auto-policy." : "live play not support auto-policy.");
    return {hasPolicy ? KESH::CHANNEL_MODE_AUTO_SELECT : link, 0, {}, {}};
}

// Returns the previous subscription, if any, when the wake-up fails, and null when the player is stopped meanwhile.
GbIds ZdrPlayerUse::wakeUp(const Qv_DEVICE_INFO &device, std::int64_t start, std::int64_t end)
{
    const auto isCancelled = [this] { return m_controller->isCancelled(); };
    const GbIds woken =
        gbstream::wakeUnless(isCancelled, [live = isLive(), id = std::string(device.deviceId), start, end] {
            return live ? gbstream::wakeLive(id) : gbstream::wakePlayback(id, start, end);
        });
    if (!woken && isCancelled())
        return nullptr;
    if (!woken)
        PlayerLog::error(startLogName, "gb wakeup failed");
    const std::lock_guard lock(m_mutex);
    if (woken)
        gbIds = woken;
    return gbIds;
}

void ZdrPlayerUse::StopStream()
{
    const SessionPtr session = findTableSession();
    if (!session)
        return;
    session->endAudioTalking();
    session->uninitAudioBuffer();
    session->stopStreaming();
    qv::GetSessionManager()->RemoveSession(ZdrSessionManager::KeyOf(device()).c_str());
}

int ZdrPlayerUse::ReadData(std::uint8_t *buffer, int size)
{
    const SessionPtr session = findTableSession();
    return session ? static_cast<int>(session->readData(buffer, size)) : 0;
}

std::int64_t ZdrPlayerUse::GetDeviceTime()
{
    const SessionPtr session = findTableSession();
    return session ? session->getDeviceTime() : 0;
}

bool ZdrPlayerUse::SendGbPlaybackControl(bool resume)
{
    const SessionPtr session = findTableSession();
    const GbIds ids = session ? session->gbIds() : nullptr;
    if (ids)
        gbstream::control(*ids, resume ? "resume" : "pause");
    return ids != nullptr;
}
