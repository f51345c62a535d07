#pragma once

#include "globals/VideoTypes.h"

#include <optional>

// What a live view needs to know before its player starts.
struct LiveSource
{
    QvStatus status = 0; // a PlayError when the device cannot be played
    QString url;         // second family only
    VIDEO_QUALITY quality = VIDEO_QUALITY_HD;
    bool isFromService = true; // false for what was known before, and when no service has responded
};

struct Recordings
{
    QvStatus status = 0;
    std::vector<SPECIFIC_REGION> sections;
    std::vector<SPECIFIC_REGION> events;
    bool lacksEvents = false; // a request for them has failed
};

// The cloud requests of the video windows, by device family. Every member blocks and may be called on several worker
// threads at once. Times are in milliseconds since the epoch.
class PlayService
{
public:
    virtual ~PlayService() = default;

    // For the moment at which the operator begins to choose a device: opens connections to the services that its play
    // asks. Returns at once. GUI thread only.
    virtual void prepareConnections();

    // Fills the record of a device that is only known by its id, because the device tree has not loaded it. False when
    // the service did not respond.
    virtual bool lookUpIfUnknown(const QString &deviceId);

    // Tells the time zone of a device that has not been watched yet, if its service knows it.
    virtual void readMissingDetails(const QString &deviceId);

    // Refreshes the device's record. With `skipQuery`, details that are only read from the service are not asked for.
    virtual LiveSource refreshDevice(const QString &deviceId, bool skipQuery);

    // What was known of a device that could be played a while ago. Does not block. Nothing for those that need a
    // request before each start.
    virtual std::optional<LiveSource> knownSource(const QString &deviceId);
    virtual void keepLiveAddress(const QString &deviceId);

    // Without the events, which may take long: see searchEvents.
    // Only the sections of family 2 have URLs; the controllers make the others.
    virtual Recordings loadCloudRecordings(const QString &deviceId, qint64 start, qint64 end);
    virtual Recordings searchEvents(const QString &deviceId, qint64 start, qint64 end);
    virtual int cloudStorageDays(const QString &deviceId); // -1 when it is not known
};
