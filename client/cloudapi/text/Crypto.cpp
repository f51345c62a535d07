/*
 * Computes digests and runs AES and DES through OpenSSL for the cloud services and for stored
 * values. The AES and DES functions all end in runCipher, which fits the key and vector to the
 * cipher, does the three OpenSSL steps and logs a failure. The variants with a built-in key take
 * it from the deployment, and those for text add Base64 or hexadecimal digits around the raw
 * bytes.
 */
#include "cloudapi/text/Crypto.h"

#include "cloudapi/text/Bytes.h"
#include "cloudapi/text/Encoding.h"
#include "globals/BuiltinCipher.h"

#include <Deployment/Deployment.h>
#include <Tervain/Logger.h>
#include <Tervain/MD5.h>

#include <openssl/err.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/sha.h>

#include <memory>

namespace qv {

namespace {

// The values matter: OpenSSL takes 0 for decryption and 1 for encryption, and runCipher passes
// them on unchanged.
enum Direction { Decrypt, Encrypt };

// Takes the key and the vector by value because it changes their length. The name in "function"
// only serves the log.
std::string runCipher(const EVP_CIPHER *cipher, Direction direction, const std::string &input, std::string key,
                      std::string iv, const char *function)
{
    const auto hasFailed = [&](const char *step, int result) {
        // OpenSSL returns 1 for success here; 0 and negative numbers are failures.
        if (result == 1)
            return false;
        const std::string name = direction == Encrypt ? "EVP_Encrypt" : "EVP_Decrypt";
        Log::write(spdlog::level::err, "QvUtility", function, name + step + " fail,ret:{}", result);
        ERR_clear_error(); // otherwise the thread's next TLS call would report this error
        return true;
    };

    // OpenSSL reads as many bytes as the cipher needs without knowing how long the strings are, so
    // they must have that length. ECB uses no vector, and its length of 0 leaves the empty one
    // empty.
    key.resize(EVP_CIPHER_get_key_length(cipher));
    iv.resize(EVP_CIPHER_get_iv_length(cipher));
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX *)> context(EVP_CIPHER_CTX_new(),
                                                                              EVP_CIPHER_CTX_free);
    // Encryption always adds padding: 16 bytes of text become 32 with AES. The spare block leaves
    // room for that.
    std::string output(input.size() + EVP_MAX_BLOCK_LENGTH, '\0');
    int length = 0, lastLength = 0;
    // The steps build on each other, and the chain stops at the first failure. When decrypting,
    // the last one checks the padding, so a wrong key mostly shows up there.
    if (hasFailed("Init_ex", EVP_CipherInit_ex(context.get(), cipher, nullptr, bytesOf(key), bytesOf(iv), direction)) ||
        hasFailed("Update", EVP_CipherUpdate(context.get(), bytesOf(output), &length, bytesOf(input),
                                             static_cast<int>(input.size()))) ||
        hasFailed("Final_ex", EVP_CipherFinal_ex(context.get(), bytesOf(output) + length, &lastLength)))
        return {};
    // Cuts off the unused rest; after decryption the padding is gone as well.
    output.resize(length + lastLength);
    return output;
}

} // namespace

std::string Md5Hex(const std::string &text)
{
    return Base::MD5(text).toString();
}

std::string Sha256(const std::string &text)
{
    std::string digest(SHA256_DIGEST_LENGTH, '\0');
    SHA256(bytesOf(text), text.size(), bytesOf(digest));
    return digest;
}

std::string HmacSha256(const std::string &key, const std::string &message)
{
    std::string digest(SHA256_DIGEST_LENGTH, '\0');
    // The length of the digest is known beforehand, so OpenSSL needn't report it.
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), bytesOf(message), message.size(), bytesOf(digest),
         nullptr);
    return digest;
}

std::string Aes128EcbEncrypt(const std::string &text, const std::string &key)
{
    return runCipher(EVP_aes_128_ecb(), Encrypt, text, key, {}, "qv::Aes128EcbEncrypt");
}

std::string Aes128EcbDecrypt(const std::string &cipher, const std::string &key)
{
    return runCipher(EVP_aes_128_ecb(), Decrypt, cipher, key, {}, "qv::Aes128EcbDecrypt");
}

std::string Aes128CbcEncrypt(const std::string &text, const std::string &key, const std::string &iv)
{
    return runCipher(EVP_aes_128_cbc(), Encrypt, text, key, iv, "qv::Aes128CbcEncrypt");
}

std::string Aes128CbcDecrypt(const std::string &cipher, const std::string &key, const std::string &iv)
{
    return runCipher(EVP_aes_128_cbc(), Decrypt, cipher, key, iv, "qv::Aes128CbcDecrypt");
}

std::string Base64Aes128CbcDecrypt(const std::string &base64, const std::string &key, const std::string &iv)
{
    // Base64Decode skips characters it doesn't know and reports no error, so only the cipher can
    // refuse damaged text.
    return Aes128CbcDecrypt(Base64Decode(base64), key, iv);
}

std::string Aes128CbcEncrypt(const std::string &text)
{
    return Aes128CbcEncrypt(text, g_builtinAesKey(), g_builtinAesIv());
}

std::string EncryptWithBuiltinKey(const std::string &text)
{
    return Base64Encode(Aes128CbcEncrypt(text));
}

std::string DecryptWithBuiltinKey(const std::string &base64)
{
    // Undoes EncryptWithBuiltinKey, which works only while both use the same key and vector.
    return Base64Aes128CbcDecrypt(base64, g_builtinAesKey(), g_builtinAesIv());
}

std::string DesEcbHex(const std::string &text)
{
    // Triple DES with the same key three times equals DES, which OpenSSL no longer offers by default.
    std::string key = deployment::text("ciphers.desKey");
    // Exactly 8 bytes, so that three copies fill the 24 bytes of Triple DES. With 10 bytes the
    // three parts would differ and the result would no longer be DES.
    key.resize(8);
    return HexLower(runCipher(EVP_des_ede3_ecb(), Encrypt, text, key + key + key, {}, "qv::DesEcbHex"));
}

std::string KeyText16(const std::string &key)
{
    return key.substr(0, 16);
}

} // namespace qv
