#pragma once

#include "video/controllers/AbstractPlayController.h"

#include <QList>

#include <functional>

// The status of a talk that did not start because the computer has no microphone.
constexpr QvStatus talkWithoutMicrophone = -2;

// The status of a talk that ended because the connection to the camera was lost.
constexpr QvStatus talkDisconnected = -3;

// The live view of one player family.
class AbstractPreviewController : public AbstractPlayController
{
public:
    // Starts the stream; the outcome is reported through the target. `url` is the live address of a device of the
    // second family. A result other than 0 is the error code of a start that failed at once.
    virtual QvStatus startPreview(const PlayTarget &target, const QString &url) = 0;

    virtual QvStatus setTalk(bool start) = 0;

    // Why a running talk can't go on, else 0.
    virtual QvStatus talkFailure() const { return 0; }

    virtual void changePtz(PTZ_DIRECTION direction, bool pressed, bool isShortClick) = 0;

    virtual QList<VIDEO_QUALITY> supportedQualities() const = 0;

    // Returns a request that changes the quality and says whether the device has accepted it. Any thread may run it,
    // since it may take long, and also after the player has stopped.
    virtual std::function<bool()> qualityRequest(VIDEO_QUALITY quality) const = 0;

    // The device has accepted the request, so that older video is not worth waiting for.
    virtual void qualityChanged() {}
};
