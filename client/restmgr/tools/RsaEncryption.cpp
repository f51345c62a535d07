/*
 * Enciphers a short text with an RSA public key through OpenSSL's EVP interface. The key text is
 * first parsed into an EVP_PKEY, as PEM or as Base64 of DER, and then used for a single
 * encryption. A failure in either step leads to an empty cipher, and thus to an empty result.
 */
#include "restmgr/tools/RsaEncryption.h"

#include "cloudapi/text/Bytes.h"
#include "cloudapi/text/Encoding.h"

#include <openssl/decoder.h>
#include <openssl/err.h>
#include <openssl/rsa.h>
#include <openssl/x509.h>

#include <memory>

namespace {

// The free function is a template argument, so the deleter has no state and a unique_ptr needs no
// function pointer of its own.
template <auto Free>
struct Freed
{
    template <typename T>
    void operator()(T *object) const
    {
        Free(object);
    }
};

// Empty when it fails.
std::string encipher(const std::string &data, EVP_PKEY *key)
{
    const std::unique_ptr<EVP_PKEY_CTX, Freed<EVP_PKEY_CTX_free>> context(EVP_PKEY_CTX_new(key, nullptr));
    // The longest possible cipher, 256 bytes for a key of 2048 bits. `size` goes in as this
    // capacity and comes back as the length written.
    std::string cipher(EVP_PKEY_get_size(key), '\0');
    std::size_t size = cipher.size();
    if (EVP_PKEY_encrypt_init(context.get()) <= 0 ||
        EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_PADDING) <= 0 ||
        EVP_PKEY_encrypt(context.get(), qv::bytesOf(cipher), &size, qv::bytesOf(data), data.size()) <= 0)
        return {};
    cipher.resize(size);
    return cipher;
}

// The caller owns the key and has to free it. Null when the text can't be read.
EVP_PKEY *readKey(const std::string &text)
{
    // The marker has to be at the very start; a text with a space before it is decoded as Base64.
    const bool isPem = text.rfind("-----BEGIN", 0) == 0;
    const std::string bytes = isPem ? text : qv::Base64Decode(text);
    const unsigned char *place = qv::bytesOf(bytes);
    std::size_t size = bytes.size();
    if (!isPem)
        return d2i_PUBKEY(nullptr, &place, static_cast<long>(size));
    // The decoder context keeps the address of `key` and fills it while decoding. It stays null
    // when nothing is decoded.
    EVP_PKEY *key = nullptr;
    const std::unique_ptr<OSSL_DECODER_CTX, Freed<OSSL_DECODER_CTX_free>> decoder(
        OSSL_DECODER_CTX_new_for_pkey(&key, "PEM", nullptr, "RSA", EVP_PKEY_PUBLIC_KEY, nullptr, nullptr));
    OSSL_DECODER_from_data(decoder.get(), &place, &size);
    return key;
}

} // namespace

std::string RsaEncryptByPublicKey(const std::string &data, const std::string &publicKeyText)
{
    const std::unique_ptr<EVP_PKEY, Freed<EVP_PKEY_free>> key(readKey(publicKeyText));
    const std::string cipher = key ? encipher(data, key.get()) : std::string();
    ERR_clear_error(); // otherwise the thread's next TLS call would report this error
    return qv::Base64Encode(cipher);
}
