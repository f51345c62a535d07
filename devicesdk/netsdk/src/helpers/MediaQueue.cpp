#include "helpers/MediaQueue.h"

#include <algorithm>
#include <chrono>

namespace netsdk {

namespace {

using RecordLength = std::uint32_t; // stands in front of each record

} // namespace

MediaQueue::MediaQueue(std::uint32_t size, std::uint32_t longestRecord)
    : m_storage(new std::uint8_t[size]), m_longestRecord(longestRecord)
{
    ring_init(m_ring, size, m_storage.get());
}

void MediaQueue::clear()
{
    std::lock_guard lock(m_lock);
    ring_init(m_ring, m_ring.size, m_storage.get());
    m_recordCount = 0;
}

bool MediaQueue::putRecord(std::initializer_list<std::string_view> parts)
{
    std::size_t length = 0;
    for (const std::string_view part : parts)
        length += part.size();
    std::lock_guard lock(m_lock);
    if (length > m_longestRecord || !makeRoom(sizeof(RecordLength) + length))
        return false;
    const auto recordLength = RecordLength(length);
    ring_put(m_ring, &recordLength, sizeof recordLength);
    for (const std::string_view part : parts)
        ring_put(m_ring, part.data(), std::uint32_t(part.size()));
    ++m_recordCount;
    m_filled.notify_one();
    return true;
}

std::uint32_t MediaQueue::takeRecord(void *destination, std::uint32_t capacity, bool isWhole)
{
    std::lock_guard lock(m_lock);
    RecordLength length = 0;
    const std::uint32_t start = m_ring.read_count;
    if (m_recordCount == 0)
        return 0;
    ring_get(m_ring, &length, sizeof length);
    if (isWhole && length > capacity) {
        m_ring.read_count = start;
        return 0;
    }
    ring_get(m_ring, destination, std::min(length, capacity));
    ring_get(m_ring, nullptr, length - std::min(length, capacity));
    --m_recordCount;
    return length;
}

std::size_t MediaQueue::recordCount() const
{
    std::lock_guard lock(m_lock);
    return m_recordCount;
}

bool MediaQueue::hasRoomFor(std::size_t recordLength) const
{
    std::lock_guard lock(m_lock);
    return ring_free(m_ring) >= sizeof(RecordLength) + recordLength;
}

bool MediaQueue::putBytes(std::string_view bytes)
{
    std::lock_guard lock(m_lock);
    if (!makeRoom(bytes.size()))
        return false;
    ring_put(m_ring, bytes.data(), std::uint32_t(bytes.size()));
    m_filled.notify_one();
    return true;
}

bool MediaQueue::takeBytes(void *destination, std::uint32_t length)
{
    std::lock_guard lock(m_lock);
    return ring_used(m_ring) >= length && ring_get(m_ring, destination, length) == length;
}

void MediaQueue::waitFor(std::uint32_t byteCount, const std::atomic<bool> &isRunning)
{
    std::unique_lock lock(m_lock);
    m_filled.wait(lock, [&] { return ring_used(m_ring) >= byteCount || !isRunning; });
}

void MediaQueue::wake()
{
    std::lock_guard lock(m_lock);
    m_filled.notify_all();
}

void MediaQueue::waitForRecord(int milliseconds)
{
    std::unique_lock lock(m_lock);
    if (m_recordCount == 0)
        m_filled.wait_for(lock, std::chrono::milliseconds(milliseconds));
}

// The caller holds the lock.
bool MediaQueue::makeRoom(std::size_t length)
{
    if (length > m_ring.size - 1)
        return false;
    // An empty ring begins anew as well: what is read at once stays in the processor's cache then.
    if (ring_free(m_ring) < length || ring_used(m_ring) == 0) {
        ring_init(m_ring, m_ring.size, m_storage.get());
        m_recordCount = 0;
    }
    return true;
}

} // namespace netsdk
