/*
 * Builds all numbers from single bits, highest first. Every read goes through `ReadBit`, so only
 * that method has to deal with emulation prevention bytes and the end of the data.
 */
#include "BitReader.h"

#include <algorithm>

bool BitReader::ReadBit()
{
    // Tested only at the start of a byte: 0 0 3 1 is read as 0 0 1.
    if (m_bit == 0 && m_position >= 2 && m_position < m_size && m_data[m_position] == 3 &&
        m_data[m_position - 1] == 0 && m_data[m_position - 2] == 0)
        ++m_position;
    if (m_position >= m_size)
        m_hasFailed = true;
    if (m_hasFailed)
        return false;
    const bool bit = m_data[m_position] >> (7 - m_bit) & 1;
    m_bit = (m_bit + 1) % 8;
    m_position += m_bit == 0;
    return bit;
}

uint32_t BitReader::ReadBits(int count)
{
    uint32_t value = 0;
    for (int i = 0; i < count; ++i)
        value = value << 1 | uint32_t(ReadBit());
    return m_hasFailed ? 0 : value;
}

void BitReader::skipBits(int count)
{
    for (; count > 0; count -= 32)
        ReadBits(std::min(count, 32));
}

uint32_t BitReader::ReadUe()
{
    int zeros = 0;
    while (!ReadBit()) {
        if (++zeros > 31)
            m_hasFailed = true;
        if (m_hasFailed)
            return 0;
    }
    const uint32_t rest = ReadBits(zeros);
    // The bits 00101 have two zeros and the rest 01, which gives 3 + 1 = 4.
    return m_hasFailed ? 0 : (1u << zeros) - 1 + rest;
}

int64_t BitReader::ReadSe()
{
    const int64_t value = ReadUe();
    // The codes 1, 2, 3, 4 stand for 1, -1, 2, -2.
    return value % 2 ? (value + 1) / 2 : -value / 2;
}

bool BitReader::ReadTrailingBits()
{
    bool isTrailer = ReadFlag();
    while (m_bit != 0 && !m_hasFailed)
        isTrailer &= !ReadFlag();
    return isTrailer && !m_hasFailed;
}
