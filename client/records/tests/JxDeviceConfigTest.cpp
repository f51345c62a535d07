#include "records/JxDeviceConfig.h"
#include "records/JsonValues.h"
#include "records/JxDeviceAbilitySet.h"

#include <gtest/gtest.h>

TEST(JxDeviceConfig, ReadsChannelsInTheOrderOfTheirKeys)
{
    JxDeviceConfig config;
    config.fromJson(JsonObjectFromString(R"({"channels": {
        "1": {"video_encoding": {"quality": "ld"}, "alarms": {"cry": {"on": "True"}, "body": {}}},
        "0": {"video_encoding": {"quality": "fhd"}}}})"));
    ASSERT_EQ(config.channels.size(), 2u);
    EXPECT_EQ(config.channels[0]->channelKey, "0");
    EXPECT_EQ(config.channels[0]->videoEncoding->qualityCode(), 1);
    EXPECT_FALSE(config.channels[0]->alarms->cry);
    EXPECT_EQ(config.channels[1]->videoEncoding->qualityCode(), 3);
    EXPECT_TRUE(config.channels[1]->alarms->cry->on);
    EXPECT_FALSE(config.channels[1]->alarms->body);
}

TEST(JxDeviceAbilitySet, OffersTheQualitiesThatItKnows)
{
    JxDeviceAbilitySet abilities;
    EXPECT_EQ(abilities.videoQualityCodes(), (QList<int>{3, 0, 1}));
    abilities.fromJson({{"video_quality", "hd,,8k,ld,fhd"}});
    EXPECT_EQ(abilities.videoQualityCodes(), (QList<int>{1, 3, 2}));
}
