/*
 * Plays a camera's live view through the shared window player and passes its turning and quality
 * commands to JxNetManager. startPreview() stores the device id that the other methods use, so it
 * has to run before them. Work that runs later copies the id, and so stays with the camera it was
 * made for.
 */
#include "JxPreviewController.h"

#include "records/JxDeviceAbilitySet.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"

#include <QElapsedTimer>

namespace {

constexpr int longestPtzDelayMs = 1000; // a later move would surprise the operator

} // namespace

QvStatus JxPreviewController::startPreview(const PlayTarget &target, const QString &url)
{
    m_deviceId = target.deviceId;
    return m_player.open(target, url, false);
}

void JxPreviewController::changePtz(PTZ_DIRECTION direction, bool pressed, bool isShortClick)
{
    const auto text = g_ptzTexts.find(direction);
    if (text == g_ptzTexts.end())
        return;
    // Counts from the operator's action, not from the moment the queue gets to it. A press that
    // has waited 1500 ms behind a slow request is dropped, while a release is sent however late it
    // is.
    QElapsedTimer age;
    age.start();
    m_ptzQueue.post([=, deviceId = m_deviceId, direction = text->second] {
        const auto send = [&](const char *action) {
            return JxNetManager::Instance()->setDevicePtz(deviceId, action, direction, isShortClick ? "0" : "1") == 0;
        };
        if (!pressed)
            send("stop") || send("stop"); // a camera that does not hear of it goes on turning
        else if (!age.hasExpired(longestPtzDelayMs))
            send("start");
    });
}

QList<VIDEO_QUALITY> JxPreviewController::supportedQualities() const
{
    JxHttpData *const session = JxHttpData::Instance();
    const QMutexLocker lock(&session->m_mutex);
    QList<VIDEO_QUALITY> qualities;
    // Read under the session's lock. A device without an entry gives an empty list.
    if (const auto abilities = session->m_deviceAbilities.value(m_deviceId)) {
        for (const int code : abilities->videoQualityCodes())
            qualities.append(VIDEO_QUALITY(code));
    }
    return qualities;
}

std::function<bool()> JxPreviewController::qualityRequest(VIDEO_QUALITY quality) const
{
    return [quality, id = m_deviceId] { return JxNetManager::Instance()->setVideoQuality(id, quality) == 0; };
}
