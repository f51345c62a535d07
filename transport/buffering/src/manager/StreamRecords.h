#pragma once

#include <Corvane/Types.h>

#include <cstring>
#include <optional>

namespace KESH {

struct StreamRecord
{
    _TCPRelayHeader header;
    int offset;
};

// The first complete key frame among the records of one read whose time stamp is at least `earliest`.
inline std::optional<StreamRecord> FindKeyFrame(const unsigned char *records, int size, std::uint32_t earliest = 0)
{
    constexpr int headerSize = sizeof(_TCPRelayHeader);
    for (int offset = 0; size - offset >= headerSize;) {
        _TCPRelayHeader header;
        std::memcpy(&header, records + offset, headerSize);
        if (header.data_size > static_cast<std::uint32_t>(size - offset - headerSize))
            break;
        if (header.package_type == PACKAGE_VIDEO && header.key_frame && header.start_time >= earliest)
            return StreamRecord{header, offset};
        offset += headerSize + header.data_size;
    }
    return std::nullopt;
}

} // namespace KESH
