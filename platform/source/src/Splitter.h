#pragma once

#include "RecordingTap.h"
#include "Source.h"

#include <mutex>

namespace quillan {

// The splitter's interface on top of a Source: formats and their changes, buffers, and the recorder's copy of the
// frames.
class Splitter final : public IQuillanSplitter, private IQuillanSourceControl
{
public:
    ~Splitter() override;

    int Open(const char *url) override;
    int Close() override;
    int Reset() override;
    int GetClipInfo(vosk::_tag_clip_info *info) override;
    int GetAudioInfo(vosk::_tag_audio_info *info) override;
    int GetVideoInfo(vosk::_tag_video_info *info) override;
    int ReadAudioFrame(uint8_t *buffer, int32_t capacity, int32_t *size, uint32_t *time, uint32_t *span) override;
    int ReadVideoFrame(uint8_t *buffer, int32_t capacity, int32_t *size, uint32_t *time, uint32_t *span,
                       uint32_t *keyFrame) override;
    int Seek(uint32_t mode, uint32_t *time) override;
    int IsSeekable() override;
    int GetSourceControl(IQuillanSourceControl **control) override;
    int GetConfig(uint32_t id, void *value) override;
    int SetConfig(uint32_t id, void *value) override;
    int SwitchDataSource(const char *url) override;
    int PushMediaData(const uint8_t *data, uint32_t length) override;

private:
    int Play() override;
    int Pause() override;
    int Stop() override;
    int GetStatus(uint32_t *status, uint32_t *percent, uint32_t *busy) override;

    std::shared_ptr<Source> source();
    int replaceSource(const char *url);
    std::optional<Tracks> tracks();
    int getCodecData(Sample::Kind kind, vosk::SpecData &data);
    vosk::SpecData lend(const FormatPointer &format);
    int getRecordingFormat(QuillanRecordingFormat &format);
    int skipToKeyFrame(Source &source, uint32_t &time);
    void record(Source &source, const Sample &frame);

    int readFrame(Sample::Kind kind, uint8_t *buffer, int32_t capacity, int32_t &size, Sample &frame);
    int fetch(Source &source, Sample::Kind kind);
    bool adoptFormat(const Sample &frame);
    void measureBitrate(const Sample &frame);
    void forgetPendingFrames();

    vosk::GlobalConfiger *m_config = nullptr;

    std::mutex m_mutex; // guards the next three
    std::shared_ptr<Source> m_source;
    std::optional<Tracks> m_tracks;           // of the frames that were read last
    std::vector<FormatPointer> m_lentFormats; // callers point into these

    // Only the calls that callers serialise use these.
    std::optional<Sample> m_pending[2]; // by track: taken from the source, but not handed out yet
    bool m_hasSourceChanged = false;
    RecordingTap m_recording; // of what is read
    int64_t m_measuredBytes = 0;
    int64_t m_measuredTime = 0;
    std::atomic<uint32_t> m_bitrate{0};
};

} // namespace quillan
