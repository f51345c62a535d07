#pragma once

#include "video/adapters/CommandQueue.h"
#include "video/controllers/AbstractPreviewController.h"
#include "video/controllers/JxPlayController.h"

// The live view of cameras of families 2 and 3.
class JxPreviewController : public JxPlayController<AbstractPreviewController>
{
public:
    QvStatus startPreview(const PlayTarget &target, const QString &url) override;

    // This player has no talk channel.
    QvStatus setTalk(bool start) override { return toStatus(!start); }

    void changePtz(PTZ_DIRECTION direction, bool pressed, bool isShortClick) override;
    QList<VIDEO_QUALITY> supportedQualities() const override;
    std::function<bool()> qualityRequest(VIDEO_QUALITY quality) const override;
    void qualityChanged() override { m_player.player()->QualityChanged(); }

private:
    QString m_deviceId;
    CommandQueue m_ptzQueue{"ptz"}; // a silent service must not hold up the window's player
};
