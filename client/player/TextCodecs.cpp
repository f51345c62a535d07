#include "player/TextCodecs.h"

#include "cloudapi/text/Crypto.h"
#include "cloudapi/text/Encoding.h"

#include <algorithm>
#include <utility>

namespace qv {

namespace {

constexpr std::size_t aesBlockSize = 16;
constexpr int cipherNotStarted = -3;
constexpr int cipherFailed = -1;

bool isBase64Digit(char c)
{
    return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || (c >= '0' && c <= '9') || c == '+' || c == '/';
}

std::string takeWholeGroups(std::string &pending, std::size_t groupSize)
{
    std::string groups = pending.substr(0, pending.size() / groupSize * groupSize);
    pending.erase(0, groups.size());
    return groups;
}

} // namespace

std::string Base64EncodeBlock(Base64State &state, const std::string &bytes)
{
    return Base64Encode(takeWholeGroups(state.pending += bytes, 3));
}

std::string Base64EncodeEnd(Base64State &state)
{
    return Base64Encode(std::exchange(state.pending, {}));
}

std::string Base64DecodeBlock(Base64State &state, const std::string &base64)
{
    if (state.hasEnded)
        return {};
    const auto end = std::find_if_not(base64.begin(), base64.end(), isBase64Digit);
    state.pending.append(base64.begin(), end);
    state.hasEnded = end != base64.end();
    return Base64Decode(takeWholeGroups(state.pending, state.hasEnded ? 1 : 4));
}

int AesEncryptToBase64(const std::string &plain, const std::string &key, const std::string &iv, std::string &base64)
{
    if (key.size() != aesBlockSize || iv.size() != aesBlockSize)
        return cipherNotStarted;
    base64 = Base64Encode(Aes128CbcEncrypt(plain, key, iv));
    return base64.empty() ? cipherFailed : 0;
}

int AesDecryptFromBase64(const std::string &base64, const std::string &key, const std::string &iv, std::string &plain)
{
    if (key.size() != aesBlockSize || iv.size() != aesBlockSize)
        return cipherNotStarted;
    const std::string cipher = Base64Decode(base64);
    plain = Aes128CbcDecrypt(cipher, key, iv);
    // A failure also gives an empty string.
    return !plain.empty() || cipher == Aes128CbcEncrypt("", key, iv) ? 0 : cipherFailed;
}

} // namespace qv
