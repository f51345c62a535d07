#pragma once

#include "AiDataList.h"

#include <Ardley/Results.h>
#include <PlatformMedia/Ffmpeg.h>
#include <Thessow/VoskAVReader.h>

#include <deque>

namespace vosk {

// The video reader. It always decodes in software, and draws through display::VideoWindow. In fish-eye mode it does not
// draw, but hands its frames to the player in a SharedFrame.
class CVoskWinThessow final : public IVoskAVReader
{
public:
    ~CVoskWinThessow() override;

    // VoskWinThessow.cpp
    int Open(IQuillanSplitter *splitter) override;
    int Close() override;
    int Initialize(IQuillanSplitter *splitter) override;
    int Uninitialize() override;
    int Flush() override;
    int Seek(uint32_t *time) override;
    int GetAudioInfo(_tag_audio_info *) override { return VERR_NONE; }
    int ReadAudioFrame(uint8_t *, int32_t, int32_t *, uint32_t *, uint32_t *) override { return VERR_NONE; }
    int Reserved() override { return VERR_NONE; }

    // VoskWinThessow_reading.cpp
    int ReadVideoFrame(std::shared_ptr<VideoFrame> frame) override;

    // VoskWinThessow_options.cpp
    void GlobalConfigObserverUpdate(unsigned id, void *value) override;
    int GetVideoInfo(_tag_video_info *info) override;
    int SetConfig(uint32_t id, void *value) override;
    int GetConfig(uint32_t id, void *value) override;

    // VoskWinThessow_drawing.cpp
    int Snapshot(_tagVoskSnapshotInfo **request) override;

private:
    // A compressed frame in m_buffer.
    struct Packet
    {
        int32_t size = 0;
        uint32_t time = 0;
        uint32_t span = 0;
        uint32_t isKey = 0;
        bool isBeforeTarget = false; // of an exact seek: decoded, but not shown
        int64_t number = 0;
    };

    std::unique_lock<std::mutex> lockSplitter() const;
    bool isLive() const;
    int readStreamInfo();
    int LoadDecoder();
    int Init(uint32_t codec);
    int InitHSWDecoder(const AVCodec &codec);
    void UninitHSWDecoder();
    int AnalyzeVideoSpecData();
    int rebuildDecoder();
    void Reset();

    int readPacket(Packet &packet);
    void consumeSeekRemainder(Packet &packet);
    int decodeNext();
    int decodeAfterKeyFrame(Packet packet);
    int DecodeFrame(const uint8_t *data, size_t size, int64_t number = AV_NOPTS_VALUE);
    int receiveFrame();
    Packet takePacketOf(const AVFrame &frame);
    void deliver(const Packet &packet, VideoFrame &frame);

    bool attachWindow();
    void DrawFrame(const AVFrame &frame);

    // Set before Open.
    GlobalConfiger *m_config = nullptr;
    std::mutex *m_splitterMutex = nullptr;

    // Used by the reading thread only.
    IQuillanSplitter *m_splitter = nullptr;
    _tag_clip_info m_clipInfo;
    media::Owned<AVCodecContext> m_decoder;
    media::Owned<AVFrame> m_decoded{av_frame_alloc()};
    std::vector<uint8_t> m_buffer;
    int64_t m_seekRemainder = 0;   // the part of a seek that the splitter did not reach, in ms
    std::deque<Packet> m_decoding; // whose frames the decoder has not returned yet, oldest first
    int64_t m_nextNumber = 0;      // of a packet
    int m_ending = 0;              // why no more packets come, while the decoder's last frames are fetched
    bool m_isAtEnd = false;
    bool m_hasSeenKeyFrame = false;
    bool m_hasSourceChanged = false;
    bool m_userWantsHardware = false;
    int m_ignoredErrors = 0;
    SharedFrame m_sharedFrame;

    Guarded<_tag_video_info> m_videoInfo;
    Guarded<DecodeCounters> m_statistics;
    Guarded<DisplayParam> m_displayParam;
    std::atomic<bool> m_isKeyFrameSeek{true};
    std::atomic<bool> m_isChangePending{false}; // of the fish-eye mode; outlasts seeks, as the player must hear of it
    std::atomic<bool> m_isFishEye{false};
    std::atomic<uint32_t> m_lastFrameTime{0};
    AiDataList m_aiData;

    std::mutex m_drawMutex; // guards the members below, and the content of m_frame against other threads
    const media::Owned<AVFrame> m_frame{av_frame_alloc()}; // the last decoded frame; the player keeps its address
    media::Owned<AVFrame> m_shownFrame;
    std::unique_ptr<display::VideoWindow> m_window;
    WindowHandle m_windowHandle = nullptr; // that m_window was attached to
    bool m_isDisplayShown = true;
};

} // namespace vosk
