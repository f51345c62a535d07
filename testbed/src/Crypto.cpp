/*
 * Wraps OpenSSL so that callers pass and receive plain strings of bytes. Hashes go through digest
 * and symmetric ciphers through runCipher, while the RSA functions load their key from its file on
 * each call. Most results are written into a string that is made large enough beforehand and then
 * cut to the length OpenSSL reports, or to nothing after a failure. Hashes come out raw, so
 * callers apply hex where text is needed.
 */
#include "Crypto.h"

#include "OpenSslPointer.h"

#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/rsa.h>
#include <openssl/x509.h>

#include <cstdio>
#include <cstdlib>

namespace testbed {

namespace {

using Key = OpenSslPointer<EVP_PKEY, EVP_PKEY_free>;

// OpenSSL writes through this pointer without growing the string, so the string must have its full
// size before.
unsigned char *bytes(std::string &text)
{
    return reinterpret_cast<unsigned char *>(text.data());
}

const unsigned char *bytes(const std::string &text)
{
    return reinterpret_cast<const unsigned char *>(text.data());
}

std::string digest(const EVP_MD *kind, const std::string &text)
{
    // 16 bytes for MD5, 32 for SHA-256.
    std::string result(EVP_MD_get_size(kind), '\0');
    EVP_Digest(text.data(), text.size(), bytes(result), nullptr, kind, nullptr);
    return result;
}

std::string runCipher(const EVP_CIPHER *kind, bool isEncrypting, const std::string &text, std::string key,
                      std::string start)
{
    // The lengths must be exact, as OpenSSL reads that many bytes. Longer values are cut and
    // shorter ones filled with zero bytes, in copies of the caller's strings. ECB has no IV, so
    // its length becomes 0.
    key.resize(EVP_CIPHER_get_key_length(kind));
    start.resize(EVP_CIPHER_get_iv_length(kind));
    const OpenSslPointer<EVP_CIPHER_CTX, EVP_CIPHER_CTX_free> context(EVP_CIPHER_CTX_new());
    // Padding adds up to one block: 32 bytes of text become 48 under AES. The 8-byte blocks of DES
    // fit too.
    std::string result(text.size() + 16, '\0');
    int length = 0, rest = 0;
    // The steps stop at the first failure. The last one writes behind what the update has written
    // and, when decrypting, checks the padding, which is where a wrong key mostly shows.
    const bool isDone =
        EVP_CipherInit_ex(context.get(), kind, nullptr, bytes(key), bytes(start), isEncrypting) == 1 &&
        EVP_CipherUpdate(context.get(), bytes(result), &length, bytes(text), static_cast<int>(text.size())) == 1 &&
        EVP_CipherFinal_ex(context.get(), bytes(result) + length, &rest) == 1;
    result.resize(isDone ? length + rest : 0);
    return result;
}

Key privateKey(const std::string &file)
{
    const OpenSslPointer<BIO, BIO_free> bio(BIO_new_file(file.c_str(), "r"));
    // The result is null when the file cannot be opened or holds no readable key.
    return Key(bio ? PEM_read_bio_PrivateKey(bio.get(), nullptr, nullptr, nullptr) : nullptr);
}

} // namespace

std::string hex(const std::string &bytes)
{
    std::string text;
    // As a signed char, a byte from 0x80 on would be widened to a negative number and print as
    // ffffff80.
    for (const unsigned char byte : bytes) {
        char digits[3];
        std::snprintf(digits, sizeof digits, "%02x", byte);
        text += digits;
    }
    return text;
}

std::string fromHex(const std::string &text)
{
    std::string bytes;
    // A single digit left at the end is ignored: "4a6" gives one byte.
    for (size_t i = 0; i + 1 < text.size(); i += 2)
        bytes += static_cast<char>(std::strtol(text.substr(i, 2).c_str(), nullptr, 16));
    return bytes;
}

std::string toBase64(const std::string &plain)
{
    // Four characters for each group of three bytes begun, and one for the null that
    // EVP_EncodeBlock appends. Four bytes need 9, and the resize leaves 8.
    std::string text((plain.size() + 2) / 3 * 4 + 1, '\0');
    text.resize(EVP_EncodeBlock(bytes(text), bytes(plain), static_cast<int>(plain.size())));
    return text;
}

std::string fromBase64(const std::string &text)
{
    std::string plain(text.size() / 4 * 3 + 3, '\0');
    const int length = EVP_DecodeBlock(bytes(plain), bytes(text), static_cast<int>(text.size()));
    // EVP_DecodeBlock counts padding as decoded zero bytes: for "TQ==" it returns 3, and taking
    // off 2 leaves the one real byte. More than two "=" are no valid padding, and for "====" the
    // subtraction would go below zero.
    const size_t padding = text.size() - (text.find_last_not_of('=') + 1);
    plain.resize(length < 0 || padding > 2 ? 0 : length - padding);
    return plain;
}

std::string md5(const std::string &text)
{
    return digest(EVP_md5(), text);
}

std::string sha256(const std::string &text)
{
    return digest(EVP_sha256(), text);
}

std::string hmacSha256(const std::string &key, const std::string &text)
{
    std::string result(32, '\0');
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), bytes(text), text.size(), bytes(result), nullptr);
    return result;
}

std::string encryptAes(const std::string &text, const std::string &key, const std::string &start)
{
    return runCipher(EVP_aes_128_cbc(), true, text, key, start);
}

std::string decryptAes(const std::string &cipher, const std::string &key, const std::string &start)
{
    return runCipher(EVP_aes_128_cbc(), false, cipher, key, start);
}

std::string decryptDes(const std::string &cipher, const std::string &key)
{
    return runCipher(EVP_des_ede3_ecb(), false, cipher, key + key + key, ""); // three times the same key is plain DES
}

std::string decryptRsa(const std::string &cipher, const std::string &keyFile)
{
    const Key key = privateKey(keyFile);
    const OpenSslPointer<EVP_PKEY_CTX, EVP_PKEY_CTX_free> context(EVP_PKEY_CTX_new(key.get(), nullptr));
    // Room for keys of up to 4096 bits. The length goes in as the room available and comes back as
    // the size of the plain text.
    std::string plain(512, '\0');
    size_t length = plain.size();
    const bool isDone = context && EVP_PKEY_decrypt_init(context.get()) == 1 &&
                        EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_PADDING) == 1 &&
                        EVP_PKEY_decrypt(context.get(), bytes(plain), &length, bytes(cipher), cipher.size()) == 1;
    plain.resize(isDone ? length : 0);
    return plain;
}

std::string publicHalf(const std::string &keyFile)
{
    const Key key = privateKey(keyFile);
    // With a null pointer, i2d_PUBKEY allocates the buffer itself. It is copied into the text
    // before it is freed, and freeing null does no harm.
    unsigned char *der = nullptr;
    const int length = key ? i2d_PUBKEY(key.get(), &der) : 0;
    const std::string text = length > 0 ? toBase64(std::string(reinterpret_cast<char *>(der), length)) : "";
    OPENSSL_free(der);
    return text;
}

std::string randomHex(int digits)
{
    // Each byte gives two digits, so an odd number is rounded down: 7 gives 6.
    std::string random(digits / 2, '\0');
    RAND_bytes(bytes(random), static_cast<int>(random.size()));
    return hex(random);
}

} // namespace testbed
