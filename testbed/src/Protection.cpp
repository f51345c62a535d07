#include <Testbed/Protection.h>

#include "Crypto.h"
#include "Texts.h"

#include <algorithm>

namespace testbed {

namespace {

const std::string zeroIv(16, '\0');

std::string streamKey(const std::string &serial, int version)
{
    const std::string deviceKey = deviceKeyOf(serial);
    if (version != 3)
        return md5(serial + deviceKey.substr(0, version == 1 ? 16 : 12));
    std::string digits;
    for (auto number = std::stoull(deviceKey.substr(0, 15), nullptr, 16); number > 0 || digits.size() < 8; number /= 62)
        digits.insert(0, 1, "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz"[number % 62]);
    return md5(serial + digits.substr(0, 8));
}

std::string transformBlocks(const std::string &plain, const std::string &key)
{
    std::string derivedKey(16, '\0');
    for (size_t i = 0; i < 16; ++i) {
        for (size_t later = i + 1; later < 16; ++later)
            derivedKey[i] ^= key[later];
    }
    const auto encryptBlock = [&](const std::string &text) {
        return encryptAes(text.substr(0, 16), derivedKey, zeroIv).substr(0, 16);
    };
    const std::string mask = encryptBlock(plain);
    std::string cipher = encryptBlock(mask) + plain.substr(16);
    for (size_t at = 16; at < plain.size(); ++at) {
        const size_t block = at / 16, i = at % 16;
        if (block == plain.size() / 16)
            cipher[at] ^= mask[i];
        else if (block <= 10 || block % 2 == 1)
            cipher[at] = char(plain[block * 16 + 15 - i] ^ (mask[i] + block));
    }
    return cipher;
}

std::string littleEndian32(size_t value)
{
    std::string bytes = bigEndian(value, 4);
    std::reverse(bytes.begin(), bytes.end());
    return bytes;
}

// Replaces start codes by three consecutive values that do not occur, and returns the first of them.
char escapeStartCodes(std::string &bytes)
{
    const std::string startCode("\0\0\1", 3);
    const auto sequenceFrom = [](int first) { return std::string{char(first), char(first + 1), char(first + 2)}; };
    int escape = 0x80;
    while (bytes.find(sequenceFrom(escape)) != bytes.npos)
        ++escape;
    for (size_t at = 0; (at = bytes.find(startCode, at)) != bytes.npos;)
        bytes.replace(at, 3, sequenceFrom(escape));
    return char(escape);
}

} // namespace

std::string deviceKeyOf(const std::string &serial)
{
    return hex(md5("device key of " + serial)).substr(0, 16);
}

std::string encryptSegment(const std::string &serial, const std::string &plain, int version, int algorithm)
{
    const std::string key = streamKey(serial, version);
    const std::string payload = algorithm == 0 ? encryptAes(plain, key, zeroIv) : transformBlocks(plain, key);
    const std::string header = std::string{char(version), char(algorithm)} + "none";
    std::string body = header + md5(key + serial + '\0' + header) + littleEndian32(payload.size()) +
                       littleEndian32(plain.size()) + payload;
    const char escape = escapeStartCodes(body);
    return "JXWLWAQ" + (escape + body) + "QAWLWXJ";
}

} // namespace testbed
