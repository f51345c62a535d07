#include "JxPlaybackController.h"

#include "core/QvCore.h"
#include "records/DeviceMgr.h"
#include "restmgr/JxNetManager.h"

#include <Brannock/AbortableRequests.h>

#include <QDeadlineTimer>

QvStatus JxPlaybackController::play(const PlayTarget &target, VIEW_TIMELINE_TYPE_E source,
                                    const SPECIFIC_REGION &section, qint64 from)
{
    m_target = target;
    m_sectionEnd = section.endTime;
    m_usesCard = source == VIEW_TIMELINE_SD_CARD;
    if (m_usesCard)
        return playCard(from);

    // A section with a URL is a short clip, which can only be played from its start.
    m_streamStart = section.url.isEmpty() ? from : section.startTime;
    return m_player.open(target, cloudUrl(section, from), true);
}

QString JxPlaybackController::cloudUrl(const SPECIFIC_REGION &section, qint64 from) const
{
    return !section.url.isEmpty()
               ? section.url
               : JxNetManager::Instance()->createPlayListUrl(m_target.deviceId, from, section.endTime);
}

void JxPlaybackController::prepareNext(const SPECIFIC_REGION &section)
{
    if (!m_usesCard)
        m_player.setNext(cloudUrl(section, section.startTime), section.startTime - m_streamStart);
}

QvStatus JxPlaybackController::playCard(qint64 from)
{
    m_player.close();
    m_streamStart = from;
    JxNetManager *const service = JxNetManager::Instance();
    const QString url = service->getTFLiveAddress(m_target.deviceId);
    if (url.isEmpty() || service->playTFLive(m_target.deviceId, int(from / 1000)) != 0)
        return PLAY_ERROR_RECORDINGS_UNAVAILABLE;
    return m_player.open(m_target, url, true);
}

void JxPlaybackController::stop()
{
    m_player.close();
    m_speed = 1;
    if (!std::exchange(m_usesCard, false))
        return;
    // The camera must hear of it, even if another playback is to begin, but that one does not wait for a silent
    // service.
    const AbortableRequests requests([limit = QDeadlineTimer(1000)] { return limit.hasExpired(); });
    JxNetManager::Instance()->closeTFLiveTransfer(m_target.deviceId);
}

bool JxPlaybackController::pause()
{
    if (!m_player.hasPicture() || (m_usesCard && JxNetManager::Instance()->pauseTFLive(m_target.deviceId) != 0))
        return false;
    m_player.player()->Pause();
    return true;
}

bool JxPlaybackController::resume()
{
    if (!m_usesCard) {
        m_player.player()->Resume();
        return true;
    }
    // The camera goes on from the time that it is given, so what the player has buffered would be shown twice.
    if (playCard(std::max(currentTime(), m_streamStart)) != 0)
        return false;
    m_player.setSpeed(m_speed);
    return true;
}

bool JxPlaybackController::setPlaybackSpeed(VIDEO_SPEED speed)
{
    const auto factor = g_videoSpeedFactors.find(speed);
    if (factor == g_videoSpeedFactors.end() || !m_player.player())
        return false;
    m_player.setSpeed(m_speed = factor->second);
    return true;
}

qint64 JxPlaybackController::currentTime() const
{
    if (!m_player.hasPicture())
        return 0;
    const qint64 time = m_streamStart + m_player.player()->GetCurrentTime();
    // The card's stream does not end with the section.
    if (m_usesCard && time >= m_sectionEnd)
        m_target.report(PLAY_STATUS_FINISHED, 0);
    return time;
}

QvStatus JxPlaybackController::loadCardSections(const PlayTarget &target, qint64 start, qint64 end,
                                                std::vector<SPECIFIC_REGION> &sections)
{
    const auto device = DeviceMgr::Instance()->GetDevice(target.deviceId);
    // The abilities of a device that has not been watched live are not known yet.
    if (!device->srtReplay)
        QvCore::Instance()->getDeviceAbilities(target.deviceId);
    if (!device->srtReplay)
        return PLAY_ERROR_NO_RECORDING;

    JxNetManager *const service = JxNetManager::Instance();
    std::vector<JxTimeSection> found;
    if (service->getDeviceTFInfo(target.deviceId, int(start / 1000), int(end / 1000), &found) != 0)
        return PLAY_ERROR_RECORDINGS_UNAVAILABLE;
    for (const JxTimeSection &section : found)
        sections.push_back({section.startTime, section.endTime, 0, 0, {}, 0});
    return 0;
}

std::function<bool()> JxPlaybackController::keepAliveRequest() const
{
    if (!m_usesCard)
        return {};
    return [deviceId = m_target.deviceId] {
        const auto keep = [&] { return JxNetManager::Instance()->keepTFLiveAddress(deviceId) == 0; };
        return keep() || keep(); // the stream would end before the next one
    };
}
