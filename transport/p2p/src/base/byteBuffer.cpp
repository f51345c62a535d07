#include "base/byteBuffer.h"

#include "base/byteOrder.h"

#include <algorithm>

namespace KESHBase {

bool byteBuffer::skip(std::size_t count)
{
    if (count > length())
        return false;
    m_readPos += count;
    return true;
}

bool byteBuffer::readBytes(void *destination, std::size_t count)
{
    if (count <= length())
        std::copy_n(data(), count, static_cast<char *>(destination));
    return skip(count);
}

bool byteBuffer::readString(std::string &text, std::size_t count)
{
    if (count <= length())
        text.assign(data(), count);
    return skip(count);
}

bool byteBuffer::readUInt16(std::uint16_t &value)
{
    if (sizeof value <= length())
        value = loadBigEndian16(data());
    return skip(sizeof value);
}

bool byteBuffer::readUInt32(std::uint32_t &value)
{
    if (sizeof value <= length())
        value = loadBigEndian32(data());
    return skip(sizeof value);
}

void byteBuffer::writeBytes(const void *source, std::size_t count)
{
    if (m_writePos + count > m_capacity) {
        const std::size_t needed = length() + count;
        resize(needed > m_capacity ? std::max(needed, m_capacity * 3 / 2) : needed);
    }
    std::copy_n(static_cast<const char *>(source), count, m_bytes.get() + m_writePos);
    m_writePos += count;
}

void byteBuffer::writeUInt16(std::uint16_t value)
{
    char bytes[sizeof value];
    storeBigEndian16(bytes, value);
    writeBytes(bytes, sizeof bytes);
}

void byteBuffer::writeUInt32(std::uint32_t value)
{
    char bytes[sizeof value];
    storeBigEndian32(bytes, value);
    writeBytes(bytes, sizeof bytes);
}

signed char byteBuffer::resize(std::size_t size)
{
    if (size < length())
        return -1;
    std::unique_ptr<char[]> block(new char[size]);
    std::copy_n(data(), length(), block.get());
    m_writePos = length();
    m_readPos = 0;
    m_bytes = std::move(block);
    m_capacity = size;
    return 0;
}

} // namespace KESHBase
