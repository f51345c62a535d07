#pragma once

#include <cstdint>
#include <memory>
#include <string>

namespace KESHBase {

// A growable buffer that is written at its end and read from its start. Numbers are big-endian. A read that finds too
// few bytes returns false and takes nothing.
class byteBuffer
{
public:
    byteBuffer() : m_bytes(new char[m_capacity]) {}
    byteBuffer(const char *data, std::size_t length) : byteBuffer() { writeBytes(data, length); }

    const char *data() const { return m_bytes.get() + m_readPos; }
    std::size_t length() const { return m_writePos - m_readPos; }
    std::size_t capacity() const { return m_capacity; }

    bool readBytes(void *destination, std::size_t count);
    bool readString(std::string &text, std::size_t count);
    bool readUInt16(std::uint16_t &value);
    bool readUInt32(std::uint32_t &value);
    bool skip(std::size_t count);

    void writeBytes(const void *source, std::size_t count);
    void writeString(const std::string &text) { writeBytes(text.data(), text.size()); }
    void writeUInt16(std::uint16_t value);
    void writeUInt32(std::uint32_t value);

    // Returns 0, or -1 when the unread bytes would not fit.
    signed char resize(std::size_t size);

private:
    std::size_t m_capacity = 4096;
    std::unique_ptr<char[]> m_bytes;
    std::size_t m_readPos = 0;
    std::size_t m_writePos = 0;
};

} // namespace KESHBase
