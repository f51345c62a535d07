#pragma once

#include "Source.h"

namespace ketterby {

// The interface that other programs use, on top of a Source.
class Parser final : public IWJ2Spliter, private MWJ2MediaSourceController
{
public:
    ~Parser() override { Close(); }

    int Open(const char *address) override;
    int Close() override;
    int Reset() override;
    int GetClipInfo(WJ2ClipInfo *info) override;
    int GetAudioInfo(WJ2AudioInfo *info) override;
    int GetVideoInfo(WJ2VideoInfo *info) override;
    int ReadAudioFrame(uint8_t *buffer, uint32_t size, uint32_t *readSize, uint32_t *time, uint32_t *span) override;
    int ReadVideoFrame(uint8_t *buffer, uint32_t size, uint32_t *readSize, uint32_t *time, uint32_t *span,
                       int *isKeyFrame) override;
    int Seek(uint32_t *time) override;
    int IsSeekable() override;
    int GetSourceControl(MWJ2MediaSourceController **controller) override;
    int GetConfig(uint32_t option, void *value) override;
    int SetConfig(uint32_t option, const void *value) override;

private:
    int Play() override;
    int Pause() override;
    int Stop() override;
    int QueryStatus(uint32_t *state, uint32_t *percent, uint32_t *reserved) override;

    std::shared_ptr<Source> source() const;
    std::optional<Tracks> tracks() const;
    int read(Sample::Kind kind, uint8_t *buffer, uint32_t size, uint32_t *readSize, Sample &sample);
    int getCodecData(Sample::Kind kind, WJ2SpecificData &data);

    Settings m_settings;
    mutable std::mutex m_mutex; // guards the next two
    std::shared_ptr<Source> m_source;
    std::deque<media::Bytes> m_lentData; // callers point into these
};

} // namespace ketterby
