#include <Gorrin/Base64.h>

#include <gtest/gtest.h>

#include <optional>

using Gorrin::Base64;

namespace {

// Empty when the string is refused.
std::optional<QByteArray> decoded(const char *text)
{
    try {
        return Base64::decode(QString::fromUtf8(text));
    } catch (int code) {
        EXPECT_EQ(code, -1);
        return std::nullopt;
    }
}

} // namespace

TEST(Base64, ReadsWhatPeersWriteAndRefusesTheRest)
{
    const std::pair<const char *, std::optional<QByteArray>> cases[] = {
        {"", ""},
        {"YWJj", "abc"},
        {"YW\tJ-j\r\n", "abc"},
        {"YWI=", "ab"},
        {"YQ==", "a"},
        {"YQ==anything ä", "a"},
        {"+/+/", "\xfb\xff\xbf"},
        {"YWJ", std::nullopt},
        {"Y===", std::nullopt},
        {"=", std::nullopt},
        {"YW_j", std::nullopt},
        {"YWJjä", std::nullopt},
    };
    for (const auto &[text, bytes] : cases)
        EXPECT_EQ(decoded(text), bytes) << text;
}

TEST(Base64, ReadsItsOwnTexts)
{
    QByteArray bytes;
    for (int value = 0; value < 256; ++value) {
        bytes += static_cast<char>(value);
        EXPECT_EQ(Base64::decode(Base64::encode(bytes)), bytes);
    }
}
