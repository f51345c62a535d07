#include "records/TextCipher.h"

#include <QRegularExpression>

#include <gtest/gtest.h>

// Made with `openssl enc -aes-128-cbc -base64`, the second with -nopad.
TEST(TextCipher, EnciphersAsTheServiceExpects)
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
