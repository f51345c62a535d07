#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

namespace KESH {

// A packet within a block of a BlockPool. It is a view: copies name the same bytes.
struct Packet
{
    explicit operator bool() const { return reserved != 0; }

    std::string_view data;
    std::uint32_t tags[3] = {}; // the user's
    std::size_t block = 0;
    std::size_t reserved = 0;
};

// Cuts packets in order out of fixed-size blocks and reuses a block once all its packets were released, so that steady
// traffic allocates nothing. Not thread-safe.
class BlockPool
{
public:
    // Counts against the block size with every packet.
    static constexpr std::size_t packetOverhead = 32;

    // A `blockLimit` of 0 means no limit.
    explicit BlockPool(std::size_t blockSize, std::size_t blockLimit = 0);

    // Copies the bytes. A null packet when they fit into no block.
    Packet AllocPacket(std::string_view data);
    // Makes `packet` null; a null packet is ignored.
    void ReleasePacket(Packet &packet);

    std::size_t blockCount() const { return m_blocks.size(); }

private:
    struct Block
    {
        std::unique_ptr<char[]> bytes;
        std::size_t packetCount = 0;
    };

    bool startFreeBlock();

    const std::size_t m_blockSize;
    const std::size_t m_blockLimit;
    std::vector<Block> m_blocks;
    std::size_t m_current = 0;
    std::size_t m_bytesLeft = 0; // in the current block
};

} // namespace KESH
