/*
 * Checks the Base64 and AES helpers: block-wise coding must not depend on where the input is cut,
 * and AES must tell success from failure by its return code, not by an empty result.
 */
#include "player/TextCodecs.h"

#include <gtest/gtest.h>

TEST(Base64, GivesTheSameResultHoweverItsInputIsSplit)
{
    const std::string plain = "fooba", encoded = "Zm9vYmE=";
    // Both ends are included, so one part may be empty. Cut after 4 bytes, "foob" leaves "b" in
    // the state until "a" arrives.
    for (std::size_t split = 0; split <= plain.size(); ++split) {
        qv::Base64State encoder, decoder;
        std::string text = qv::Base64EncodeBlock(encoder, plain.substr(0, split));
        text += qv::Base64EncodeBlock(encoder, plain.substr(split));
        EXPECT_EQ(text + qv::Base64EncodeEnd(encoder), encoded);

        text = qv::Base64DecodeBlock(decoder, encoded.substr(0, split));
        text += qv::Base64DecodeBlock(decoder, encoded.substr(split));
        // Whatever follows the padding adds nothing to the text.
        EXPECT_EQ(text + qv::Base64DecodeBlock(decoder, "Zm9v"), plain);
    }
}

TEST(Aes, TellsAnEmptyTextFromAFailure)
{
    const std::string key(16, 'k'), iv(16, 'i');
    std::string cipher, result;
    // result still holds "secret" when the empty text is decrypted, so this also shows that it
    // gets overwritten.
    for (const char *plain : {"secret", ""}) {
        ASSERT_EQ(qv::AesEncryptToBase64(plain, key, iv, cipher), 0);
        EXPECT_EQ(qv::AesDecryptFromBase64(cipher, key, iv, result), 0);
        EXPECT_EQ(result, plain);
    }
    // "AAAA" decodes to 3 bytes, which is no whole 16-byte AES block.
    EXPECT_EQ(qv::AesDecryptFromBase64("AAAA", key, iv, result), -1);
    EXPECT_EQ(qv::AesEncryptToBase64("secret", "short", iv, cipher), -3);
}
