#include <Tervain/MD5.h>

#include <algorithm>
#include <cstring>

namespace Base {

namespace {

std::uint32_t rotateLeft(std::uint32_t value, int bits)
{
    return value << bits | value >> (32 - bits);
}

// The four rounds of RFC 1321, 16 steps each.
constexpr int shifts[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

// 2^32 times the absolute sine of 1 to 64.
constexpr std::uint32_t sines[64] = {
    0xd76aa478, 0xe8c7b756, 0x242070db, 0xc1bdceee, 0xf57c0faf, 0x4787c62a, 0xa8304613, 0xfd469501,
    0x698098d8, 0x8b44f7af, 0xffff5bb1, 0x895cd7be, 0x6b901122, 0xfd987193, 0xa679438e, 0x49b40821,
    0xf61e2562, 0xc040b340, 0x265e5a51, 0xe9b6c7aa, 0xd62f105d, 0x02441453, 0xd8a1e681, 0xe7d3fbc8,
    0x21e1cde6, 0xc33707d6, 0xf4d50d87, 0x455a14ed, 0xa9e3e905, 0xfcefa3f8, 0x676f02d9, 0x8d2a4c8a,
    0xfffa3942, 0x8771f681, 0x6d9d6122, 0xfde5380c, 0xa4beea44, 0x4bdecfa9, 0xf6bb4b60, 0xbebfbc70,
    0x289b7ec6, 0xeaa127fa, 0xd4ef3085, 0x04881d05, 0xd9d4d039, 0xe6db99e5, 0x1fa27cf8, 0xc4ac5665,
    0xf4292244, 0x432aff97, 0xab9423a7, 0xfc93a039, 0x655b59c3, 0x8f0ccc92, 0xffeff47d, 0x85845dd1,
    0x6fa87e4f, 0xfe2ce6e0, 0xa3014314, 0x4e0811a1, 0xf7537e82, 0xbd3af235, 0x2ad7d2bb, 0xeb86d391,
};

} // namespace

const std::array<std::uint8_t, MD5::blockSize> MD5::PADDING = {0x80};
const std::array<char, 16> MD5::HEX = {'0', '1', '2', '3', '4', '5', '6', '7', '8', '9', 'a', 'b', 'c', 'd', 'e', 'f'};

MD5::MD5()
{
    reset();
}

MD5::MD5(const void *input, std::size_t length) : MD5()
{
    update(input, length);
}

MD5::MD5(const std::string &text) : MD5(text.data(), text.size()) {}

MD5::MD5(std::ifstream &stream) : MD5()
{
    update(stream);
}

void MD5::reset()
{
    m_state = {0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476};
    m_bitCount = 0;
    m_finished = false;
}

void MD5::update(const void *input, std::size_t length)
{
    m_finished = false;
    auto bytes = static_cast<const std::uint8_t *>(input);
    while (length > 0) {
        const std::size_t filled = m_bitCount / 8 % blockSize;
        const std::size_t taken = std::min(length, blockSize - filled);
        std::memcpy(m_block.data() + filled, bytes, taken);
        m_bitCount += taken * 8;
        if (filled + taken == blockSize)
            transform(m_block.data());
        bytes += taken;
        length -= taken;
    }
}

void MD5::update(const std::string &text)
{
    update(text.data(), text.size());
}

void MD5::update(std::ifstream &stream)
{
    if (!stream.good())
        return;
    char part[1024];
    while (stream.read(part, sizeof part), stream.gcount() > 0)
        update(part, stream.gcount());
    stream.close();
}

const std::uint8_t *MD5::digest()
{
    if (!m_finished)
        final();
    return m_digest.data();
}

std::string MD5::toString()
{
    return bytesToHexString(digest(), m_digest.size());
}

// Finalises a copy, so that more data can still be added.
void MD5::final()
{
    const std::uint32_t lengthWords[2] = {std::uint32_t(m_bitCount), std::uint32_t(m_bitCount >> 32)};
    std::uint8_t length[8];
    encode(lengthWords, length, sizeof length);
    const std::size_t filled = m_bitCount / 8 % blockSize;
    const std::size_t lengthPosition = blockSize - sizeof length;

    MD5 end = *this;
    end.update(PADDING.data(), (filled < lengthPosition ? 0 : blockSize) + lengthPosition - filled);
    end.update(length, sizeof length);
    encode(end.m_state.data(), m_digest.data(), m_digest.size());
    m_finished = true;
}

void MD5::transform(const std::uint8_t *block)
{
    std::uint32_t words[16];
    decode(block, words, blockSize);

    auto [a, b, c, d] = m_state;
    for (int step = 0; step < 64; ++step) {
        std::uint32_t mixed = 0;
        int word = 0;
        switch (step / 16) {
        case 0:
            mixed = (b & c) | (~b & d);
            word = step;
            break;
        case 1:
            mixed = (b & d) | (c & ~d);
            word = 5 * step + 1;
            break;
        case 2:
            mixed = b ^ c ^ d;
            word = 3 * step + 5;
            break;
        default:
            mixed = c ^ (b | ~d);
            word = 7 * step;
        }
        const std::uint32_t sum = a + mixed + words[word % 16] + sines[step];
        a = d;
        d = c;
        c = b;
        b += rotateLeft(sum, shifts[step / 16][step % 4]);
    }
    m_state = {m_state[0] + a, m_state[1] + b, m_state[2] + c, m_state[3] + d};
}

void MD5::encode(const std::uint32_t *words, std::uint8_t *bytes, std::size_t length)
{
    for (std::size_t i = 0; i < length; ++i)
        bytes[i] = words[i / 4] >> i % 4 * 8;
}

void MD5::decode(const std::uint8_t *bytes, std::uint32_t *words, std::size_t length)
{
    for (std::size_t i = 0; i < length; i += 4)
        words[i / 4] = bytes[i] | bytes[i + 1] << 8 | bytes[i + 2] << 16 | std::uint32_t(bytes[i + 3]) << 24;
}

std::string MD5::bytesToHexString(const std::uint8_t *bytes, std::size_t length)
{
    std::string text;
    for (std::size_t i = 0; i < length; ++i)
        text.append({HEX[bytes[i] >> 4], HEX[bytes[i] & 15]});
    return text;
}

} // namespace Base
