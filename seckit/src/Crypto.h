#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

// Digests, ciphers and encodings. Strings hold raw bytes. A failure inside OpenSSL throws std::runtime_error.
namespace zeddon {

template <auto Free>
struct FreeWith
{
    template <typename Type>
    void operator()(Type *object) const
    {
        Free(object);
    }
};

template <typename Type, auto Free>
using Owned = std::unique_ptr<Type, FreeWith<Free>>;

constexpr size_t blockSize = 16;
using Block = std::array<uint8_t, blockSize>;

Block md5(std::string_view bytes);

// AES-128-CBC with a zero IV and without padding. `size` is a multiple of the block size.
void decryptAes(const Block &key, const uint8_t *input, size_t size, uint8_t *output);

// PKCS #1 v1.5, as many blocks as the text needs. Nothing when the key is unusable.
std::optional<std::string> encryptForKeyServer(std::string_view text);

inline std::string_view bytesOf(const Block &block)
{
    return {reinterpret_cast<const char *>(block.data()), block.size()};
}

std::string toHex(std::string_view bytes);

// -1 for a character that is no hexadecimal digit.
int hexDigitValue(char digit);

// An odd last character is ignored.
std::optional<std::string> fromHex(std::string_view text);

// Empty for 0.
std::string toBase62(uint64_t number);

} // namespace zeddon
