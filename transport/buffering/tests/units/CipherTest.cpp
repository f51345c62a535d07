/*
 * Compares the project's own MD5 and AES-128-CBC with OpenSSL's for each length from 0 to 199,
 * then checks the key derivation and the XOR helper against values built by hand. The two helpers
 * wrap OpenSSL and supply the expected results; digests also serve as keys and IVs, as both have
 * 16 bytes.
 */
#include "accesspoint/Cipher.h"

#include <gtest/gtest.h>
#include <openssl/evp.h>

using namespace KESH;

// OpenSSL is the judge.
namespace {

Md5Digest md5(const std::string &data)
{
    Md5Digest digest;
    EVP_Digest(data.data(), data.size(), digest.data(), nullptr, EVP_md5(), nullptr);
    return digest;
}

std::string encrypt(const AesBlock &key, const AesBlock &iv, const std::string &plain, bool isPadded = true)
{
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX *)> context(EVP_CIPHER_CTX_new(),
                                                                              EVP_CIPHER_CTX_free);
    // Padding can add up to one whole block.
    std::vector<unsigned char> out(plain.size() + 16);
    int size = 0, rest = 0;
    EVP_EncryptInit(context.get(), EVP_aes_128_cbc(), key.data(), iv.data());
    // Has to follow the initialisation, which resets the context and turns padding on again.
    EVP_CIPHER_CTX_set_padding(context.get(), isPadded);
    EVP_EncryptUpdate(context.get(), out.data(), &size, reinterpret_cast<const unsigned char *>(plain.data()),
                      plain.size());
    EVP_EncryptFinal(context.get(), out.data() + size, &rest);
    return {out.begin(), out.begin() + size + rest};
}

} // namespace

TEST(Cipher, Md5AndAesAreRightAtEveryLength)
{
    const AesBlock key = md5("key"), iv = md5("iv");
    for (std::string data; data.size() < 200; data += static_cast<char>(data.size() * 37)) {
        Md5Context context;
        Md5Init(context);
        // Two updates of uneven size make the context carry a partial block over. At 199 bytes the
        // first has 66, which leaves 2 bytes after a 64-byte block.
        Md5Update(context, std::string_view(data).substr(0, data.size() / 3));
        Md5Update(context, std::string_view(data).substr(data.size() / 3));
        ASSERT_EQ(Md5Final(context), md5(data)) << data.size();
        ASSERT_EQ(AesCbcEncrypt(key, iv, data), encrypt(key, iv, data)) << data.size();
        ASSERT_EQ(AesCbcDecrypt(key, iv, encrypt(key, iv, data)), data);
    }
    // Encrypted without padding, the first two decrypt to a last byte of 0 and of 17, both outside
    // the valid padding lengths of 1 to 16. The others are not a positive number of whole blocks.
    for (const std::string &bad : {encrypt(key, iv, std::string(32, 0), false),
                                   encrypt(key, iv, std::string(32, 17), false), std::string(15, 'x'), std::string()})
        EXPECT_FALSE(AesCbcDecrypt(key, iv, bad));
}

TEST(Cipher, AKeyInterleavesTheReversedDigestsOfItsTexts)
{
    std::string buffer(32, '\0');
    for (int j = 0; j < 16; ++j) {
        // Even positions take the digest of the text backwards, odd ones that of an empty text,
        // which is what the null arguments amount to.
        buffer[2 * j] = md5("device")[15 - j];
        buffer[2 * j + 1] = md5("")[15 - j];
    }
    EXPECT_EQ(DeriveKeyMd5("device", nullptr, nullptr, nullptr), md5(buffer));
    // The short first argument is repeated over the data: '0' is 0x30, and XOR with 1, 2, 3, 1 and
    // so on gives the digits.
    EXPECT_EQ(XorBytes("\x01\x02\x03", "0000000"), "1231231");
    EXPECT_EQ(XorBytes("", "data"), "");
}
