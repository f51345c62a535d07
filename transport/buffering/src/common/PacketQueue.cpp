/*
 * Moves packets between threads through a bounded queue whose blocks come from one pool. A packet
 * goes from AllocPacket through Push and Pop to FreePacket, and one mutex guards both pool and
 * queue.
 */
#include "common/PacketQueue.h"

namespace KESH {

void PacketQueue::Init(std::size_t blockSize, std::size_t maxCount)
{
    const std::lock_guard lock(m_mutex);
    // A second Init is ignored, as packets of the first pool may still be in use.
    if (m_pool || blockSize == 0 || blockSize % 4 != 0 || maxCount == 0)
        return;
    m_pool.emplace(blockSize);
    m_maxCount = maxCount;
}

Packet PacketQueue::AllocPacket(std::string_view data, std::uint32_t tagA, std::uint32_t tagB, std::uint32_t tagC)
{
    const std::lock_guard lock(m_mutex);
    Packet packet = m_pool ? m_pool->AllocPacket(data) : Packet();
    packet.tags[0] = tagA;
    packet.tags[1] = tagB;
    packet.tags[2] = tagC;
    return packet;
}

bool PacketQueue::Push(const Packet &packet)
{
    const std::lock_guard lock(m_mutex);
    // After a refusal the caller still owns the packet and has to free it.
    if (!m_pool || !packet)
        return false;
    m_packets.push_back(packet);
    // With a limit of 3, the fourth push releases the first packet.
    if (m_packets.size() > m_maxCount) {
        m_pool->ReleasePacket(m_packets.front());
        m_packets.pop_front();
    }
    return true;
}

Packet PacketQueue::Pop()
{
    const std::lock_guard lock(m_mutex);
    if (m_packets.empty())
        return {};
    const Packet packet = m_packets.front();
    m_packets.pop_front();
    return packet;
}

void PacketQueue::FreePacket(Packet &packet)
{
    const std::lock_guard lock(m_mutex);
    if (m_pool)
        m_pool->ReleasePacket(packet);
}

void PacketQueue::Clear()
{
    const std::lock_guard lock(m_mutex);
    // Queued packets imply a pool, because Push refuses without one.
    for (Packet &packet : m_packets)
        m_pool->ReleasePacket(packet);
    m_packets.clear();
}

} // namespace KESH
