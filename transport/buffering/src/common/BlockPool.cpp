#include "common/BlockPool.h"

namespace KESH {

BlockPool::BlockPool(std::size_t blockSize, std::size_t blockLimit) : m_blockSize(blockSize), m_blockLimit(blockLimit)
{
}

Packet BlockPool::AllocPacket(std::string_view data)
{
    const std::size_t need = packetOverhead + (data.size() + 3) / 4 * 4;
    if (need > m_blockSize || (need > m_bytesLeft && !startFreeBlock()))
        return {};
    Block &block = m_blocks[m_current];
    char *place = block.bytes.get() + (m_blockSize - m_bytesLeft);
    data.copy(place, data.size());
    ++block.packetCount;
    m_bytesLeft -= need;
    return {{place, data.size()}, {}, m_current, need};
}

void BlockPool::ReleasePacket(Packet &packet)
{
    if (packet)
        --m_blocks[packet.block].packetCount;
    packet = {};
}

bool BlockPool::startFreeBlock()
{
    m_bytesLeft = 0;
    std::size_t tried = 0;
    while (tried < m_blocks.size() && m_blocks[(m_current + tried) % m_blocks.size()].packetCount != 0)
        ++tried;
    if (tried < m_blocks.size()) {
        m_current = (m_current + tried) % m_blocks.size();
    } else if (m_blockLimit == 0 || m_blocks.size() < m_blockLimit) {
        m_current = m_blocks.size();
        m_blocks.push_back({std::make_unique<char[]>(m_blockSize)});
    } else {
        return false;
    }
    m_bytesLeft = m_blockSize;
    return true;
}

} // namespace KESH
