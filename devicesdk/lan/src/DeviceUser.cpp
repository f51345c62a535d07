#include "DeviceUser.h"

#include <openssl/evp.h>

#include <algorithm>

namespace {

constexpr std::size_t keySize = 16;

std::string md5(const std::string &text)
{
    std::string digest(keySize, '\0');
    EVP_Digest(text.data(), text.size(), reinterpret_cast<unsigned char *>(digest.data()), nullptr, EVP_md5(), nullptr);
    return digest;
}

} // namespace

std::string BuildUserRequest(ReplyKind kind, const LanDeviceParam &camera, const std::string &first,
                             const std::string &second)
{
    return buildRequest(kind, camera.zoneHours,
                        {{"sessionid", textOf(camera.sessionId)},
                         {kind == UserCheckReply ? "username" : "oldpassword ", first}, // the blank is part of the name
                         {"password", second}});
}

std::string DeriveDeviceKey(const LanDeviceParam &camera)
{
    const std::string digests[] = {md5(textOf(camera.tagText)), md5(textOf(camera.keyText)),
                                   md5(textOf(camera.baseText)), md5(textOf(camera.ivText))};
    std::string mixed;
    for (std::size_t i = keySize; i-- > 0;) {
        for (const std::string &digest : digests)
            mixed += digest[i];
    }
    return md5(mixed);
}

std::string XorWithKey(const std::string &key, std::string text)
{
    if (key.empty())
        return {};
    for (std::size_t i = 0; i < text.size(); ++i)
        text[i] ^= key[i % key.size()];
    return text;
}

CipherPair cipherOf(const LanDeviceParam &camera)
{
    // The cameras take the key for a C string, so it ends at its first zero.
    const std::string key = DeriveDeviceKey(camera).c_str();
    CipherPair pair{XorWithKey(key, textOf(camera.keyText)), XorWithKey(key, textOf(camera.ivText))};
    pair.key.resize(keySize);
    pair.iv.resize(keySize);
    return pair;
}
