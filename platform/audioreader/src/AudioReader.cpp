/*
 * Turns the splitter's encoded frames into PCM that callers read in buffers of their own size.
 * ReadFrame() has decodeNextFrame() append to m_pcm until the request is covered. A frame that
 * doesn't follow on in time goes to m_afterGap instead, which ends the current run and takes its
 * place once that is used up. Open() fixes the output's rate and channels, and decoders for later
 * formats are opened with the same ones. Seek() empties both buffers and sets m_skipUntil, by
 * which decodeNextFrame() drops what ends before the target.
 */
#include "AudioReader.h"

#include <Ardley/Results.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <utility>

namespace tessary {

using namespace vosk;

namespace {

// In milliseconds. Frame times that are off by less are the camera's jitter.
constexpr double gapTolerance = 60;
// In milliseconds too. GetConfig() makes bytes of it: at 48000 Hz in stereo, 960 blocks of 4
// bytes, so 3840.
constexpr uint32_t smallestBufferLength = 20;

void amplify(std::vector<int16_t> &samples, float gain)
{
    // A gain of 0 passes and mutes the sound.
    if (gain == 1 || gain < 0 || !std::isfinite(gain))
        return;
    // Clamped before the conversion, so that 20000 at a gain of 2 becomes 32767 instead of a value
    // that int16_t cannot hold.
    for (int16_t &sample : samples)
        sample = int16_t(std::clamp<float>(sample * gain, INT16_MIN, INT16_MAX));
}

} // namespace

std::unique_lock<std::mutex> AudioReader::lockSplitter()
{
    // Without a mutex from SetConfig(), the lock is empty and holds nothing.
    return m_splitterMutex ? std::unique_lock(*m_splitterMutex) : std::unique_lock<std::mutex>();
}

std::optional<media::Format> AudioReader::streamFormat()
{
    // The caller holds the splitter's lock.
    _tag_audio_info info;
    if (m_splitter->GetAudioInfo(&info) != VERR_NONE)
        return {};
    media::Format format = media::makeAudioFormat(info.dwAudioType, info.dwSamplingRate, info.dwChannel);
    if (SpecData data; m_splitter->GetConfig(Vosk_OPT_UTILITY_AUDIOSPECDATA, &data) == VERR_NONE && data.dwInfoSize)
        format.config.assign(data.pInfo, data.pInfo + data.dwInfoSize);
    return format;
}

int AudioReader::Open(IQuillanSplitter *splitter)
{
    if (!splitter)
        return VERR_INVALID_PARAM;
    // Close() locks m_mutex itself, which is not recursive, so it has to come before the lock.
    Close();
    const std::lock_guard lock(m_mutex);
    const auto splitterLock = lockSplitter();
    m_splitter = splitter;
    if (const std::optional<media::Format> format = streamFormat()) {
        m_format = *format;
        m_decoder = media::AudioDecoder::open(m_format, m_format.sampleRate, std::min(m_format.channels, 2));
    }
    // Also reached when the stream has no audio format, since Close() has reset the decoder.
    // Without a splitter, later calls return VERR_READER_NOT_INIT.
    if (!m_decoder) {
        m_splitter = nullptr;
        return VERR_CREATE_FAILED;
    }

    // Starts from the stream's own values, then replaces those that differ for the PCM. 48000 Hz
    // in stereo gives blocks of 4 bytes and a bit rate of 1536000.
    splitter->GetAudioInfo(&m_output);
    m_output.dwChannel = std::min(m_format.channels, 2);
    m_output.dwBitsPerSample = 16;
    m_output.dwBlockAlign = m_output.dwChannel * sizeof(int16_t);
    m_output.dwBitrate = m_output.dwSamplingRate * m_output.dwBlockAlign * 8;
    m_frame.resize(4096);
    return VERR_NONE;
}

int AudioReader::Close()
{
    Flush();
    const std::lock_guard lock(m_mutex);
    m_splitter = nullptr;
    m_decoder.reset();
    m_skipUntil = 0;
    return VERR_NONE;
}

int AudioReader::Flush()
{
    const std::lock_guard lock(m_mutex);
    m_pcm = m_afterGap = {};
    if (m_decoder)
        m_decoder->flush();
    return VERR_NONE;
}

double AudioReader::durationOf(size_t sampleCount) const
{
    // The count includes all channels: 1920 samples in stereo at 48000 Hz last 20 ms.
    return 1000.0 * sampleCount / m_output.dwChannel / m_output.dwSamplingRate;
}

int AudioReader::ReadFrame(uint8_t *buffer, int32_t capacity, int32_t *size, uint32_t *time, uint32_t *span)
{
    const std::lock_guard lock(m_mutex);
    if (!m_splitter)
        return VERR_READER_NOT_INIT;
    if (!buffer || !size || !time || !span || capacity < int32_t(m_output.dwBlockAlign))
        return VERR_INVALID_PARAM;
    *size = 0;

    if (m_pcm.samples.empty())
        std::swap(m_pcm, m_afterGap);
    // Rounded down to whole blocks first: 4099 bytes in stereo are 1024 blocks, so 2048 samples.
    const size_t wanted = capacity / m_output.dwBlockAlign * m_output.dwChannel;
    // A pending gap ends the loop early, because one start time cannot describe the sound on both
    // sides of it.
    while (m_pcm.samples.size() < wanted && m_afterGap.samples.empty()) {
        const int result = decodeNextFrame();
        if (result == VERR_SPLITER_DATA_END && !m_pcm.samples.empty())
            break;
        // PCM gathered so far stays in m_pcm, so a later call continues with it.
        if (result != VERR_NONE)
            return result == VERR_SPLITER_DATA_END ? VERR_AUDIO_END : result;
    }

    const size_t count = std::min(wanted, m_pcm.samples.size());
    std::memcpy(buffer, m_pcm.samples.data(), count * sizeof(int16_t));
    m_pcm.samples.erase(m_pcm.samples.begin(), m_pcm.samples.begin() + count);
    *size = int32_t(count * sizeof(int16_t));
    *time = uint32_t(std::llround(m_pcm.time));
    // The exact time is carried on and only the results are rounded, so errors don't add up: three
    // reads of 21.33 ms from 0 give the times 0, 21 and 43 and the spans 21, 22 and 21.
    m_pcm.time += durationOf(count);
    *span = uint32_t(std::llround(m_pcm.time)) - *time;
    return VERR_NONE;
}

// A damaged frame counts as read, and leaves a gap.
int AudioReader::decodeNextFrame()
{
    int32_t size = 0;
    uint32_t time = 0, span = 0;
    auto splitterLock = lockSplitter();
    const int result = m_splitter->ReadAudioFrame(m_frame.data(), int32_t(m_frame.size()), &size, &time, &span);
    // Counts as success without new samples, so that ReadFrame() asks again with the larger
    // buffer. If the reported size isn't larger, the error is returned, or the loop might never
    // end.
    if (result == VERR_SPLITER_BUFFER_TOO_SMALL && size_t(size) > m_frame.size()) {
        m_frame.resize(size);
        return VERR_NONE;
    }
    if (result != VERR_NONE)
        return result;
    // Read under the same lock as the frame, so that nobody moves the splitter in between. The
    // lock is released before the slow decoding.
    const media::Format format = streamFormat().value_or(m_format);
    splitterLock = {};

    if (format != m_format) {
        // Remembered even if no decoder can be opened, so that this isn't tried again for each
        // frame. Frames are then dropped until the format changes.
        m_format = format;
        m_decoder = media::AudioDecoder::open(format, m_output.dwSamplingRate, m_output.dwChannel);
    }
    std::vector<int16_t> samples;
    // With a target of 1000, a frame from 960 to 1000 is dropped, while one from 980 to 1020 is
    // kept whole.
    if (!m_decoder || !m_decoder->decode(m_frame.data(), size, samples) ||
        time + durationOf(samples.size()) <= m_skipUntil)
        return VERR_NONE;
    m_skipUntil = 0;
    if (m_config)
        amplify(samples, m_config->GetConfigBaseData().fVolumeBoostMultiple);

    if (m_pcm.samples.empty())
        m_pcm.time = time;
    // Compares the end of the buffered sound with the frame's time. If it ends at 1040, a frame at
    // 1090 is appended, but one at 1110 waits in m_afterGap. A jump backwards counts as well.
    if (std::abs(m_pcm.time + durationOf(m_pcm.samples.size()) - time) > gapTolerance)
        m_afterGap = {std::move(samples), double(time)};
    else
        m_pcm.samples.insert(m_pcm.samples.end(), samples.begin(), samples.end());
    return VERR_NONE;
}

int AudioReader::Seek(uint32_t *time)
{
    if (!time)
        return VERR_INVALID_PARAM;
    Flush();
    const std::lock_guard lock(m_mutex);
    if (!m_splitter)
        return VERR_READER_NOT_INIT;
    m_skipUntil = *time < SeekPreviousKeyFrame ? *time : 0;

    const auto splitterLock = lockSplitter();
    _tag_clip_info clip;
    m_splitter->GetClipInfo(&clip);
    // A copy, so that the splitter cannot change the caller's value.
    uint32_t reached = *time;
    return clip.bHasVideo ? VERR_NONE : m_splitter->Seek(1, &reached);
}

int AudioReader::SetConfig(uint32_t id, void *value)
{
    // The objects are not owned and must outlive their use here. Other ids are ignored, yet
    // reported as success.
    const std::lock_guard lock(m_mutex);
    if (id == Vosk_OPT_MEIDACODEC_SPLITTER_MUTEX)
        m_splitterMutex = static_cast<std::mutex *>(value);
    else if (id == Vosk_OPT_ENGINE_CONFIGER_OBJECT)
        m_config = static_cast<GlobalConfiger *>(value);
    return VERR_NONE;
}

int AudioReader::GetConfig(uint32_t id, void *value)
{
    const std::lock_guard lock(m_mutex);
    if (!value || !m_splitter)
        return value ? VERR_READER_NOT_INIT : VERR_INVALID_PARAM;
    if (id == Vosk_OPT_MEIDACODEC_AUDIOINFO)
        optionValue<_tag_audio_info>(value) = m_output;
    else if (id == Vosk_OPT_MEIDACODEC_AUDIO_FRAME_SIZE)
        optionValue<uint32_t>(value) = m_output.dwSamplingRate * smallestBufferLength / 1000 * m_output.dwBlockAlign;
    else
        return VERR_UNSUPPORTED;
    return VERR_NONE;
}

} // namespace tessary
