#include "accesspoint/Cipher.h"

#include <wolfssl/options.h>

#include <wolfssl/wolfcrypt/aes.h>

#include <vector>

namespace KESH {

namespace {

std::optional<std::string> runCbc(int direction, const AesBlock &key, const AesBlock &iv, std::string_view input)
{
    Aes aes;
    if (wc_AesInit(&aes, nullptr, INVALID_DEVID) != 0)
        return std::nullopt;
    std::string output(input.size(), '\0');
    const auto run = direction == AES_ENCRYPTION ? wc_AesCbcEncrypt : wc_AesCbcDecrypt;
    const bool isDone = wc_AesSetKey(&aes, key.data(), key.size(), iv.data(), direction) == 0 &&
                        run(&aes, reinterpret_cast<byte *>(output.data()), reinterpret_cast<const byte *>(input.data()),
                            input.size()) == 0;
    wc_AesFree(&aes);
    return isDone ? std::optional(output) : std::nullopt;
}

Md5Digest digestOf(std::string_view data)
{
    Md5Context context;
    Md5Init(context);
    Md5Update(context, data);
    return Md5Final(context);
}

} // namespace

std::optional<std::string> AesCbcEncrypt(const AesBlock &key, const AesBlock &iv, std::string_view plain)
{
    const std::size_t padding = AES_BLOCK_SIZE - plain.size() % AES_BLOCK_SIZE;
    return runCbc(AES_ENCRYPTION, key, iv, std::string(plain).append(padding, static_cast<char>(padding)));
}

std::optional<std::string> AesCbcDecrypt(const AesBlock &key, const AesBlock &iv, std::string_view encrypted)
{
    if (encrypted.empty() || encrypted.size() % AES_BLOCK_SIZE != 0)
        return std::nullopt;
    std::optional<std::string> plain = runCbc(AES_DECRYPTION, key, iv, encrypted);
    const std::size_t padding = plain ? static_cast<unsigned char>(plain->back()) : 0;
    if (padding == 0 || padding > AES_BLOCK_SIZE)
        return std::nullopt;
    plain->resize(plain->size() - padding);
    return plain;
}

Md5Digest DeriveKeyMd5(const char *a, const char *b, const char *c, const char *d)
{
    std::vector<Md5Digest> digests;
    for (const char *text : {a, b ? b : "", c, d}) {
        if (text)
            digests.push_back(digestOf(text));
    }
    std::string interleaved;
    for (int byte = 15; byte >= 0; --byte) {
        for (const Md5Digest &digest : digests)
            interleaved += static_cast<char>(digest[byte]);
    }
    return digestOf(interleaved);
}

std::string XorBytes(std::string_view key, std::string_view data)
{
    if (key.empty())
        return {};
    std::string result(data);
    for (std::size_t i = 0; i < result.size(); ++i)
        result[i] ^= key[i % key.size()];
    return result;
}

} // namespace KESH
