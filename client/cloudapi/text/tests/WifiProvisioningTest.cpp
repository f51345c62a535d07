#include "cloudapi/text/WifiProvisioning.h"

#include <gtest/gtest.h>

namespace {

// What a camera does with the string.
std::string unscrambled(std::string text)
{
    if (text.empty())
        return text;
    const int offset = text.back() - 33;
    text.pop_back();
    const int length = static_cast<int>(text.size());
    for (int i = 0; i < length; ++i) {
        for (char original = 33; original < 127 && text[i] >= 33 && text[i] < 127; ++original) {
            const int shifted = original + length * length + i * offset;
            if ((shifted <= 126 ? shifted : (shifted - 126) % 94 + 33) == text[i]) {
                text[i] = original;
                break;
            }
        }
    }
    return text;
}

} // namespace

TEST(WifiProvisioning, ScramblesSoThatCamerasCanRead)
{
    ASSERT_EQ(unscrambled("jnr$"), "abc");
    EXPECT_EQ(qv::ScramblePrintable(""), "");
    for (const std::string text : {"abc", "A b\tc\n", "Küche 5 GHz", "a long text with which all letters wrap round"}) {
        const std::string scrambled = qv::ScramblePrintable(text);
        EXPECT_EQ(unscrambled(scrambled), text);
        EXPECT_GE(scrambled.back(), 34);
        EXPECT_LE(scrambled.back(), 113);
    }
}

TEST(WifiProvisioning, HasEveryFieldThatTheCameraReads)
{
    const struct
    {
        int language;
        bool isOverseas;
        std::string lastLine;
    } cases[] = {
        {0, false, "0zh_CN"}, {1, true, "1en_US"}, {5, false, "0ja_JA"}, {-1, false, "0zh_CN"}, {8, true, "1zh_CN"}};
    for (const auto &item : cases) {
        const std::string payload =
            unscrambled(qv::GenerateWifiQrPayload("Küche", "pass word", item.language, item.isOverseas));
        const std::string start = "o1\ncdorvik_lan\n\nKüche\n", end = "\n" + item.lastLine + "\n";
        ASSERT_GT(payload.size(), start.size() + end.size());
        EXPECT_EQ(payload.substr(0, start.size()), start);
        EXPECT_EQ(payload.substr(payload.size() - end.size()), end);
        const std::string password = payload.substr(start.size(), payload.size() - start.size() - end.size());
        EXPECT_EQ(unscrambled(password), "pass word");
    }
}
