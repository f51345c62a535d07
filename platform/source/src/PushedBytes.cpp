/*
 * Passes pushed bytes to a polling reader; reads return 0 when empty, while pushes wait for room.
 */
#include "PushedBytes.h"

#include <algorithm>

namespace quillan {

constexpr size_t maxUnread = 2 << 20;

bool PushedBytes::push(const uint8_t *data, size_t size)
{
    std::unique_lock lock(m_mutex);
    // Checked before appending, so one push may overshoot the 2 MiB. Closing wakes waiting
    // pushers, whose bytes are then dropped.
    m_hasRoom.wait(lock, [this] { return m_isClosed || m_bytes.size() < maxUnread; });
    if (!m_isClosed)
        m_bytes.insert(m_bytes.end(), data, data + size);
    return !m_isClosed;
}

int PushedBytes::IoClose()
{
    const std::lock_guard lock(m_mutex);
    m_isClosed = true;
    m_hasRoom.notify_all();
    return 0;
}

int PushedBytes::IoRead(char *buffer, int capacity)
{
    const std::lock_guard lock(m_mutex);
    const size_t size = std::min<size_t>(capacity, m_bytes.size());
    std::copy_n(m_bytes.begin(), size, buffer);
    m_bytes.erase(m_bytes.begin(), m_bytes.begin() + size);
    m_hasRoom.notify_all();
    return int(size);
}

} // namespace quillan
