#include <Brannock/QvCityConfig.h>
#include <Brannock/QvLocalConfig.h>

#include "ConfigFiles.h"

#include <gmock/gmock.h>

#include <set>

namespace {

const char chineseFile[] = "timezones-zh.xml", englishFile[] = "timezones-en.xml";

std::vector<CITY_ITEM> cities()
{
    const CITY_ITEM *first = nullptr;
    std::int32_t count = -1;
    GetTotalCityItems(first, count);
    return {first, first + count};
}

} // namespace

TEST(QvCityConfig, StaysEmptyWithoutAFile)
{
    EXPECT_EQ(InitializeCityConfig(true), 0);
    EXPECT_TRUE(cities().empty());
    EXPECT_STREQ(GetCityValue(0), "");
    EXPECT_EQ(GetIndexByCityId("Asia/Shanghai"), 0);
}

TEST(QvCityConfig, ReadsTheCitiesOfAFile)
{
    std::string longName = "x";
    while (longName.size() < 110)
        longName += "京";
    writeConfigFile(englishFile, "\xEF\xBB\xBF<?xml version=\"1.0\"?><!-- all --><list><other/>"
                                 "<timezone id=\"a\" value=\"a GMT-8 &amp; more\">上海 &lt;1&gt;</timezone>"
                                 "<timezone value=\"b CST-8\">\xC3(</timezone><other/>"
                                 "<timezone id=\"c\" value=\"c CST-8\">" +
                                     longName + "</timezone></list>");
    InitializeCityConfig(false);
    const std::vector<CITY_ITEM> found = cities();
    ASSERT_EQ(found.size(), 3u);
    EXPECT_STREQ(found[0].name, "上海 <1>");
    EXPECT_STREQ(found[0].value, "a GMT-8 & more");
    EXPECT_STREQ(found[1].name, "") << "is no UTF-8";
    EXPECT_STREQ(found[1].id, "");
    EXPECT_EQ(found[2].name, longName.substr(0, 97)) << "ends with a whole character";

    EXPECT_EQ(GetIndexByTimeZone("CST-8"), 1);
    EXPECT_EQ(GetIndexByCityId("c"), 2);
    EXPECT_EQ(GetIndexByCityId("C"), 0);
    EXPECT_STREQ(GetCityValue(2), "c CST-8");
    for (const int outside : {-1, 3})
        EXPECT_STREQ(GetCityValue(outside), "") << outside;

    EXPECT_STREQ(CurAddDeviceCityValue(), "");
    localConfigInstance()->SetCurAddDeviceIndex(0);
    EXPECT_STREQ(CurAddDeviceCityValue(), "a GMT-8 & more");
    EXPECT_STREQ(GetCurCity(), "上海 <1>");
}

TEST(QvCityConfig, KeepsItsCitiesWhenAFileIsBroken)
{
    writeConfigFile(englishFile, "<list><timezone id=\"a\"/></list>");
    InitializeCityConfig(false);
    for (const char *broken : {"<list><timezone id=\"b\"/>", "<list", "no list", ""}) {
        writeConfigFile(chineseFile, broken);
        EXPECT_EQ(InitializeCityConfig(true), 0);
        EXPECT_EQ(cities().size(), 1u) << broken;
    }
    InitializeCityConfig(false);
    EXPECT_EQ(cities().size(), 2u);
}

// Local settings and cameras must find the same city whatever the language.
TEST(QvCityConfig, ShipsTheSameCitiesInBothLanguages)
{
    for (const std::string name : {chineseFile, englishFile})
        writeConfigFile(name, contentOf(TEST_DATA "/../../../assets/config/" + name));
    InitializeCityConfig(true);
    const std::size_t count = cities().size();
    EXPECT_GT(count, 400u);
    InitializeCityConfig(false);
    const std::vector<CITY_ITEM> both = cities();
    ASSERT_EQ(both.size(), 2 * count);

    std::set<std::string> names;
    for (std::size_t i = 0; i < count; ++i) {
        const CITY_ITEM &chinese = both[i], &english = both[count + i];
        EXPECT_STREQ(chinese.id, english.id);
        EXPECT_STREQ(chinese.value, english.value);
        EXPECT_THAT(chinese.value, testing::StartsWith(chinese.id + std::string(" ")));
        EXPECT_EQ(GetIndexByCityId(chinese.id), static_cast<int>(i));
        EXPECT_TRUE(names.insert(chinese.name).second && names.insert(english.name).second) << english.name;
    }
    EXPECT_STREQ(both[0].id, "Asia/Shanghai");
}
