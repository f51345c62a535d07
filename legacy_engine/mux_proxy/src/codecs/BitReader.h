#pragma once

#include <cstddef>
#include <cstdint>

// Reads the bits of an H.264 or H.265 unit and passes over its emulation prevention bytes. After the end of the data or
// a damaged number all reads give 0 and `hasFailed` is set.
class BitReader
{
public:
    BitReader(const uint8_t *data, size_t size) : m_data(data), m_size(size) {}

    // At most 32.
    uint32_t ReadBits(int count);
    bool ReadFlag() { return ReadBits(1) != 0; }
    void skipBits(int count);

    // Exp-Golomb codes.
    uint32_t ReadUe();
    int64_t ReadSe();

    bool hasFailed() const { return m_hasFailed; }

    // Whether the data ends here as every parameter set has to: with a one and zeros up to the next byte.
    bool ReadTrailingBits();

private:
    bool ReadBit();

    const uint8_t *const m_data;
    const size_t m_size;
    size_t m_position = 0; // in bytes
    int m_bit = 0;         // read from the byte at m_position
    bool m_hasFailed = false;
};
