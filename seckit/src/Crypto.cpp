#include "Crypto.h"

#include <Deployment/Deployment.h>

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

#include <stdexcept>

namespace zeddon {
namespace {

// Nobody joins the fetch threads, so OpenSSL must stay usable while the process exits.
[[maybe_unused]] const int openSslOutlivesExit = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);

EVP_PKEY *loadServerKey()
{
    const std::string &pem = deployment::text("keyServer.publicKey");
    const Owned<BIO, BIO_free> source(BIO_new_mem_buf(pem.data(), int(pem.size())));
    return source ? PEM_read_bio_PUBKEY(source.get(), nullptr, nullptr, nullptr) : nullptr;
}

} // namespace

Block md5(std::string_view bytes)
{
    static EVP_MD *const algorithm = EVP_MD_fetch(nullptr, "MD5", nullptr);
    Block digest;
    if (!algorithm || EVP_Digest(bytes.data(), bytes.size(), digest.data(), nullptr, algorithm, nullptr) != 1)
        throw std::runtime_error("MD5 failed");
    return digest;
}

void decryptAes(const Block &key, const uint8_t *input, size_t size, uint8_t *output)
{
    static EVP_CIPHER *const algorithm = EVP_CIPHER_fetch(nullptr, "AES-128-CBC", nullptr);
    const Owned<EVP_CIPHER_CTX, EVP_CIPHER_CTX_free> context(EVP_CIPHER_CTX_new());
    const Block iv{};
    int written = 0;
    if (!context || EVP_DecryptInit_ex2(context.get(), algorithm, key.data(), iv.data(), nullptr) != 1 ||
        EVP_CIPHER_CTX_set_padding(context.get(), 0) != 1 ||
        EVP_DecryptUpdate(context.get(), output, &written, input, int(size)) != 1)
        throw std::runtime_error("AES failed");
}

std::optional<std::string> encryptForKeyServer(std::string_view text)
{
    static EVP_PKEY *const SERVER_PUB_KEY = loadServerKey();
    if (!SERVER_PUB_KEY)
        return std::nullopt;
    const Owned<EVP_PKEY_CTX, EVP_PKEY_CTX_free> context(EVP_PKEY_CTX_new(SERVER_PUB_KEY, nullptr));
    if (!context || EVP_PKEY_encrypt_init(context.get()) != 1 ||
        EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_PADDING) != 1)
        return std::nullopt;

    const size_t keySize = EVP_PKEY_get_size(SERVER_PUB_KEY), pieceSize = keySize - RSA_PKCS1_PADDING_SIZE;
    std::string blocks;
    for (size_t start = 0; start < text.size(); start += pieceSize) {
        const std::string_view piece = text.substr(start, pieceSize);
        std::string block(keySize, '\0');
        size_t size = keySize;
        if (EVP_PKEY_encrypt(context.get(), reinterpret_cast<uint8_t *>(block.data()), &size,
                             reinterpret_cast<const uint8_t *>(piece.data()), piece.size()) != 1)
            return std::nullopt;
        blocks += block;
    }
    return blocks;
}

std::string toHex(std::string_view bytes)
{
    constexpr char digits[] = "0123456789ABCDEF";
    std::string text;
    for (const uint8_t byte : bytes)
        text += {digits[byte >> 4], digits[byte & 15]};
    return text;
}

int hexDigitValue(char digit)
{
    if (digit >= '0' && digit <= '9')
        return digit - '0';
    const char lower = char(digit | 0x20);
    return lower >= 'a' && lower <= 'f' ? lower - 'a' + 10 : -1;
}

std::optional<std::string> fromHex(std::string_view text)
{
    std::string bytes;
    for (size_t i = 0; i + 1 < text.size(); i += 2) {
        const int high = hexDigitValue(text[i]), low = hexDigitValue(text[i + 1]);
        if (high < 0 || low < 0)
            return std::nullopt;
        bytes += char(high << 4 | low);
    }
    return bytes;
}

std::string toBase62(uint64_t number)
{
    constexpr char digits[] = "0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz";
    std::string text;
    for (; number > 0; number /= 62)
        text.insert(text.begin(), digits[number % 62]);
    return text;
}

} // namespace zeddon
