/*
 * Appends numbers and raw bytes to one growing buffer. A box begins with a size of 0 that setSize
 * overwrites once the content is there, so boxes can nest without knowing their length ahead.
 */
#include "BoxWriter.h"

#include <cstring>
#include <endian.h>

namespace mp4 {

BoxWriter &BoxWriter::u8(uint8_t value)
{
    m_bytes.push_back(value);
    return *this;
}

BoxWriter &BoxWriter::bytes(const void *data, size_t size)
{
    const auto *first = static_cast<const uint8_t *>(data);
    m_bytes.insert(m_bytes.end(), first, first + size);
    return *this;
}

BoxWriter &BoxWriter::zeros(size_t count)
{
    m_bytes.resize(m_bytes.size() + count);
    return *this;
}

BoxWriter &BoxWriter::table(const std::vector<uint32_t> &values)
{
    const size_t start = m_bytes.size();
    zeros(values.size() * sizeof(uint32_t));
    // Taken after zeros, which may move the buffer.
    uint8_t *place = m_bytes.data() + start;
    for (const uint32_t value : values) {
        const uint32_t bigEndian = htobe32(value);
        std::memcpy(place, &bigEndian, sizeof bigEndian);
        place += sizeof bigEndian;
    }
    return *this;
}

// The size includes the eight header bytes: an empty box gets 8.
void BoxWriter::setSize(size_t start)
{
    const uint32_t size = htobe32(uint32_t(m_bytes.size() - start));
    std::memcpy(m_bytes.data() + start, &size, sizeof size);
}

} // namespace mp4
