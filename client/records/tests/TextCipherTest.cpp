#include "records/TextCipher.h"

#include <QRegularExpression>

#include <gtest/gtest.h>

// Made with `openssl enc -aes-128-cbc -base64`, the second with -nopad.
TEST(TextCipher, EncryptsAsTheServiceExpects)
{
    const std::string key = "AbCdEfGh01234567";
    EXPECT_EQ(aesCbcEncryptText("13800000001", key), "qYkg%2BNjs430CjbUPClKpLA%3D%3D");
    EXPECT_EQ(aesCbcEncryptText("0123456789abcdef", key), "o3w283g8RBXvIx%2F4W7kLIg%3D%3D");
    EXPECT_EQ(aesCbcEncryptText("", key), "");
    EXPECT_EQ(aesCbcEncryptText("13800000001", ""), "");
}

TEST(TextCipher, MakesAnotherKeyEachTime)
{
    const QString key = generateRandomKey16();
    EXPECT_TRUE(QRegularExpression("^[0-9A-Za-z]{16}$").match(key).hasMatch()) << key.toStdString();
    EXPECT_NE(generateRandomKey16(), key);
}

TEST(TextCipher, DecryptsOnlyWhatIsIntact)
{
    const std::string key = "AbCdEfGh01234567";
    EXPECT_EQ(aesCbcDecryptText("qYkg%2BNjs430CjbUPClKpLA%3D%3D", key), "13800000001");
    EXPECT_EQ(aesCbcDecryptText("qYkg+Njs430CjbUPClKpLA==", key + "longer"), "13800000001");
    const std::string large(5001, 'x');
    EXPECT_EQ(aesCbcDecryptText(aesCbcEncryptText(large, key).toStdString(), key).toStdString(), large);

    EXPECT_EQ(aesCbcDecryptText("qYkg+Njs430CjbUPClKpLA==", "AbCdEfGh"), "");
    EXPECT_EQ(aesCbcDecryptText("qYkg+Njs430CjbUP", key), "");         // not a whole block
    EXPECT_EQ(aesCbcDecryptText("o3w283g8RBXvIx/4W7kLIg==", key), ""); // the last byte is no padding
}
