#include "cloudapi/text/Encoding.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

using namespace qv;

TEST(Encoding, WritesAndReadsBase64)
{
    const struct
    {
        std::string bytes, base64;
    } cases[] = {
        {"", ""}, {"a", "YQ=="}, {"ab", "YWI="}, {"abc", "YWJj"}, {std::string("\0\xFF\xFE\x3F", 4), "AP/+Pw=="},
    };
    for (const auto &item : cases) {
        EXPECT_EQ(Base64Encode(item.bytes), item.base64);
        EXPECT_EQ(Base64Decode(item.base64), item.bytes);
        EXPECT_EQ(Base64Decode(item.base64.substr(0, item.base64.find('='))), item.bytes) << "without its end";
    }
    EXPECT_EQ(Base64Decode("YW\r\nJj"), "abc");
    EXPECT_EQ(Base64Decode("YQ==YWI="), "aab") << "two texts in a row";
}

TEST(Encoding, CompressesTexts)
{
    const std::string text(5000, 'z'), compressed = Base64EncodeZlib(text);
    EXPECT_LT(compressed.size(), 100u);
    EXPECT_EQ(Base64DecodeZlib(compressed, 5000), text);
    EXPECT_EQ(Base64DecodeZlib(Base64EncodeZlib("short"), 0), "short");

    std::string noise(5000, '\0');
    std::generate(noise.begin(), noise.end(), std::mt19937());
    EXPECT_EQ(Base64DecodeZlib(Base64EncodeZlib(noise), 5000), noise);

    const int longest = 16 * 1024 * 1024;
    EXPECT_EQ(Base64DecodeZlib(compressed, longest), text);
    for (const int wrongHint : {0, 4999, -1, longest + 1, 0x7FFFFFFF})
        EXPECT_EQ(Base64DecodeZlib(compressed, wrongHint), "") << wrongHint;
    EXPECT_EQ(Base64DecodeZlib("bm8gemxpYg==", 100), "");
}

TEST(Encoding, EncodesParameters)
{
    EXPECT_EQ(UrlEncode("a b&c-_.~Z9/ü%"), "a+b%26c-_.~Z9%2F%C3%BC%25");
    EXPECT_EQ(UrlDecode("a+b%26c-_.~Z9%2f%C3%bc%25"), "a b&c-_.~Z9/ü%");
    for (const char *text : {"%", "%4", "%4x", "%x4", "100%"})
        EXPECT_EQ(UrlDecode(text), text);
    const std::string zero(1, '\0');
    EXPECT_EQ(UrlDecode(UrlEncode(zero)), zero);
}
