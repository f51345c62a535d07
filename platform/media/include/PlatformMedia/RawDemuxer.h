#pragma once

#include <PlatformMedia/RawPacket.h>

#include <deque>

namespace media {

// Frames come in the order of decoding. With B-frames, the times at which they are shown don't rise from one to the
// next. This gives each frame the next time at which one is shown, as far as that can be known before later frames have
// come. All other times stay as they are, also when the camera's clock was set.
class PLATFORMMEDIA_API RisingTimes
{
public:
    uint32_t next(uint32_t time);

private:
    std::vector<uint32_t> m_latest; // rising; one, and another for each frame by which the decoding is ahead
    uint32_t m_secondLatest = 0;    // when the latest one came
    uint32_t m_interval = 0;        // between two frames
    uint32_t m_last = 0;            // the last result
};

// Turns raw packets into samples. The first sample is a key frame at time 0, and time never jumps: a gap or a clock
// that was set back shows only in the samples' UTC. Static periods become repeated key frames.
class PLATFORMMEDIA_API RawDemuxer
{
public:
    enum Origin { StreamBuffer, RawFile };
    explicit RawDemuxer(Origin origin) : m_origin(origin) {}

    void append(const uint8_t *data, size_t size) { m_parser.append(data, size); }

    // Nothing when more bytes are needed.
    std::optional<Sample> next();

    // The bytes that follow are another file, whose first key frame was taken at `utc`.
    void beginFile(int64_t utc);

    // What the last configuration packet announced; null for a stream without sound.
    const std::shared_ptr<const Format> &audioFormat() const { return m_audioFormat; }

    // Whether the camera has marked the end of a playback.
    bool hasEnded() const { return m_hasEnded; }

private:
    void process(RawPacket packet);
    void readConfig(const RawPacket &packet);
    void addVideo(RawPacket packet);
    void addStaticPeriod(const RawHeader &header);
    void addAudio(RawPacket packet);
    void updateVideoFormat(const Bytes &keyFrame);
    void closeGapAfterKeptVideo(uint32_t cameraTime);
    void placeVideo(Sample sample, uint32_t cameraTime);
    int64_t toStreamTime(uint32_t cameraTime) const;

    Origin m_origin;
    RawPacketParser m_parser;
    std::deque<Sample> m_ready;
    bool m_hasEnded = false;

    std::optional<uint32_t> m_videoCodec;
    Bytes m_announcedParameterSets;
    std::shared_ptr<const Format> m_videoFormat, m_audioFormat;
    bool m_needsKeyFrame = true;
    std::optional<Sample> m_lastKeyFrame;

    RisingTimes m_videoTimes;
    std::optional<Sample> m_lastVideo;
    uint32_t m_lastCameraTime = 0; // of m_lastVideo
    int64_t m_closedGap = 0;       // before the next frame
    int64_t m_repeatedLength = 0;  // by which the last key frame was older than the frame before it
    int m_framesOfKeyTime = 0;     // the last key frame and those with its time, as long as no other has come
    bool m_isNewSegment = false;
    int64_t m_nextKeyFrameUtc = 0;
};

} // namespace media
