/*
 * Checks the MD5 class against one known digest and against OpenSSL's EVP_Digest, for whole
 * strings, text that grows byte by byte, and a file stream.
 */
#include <Tervain/MD5.h>

#include <gtest/gtest.h>

#include <openssl/evp.h>

#include <cstring>
#include <filesystem>

namespace {

std::string reference(const std::string &text)
{
    std::string digest(16, '\0');
    EVP_Digest(text.data(), text.size(), reinterpret_cast<unsigned char *>(digest.data()), nullptr, EVP_md5(), nullptr);
    return digest;
}

} // namespace

TEST(MD5, GivesTheTextOfTheDigest)
{
    EXPECT_EQ(Base::MD5(std::string("abc")).toString(), "900150983cd24fb0d6963f7d28e17f72");
}

TEST(MD5, GoesOnAfterEveryPieceAndDigest)
{
    std::string text;
    Base::MD5 md5;
    for (int length = 0; length < 200; ++length) {
        EXPECT_EQ(std::memcmp(md5.digest(), reference(text).data(), 16), 0) << length << " bytes";
        // The cast keeps the low eight bits: length 37 gives 259, so byte 3 is added. The lengths
        // 0 to 199 cross several 64-byte blocks and the padding limit at 56.
        text += static_cast<char>(length * 7);
        md5.update(&text.back(), 1);
    }
}

TEST(MD5, ReadsAStreamToItsEndAndClosesIt)
{
    const std::string file = std::filesystem::path(getenv("HOME")) / "bytes";
    // 3077 bytes are no multiple of 64, so the stream ends inside a block.
    const std::string bytes(1024 * 3 + 5, '\xFF');
    std::ofstream(file) << bytes;
    std::ifstream stream(file);
    EXPECT_EQ(std::memcmp(Base::MD5(stream).digest(), reference(bytes).data(), 16), 0);
    EXPECT_FALSE(stream.is_open());
}
