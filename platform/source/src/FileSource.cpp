/*
 * Serves a file's samples by track, reading the file only as far as a caller needs. The file mixes
 * its tracks, so fillUntil queues whatever comes before the wanted sample, and later reads of the
 * other track find it there. The public methods here take the lock, and the private helpers rely
 * on it.
 */
#include "FileSource.h"

#include <Ardley/Results.h>

namespace quillan {

using namespace vosk;

constexpr size_t maxReadAhead = 32 << 20;

bool FileSource::fillUntil(const std::function<bool()> &condition)
{
    while (!condition()) {
        // The limit is checked before each sample, so the last one may exceed it.
        if (m_hasEnded || m_queue.byteCount() > maxReadAhead)
            return false;
        std::optional<Sample> sample = m_file->next();
        m_hasEnded = !sample;
        if (sample && sample->kind != Sample::Detection)
            m_queue.push(std::move(*sample));
    }
    return true;
}

const Sample *FileSource::peek(Sample::Kind kind)
{
    // Without this check, asking for a track that the file lacks would read ahead to the limit.
    if (kind == Sample::Video ? m_file->videoFormat() : m_file->audioFormat())
        fillUntil([&] { return m_queue.front(kind); });
    return m_queue.front(kind);
}

size_t FileSource::nextSize(Sample::Kind kind)
{
    const std::lock_guard lock(m_mutex);
    const Sample *next = peek(kind);
    return next ? next->data->size() : 0;
}

int FileSource::read(Sample::Kind kind, Sample &sample)
{
    const std::lock_guard lock(m_mutex);
    const Sample *next = peek(kind);
    if (!next)
        return m_hasEnded ? VERR_SPLITER_DATA_END : VERR_NOT_READY;
    sample = *next;
    m_queue.pop(kind);
    return VERR_NONE;
}

int64_t FileSource::position()
{
    const std::lock_guard lock(m_mutex);
    const Sample *next = peekMainTrack();
    return next ? next->time : m_queue.position();
}

int FileSource::nextKeyFrame(uint32_t &time)
{
    const std::lock_guard lock(m_mutex);
    const bool isFound = m_file->videoFormat() && fillUntil([this] { return m_queue.nextKeyFrame().has_value(); });
    time = isFound ? uint32_t(*m_queue.nextKeyFrame()) : UnknownTime;
    // Hitting the read-ahead limit is no error: the time is then unknown.
    return !isFound && m_hasEnded ? VERR_UNSUPPORTED : VERR_NONE;
}

int FileSource::seek(uint32_t &time)
{
    const std::lock_guard lock(m_mutex);
    // A duration of 0 skips this check.
    if (duration() > 0 && time >= duration())
        return VERR_SPLITER_BEYOND_END;
    if (!m_file->seek(time))
        return VERR_SOURCE_SEEK_FAILED;
    m_queue.reset(time);
    m_hasEnded = false;
    const Sample *first = peekMainTrack();
    if (!first)
        return VERR_SPLITER_BEYOND_END;
    time = uint32_t(first->time);
    return VERR_NONE;
}

} // namespace quillan
