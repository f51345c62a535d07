#include "accesspoint/Md5.h"

#include <cmath>

namespace KESH {

namespace {

std::array<std::uint32_t, 64> sineTable()
{
    std::array<std::uint32_t, 64> table;
    for (std::size_t i = 0; i < table.size(); ++i)
        table[i] = static_cast<std::uint32_t>(std::fabs(std::sin(i + 1.0)) * 4294967296.0);
    return table;
}

void transform(Md5Context &context)
{
    static const std::array<std::uint32_t, 64> sines = sineTable();
    constexpr int shifts[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

    auto [a, b, c, d] = context.state;
    for (unsigned i = 0; i < 64; ++i) {
        const unsigned round = i / 16;
        const std::uint32_t mixed[] = {(b & c) | (~b & d), (d & b) | (~d & c), b ^ c ^ d, c ^ (b | ~d)};
        const unsigned wordIndex[] = {i, 5 * i + 1, 3 * i + 5, 7 * i};
        const unsigned char *bytes = context.block + wordIndex[round] % 16 * 4;
        const std::uint32_t word = bytes[0] | bytes[1] << 8 | bytes[2] << 16 | std::uint32_t{bytes[3]} << 24;
        const std::uint32_t sum = a + mixed[round] + sines[i] + word;
        const int shift = shifts[round][i % 4];
        a = d;
        d = c;
        c = b;
        b += sum << shift | sum >> (32 - shift);
    }
    context.state[0] += a;
    context.state[1] += b;
    context.state[2] += c;
    context.state[3] += d;
}

void addByte(Md5Context &context, unsigned char byte)
{
    context.block[context.byteCount++ % 64] = byte;
    if (context.byteCount % 64 == 0)
        transform(context);
}

} // namespace

void Md5Init(Md5Context &context)
{
    context = {{0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476}, 0, {}};
}

void Md5Update(Md5Context &context, std::string_view data)
{
    for (const char byte : data)
        addByte(context, byte);
}

Md5Digest Md5Final(Md5Context &context)
{
    const std::uint64_t bitCount = context.byteCount * 8;
    addByte(context, 0x80);
    while (context.byteCount % 64 != 56)
        addByte(context, 0);
    for (int i = 0; i < 8; ++i)
        addByte(context, bitCount >> 8 * i);

    Md5Digest digest;
    for (std::size_t i = 0; i < digest.size(); ++i)
        digest[i] = context.state[i / 4] >> 8 * (i % 4);
    return digest;
}

} // namespace KESH
