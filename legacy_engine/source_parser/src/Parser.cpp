#include "Parser.h"

#include <Ketterby/Options.h>

#include <algorithm>
#include <thread>

namespace ketterby {
namespace {

constexpr std::chrono::milliseconds pauseWithoutSource{10};

template <typename Value>
void assign(Value *target, int64_t value)
{
    if (target)
        *target = Value(value);
}

} // namespace

std::shared_ptr<Source> Parser::source() const
{
    const std::lock_guard lock(m_mutex);
    return m_source;
}

std::optional<Tracks> Parser::tracks() const
{
    const std::shared_ptr<Source> current = source();
    return current ? current->frames().tracks() : std::nullopt;
}

int Parser::Open(const char *address)
{
    const std::lock_guard lock(m_mutex);
    if (!address || m_source)
        return WJ2_ERR_ALREADY_OPEN;
    auto opened = std::make_shared<Source>(m_settings);
    const int result = opened->open(address);
    if (result == WJ2_ERR_NONE || result == WJ2_ERR_WAITING)
        m_source = std::move(opened);
    return result;
}

int Parser::Close()
{
    std::unique_lock lock(m_mutex);
    const std::shared_ptr<Source> closed = std::move(m_source);
    lock.unlock();
    if (closed)
        closed->close();
    return WJ2_ERR_NONE;
}

int Parser::Reset()
{
    return source() ? WJ2_ERR_NONE : WJ2_ERR_NOT_INIT;
}

int Parser::GetClipInfo(WJ2ClipInfo *info)
{
    const std::shared_ptr<Source> current = source();
    const std::optional<Tracks> known = tracks();
    if (!info || !current || !known)
        return info ? WJ2_ERR_NOT_AVAILABLE : WJ2_ERR_INVALID_PARAM;
    *info = {};
    info->duration = current->frames().traits().duration;
    info->hasAudio = known->audio != nullptr;
    info->hasVideo = known->video != nullptr;
    if (known->video) {
        info->width = known->video->width;
        info->height = known->video->height;
    }
    return WJ2_ERR_NONE;
}

int Parser::GetAudioInfo(WJ2AudioInfo *info)
{
    WJ2ClipInfo clip;
    if (const int result = info ? GetClipInfo(&clip) : WJ2_ERR_INVALID_PARAM)
        return result;
    const FormatPointer format = tracks().value_or(Tracks()).audio;
    if (!format)
        return WJ2_ERR_NOT_AVAILABLE;
    const uint32_t channels = format->channels;
    *info = {format->codec, 16, channels * 2, channels, clip.duration, uint32_t(format->sampleRate), 0};
    return WJ2_ERR_NONE;
}

int Parser::GetVideoInfo(WJ2VideoInfo *info)
{
    WJ2ClipInfo clip;
    if (const int result = info ? GetClipInfo(&clip) : WJ2_ERR_INVALID_PARAM)
        return result;
    const FormatPointer format = tracks().value_or(Tracks()).video;
    if (!format)
        return WJ2_ERR_NOT_AVAILABLE;
    *info = {format->codec, clip.duration, clip.height, clip.width, 0, uint32_t(format->rotation)};
    return WJ2_ERR_NONE;
}

int Parser::read(Sample::Kind kind, uint8_t *buffer, uint32_t size, uint32_t *readSize, Sample &sample)
{
    assign(readSize, 0);
    const std::shared_ptr<Source> current = source();
    if (!current)
        return WJ2_ERR_NOT_AVAILABLE;
    if (!buffer) {
        assign(readSize, current->frames().traits().maxFrameSize);
        return readSize ? WJ2_ERR_NONE : WJ2_ERR_INVALID_PARAM;
    }
    const int result =
        kind == Sample::Video ? current->frames().readVideo(size, sample) : current->frames().readAudio(size, sample);
    if (sample.data)
        assign(readSize, sample.data->size());
    if (result == WJ2_ERR_NONE && sample.data)
        std::copy(sample.data->begin(), sample.data->end(), buffer);
    return result;
}

int Parser::ReadAudioFrame(uint8_t *buffer, uint32_t size, uint32_t *readSize, uint32_t *time, uint32_t *span)
{
    Sample sample;
    const int result = read(Sample::Audio, buffer, size, readSize, sample);
    if (buffer && result == WJ2_ERR_NONE) {
        assign(time, sample.time);
        assign(span, sample.duration);
    }
    return result;
}

int Parser::ReadVideoFrame(uint8_t *buffer, uint32_t size, uint32_t *readSize, uint32_t *time, uint32_t *span,
                           int *isKeyFrame)
{
    Sample sample;
    const int result = read(Sample::Video, buffer, size, readSize, sample);
    if (buffer && result == WJ2_ERR_NONE) {
        assign(time, sample.time);
        assign(span, sample.duration);
        assign(isKeyFrame, sample.isKey);
    }
    return result;
}

int Parser::Seek(uint32_t *time)
{
    const std::shared_ptr<Source> current = source();
    if (!time || !current)
        return time ? WJ2_ERR_NOT_INIT : WJ2_ERR_INVALID_PARAM;
    return current->isSeekable() ? current->frames().seek(*time) : WJ2_ERR_UNSUPPORTED;
}

int Parser::IsSeekable()
{
    const std::shared_ptr<Source> current = source();
    return current && tracks() && current->isSeekable();
}

int Parser::GetSourceControl(MWJ2MediaSourceController **controller)
{
    if (!controller)
        return WJ2_ERR_INVALID_PARAM;
    *controller = nullptr;
    if (!source()) {
        std::this_thread::sleep_for(pauseWithoutSource);
        return WJ2_ERR_NOT_INIT;
    }
    if (const int error = QueryStatus(nullptr, nullptr, nullptr))
        return error;
    *controller = this;
    return WJ2_ERR_NONE;
}

int Parser::getCodecData(Sample::Kind kind, WJ2SpecificData &data)
{
    const Tracks known = tracks().value_or(Tracks());
    const FormatPointer &format = kind == Sample::Video ? known.video : known.audio;
    if (!format)
        return WJ2_ERR_NOT_AVAILABLE;
    media::Bytes config = format->config;
    if (kind == Sample::Audio && format->codec != WJ2_CODEC_AAC && !config.empty())
        config[0] &= 7; // the object type of AAC

    const std::lock_guard lock(m_mutex);
    auto lent = std::find(m_lentData.begin(), m_lentData.end(), config);
    if (lent == m_lentData.end())
        lent = m_lentData.insert(lent, std::move(config));
    data = {lent->data(), uint32_t(lent->size()), {}};
    return WJ2_ERR_NONE;
}

int Parser::GetConfig(uint32_t option, void *value)
{
    if (!value)
        return WJ2_ERR_NULL_OUTPUT;
    const std::shared_ptr<Source> current = source();
    switch (option) {
    case WJ2_CFG_AUDIO_SPECIFIC_DATA:
        return getCodecData(Sample::Audio, *static_cast<WJ2SpecificData *>(value));
    case WJ2_CFG_VIDEO_SPECIFIC_DATA:
        return getCodecData(Sample::Video, *static_cast<WJ2SpecificData *>(value));
    case WJ2_CFG_SPLITTER_NEXT_KEY_FRAME: {
        const std::optional<int64_t> time = current ? current->frames().nextKeyFrame() : std::nullopt;
        *static_cast<int32_t *>(value) = int32_t(time.value_or(-1));
        return time ? WJ2_ERR_NONE : WJ2_ERR_NOT_AVAILABLE;
    }
    case WJ2_CFG_SPLITTER_START_TIME:
        *static_cast<int64_t *>(value) = current ? current->frames().startUtc() : 0;
        return WJ2_ERR_NONE;
    default:
        return WJ2_ERR_UNSUPPORTED;
    }
}

int Parser::SetConfig(uint32_t option, const void *value)
{
    m_settings.set(option, value);
    return WJ2_ERR_NONE;
}

int Parser::Play()
{
    if (const std::shared_ptr<Source> current = source())
        current->setPaused(false);
    return WJ2_ERR_NONE;
}

int Parser::Pause()
{
    if (const std::shared_ptr<Source> current = source())
        current->setPaused(true);
    return WJ2_ERR_NONE;
}

int Parser::Stop()
{
    if (const std::shared_ptr<Source> current = source())
        current->frames().stop();
    return WJ2_ERR_NONE;
}

int Parser::QueryStatus(uint32_t *state, uint32_t *percent, uint32_t *reserved)
{
    const std::shared_ptr<Source> current = source();
    uint32_t now = WJ2_SOURCE_OPENING, buffered = 0;
    if (const int error = current ? current->frames().status(now, buffered) : 0)
        return error;
    assign(state, now);
    assign(percent, buffered);
    assign(reserved, 0);
    return WJ2_ERR_NONE;
}

} // namespace ketterby
