#pragma once

#include "common/BlockPool.h"

#include <deque>
#include <mutex>
#include <optional>

namespace KESH {

// Passes packets from one thread to another. When it is full, a new packet pushes the oldest out. Before Init every
// operation refuses.
class PacketQueue
{
public:
    // Has no effect unless `blockSize` is a positive multiple of 4 and `maxCount` is positive.
    void Init(std::size_t blockSize, std::size_t maxCount);

    // A null packet when the data does not fit a block.
    Packet AllocPacket(std::string_view data, std::uint32_t tagA, std::uint32_t tagB, std::uint32_t tagC = 0);
    bool Push(const Packet &packet);
    // The oldest packet, which the caller gives back with FreePacket; a null packet when there is none.
    Packet Pop();
    void FreePacket(Packet &packet);
    void Clear();

private:
    std::mutex m_mutex; // guards all below
    std::optional<BlockPool> m_pool;
    std::deque<Packet> m_packets; // oldest first
    std::size_t m_maxCount = 0;
};

} // namespace KESH
