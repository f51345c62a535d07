#include "QvPlaybackController.h"

#include "core/devices/DeviceStatusHelper.h"
#include "streams/ZdrSessionManager.h"

#include <Brannock/QvHostConfig.h>
#include <Corvane/Types.h>
#include <Tervain/Logger.h>

#include <algorithm>

namespace {

constexpr int highDefinition = 1;

// The player asks for the servers of the device's regions; this one is used where it finds none.
std::string cloudHost(const Qv_DEVICE_INFO &device, const SPECIFIC_REGION &section)
{
    if (!section.url.isEmpty())
        return section.url.toStdString();
    return device.detail.cloudHost[0] != '\0' ? device.detail.cloudHost : qv::GetHostUrl(qv::HOST_API);
}

} // namespace

QvStatus QvPlaybackController::play(const PlayTarget &target, VIEW_TIMELINE_TYPE_E source,
                                    const SPECIFIC_REGION &section, qint64 from)
{
    const bool isFirstPlay = !m_player.player();
    // The player would stay paused across a seek.
    if (std::exchange(m_isPaused, false))
        resume();
    Qv_DEVICE_INFO device = QvWindowPlayer::recordOf(target);
    device.detail.timelineType = source;
    m_player.open(target, device);

    ZdrPlayerController *const controller = m_player.controller();
    if (source != VIEW_TIMELINE_SD_CARD)
        return toStatus(qv::SeekByUrl(controller, cloudHost(device, section).c_str(), from, section.endTime));

    qv::SetSeekParam(m_player.player(), {highDefinition, from, section.endTime});
    return toStatus(isFirstPlay ? qv::PreparePlayerEx(controller, "", from, section.endTime)
                                : qv::Seek(controller, from, section.endTime));
}

bool QvPlaybackController::pause()
{
    const bool success = qv::PausePlay(m_player.controller());
    m_isPaused |= success;
    return success;
}

bool QvPlaybackController::resume()
{
    const bool success = qv::ResumePlay(m_player.controller());
    m_isPaused &= !success;
    return success;
}

bool QvPlaybackController::setPlaybackSpeed(VIDEO_SPEED speed)
{
    const auto factor = g_videoSpeedFactors.find(speed);
    if (factor == g_videoSpeedFactors.end())
        return false;
    if (qv::SendScaleMessageWithDevice(m_player.controller(), m_player.device(), factor->second) == 0)
        return true;
    Log::error("QvPlaybackController::setPlaybackSpeed", "device {} did not take speed {}", m_player.device()->deviceId,
               int(speed));
    return false;
}

qint64 QvPlaybackController::currentTime() const
{
    return m_player.hasPicture() ? qv::GetCurrentPlaybackTime(m_player.controller()) : 0;
}

QvStatus QvPlaybackController::loadCardSections(const PlayTarget &target, qint64 start, qint64 end,
                                                std::vector<SPECIFIC_REGION> &sections)
{
    // A device that has not been watched live has no token yet. The stream renews one that has ended.
    if (!QvWindowPlayer::recordOf(target).detailValid)
        DeviceStatusHelper().getDeviceDetailInfo(target.deviceId);
    const Qv_DEVICE_INFO device = QvWindowPlayer::recordOf(target);

    // The camera lists a limited number of sections at a time.
    int result = 0;
    bool hasMore = true;
    for (qint64 from = start; hasMore;) {
        KESH::_TCP_OUTTIMELINEPARAM list{};
        result = qv::GetSdCardSectionList(&device, "", from, end, &list);
        qint64 listedUntil = from;
        for (int i = 0; result == 0 && i < list.sectioncount; ++i) {
            const auto &section = list.sections[i];
            if (section.endtime <= from)
                continue; // the former list ended with it
            sections.push_back({section.starttime, section.endtime, 0, 0, {}, 0});
            listedUntil = std::max<qint64>(listedUntil, section.endtime);
        }
        hasMore = list.hasmore != 0 && listedUntil > from;
        from = listedUntil;
        qv::ReleaseSdCardSectionList(&list);
    }

    // Without a player nobody else would close the connection that the query has opened.
    if (!m_player.player())
        qv::RemoveSession(ZdrSessionManager::KeyOf(device).c_str());
    return result;
}
