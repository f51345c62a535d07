#pragma once

#include <Quillan/QuillanSplitter.h>
#include <SourceFeeds/Feed.h>

namespace quillan {

using namespace feeds;

// Null for a missing track.
struct Tracks
{
    FormatPointer video, audio;
};

struct SourceStatus
{
    QuillanSourceStatus status = Vosk_SOURCE_PLAY_STATUS_DATA_READY;
    uint32_t percent = 100;
    int error = 0;
};

class RecordingTap;

// Where a splitter's samples come from. Any thread may call it. Results are those of <Ardley/Results.h>.
class Source
{
public:
    virtual ~Source() = default;

    // The formats that the source begins with. Nothing while it is opening.
    virtual std::optional<Tracks> tracks() = 0;
    // 0 when not known.
    virtual int64_t duration() const { return 0; }
    virtual bool isLive() { return false; }
    virtual SourceStatus status() { return {}; }
    virtual std::optional<QuillanArrival> arrival() { return {}; } // of a live source

    // The tap through which a source passes its samples on to the recorder, as they arrive. Null when what is read is
    // recorded.
    virtual RecordingTap *recording() { return nullptr; }

    // The size of the next sample of a track; 0 when none is there.
    virtual size_t nextSize(Sample::Kind kind) = 0;
    // Consumes the next sample. The video track includes the detections.
    virtual int read(Sample::Kind kind, Sample &sample) = 0;

    virtual int64_t position() = 0;
    virtual int nextKeyFrame(uint32_t &time) = 0;
    virtual int seek(uint32_t &time) = 0;

    virtual void setPaused(bool) {}
    virtual void stop() {}
};

} // namespace quillan
