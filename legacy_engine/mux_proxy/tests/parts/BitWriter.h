/*
 * Collects bits one char each and packs them into a NAL unit; the calls can be chained, and unit
 * leaves the collected bits unchanged.
 */
#pragma once

#include <cstdint>
#include <string>

// Writes the bits of a parameter set.
class BitWriter
{
public:
    BitWriter &bits(uint64_t value, int count)
    {
        for (int i = count - 1; i >= 0; --i)
            m_bits.push_back(value >> i & 1);
        return *this;
    }

    // Exp-Golomb code: 3 becomes 4, binary 100, so two zeros, a 1 and the bits 00 are written. The
    // 64-bit sum keeps UINT32_MAX from wrapping.
    BitWriter &ue(uint32_t value)
    {
        int zeros = 0;
        while ((value + 1ull) >> (zeros + 1))
            ++zeros;
        return bits(0, zeros).bits(1, 1).bits(uint32_t(value + 1ull - (1ull << zeros)), zeros);
    }

    // Behind a start code, with the trailing bits and emulation prevention.
    std::string unit() const
    {
        std::string bits = m_bits + '\1';
        bits.resize((bits.size() + 7) / 8 * 8, '\0');
        std::string unit(3, '\0');
        unit += '\1';
        int zeros = 0;
        for (size_t i = 0; i < bits.size(); i += 8) {
            int byte = 0;
            for (size_t j = 0; j < 8; ++j)
                byte = byte << 1 | bits[i + j];
            // After two zero bytes, a byte up to 3 could be taken for a start code, so a 3 goes
            // between.
            if (zeros >= 2 && byte <= 3) {
                unit += '\3';
                zeros = 0;
            }
            unit += char(byte);
            zeros = byte == 0 ? zeros + 1 : 0;
        }
        return unit;
    }

private:
    std::string m_bits; // each 0 or 1
};
