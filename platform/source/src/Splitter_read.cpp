/*
 * Hands out samples one at a time: fetch() puts the next one into its track's pending slot, and
 * readFrame() copies it to the caller after checking format and buffer size. A sample that fails a
 * check stays in the slot for the next call. Frames that were handed out then count for the
 * bitrate and go to the recorder.
 */
#include "Splitter.h"

#include <Ardley/Results.h>
#include <PlatformMedia/RawPacket.h>

#include <algorithm>
#include <utility>

namespace quillan {

using namespace vosk;

namespace {

// What a size query reports at least, so that a caller's buffer seldom has to grow.
constexpr size_t usualVideoSize = 256 << 10;
constexpr size_t usualAudioSize = 16 << 10;
constexpr int64_t bitrateInterval = 2000;

// A detection is its kind, then items of 60 bytes (kind 1) or 20 bytes (kind 2). 0 for anything else.
int32_t detectionItemCount(const media::Bytes &data)
{
    // Data shorter than 4 bytes becomes kind 0, so the subtraction below cannot wrap. With kind 1,
    // 124 bytes are (124 - 4) / 60 = 2 items, and 125 bytes give 0.
    const uint32_t kind = data.size() < 4 ? 0 : media::readLittleEndian32(data.data());
    const size_t itemSize = kind == 1 ? 60 : 20;
    return (kind == 1 || kind == 2) && (data.size() - 4) % itemSize == 0 ? int32_t((data.size() - 4) / itemSize) : 0;
}

} // namespace

int Splitter::ReadAudioFrame(uint8_t *buffer, int32_t capacity, int32_t *size, uint32_t *time, uint32_t *span)
{
    // It gets data only when a sample is handed out. After a size query or a failure, time and
    // span keep the caller's values.
    Sample frame;
    const int result = size ? readFrame(Sample::Audio, buffer, capacity, *size, frame) : VERR_INVALID_PARAM;
    if (frame.data && time)
        *time = uint32_t(frame.time);
    if (frame.data && span)
        *span = uint32_t(frame.duration);
    return result;
}

int Splitter::ReadVideoFrame(uint8_t *buffer, int32_t capacity, int32_t *size, uint32_t *time, uint32_t *span,
                             uint32_t *keyFrame)
{
    Sample frame;
    const int result = size ? readFrame(Sample::Video, buffer, capacity, *size, frame) : VERR_INVALID_PARAM;
    if (frame.data && time)
        *time = uint32_t(frame.time);
    if (frame.data && span)
        *span = uint32_t(frame.duration);
    if (keyFrame)
        *keyFrame = frame.isKey;
    return result;
}

int Splitter::readFrame(Sample::Kind kind, uint8_t *buffer, int32_t capacity, int32_t &size, Sample &frame)
{
    size = 0;
    const std::shared_ptr<Source> current = source();
    if (!current)
        return VERR_NOT_INIT;
    std::optional<Sample> &pending = m_pending[kind];
    if (!buffer) {
        const size_t nextSize = pending ? pending->data->size() : current->nextSize(kind);
        // A size query consumes nothing. A video frame of 1000 bytes reports 262144, one of 300000
        // bytes its own size.
        size = int32_t(std::max(nextSize, kind == Sample::Video ? usualVideoSize : usualAudioSize));
        return VERR_NONE;
    }

    if (const int result = pending ? VERR_NONE : fetch(*current, kind))
        return result;
    // The kind is tested last because sound must adopt its format too, though without a report.
    // The video frame stays pending and its format is now known, so the next call delivers it.
    if (pending->format && adoptFormat(*pending) && kind == Sample::Video)
        return VERR_SPLITER_CODEINFO_CHANGED;
    size = int32_t(pending->data->size());
    // The frame stays pending and `size` tells how much room it needs.
    if (size > capacity)
        return VERR_SPLITER_BUFFER_TOO_SMALL;

    frame = *std::exchange(pending, std::nullopt);
    std::copy(frame.data->begin(), frame.data->end(), buffer);
    if (frame.kind == Sample::Detection) {
        size = detectionItemCount(*frame.data);
        return VERR_SPLITER_AI_DATA;
    }
    measureBitrate(frame);
    record(*current, frame);
    return VERR_NONE;
}

void Splitter::record(Source &source, const Sample &frame)
{
    // A source with its own tap has already recorded the frame on arrival. Otherwise reading
    // counts as showing, hence the frame's own time as the shown time.
    if (frame.kind != Sample::Detection && !source.recording())
        m_recording.add(*m_config, frame, tracks().value_or(Tracks()).audio, frame.time);
}

int Splitter::fetch(Source &source, Sample::Kind kind)
{
    Sample sample;
    int result = VERR_SPLITER_SOURCE_CHANGED;
    // Only a video read clears the flag, so a read of sound cannot swallow the notice.
    if (kind != Sample::Video || !std::exchange(m_hasSourceChanged, false)) {
        do
            result = source.read(kind, sample);
        while (result == VERR_NONE && sample.kind == Sample::Detection && detectionItemCount(*sample.data) == 0);
    }

    if (result == VERR_NONE) {
        m_pending[kind] = std::move(sample);
    } else if (result == VERR_SPLITER_SOURCE_CHANGED) {
        m_recording.interrupt();
        m_config->SendSourceMessage({MESSAGE_KIND_SOURCE, Vosk_PLAYER_MESSAGE_SOURCE_SWITCHED, 0, 0, {}});
    }
    return result;
}

// True when the frame's format differs from that of the frames before it.
bool Splitter::adoptFormat(const Sample &frame)
{
    const std::lock_guard lock(m_mutex);
    if (!m_tracks)
        m_tracks = m_source->tracks();
    FormatPointer &format = frame.kind == Sample::Video ? m_tracks->video : m_tracks->audio;
    if (format == frame.format)
        return false;
    // An equal format in another object is no change, but its pointer is adopted, so that the next
    // comparison ends early.
    const bool hasChanged = !format || *format != *frame.format;
    format = frame.format;
    return hasChanged;
}

void Splitter::measureBitrate(const Sample &frame)
{
    m_measuredBytes += frame.data->size();
    if (frame.kind != Sample::Video || (m_measuredTime += frame.duration) < bitrateInterval)
        return;
    // Bytes of sound count too, but only video advances the time: 500000 bytes in 2000 ms give
    // 2000000 bits per second. Without video the rate stays 0.
    m_bitrate = uint32_t(m_measuredBytes * 8 * 1000 / m_measuredTime);
    m_measuredBytes = m_measuredTime = 0;
}

void Splitter::forgetPendingFrames()
{
    // Detections wait in the video slot, so these two are enough.
    m_pending[Sample::Video].reset();
    m_pending[Sample::Audio].reset();
    m_recording.interrupt();
}

} // namespace quillan
