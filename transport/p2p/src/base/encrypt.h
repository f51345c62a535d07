#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

namespace KESHBase {

// The session cipher: AES-128-CBC with PKCS#7 padding per message. The chaining value carries over from one message
// to the next, so one object serves one direction and messages are decrypted in the order they were encrypted.
class encrypt
{
public:
    enum : std::uint8_t { MODE_ENCRYPT = 1, MODE_DECRYPT = 2 };
    static constexpr std::size_t blockSize = 16;

    // Derives key and IV from `keyText`. Returns 0, or -1 on failure.
    signed char initial(std::uint8_t mode, std::uint8_t type, const std::string &keyText);
    std::uint8_t encryptType() const { return m_encryptType; }

    // Each replaces `output` and returns its length, or -1 when the message or its padding is invalid.
    int encryptData(std::string_view input, std::string &output);
    int decryptData(std::string_view input, std::string &output);
    static int decryptWithKey(const std::string &keyText, std::string_view input, std::string &output);

private:
    int transform(std::uint8_t mode, std::string_view input, std::string &output);

    std::uint8_t m_mode = 0;
    std::uint8_t m_encryptType = 0;
    std::array<unsigned char, blockSize> m_key = {};
    std::array<unsigned char, blockSize> m_iv = {};
};

// Both return the raw digest.
std::string computeMd5(std::string_view text);
std::string computeHmacSha1(std::string_view key, std::string_view data);

} // namespace KESHBase
