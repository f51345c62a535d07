#pragma once

#include <Tervain/Export.h>

#include <array>
#include <cstddef>
#include <cstdint>
#include <fstream>
#include <string>

namespace Base {

// MD5 digest of bytes that may come in pieces; asking for it does not end the message. For check sums and for peers
// that demand it, never to protect anything.
class TERVAIN_API MD5
{
public:
    MD5();
    MD5(const void *input, std::size_t length);
    explicit MD5(const std::string &text);
    explicit MD5(std::ifstream &stream);

    void reset();
    void update(const void *input, std::size_t length);
    void update(const std::string &text);
    void update(std::ifstream &stream); // reads to the end, then closes it

    const std::uint8_t *digest(); // 16 bytes, valid until the next change
    std::string toString();       // 32 hexadecimal digits in lower case

private:
    static constexpr std::size_t blockSize = 64;

    void transform(const std::uint8_t *block);
    void final();
    static void encode(const std::uint32_t *words, std::uint8_t *bytes, std::size_t length);
    static void decode(const std::uint8_t *bytes, std::uint32_t *words, std::size_t length);
    static std::string bytesToHexString(const std::uint8_t *bytes, std::size_t length);

    static const std::array<std::uint8_t, blockSize> PADDING;
    static const std::array<char, 16> HEX;

    std::array<std::uint32_t, 4> m_state;
    std::uint64_t m_bitCount;
    std::array<std::uint8_t, blockSize> m_block; // what does not fill a block yet
    std::array<std::uint8_t, 16> m_digest;
    bool m_finished;
};

} // namespace Base
