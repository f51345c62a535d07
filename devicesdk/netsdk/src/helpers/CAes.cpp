#include "helpers/CAes.h"

#include <openssl/evp.h>

#include <cstring>
#include <stdexcept>

namespace netsdk {

namespace {

constexpr std::size_t blockSize = 16;

// An application may exit while streams are being decrypted, so OpenSSL must stay usable until the end.
[[maybe_unused]] const int openSslOutlivesExit = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);

const EVP_CIPHER *cipherFor(int keyBits)
{
    switch (keyBits) {
    case 128:
        return EVP_aes_128_cbc();
    case 192:
        return EVP_aes_192_cbc();
    case 256:
        return EVP_aes_256_cbc();
    default:
        throw std::invalid_argument("Incorrect key length");
    }
}

} // namespace

CAes::CAes(int keyBits) : m_keyBits(keyBits)
{
    cipherFor(keyBits);
}

std::unique_ptr<std::uint8_t[]> CAes::encrypt_cbc(const void *input, std::size_t length, const void *key,
                                                  const void *iv, std::size_t &outLength) const
{
    outLength = (length + blockSize - 1) / blockSize * blockSize;
    std::unique_ptr<std::uint8_t[]> buffer(new std::uint8_t[outLength]);
    if (length > 0)
        std::memcpy(buffer.get(), input, length);
    std::memset(buffer.get() + length, 0, outLength - length);
    transform(true, buffer.get(), outLength, key, iv, buffer.get());
    return buffer;
}

std::unique_ptr<std::uint8_t[]> CAes::decrypt_cbc(const void *input, std::size_t length, const void *key,
                                                  const void *iv) const
{
    if (length % blockSize != 0)
        throw std::invalid_argument("Not a whole number of blocks");
    std::unique_ptr<std::uint8_t[]> buffer(new std::uint8_t[length]);
    transform(false, input, length, key, iv, buffer.get());
    return buffer;
}

void CAes::transform(bool isEncrypting, const void *input, std::size_t length, const void *key, const void *iv,
                     void *output) const
{
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX *)> context(EVP_CIPHER_CTX_new(),
                                                                              EVP_CIPHER_CTX_free);
    int written = 0;
    if (!context ||
        EVP_CipherInit_ex(context.get(), cipherFor(m_keyBits), nullptr, static_cast<const std::uint8_t *>(key),
                          static_cast<const std::uint8_t *>(iv), isEncrypting) != 1 ||
        EVP_CIPHER_CTX_set_padding(context.get(), 0) != 1 ||
        EVP_CipherUpdate(context.get(), static_cast<std::uint8_t *>(output), &written,
                         static_cast<const std::uint8_t *>(input), int(length)) != 1)
        throw std::runtime_error("AES failed");
}

} // namespace netsdk
