#pragma once

#include "Transcoders.h"
#include "VideoClock.h"

struct AVFormatContext;
struct AVStream;

namespace vosk {

struct WaterMark
{
    std::int64_t startTime = 0;
    std::string fontPath;
};

// One MP4 file from its first key frame on. Not thread-safe.
class Mp4File
{
public:
    Mp4File(std::uint64_t firstKeyFrameTime, std::function<void(std::uint64_t)> onProgress)
        : m_clock(firstKeyFrameTime), m_onProgress(std::move(onProgress))
    {
    }
    ~Mp4File();

    // Writes the header. Returns 0 or a MuxerError; a failure leaves no file.
    int open(const std::string &name, const InputStreams &input, const std::optional<WaterMark> &waterMark,
             bool hasFragments);
    void process_frame(const TavPacket &packet);
    // Writes the trailer and closes the file.
    void finish();

    // Whether something could not be stored, as on a full disk.
    bool hasFailed() const { return m_hasFailed; }

private:
    int addStreams(const InputStreams &input, const std::optional<WaterMark> &waterMark);
    AVStream *addStream(const AVCodecParameters &parameters, const AVCodecContext *encoder);
    void addVideo(const TavPacket &packet);
    void addAudio(const TavPacket &packet);
    void writeEncodedAudio(AVPacket &packet);
    void write(AVPacket &packet, const AVStream &stream, AVRational timeBase);

    AVFormatContext *ofmt_ctx = nullptr;
    AVStream *m_video = nullptr;
    AVStream *m_audio = nullptr;
    std::optional<WaterMarker> m_waterMarker;
    std::optional<AudioTranscoder> m_audioTranscoder;

    VideoClock m_clock;
    const std::function<void(std::uint64_t)> m_onProgress;
    int m_frameDuration = 0;
    std::int64_t m_lastAudioTime = -1;
    bool m_hasFailed = false;
};

} // namespace vosk
