#pragma once

#include <Ardley/DisplayTypes.h>
#include <Ardley/GlobalConfiger.h>
#include <Ardley/Results.h>
#include <Quillan/QuillanSplitter.h>

#include <optional>

class ITessaryReader;

namespace vosk {

class DisplayConfig;
class IVoskAVReader;
struct VideoFrame;

enum SourceType : std::int32_t {
    SOURCE_TYPE_UNKNOWN = 0,
    SOURCE_TYPE_LIVE = 1,
    SOURCE_TYPE_PLAYBACK = 2,
    SOURCE_TYPE_FAST_PLAYBACK = 3,
};

// One open source: its splitter, and the two readers that decode from it.
// The player thread reads and seeks; any thread may ask for information and set options. Nothing else may run during
// Open, Close and Clear.
class CVoskDemuxer : public GlobalConfigObserver
{
public:
    CVoskDemuxer();
    ~CVoskDemuxer() override;

    int Open(const char *url);
    int Close();
    void Clear();
    int Reset();
    int FlushReaders();
    int SwitchDataSource(const char *url);
    int PushMediaData(const std::uint8_t *data, std::uint32_t length);

    // These three load the readers when the source was still opening at Open.
    int GetClipInfo(_tag_clip_info *info);
    int GetVideoInfo(_tag_video_info *info);
    int GetAudioInfo(_tag_audio_info *info);
    // May be called from inside a source event.
    QuillanRecordingFormat GetRecordingFormat();
    // Nothing unless the source is live.
    std::optional<QuillanArrival> GetArrival();
    int IsSeekable();
    int GetSourceControl(IQuillanSourceControl **control);

    int ReadVideoFrame(const std::shared_ptr<VideoFrame> &frame);
    int ReadAudioFrame(std::uint8_t *buffer, std::int32_t capacity, std::int32_t *size, std::uint32_t *time,
                       std::uint32_t *span);
    // `time` becomes the position that was reached.
    int SeekVideo(std::uint32_t *time);
    int SeekAudio(std::uint32_t *time);
    int Snapshot(_tagVoskSnapshotInfo **request);

    int GetConfig(unsigned id, void *value);
    int SetConfig(unsigned id, void *value);
    void GlobalConfigObserverUpdate(unsigned id, void *value) override;

private:
    using VideoReader = std::shared_ptr<IVoskAVReader>;

    int LoadQuillan(const char *url);
    int LoadReader();
    int LoadThessow();
    VideoReader CreateThessow();
    VideoReader NewVideoReader(int kind);
    int ConfigThessow(IVoskAVReader &reader);
    int LoadTessary();
    int SwitchToSoftwareReader();
    void RefreshVideoSize(IVoskAVReader &reader);
    int CheckSeek(std::uint32_t time, bool isVideo);

    int GetSplitterConfig(unsigned id, void *value);
    int SetSplitterConfig(unsigned id, void *value);
    int GetVideoConfig(unsigned id, void *value);
    int SetVideoConfig(unsigned id, void *value);
    int SetAudioConfig(unsigned id, void *value);
    int GetPosition(std::uint32_t &position);
    int GetAudioBufferSize(std::int32_t &size);
    int GetVideoBufferSize(std::uint32_t &size);

    // Set before Open.
    GlobalConfiger *m_hGlobalConfig = nullptr;
    DisplayConfig *m_displayConfig = nullptr;

    std::mutex m_splitterMutex; // held around calls of the splitter, by the readers too
    IQuillanSplitter *m_splitter = nullptr;
    std::atomic<bool> m_isOpened{false};

    std::mutex m_loadMutex; // lets only one thread load the readers
    std::atomic<bool> m_areReadersLoaded{false};
    Guarded<VideoReader> m_videoReader;
    std::atomic<ITessaryReader *> m_audioReader{nullptr};
    std::atomic<bool> m_isHardwareUsable{true};
    std::atomic<bool> m_isSeekable{false};
    std::atomic<std::uint32_t> m_dwCodecErrSet{0};

    Guarded<_tag_clip_info> m_ClipInfo;
    Guarded<_tag_video_info> m_VideoParam;
    Guarded<_tag_audio_info> m_audioInfo;
    Guarded<DisplayParam> m_displayParam;
    Guarded<PlayerMode> m_playerMode;
    std::atomic<float> m_forwardFactor{1.0f};
    std::atomic<void *> m_timeManager{nullptr};
    std::atomic<bool> m_bIsPlaybackTimeline{false};
    std::atomic<std::int32_t> m_SourceType{SOURCE_TYPE_UNKNOWN};

    // Used by the reading thread only.
    bool m_isFirstFramePending = true;
    int m_resLastReadVideoFrame = VERR_NONE;
};

} // namespace vosk
