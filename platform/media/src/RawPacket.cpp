#include <PlatformMedia/RawPacket.h>

namespace media {
namespace {

constexpr size_t signatureSize = RawHeader::byteCount + 4;

// Whether a key frame or a video configuration begins here, by the first bytes of its payload.
bool isEntryPoint(const uint8_t *bytes)
{
    const RawHeader header = RawHeader::parse(bytes);
    const uint32_t start = readLittleEndian32(bytes + RawHeader::byteCount);
    if (header.type == RawHeader::VideoConfig)
        return start == H264 || start == Hevc;
    return header.type == RawHeader::VideoFrame && header.kind == RawHeader::KeyFrame &&
           (start == 0x01000000 || (start & 0xFFFFFF) == 0x010000);
}

} // namespace

uint32_t readLittleEndian32(const uint8_t *bytes)
{
    return bytes[0] | bytes[1] << 8 | bytes[2] << 16 | uint32_t(bytes[3]) << 24;
}

// The types don't tell: cameras send more of them than are known here. Text always has a size beyond the limit, but
// compressed text does not, and some gateways send that to anybody.
bool beginsRawFile(const std::string &bytes)
{
    constexpr std::string_view gzip = "\x1F\x8B";
    return bytes.size() >= RawHeader::byteCount && bytes.compare(0, gzip.size(), gzip) != 0 &&
           RawHeader::parse(reinterpret_cast<const uint8_t *>(bytes.data())).size <= RawHeader::maxPayloadSize;
}

RawHeader RawHeader::parse(const uint8_t *bytes)
{
    return {bytes[0],
            bytes[1],
            uint16_t(bytes[2] | bytes[3] << 8),
            readLittleEndian32(bytes + 4),
            readLittleEndian32(bytes + 8),
            readLittleEndian32(bytes + 12)};
}

void RawPacketParser::append(const uint8_t *data, size_t size)
{
    m_pending.erase(m_pending.begin(), m_pending.begin() + m_position);
    m_position = 0;
    // A stream that has stalled brings many seconds at once. That memory isn't held for good.
    if (m_pending.capacity() / 4 > m_pending.size() + size)
        m_pending.shrink_to_fit();
    m_pending.insert(m_pending.end(), data, data + size);
}

std::optional<RawPacket> RawPacketParser::next()
{
    for (;; ++m_position) {
        const size_t available = m_pending.size() - m_position;
        if (available < (m_isSearching ? signatureSize : RawHeader::byteCount))
            return {};
        const uint8_t *bytes = m_pending.data() + m_position;
        const RawHeader header = RawHeader::parse(bytes);
        if (header.size > RawHeader::maxPayloadSize || (m_isSearching && !isEntryPoint(bytes))) {
            m_isSearching = true;
            continue;
        }
        if (available < RawHeader::byteCount + header.size)
            return {};

        bytes += RawHeader::byteCount;
        m_position += RawHeader::byteCount + header.size;
        RawPacket packet{header, Bytes(bytes, bytes + header.size), m_isSearching};
        m_isSearching = false;
        return packet;
    }
}

} // namespace media
