#include "AutomaticQuality.h"

#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlAdapter.h"

#include <Brannock/PlayerConfig.h>
#include <PlatformOs/Folders.h>

AutomaticQuality::AutomaticQuality(VideoManager *manager)
    : QObject(manager)
    , m_manager(manager)
    , m_formerQualities(QString::fromStdString(os::writableFolder()) + "/config/former_qualities.ini",
                        QSettings::IniFormat)
{
    // Windows start and stop in bursts, and the counts in between mean nothing.
    m_settleTimer.setSingleShot(true);
    m_settleTimer.setInterval(300);
    connect(&m_settleTimer, &QTimer::timeout, this, &AutomaticQuality::apply);
}

void AutomaticQuality::onStatusChange(int window, PLAY_STATUS_E status)
{
    if (status == PLAY_STATUS_STOPPED)
        m_windows[window] = {};
    scheduleUpdate();
}

void AutomaticQuality::onSlowLine(int window)
{
    m_windows[window].hasSlowLine = true;
    m_windows[window].target.reset(); // the user may have raised the quality since the last switch
    scheduleUpdate();
}

void AutomaticQuality::scheduleUpdate()
{
    if (!m_settleTimer.isActive())
        m_settleTimer.start();
}

void AutomaticQuality::apply()
{
    if (qv::CheckAutoHDSD() == 0)
        return;
    // A failed view counts: it loads again every minute, and the others would change their quality each time.
    int windowCount = 0;
    for (int index = 0; index < g_wallWindowCount; ++index)
        windowCount += m_manager->getVideoCtrlAdapter(index)->playState(VIDEO_MODE_LIVE).isStarted();
    const bool isCrowded = windowCount > int(qv::GetSplitModeToHDSD());

    for (int index = 0; index < g_wallWindowCount; ++index) {
        const auto adapter = m_manager->getVideoCtrlAdapter(index);
        const PlayState state = adapter->playState(VIDEO_MODE_LIVE);
        Window &window = m_windows[index];
        const bool isLowered = isCrowded || window.hasSlowLine;
        const VIDEO_QUALITY target = isLowered ? VIDEO_QUALITY_SD : VIDEO_QUALITY_HD;
        const VIDEO_QUALITY quality = state.controls.quality;
        const bool isPlaying = state.controls.playStatus == PLAY_STATUS_PLAYING;
        const int former = isPlaying ? m_formerQualities.value(state.deviceId).toInt() : 0;
        if (former && !isLowered && !window.requested && quality != VIDEO_QUALITY_SD)
            m_formerQualities.remove(state.deviceId); // it is back, or the user has chosen another
        // Many programs cannot play a file whose picture changes its size.
        if (!isPlaying || state.controls.recording || window.target == target)
            continue;
        window.target = target;
        const bool isAffected =
            isLowered ? quality == VIDEO_QUALITY_HD || quality == VIDEO_QUALITY_UC : quality == VIDEO_QUALITY_SD;
        const bool isOffered = former && state.qualities.contains(VIDEO_QUALITY(former));
        const VIDEO_QUALITY wanted = isLowered || !isOffered ? target : VIDEO_QUALITY(former);
        if (isAffected && state.qualities.contains(wanted)) {
            if (isLowered && !window.hasSlowLine)
                m_formerQualities.setValue(state.deviceId, int(quality));
            window.requested = wanted;
            adapter->setVideoQuality(wanted);
        }
    }
}
