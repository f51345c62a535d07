#pragma once

#include "video/controllers/AbstractPlayController.h"

// The playback of one player family. Times are in milliseconds since the epoch.
class AbstractPlaybackController : public AbstractPlayController
{
public:
    // Plays `section` from the time `from` to its end, then reports FINISHED. For a seek or the next section it is
    // called again without a stop, with the same device and source; reports then go to the new target.
    // A result other than 0 is the error code of a start that failed at once.
    virtual QvStatus play(const PlayTarget &target, VIEW_TIMELINE_TYPE_E source, const SPECIFIC_REGION &section,
                          qint64 from) = 0;

    // Tells some seconds ahead which section follows without a gap. A player that can go on with it by itself does so,
    // and calls reportNextSection; otherwise it reports FINISHED as usual.
    virtual void prepareNext(const SPECIFIC_REGION & /*section*/) {}

    virtual bool pause() = 0;
    virtual bool resume() = 0;
    virtual bool setPlaybackSpeed(VIDEO_SPEED speed) = 0;

    // 0 or less while the position is not known.
    virtual qint64 currentTime() const = 0;

    // The recordings on the device's memory card. May be called while nothing plays.
    virtual QvStatus loadCardSections(const PlayTarget &target, qint64 start, qint64 end,
                                      std::vector<SPECIFIC_REGION> &sections) = 0;

    // Saves a period of the source that is being played to an MP4 file. Nothing is reported after stopSave().
    virtual bool startSave(const QString & /*file*/, qint64 /*start*/, qint64 /*end*/, SaveReports) { return false; }
    virtual void stopSave() {}

    // A request to send every 20 seconds during a play, on any thread. Empty when the source needs none.
    virtual std::function<bool()> keepAliveRequest() const { return {}; }
};
