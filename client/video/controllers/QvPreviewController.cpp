#include "QvPreviewController.h"

#include <Tervain/MMNotificationClient.h>

QvStatus QvPreviewController::startPreview(const PlayTarget &target, const QString &)
{
    m_player.close();
    m_player.open(target, QvWindowPlayer::recordOf(target));
    if (!qv::PreparePlayer(m_player.controller(), m_player.device()))
        return PLAY_ERROR_GENERAL;
    qv::EnableDisplayOptimize(m_player.controller(), 1);
    return 0;
}

QvStatus QvPreviewController::setTalk(bool start)
{
    const Qv_DEVICE_INFO *const device = m_player.device();
    if (!start)
        return qv::EndAudioTalk(device);
    if (!qv::IsAudioTalkInitialized(device)) {
        if (const int result = qv::InitAudioTalk(device, m_player.controller()); result != 0)
            return result;
    }
    const int result = qv::StartAudioTalk(device, m_player.player());
    return result == 0 || Base::CMMNotificationClient::CheckAudioInputDevice() ? result : talkWithoutMicrophone;
}

QvStatus QvPreviewController::talkFailure() const
{
    if (qv::IsMicrophoneUnplugged(m_player.device()))
        return talkWithoutMicrophone;
    // When two clients begin at the same moment, both are accepted at first.
    return toStatus(!qv::IsCameraBusy(m_player.device()));
}

void QvPreviewController::changePtz(PTZ_DIRECTION direction, bool pressed, bool isShortClick)
{
    const auto code = g_ptzCodes.find(pressed ? direction : PTZ_NONE);
    if (code == g_ptzCodes.end())
        return;
    const QvPtzKind kind = !pressed ? QV_PTZ_MOVE_STOP : isShortClick ? QV_PTZ_STEP : QV_PTZ_MOVE;
    qv::setPtzPostion({m_player.device(), kind, code->second, {}});
}

QList<VIDEO_QUALITY> QvPreviewController::supportedQualities() const
{
    const Qv_DEVICE_INFO &device = *m_player.device();
    QList<VIDEO_QUALITY> qualities{VIDEO_QUALITY_SD, VIDEO_QUALITY_HD};
    if (device.abilities.support4k) // the others only have HD on or off
        qualities << VIDEO_QUALITY_UC;
    return qualities;
}

std::function<bool()> QvPreviewController::qualityRequest(VIDEO_QUALITY quality) const
{
    return [quality, device = *m_player.device()] { return qv::setDeviceVideoClarity(&device, quality); };
}
