#pragma once

#include "Transcoders.h"
#include "VideoClock.h"

#include <PlatformMedia/Fragments.h>

struct AVFormatContext;
struct AVStream;

namespace muxing {

// One MP4 file from its first key frame on. Not thread-safe.
class Mp4File
{
public:
    Mp4File(const VideoClock &clock, std::function<void(uint64_t)> onProgress)
        : m_clock(clock), m_onProgress(std::move(onProgress))
    {
    }
    ~Mp4File();

    // Writes the header. A failure leaves no file.
    Failure open(const std::string &name, const InputStreams &input, const Settings &settings, bool hasFragments);
    void process_frame(const Packet &packet);
    // Writes the trailer and closes the file.
    void finish();

    // Whether something could not be stored, as on a full disk.
    bool hasFailed() const { return m_hasFailed; }

private:
    Failure addStreams(const InputStreams &input, const Settings &settings);
    AVStream *addStream(const AVCodecParameters &parameters, const AVCodecContext *encoder);
    void addVideo(const Packet &packet);
    void addAudio(const Packet &packet);
    void writeVideo(AVPacket &packet);
    void writeEncodedAudio(AVPacket &packet);
    void write_frame(AVPacket &packet, const AVStream &stream, AVRational timeBase);

    AVFormatContext *ofmt_ctx = nullptr;
    std::optional<media::Fragments> m_fragments;
    AVStream *m_video = nullptr;
    AVStream *m_audio = nullptr;
    std::optional<WaterMarker> m_waterMarker;
    std::optional<AudioTranscoder> m_audioTranscoder;

    VideoClock m_clock;
    const std::function<void(uint64_t)> m_onProgress;
    int m_frameDuration = 0;
    uint64_t m_lastVideoTime = 0;
    int64_t m_lastAudioTime = -1;
    bool m_hasFailed = false;
};

} // namespace muxing
