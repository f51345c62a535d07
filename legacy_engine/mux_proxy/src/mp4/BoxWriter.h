#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace mp4 {

// A box type or another code of four characters, the first one highest.
constexpr uint32_t code(const char (&text)[5])
{
    return uint32_t(uint8_t(text[0])) << 24 | uint32_t(uint8_t(text[1])) << 16 | uint32_t(uint8_t(text[2])) << 8 |
           uint8_t(text[3]);
}

// Collects the bytes of boxes. Numbers are big-endian unless a name says otherwise.
class BoxWriter
{
public:
    BoxWriter &u8(uint8_t value);
    BoxWriter &u16(uint16_t value) { return u8(uint8_t(value >> 8)).u8(uint8_t(value)); }
    BoxWriter &u32(uint32_t value) { return u16(uint16_t(value >> 16)).u16(uint16_t(value)); }
    BoxWriter &u64(uint64_t value) { return u32(uint32_t(value >> 32)).u32(uint32_t(value)); }
    BoxWriter &littleEndian16(uint16_t value) { return u8(uint8_t(value)).u8(uint8_t(value >> 8)); }
    BoxWriter &littleEndian32(uint32_t value)
    {
        return littleEndian16(uint16_t(value)).littleEndian16(uint16_t(value >> 16));
    }
    BoxWriter &bytes(const void *data, size_t size);
    BoxWriter &bytes(const std::vector<uint8_t> &data) { return bytes(data.data(), data.size()); }
    BoxWriter &text(const std::string &text) { return bytes(text.data(), text.size()); }
    BoxWriter &zeros(size_t count);
    BoxWriter &table(const std::vector<uint32_t> &values);

    // Writes a box around what `writeContent` writes.
    template <typename Content>
    void box(uint32_t type, Content writeContent)
    {
        const size_t start = m_bytes.size();
        u32(0).u32(type);
        writeContent();
        setSize(start);
    }

    const std::vector<uint8_t> &data() const { return m_bytes; }

private:
    void setSize(size_t start);

    std::vector<uint8_t> m_bytes;
};

} // namespace mp4
