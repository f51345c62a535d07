#pragma once

#include <Jorvale/TavPacket.h>
#include <PlatformMedia/RawPacket.h>
#include <PlatformMedia/RecordingClock.h>
#include <Ylsted/RawDataDownloadParam.h>

#include <fstream>
#include <optional>

namespace vosk {

// Reads the packets of a file of raw data. It makes the times of the raw files in it continuous, and repeats the last
// key frame through static periods.
class TavVDemuxer
{
public:
    enum ReadError { EndOfFile = -1, Damaged = -2, NotOpen = -3 };

    // The start times of `rawList` place the raw files on the timeline. Without it each follows the one before.
    explicit TavVDemuxer(const std::vector<RawDataItem> &rawList);

    // 0 when the file names its codecs, else -1.
    int Open(const std::string &path);

    // The size of the payload, or a ReadError. Configuration packets are consumed here.
    int ReadPacket(TavPacket &packet);

    TavCodecID videoCodec() const { return TavCodecID(m_videoCodec); }
    TavCodecID audioCodec() const { return TavCodecID(m_audioCodec); }
    bool hasSound() const { return m_audioCodec != media::NoCodec; }

    // The parameter sets as of the last key frame.
    TavPacket GetVideoConfigPacket() const;
    const std::optional<TavPacket> &audioConfig() const { return m_audioConfig; }

private:
    struct Timing
    {
        std::optional<TavPacket> keyFrame;
        std::int64_t lastVideoTime = 0;
        std::int64_t offset = 0; // of the segment
        std::int64_t segmentStart = 0;
        std::size_t nextSegment = 0;

        std::optional<media::RecordingClock> clock; // from the segment's first frame on, which has the time clockStart
        std::uint32_t clockStart = 0;
        std::int64_t delay = 0, earlierDelay = 0; // by changes of the camera's clock, in this segment and before

        int staticDuration = 0; // what is left of it
        std::uint32_t staticTime = 0;
    };

    int readRaw(media::RawHeader &header, media::Bytes &payload);
    void readConfig(const media::RawHeader &header, const media::Bytes &payload);
    void UpdateParameterSets(const media::Bytes &keyFrame);
    void beginSegment();
    std::uint32_t place(const media::RecordingClock::Packet &packet);
    int repeatKeyFrame(TavPacket &packet);

    std::ifstream m_file;
    std::vector<std::int64_t> m_segmentStarts;
    std::uint32_t m_videoCodec = 0, m_audioCodec = 0;
    std::optional<TavPacket> m_audioConfig;
    std::map<int, media::Bytes> m_parameterSets; // by NAL unit type, which is also their order in a stream
    Timing m_timing;
};

} // namespace vosk
