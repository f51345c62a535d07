/*
 * Signals each click on a quality, and works out anew which qualities are offered when the current
 * window changes.
 */
#include "WgtSelectVideoQuality.h"

#include "video/VideoManager.h"

#include <Tervain/Logger.h>

WgtSelectVideoQuality::WgtSelectVideoQuality(QWidget *parent)
    : ChoiceList(parent, "WgtSelectVideoQuality",
                 {VIDEO_QUALITY_LD, VIDEO_QUALITY_SD, VIDEO_QUALITY_HD, VIDEO_QUALITY_UC},
                 &GlobalObj::GetVideoQualityName)
{
    // Also for the checked one: the camera has one quality for all viewers, and another of them may have changed it.
    connect(m_group, &QButtonGroup::idClicked, this,
            [this](int quality) { emit signalSwitchVideoQuality(VIDEO_QUALITY(quality)); });
    connect(VideoManager::Instance(), &VideoManager::signalCurVideoIndexChange, this,
            &WgtSelectVideoQuality::onCurrentVideoIndexChange);
}

void WgtSelectVideoQuality::setVideoQuality(int quality)
{
    Log::info("WgtSelectVideoQuality::setVideoQuality", "SetVideoQuality: {}", quality);
    // Silent, because this shows a quality that is already set; only a click asks for another.
    checkSilently(quality);
}

void WgtSelectVideoQuality::updateSupportQuality()
{
    const VideoManager *manager = VideoManager::Instance();
    // This one is offered in any case, and alone while the device type is -1.
    QList<VIDEO_QUALITY> supported{VIDEO_QUALITY_SD};
    if (manager->currentDeviceFactoryType() != -1)
        supported += VideoManager::getSupportVideoQualities(manager->curVideoIndex());
    // Goes through all four, so that no button keeps its state from the window before.
    for (const VIDEO_QUALITY quality : {VIDEO_QUALITY_SD, VIDEO_QUALITY_HD, VIDEO_QUALITY_UC, VIDEO_QUALITY_LD})
        setOffered(quality, supported.contains(quality));
}
