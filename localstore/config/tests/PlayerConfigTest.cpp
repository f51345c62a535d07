#include <Brannock/PlayerConfig.h>

#include "ConfigFiles.h"

#include <ostream>

namespace {

struct Case
{
    const char *name;
    const char *content; // none for a missing file
    std::int64_t values[6];
};

void PrintTo(const Case &tried, std::ostream *out)
{
    *out << tried.name;
}

const Case cases[] = {
    {"Missing", nullptr, {0, 1, 2, 10, 2, 1}},
    {"OneValue", R"({"PlayerPlayTimeout": 30, "other": "x"})", {0, 1, 2, 30, 2, 1}},
    {"AllValues",
     R"({"AutoHDSD": 65536, "SplitNumSwitchHDSD": 4294967295, "PlayerPlayTimeout": 3, "P2PToRelayRetryTime": 4,
         "StreamMode": -2, "DecodeMode": 1})",
     {1, -2, 4, 3, 4294967295, 0}},
    {"WrongKind", R"({"DecodeMode": 1, "StreamMode": "x", "AutoHDSD": 0})", {1, 1, 2, 10, 2, 1}},
    {"Negative", R"({"P2PToRelayRetryTime": 5, "PlayerPlayTimeout": -5, "AutoHDSD": 0})", {0, 1, 5, 10, 2, 1}},
    {"Null", R"({"AutoHDSD": null})", {0, 1, 2, 10, 2, 0}},
    {"Broken", R"({"DecodeMode": 1,)", {0, 1, 2, 10, 2, 1}},
};

// The file is read once in a process, and each of these has one of its own.
class PlayerConfig : public testing::TestWithParam<Case>
{
};

} // namespace

TEST_P(PlayerConfig, IsReadUpToTheFirstMistake)
{
    const Case &expected = GetParam();
    if (expected.content)
        writeConfigFile("player_config.json", expected.content);
    const std::int64_t values[] = {qv::GetDecodeMode(),     qv::GetStreamMode(),      qv::PlayerRetryTime(),
                                   qv::PlayerPlayTimeout(), qv::GetSplitModeToHDSD(), qv::CheckAutoHDSD()};
    for (std::size_t i = 0; i < std::size(values); ++i)
        EXPECT_EQ(values[i], expected.values[i]) << "value " << i;
}

INSTANTIATE_TEST_SUITE_P(Files, PlayerConfig, testing::ValuesIn(cases),
                         [](const auto &info) { return std::string(info.param.name); });
