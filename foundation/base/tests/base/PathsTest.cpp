/*
 * Checks the path helpers on real folders under HOME and XDG_DATA_HOME, then the text conversions
 * between UTF-8 and wide strings and between half and full width. The text tests cover invalid
 * input too, where a conversion keeps what came before the fault.
 */
#include <Tervain/Paths.h>

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace fs = std::filesystem;

TEST(Paths, NameTheRunningProgram)
{
    EXPECT_EQ(Base::GetTargetAppName(), "TervainTests");
    EXPECT_EQ(Base::GetTargetSuffixName(), "TervainTests");
    EXPECT_TRUE(fs::exists(Base::GetTargetAppPath() + "/TervainTests"));
}

TEST(Paths, CreateTheFoldersUpToTheLastSeparator)
{
    const std::string home = getenv("HOME");
    // Each name stays below the usual limit of 255 bytes, while two of them make a path of over
    // 400.
    const std::string longName(200, 'x');
    EXPECT_TRUE(Base::CreateFileFloder(home + "/a/" + longName + "/" + longName + "/file"));
    EXPECT_TRUE(fs::is_directory(home + "/a/" + longName + "/" + longName));
    EXPECT_FALSE(fs::exists(home + "/a/" + longName + "/" + longName + "/file"));
    EXPECT_TRUE(Base::CreateFileFloder(home + "/b/c/"));
    EXPECT_TRUE(fs::is_directory(home + "/b/c"));

    // A regular file now stands where a folder would be needed, so the call has to report failure.
    std::ofstream(home + "/file");
    EXPECT_FALSE(Base::CreateFileFloder(home + "/file/below/"));
}

TEST(Paths, MakeAFolderInTheUsersData)
{
    const std::string folder = Base::GetLocalAppDataPath("cache");
    EXPECT_EQ(folder, std::string(getenv("XDG_DATA_HOME")) + "/cache/");
    EXPECT_TRUE(fs::is_directory(folder));
}

TEST(Texts, ConvertBothWays)
{
    // The last pair gives its length of 3, because a plain literal would end at the embedded null.
    const std::pair<std::string, std::wstring> cases[] = {
        {"", L""},
        {"plain", L"plain"},
        {"zweite € 设备 \U0001F4F7", L"zweite \u20AC \u8BBE\u5907 \U0001F4F7"},
        {std::string("a\0b", 3), std::wstring(L"a\0b", 3)}};
    for (const auto &[narrow, wide] : cases) {
        EXPECT_EQ(Base::ConvertStringToWString(narrow), wide) << narrow;
        EXPECT_EQ(Base::ConvertWStringToString(wide), narrow);
    }
}

TEST(Texts, ConvertUpToWhatIsNoText)
{
    // The literal is in two parts because the c would otherwise be read as a further hex digit of
    // the escape.
    EXPECT_EQ(Base::ConvertStringToWString("ab\xFF"
                                           "c"),
              L"ab");
    // These are the first two bytes of a three-byte character, cut off by the end of the string.
    EXPECT_EQ(Base::ConvertStringToWString("ab\xE8\xAE"), L"ab");
    EXPECT_EQ(Base::ConvertStringToWString("ab\xED\xA0\x80"), L"ab") << "half of a surrogate pair";
    // The highest code point is 0x10FFFF, so this value is one too large.
    EXPECT_EQ(Base::ConvertWStringToString({L'a', wchar_t(0x110000), L'b'}), "a");
    EXPECT_EQ(Base::ConvertWStringToString({L'a', wchar_t(0xD800), L'b'}), "a");
}

TEST(Texts, ChangeBetweenHalfAndFullWidth)
{
    // "A 1", a full stop of two bytes, a Chinese character, a line end, "B" and half a character.
    std::string halfWidth = "A 1\xA1\xA3\xD6\xD0\nB\xD6";
    std::string fullWidth;
    Base::ConverttoQBS(halfWidth, fullWidth);
    // Letters and digits get lead byte A3 and their own code plus 0x80: A is 0x41 and becomes A3
    // C1. The space becomes A1 A1.
    EXPECT_EQ(fullWidth, "\xA3\xC1\xA1\xA1\xA3\xB1\xA1\xA3\xD6\xD0\n\xA3\xC2\xD6");

    std::string back;
    Base::ConverttoDBS(fullWidth, back);
    EXPECT_EQ(back, "A1\xA1\xA3\xD6\xD0\nB\xD6") << "only the full-width space is dropped";

    std::string empty;
    Base::ConverttoDBS(empty, back);
    EXPECT_NE(back, "") << "an empty source leaves the target alone";
    Base::ConverttoQBS(empty, back);
    EXPECT_EQ(back, "");
}
