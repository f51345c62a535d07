/*
 * Lends a fixed set of audio buffers in turn, under one mutex. A unit goes from GetFreeUnit
 * through CommitUnit to the filled queue, and from PeekFilled through ReleaseFilled back to the
 * free one.
 */
#include "demux/QueueBuffer.h"

#include <Ardley/Results.h>

namespace vosk {

int CMQueueBuffer::Init(int count, int size)
{
    if (count <= 0 || size <= 0)
        return VERR_INVALID_PARAM;
    // The 16 spare bytes are not part of the capacity. For a size of 4096, units start at 0, 4112,
    // 8224 and so on.
    const std::size_t stride = std::size_t(size) + 16;

    std::lock_guard lock(m_mutex);
    m_storage.assign(stride * count, 0);
    m_units.assign(count, {});
    for (int i = 0; i < count; ++i) {
        m_units[i].data = &m_storage[stride * i];
        m_units[i].capacity = size;
    }
    FreeAll();
    return VERR_NONE;
}

int CMQueueBuffer::Reset()
{
    std::lock_guard lock(m_mutex);
    FreeAll();
    return m_units.empty() ? VERR_NOT_READY : VERR_NONE;
}

// The caller must hold m_mutex, which cannot be locked twice.
void CMQueueBuffer::FreeAll()
{
    m_filled.clear();
    m_free.clear();
    for (AudioUnit &unit : m_units) {
        unit.references = 0;
        m_free.push_back(&unit);
    }
}

AudioUnit *CMQueueBuffer::GetFreeUnit()
{
    std::lock_guard lock(m_mutex);
    if (m_free.empty())
        return nullptr;
    AudioUnit *unit = m_free.front();
    m_free.pop_front();
    return unit;
}

int CMQueueBuffer::CommitUnit(AudioUnit *unit, bool filled)
{
    if (!unit)
        return VERR_INVALID_PARAM;
    std::lock_guard lock(m_mutex);
    (filled ? m_filled : m_free).push_back(unit);
    return VERR_NONE;
}

AudioUnit *CMQueueBuffer::PeekFilled()
{
    std::lock_guard lock(m_mutex);
    if (m_filled.empty())
        return nullptr;
    ++m_filled.front()->references;
    return m_filled.front();
}

int CMQueueBuffer::ReleaseFilled(AudioUnit *unit, bool consume)
{
    std::lock_guard lock(m_mutex);
    if (m_filled.empty() || m_filled.front() != unit)
        return VERR_INVALID_PARAM;
    // The reference is given back even if VERR_NOT_READY follows. After two peeks, the first
    // consuming release leaves the unit queued and the second frees it.
    --unit->references;
    if (!consume)
        return VERR_NONE;
    if (unit->references > 0)
        return VERR_NOT_READY;
    m_filled.pop_front();
    m_free.push_back(unit);
    return VERR_NONE;
}

bool CMQueueBuffer::IsEmpty()
{
    std::lock_guard lock(m_mutex);
    return m_filled.empty();
}

bool CMQueueBuffer::IsFull()
{
    std::lock_guard lock(m_mutex);
    return m_filled.size() == m_units.size();
}

} // namespace vosk
