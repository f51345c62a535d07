#include "JxPreviewController.h"

#include "records/JxDeviceAbilitySet.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"

QvStatus JxPreviewController::startPreview(const PlayTarget &target, const QString &url)
{
    m_deviceId = target.deviceId;
    return m_player.open(target, url, false);
}

void JxPreviewController::changePtz(PTZ_DIRECTION direction, bool pressed, bool isShortClick)
{
    if (const auto text = g_ptzTexts.find(direction); text != g_ptzTexts.end()) {
        JxNetManager::GetInstance()->setDevicePtz(m_deviceId, pressed ? "start" : "stop", text->second,
                                                  isShortClick ? "0" : "1");
    }
}

QList<VIDEO_QUALITY> JxPreviewController::supportedQualities() const
{
    JxHttpData *const session = JxHttpData::GetInstance();
    const QMutexLocker lock(&session->m_mutex);
    QList<VIDEO_QUALITY> qualities;
    if (const auto abilities = session->m_deviceAbilities.value(m_deviceId)) {
        for (const int code : abilities->videoQualityCodes())
            qualities.append(VIDEO_QUALITY(code));
    }
    return qualities;
}

bool JxPreviewController::setVideoQuality(VIDEO_QUALITY quality)
{
    return JxNetManager::GetInstance()->setVideoQuality(m_deviceId, quality) == 0;
}
