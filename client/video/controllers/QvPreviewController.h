#pragma once

#include "video/controllers/AbstractPreviewController.h"
#include "video/controllers/QvPlayController.h"

// Live view of the own device families.
class QvPreviewController : public QvPlayController<AbstractPreviewController>
{
public:
    QvStatus startPreview(const PlayTarget &target, const QString &url) override;
    QvStatus setTalk(bool start) override;
    QvStatus talkFailure() const override;
    void changePtz(PTZ_DIRECTION direction, bool pressed, bool isShortClick) override;
    QList<VIDEO_QUALITY> supportedQualities() const override;
    std::function<bool()> qualityRequest(VIDEO_QUALITY quality) const override;
};
