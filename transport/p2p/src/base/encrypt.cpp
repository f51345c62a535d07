#include "base/encrypt.h"

#include "base/log.h"

#include <Deployment/Deployment.h>

#include <openssl/evp.h>
#include <openssl/hmac.h>

#include <algorithm>
#include <memory>

namespace KESHBase {

namespace {

const unsigned char *unsignedBytes(std::string_view text)
{
    return reinterpret_cast<const unsigned char *>(text.data());
}

} // namespace

signed char encrypt::initial(std::uint8_t mode, std::uint8_t type, const std::string &keyText)
{
    const int iterations = 3;
    std::string salt = deployment::text("peerToPeer.keySalt");
    salt.resize(PKCS5_SALT_LEN);
    m_encryptType = type;
    if (EVP_BytesToKey(EVP_aes_128_cbc(), EVP_sha1(), unsignedBytes(salt), unsignedBytes(keyText),
                       static_cast<int>(keyText.size()), iterations, m_key.data(), m_iv.data()) != int(blockSize)) {
        P2P_LOG(ERROR, "failed to generate key and iv!");
        return -1;
    }
    m_mode = mode;
    return 0;
}

int encrypt::encryptData(std::string_view input, std::string &output)
{
    const int length = transform(MODE_ENCRYPT, input, output);
    if (length > 0)
        std::copy(output.end() - blockSize, output.end(), m_iv.begin());
    return length;
}

int encrypt::decryptData(std::string_view input, std::string &output)
{
    if (input.empty() || input.size() % blockSize != 0)
        return -1;
    const int length = transform(MODE_DECRYPT, input, output);
    std::copy(input.end() - blockSize, input.end(), m_iv.begin());
    return length;
}

int encrypt::decryptWithKey(const std::string &keyText, std::string_view input, std::string &output)
{
    encrypt cipher;
    return cipher.initial(MODE_DECRYPT, 0, keyText) == 0 ? cipher.decryptData(input, output) : -1;
}

int encrypt::transform(std::uint8_t mode, std::string_view input, std::string &output)
{
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX *)> context(EVP_CIPHER_CTX_new(),
                                                                              EVP_CIPHER_CTX_free);
    output.resize(input.size() + blockSize);
    auto *out = reinterpret_cast<unsigned char *>(output.data());
    int body = 0, tail = 0;
    const bool succeeded =
        (m_mode & mode) && context &&
        EVP_CipherInit_ex(context.get(), EVP_aes_128_cbc(), nullptr, m_key.data(), m_iv.data(), mode == MODE_ENCRYPT) &&
        EVP_CipherUpdate(context.get(), out, &body, unsignedBytes(input), static_cast<int>(input.size())) &&
        EVP_CipherFinal_ex(context.get(), out + body, &tail);
    output.resize(succeeded ? body + tail : 0);
    return succeeded ? body + tail : -1;
}

std::string computeMd5(std::string_view text)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_Digest(text.data(), text.size(), digest, &size, EVP_md5(), nullptr);
    return std::string(digest, digest + size);
}

std::string computeHmacSha1(std::string_view key, std::string_view data)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    HMAC(EVP_sha1(), key.data(), static_cast<int>(key.size()), unsignedBytes(data), data.size(), digest, &size);
    return std::string(digest, digest + size);
}

} // namespace KESHBase
