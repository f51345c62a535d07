#include "cloudapi/text/Conversion.h"

#include "cloudapi/text/Coordinates.h"
#include "cloudapi/text/LocaleGuard.h"

#include <gtest/gtest.h>

using namespace qv;

TEST(Conversion, ConvertsWholeTextsOrNothing)
{
    EXPECT_EQ(WideToUtf8(L"Zoë 监控 🎥"), "Zoë 监控 🎥");
    EXPECT_EQ(AnsiToWide("Zoë 监控 🎥"), L"Zoë 监控 🎥");
    EXPECT_EQ(AnsiToUtf8(Utf8ToAnsi("监控")), "监控");
    EXPECT_EQ(AnsiToUtf8(""), "");

    for (const char *broken : {"ok \xC3", "\xFF", "a\x80z", "\xED\xA0\x80"}) {
        EXPECT_EQ(Utf8ToWide(broken), L"");
        EXPECT_EQ(AnsiToUtf8(broken), "");
    }
    EXPECT_EQ(WideToUtf8(std::wstring{L'a', wchar_t(0xD800)}), "");
}

TEST(LocaleGuard, GivesTheThreadItsLocaleBack)
{
    const locale_t before = uselocale(nullptr), other = newlocale(LC_ALL_MASK, "C", nullptr);
    {
        const LocaleGuard guard;
        uselocale(other);
    }
    EXPECT_EQ(uselocale(nullptr), before);
    freelocale(other);
}

TEST(Coordinates, AreInvalidWhenMissingOrTooLarge)
{
    const struct
    {
        const char *a, *b;
        bool isInvalid;
    } cases[] = {
        {"12.5", "30", false}, {"abc", "def", false}, {"-20000", "9999.9", false}, {"NULL", "0", false},
        {"null", "30", true},  {"", "30", true},      {"12.5", "10000", true},     {"1e9", "0", true},
        {nullptr, "1", true},  {"1", nullptr, true},
    };
    for (const auto &item : cases)
        EXPECT_EQ(IsInvalidNumberPair(item.a, item.b), item.isInvalid)
            << (item.a ? item.a : "(null)") << " " << (item.b ? item.b : "(null)");
}
