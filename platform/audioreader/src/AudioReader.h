#pragma once

#include <Ardley/GlobalConfiger.h>
#include <PlatformMedia/AudioDecoder.h>
#include <Quillan/QuillanSplitter.h>
#include <Tessary/TessaryReader.h>

#include <mutex>

namespace tessary {

// The PCM keeps the rate and the channels that the stream began with, even when the stream's format changes.
class AudioReader final : public ITessaryReader
{
public:
    ~AudioReader() override = default;

    int Open(IQuillanSplitter *splitter) override;
    int Close() override;
    int Flush() override;
    int ReadFrame(uint8_t *buffer, int32_t capacity, int32_t *size, uint32_t *time, uint32_t *span) override;
    int Seek(uint32_t *time) override;
    int SetConfig(uint32_t id, void *value) override;
    int GetConfig(uint32_t id, void *value) override;

private:
    // Decoded sound without gaps.
    struct Pcm
    {
        std::vector<int16_t> samples;
        double time = 0;
    };

    std::unique_lock<std::mutex> lockSplitter();
    std::optional<media::Format> streamFormat();
    int decodeNextFrame();
    double durationOf(size_t sampleCount) const;

    std::mutex m_mutex; // guards everything; taken before the splitter's mutex
    IQuillanSplitter *m_splitter = nullptr;
    std::mutex *m_splitterMutex = nullptr;
    vosk::GlobalConfiger *m_config = nullptr;
    vosk::_tag_audio_info m_output;

    media::Format m_format;
    std::unique_ptr<media::AudioDecoder> m_decoder; // null while the stream has a format that cannot be decoded
    media::Bytes m_frame;
    Pcm m_pcm;
    Pcm m_afterGap; // waits until m_pcm has been read
    uint32_t m_skipUntil = 0;
};

} // namespace tessary
