#include "cloudapi/text/Crypto.h"

#include "cloudapi/text/Encoding.h"

#include <gmock/gmock.h>

#include <map>

using namespace qv;
using namespace testing;

// Expected values come from the standards' own examples and from the openssl program.

TEST(Crypto, MakesDigests)
{
    EXPECT_EQ(Md5Hex("abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(HexLower(Sha256("abc")), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(HexLower(HmacSha256("Jefe", "what do ya want for nothing?")),
              "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
    EXPECT_EQ(HexLower(HmacSha256("", "")), "b613679a0814d9ec772f95d778c35fc5ff1697c493715653c6c712144292c5ad");
}

TEST(Crypto, EncryptsAsPeersDo)
{
    EXPECT_EQ(EncryptWithBuiltinKey("client-0000000001"), "S0R/VYzGiMU/PJkqYn5unRpIdyF/5nd3iGFIIYzD/hE=");
    EXPECT_EQ(DesEcbHex(R"({"a":1})"), "65fdca977382b3e9");
    EXPECT_EQ(DesEcbHex("12345678"), "0292ef09dd8053d655ac925b4e34b432");
    EXPECT_EQ(DesEcbHex("").size(), 16u);
    EXPECT_EQ(HexLower(Aes128EcbEncrypt("text", "short key")), "65620222d60c090d2f3ef4631033ae5c");
}

TEST(Crypto, DecryptsWhatItEncrypted)
{
    const std::string key = "0123456789abcdef-and-more";
    for (const std::size_t length : {0, 1, 15, 16, 17, 5000}) {
        const std::string text(length, '\xC3');
        EXPECT_EQ(Aes128CbcEncrypt(text).size(), (length / 16 + 1) * 16);
        EXPECT_EQ(DecryptWithBuiltinKey(EncryptWithBuiltinKey(text)), text);
        EXPECT_EQ(Aes128EcbDecrypt(Aes128EcbEncrypt(text, key), KeyText16(key)), text);
    }
}

TEST(Crypto, GivesNothingForWhatItCannotDecrypt)
{
    const std::string cipher = Aes128CbcEncrypt("a text");
    EXPECT_EQ(Aes128CbcDecrypt(cipher, "another key", "and another one"), "");
    EXPECT_EQ(Aes128CbcDecrypt(cipher.substr(1), "", ""), "");
    EXPECT_EQ(Aes128EcbDecrypt("", ""), "");
    EXPECT_EQ(DecryptWithBuiltinKey("no cipher"), "");
}
