#pragma once

#include "globals/VideoTypes.h"
#include "records/DeviceFactoryType.h"

#include <QPoint>
#include <QSize>
#include <qwindowdefs.h>

#include <functional>
#include <optional>

// The status of a recording whose file cannot be written, as on a full disk.
constexpr QvStatus recordNotWritten = PLAY_ERROR_ENGINE_BASE + 60606;

// The own family's code for a stream from which nothing arrives. It has a text for the operator.
constexpr QvStatus noVideoData = PLAY_ERROR_ENGINE_BASE + 60007;

// Which of the two players shows a device.
enum class PlayerFamily { Own = 1, Second = 2 };

// Nothing for devices without video, such as smoke sensors.
constexpr std::optional<PlayerFamily> playerFamilyOf(int deviceFamily)
{
    if (isOwnFamily(deviceFamily))
        return PlayerFamily::Own;
    if (deviceFamily == DEVICE_FACTORY_CRESK || deviceFamily == DEVICE_FACTORY_JX)
        return PlayerFamily::Second;
    return std::nullopt;
}

// The course of saving a period of a playback to a file. Called on any thread, and must return at once.
struct SaveReports
{
    std::function<void(qint64 savedMs)> progress;
    std::function<void(bool isSuccess)> end;
};

// What a controller is to show, and where.
struct PlayTarget
{
    QString deviceId;
    int deviceFamily = -1;
    int windowIndex = -1;
    WId window = 0;
    QString sessionTag; // differs per window and mode, so that two windows of one camera have separate streams

    // Reports the player's status, with an error code for FAILED and RETRYING. Returns at once and may be called on any
    // thread, also inside the player's callback. Reports that come too late are dropped.
    std::function<void(PLAY_STATUS_E status, int code)> report;

    // Called in the same way by a player that stretches its frames, so that its window can be given their proportions.
    std::function<void(QSize size)> reportFrameSize;

    // Called in the same way when a playback has gone on with the section of prepareNext.
    std::function<void()> reportNextSection;

    // Called in the same way when a live view has skipped what its line could not deliver in time.
    std::function<void()> reportSlowLine;
};

// Translates the commands of a video window into calls of one player. All rules (state, retries, usage records, file
// names) are in PlaySession and the classes derived from it. Every member is called on the window's worker thread, one
// at a time, and may block.
// A controller is used for one device after another.
class AbstractPlayController
{
public:
    virtual ~AbstractPlayController() = default;

    // Ends the play, also one that failed to start. Recording and talk have been ended before.
    virtual void stop() = 0;

    // 0 to 100; 0 mutes. Called again whenever the picture starts.
    virtual void setVolume(int volume) = 0;

    // These return when the file is opened, closed and written, respectively. The own family records MP4 only.
    virtual QvStatus startRecord(const QString &file) = 0;
    virtual QvStatus stopRecord() = 0;
    virtual QvStatus screenShot(const QString &file) = 0;

    // Whether the last recording could not be written, as on a full disk. It may still be running.
    virtual bool hasRecordingFailed() const { return false; }

    // Digital zoom. `scale` is 1 for the whole picture; points are in the window's pixels.
    virtual void zoomPicture(float /*scale*/, QPoint /*centre*/) {}
    virtual void dragPicture(QPoint /*from*/, QPoint /*to*/) {}
};
