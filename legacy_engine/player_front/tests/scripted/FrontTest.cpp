#include "ScriptedPlayer.h"

#include <Ibberly/CIbberly.h>

#include <nlohmann/json.hpp>

#include <gmock/gmock.h>

using namespace testing;

namespace {

struct Front : Test
{
    Front()
    {
        EXPECT_EQ(front.CreatePlayer(&window), 1);
        const auto self = reinterpret_cast<unsigned long>(this);
        front.RegisterPlayerStatusCallback(
            [](PLAYERSTATUSINFO *info, unsigned long test) {
                reinterpret_cast<Front *>(test)->statuses.emplace_back(info->status, info->value);
            },
            self);
        front.RegisterDataCollectionCallback(
            [](DATACOLLECTIONINFO *info, unsigned long test) {
                reinterpret_cast<Front *>(test)->records.push_back(info->json);
            },
            self);
    }

    int window = 0;
    std::vector<std::pair<uint32_t, int>> statuses;
    std::vector<std::string> records;
    CIbberly front{1};
};

} // namespace

TEST_F(Front, ReplaysTheSettingsInOrderToEachNewPlayer)
{
    int64_t first[] = {1, 100, 200}, second[] = {1, 300, 400};
    int scale = 800;
    front.SetTimeline(first);
    front.SetTimeline(second);
    front.UpdateHeaders("token: 1");
    front.SetRequestId("x");
    front.SetConnRecvTimeOut(7000, 0);
    front.SetVolume(70);
    EXPECT_EQ(front.SetConfig(WJ2_CFG_MAX_SCALE, &scale), 1);
    for (const auto &[value, result] : {std::pair(600, 1), {99, 0}, {801, 0}}) {
        scale = value;
        EXPECT_EQ(front.SetConfig(WJ2_CFG_SCALE_RATIO, &scale), result) << value;
    }
    EXPECT_EQ(front.OpenWithPath("a.mp4", nullptr, 1), 1);
    EXPECT_EQ(scripted->type, WJ2_LIVE_PLAYER_ID);
    EXPECT_THAT(scripted->calls, ElementsAre("volume 70", "open a.mp4"));
    EXPECT_THAT(scripted->order,
                ElementsAre(0x1000025, 0x100000F, 0x9000056, 0x9000057, 0x9000058, 0x9000001, 0x9000022, 0x9000027,
                            0x9000030, 0x9000034, 0x900003B, 0x9000033, 0x900003C, 0x900002A, 0x900003D, 0x900003F,
                            0x900003E, 0x5000017, 0x1000018, 0x50000F6, 0x11000040, 0x50000F2, 0x41, 0x50000F7, 0x45,
                            0x9000047, 0x900004A, 0x9000049, 0x900004C, 0x50000A0, 0x50000F3, 0x50000F4, 0x50000A3,
                            0x9000053, 0x50000A4, 0x50000A6, 0x50000A9, 0x50000A8, 0x9000059, 0x50000CF, 0x5000073,
                            0x5000098));
    EXPECT_EQ(scripted->option(WJ2_OPT_CONNECT_TIMEOUT), 7000);
    EXPECT_EQ(scripted->option(WJ2_OPT_RECEIVE_TIMEOUT), 30000);
    EXPECT_EQ(scripted->option(WJ2_OPT_SCALE_RATIO), 600);
    EXPECT_EQ(scripted->option(WJ2_OPT_MAX_SCALE), 800);
    EXPECT_EQ(scripted->options[WJ2_OPT_HTTP_HEADERS], "token: 1");
    EXPECT_EQ(scripted->options[WJ2_OPT_REQUEST_ID], "") << "too short";

    EXPECT_EQ(front.OpenWithPath("b.mp4", nullptr, 2), 1);
    EXPECT_EQ(scripted->type, WJ2_PLAYER_ID);
    EXPECT_EQ(front.Close(), 1);
    EXPECT_THAT(releases,
                ElementsAre(Pair(WJ2_LIVE_PLAYER_ID, WJ2_LIVE_PLAYER_ID), Pair(WJ2_PLAYER_ID, WJ2_PLAYER_ID)));
    EXPECT_EQ(scripted, nullptr);

    front.OpenWithPath("c.mp4", nullptr, 0);
    EXPECT_THAT(scripted->order, Not(Contains(WJ2_OPT_TIMELINE)));
    EXPECT_THAT(scripted->order, Not(Contains(WJ2_OPT_HTTP_HEADERS)));
    EXPECT_EQ(scripted->option(WJ2_OPT_SCALE_RATIO), 600);
    EXPECT_THAT(scripted->calls, Contains("volume 70"));
}

TEST_F(Front, TranslatesTheEventsOfAPlayer)
{
    const struct
    {
        uint32_t event;
        int value, data;
        uint32_t messageId;
        std::pair<uint32_t, int> expected;
    } cases[] = {
        {0, 5, 0, 0, {0, 5}},
        {7, 1, 1, 0, {17, 0}},
        {1, 0, 0, 0, {4, 5000}},
        {11, 9, 0, 0, {6, 9}},
        {2, 0, 40, 0, {1, 40}},
        {3, 0, 50, 0, {2, 50}},
        {4, 0, 100, 0, {18, 100}},
        {8, 0, 0, 0, {19, 0}},
        {6, 0, 0, 0, {3, 0}},
        {6, 0, 1, 0, {3, 100018}},
        {6, 1, 0, 0, {3, 1}},
        {6, 450, 0, 0, {3, 100450}},
        {6, 770, 0, 0, {3, 100017}},
        {6, 16407, 0, 0, {3, 100007}},
        {1000, 0x8004, 0, 0, {3, 100300}},
        {1000, 3, 0, 0x5000078, {8, 3}},
        {1000, 0x8004, 0, 0x5000078, {8, 0x8004}},
        {1000, 3, 0, 0x500008D, {10, 3}},
        {1000, 3, 0, 0x9000036, {11, 3}},
        {1000, 3, 0, 0x900004B, {13, 3}},
        {1000, 3, 0, 0, {7, 3}},
        {77, 3, 0, 0, {0, 0}},
    };
    front.OpenWithPath("a.mp4", nullptr, 0);
    for (const auto &test : cases) {
        scripted->report(test.event, test.value, test.data, test.messageId);
        EXPECT_EQ(statuses.back(), test.expected) << test.event << ' ' << test.value;
    }
    const size_t count = statuses.size();
    scripted->report(WJ2_EVENT_PLAY);
    scripted->report(WJ2_EVENT_PLAY);
    EXPECT_EQ(statuses.size(), count + 1);

    scripted->report(WJ2_EVENT_STOP);
    scripted->calls.clear();
    EXPECT_EQ(front.Stop(), 1);
    EXPECT_THAT(scripted->calls, IsEmpty()) << "it has stopped already";
    EXPECT_EQ(statuses.size(), count + 3);

    front.OpenWithPath("b.mp4", nullptr, 0);
    EXPECT_EQ(front.Stop(), 1);
    EXPECT_THAT(scripted->calls, Contains("stop"));
}

TEST_F(Front, CollectsStatistics)
{
    int isOn = 1;
    front.SetConfig(WJ2_CFG_ENABLE_DATA_COLLECT, &isOn);
    front.OpenWithPath("a.mp4", nullptr, 0);
    scripted->report(WJ2_EVENT_BUFFERING, 0, 0);
    scripted->report(WJ2_EVENT_BUFFERING, 0, 0);
    scripted->report(WJ2_EVENT_BUFFERING, 0, 100);
    scripted->report(WJ2_EVENT_MESSAGE, 0, 0x800C, 0x102);
    scripted->report(WJ2_EVENT_MESSAGE, 0, 0x800D, 0x102);
    scripted->report(WJ2_EVENT_RENDERING_START);
    scripted->report(WJ2_EVENT_STOP, 450);
    scripted->report(WJ2_EVENT_STOP, 2);
    ASSERT_EQ(records.size(), 3u);
    EXPECT_EQ(records[2], "");

    const nlohmann::json prepared = nlohmann::json::parse(records[0]), stopped = nlohmann::json::parse(records[1]);
    EXPECT_EQ(prepared["action"], "playerprepared");
    EXPECT_EQ(prepared["sessionid"], "95");
    EXPECT_EQ(prepared["dcversion"], "\"");
    EXPECT_EQ(prepared["iocon"], 70);
    EXPECT_GE(prepared["firstvid"], 0);
    EXPECT_EQ(stopped["action"], "playerstop");
    EXPECT_EQ(stopped["duration"], 0.077);
    EXPECT_EQ(stopped["bufcnt"], 2);
    EXPECT_EQ(stopped["stoperror"], 100450);
}

TEST_F(Front, HandsOutAPictureBufferOnlyWhileItIsWhole)
{
    unsigned char buffer[16];
    const auto isHandedOut = [this] {
        front.OpenWithPath("a.mp4", nullptr, 0);
        return std::count(scripted->order.begin(), scripted->order.end(), uint32_t(WJ2_OPT_FE_YUV_BUFFER)) == 1;
    };
    front.SetFEYUVBuffer(buffer, sizeof buffer, this);
    EXPECT_TRUE(isHandedOut());
    front.SetFEYUVBuffer(buffer, 0, this);
    EXPECT_FALSE(isHandedOut());
    front.SetFEYUVBuffer(nullptr, sizeof buffer, this);
    EXPECT_FALSE(isHandedOut());
}

TEST_F(Front, OpensNothingOnceThePlayerIsDestroyed)
{
    front.OpenWithPath("a.mp4", nullptr, 0);
    scripted->onClose = [this] { front.DestroyPlayer(); };
    EXPECT_EQ(front.OpenWithPath("b.mp4", nullptr, 0), 0);
    EXPECT_EQ(scripted, nullptr);
}

TEST_F(Front, RefusesWhatItCannotDo)
{
    CIbberly unused(2);
    EXPECT_EQ(unused.CreatePlayer(nullptr), 0);
    EXPECT_EQ(unused.OpenWithPath("a.mp4", nullptr, 0), 0);
    EXPECT_EQ(unused.SetFEMode(1), 0);
    EXPECT_EQ(unused.UpdateFishEyeTouchPinch(1, 0, 0), 1);

    EXPECT_EQ(front.GetVolume(), -1);
    int result = 0;
    EXPECT_EQ(front.GetSnapshot("a.jpg", result, 0, 0), 0);
    EXPECT_EQ(result, 5);
    EXPECT_EQ(front.OpenWithPath("", nullptr, 0), 0);
    EXPECT_EQ(front.UpdateFishEyeTouchEvent(7, 0, 0, 0, 0), 1);

    front.OpenWithPath("a.mp4", nullptr, 0);
    for (const auto &[rate, mode] : {std::pair(1.0f, 0), {1.01f, 2}, {0.0f, 2}}) {
        EXPECT_EQ(front.SetPlaybackSpeed(rate), 1);
        EXPECT_EQ(scripted->option(WJ2_OPT_PLAY_MODE), mode);
    }
    EXPECT_EQ(front.SetPlaybackSpeed(-0.5f), 0);
    EXPECT_EQ(front.SetPlaybackSpeed(65), 0);

    scripted->result = 9;
    EXPECT_EQ(front.GetSnapshot("a.jpg", result, 0, 0), 0);
    EXPECT_EQ(result, 9);
    EXPECT_EQ(front.Play() + front.Pause() + front.Seek(5) + front.StartRecord("a.mp4", 0), 0);
    double zoom = 4;
    EXPECT_EQ(front.SetConfig(WJ2_CFG_DISPLAY_MAX_ZOOM, &zoom), 9);
}

TEST(FrontTrace, LacksTheTokensOfAnAddress)
{
    setenv("DORVIK_LEGACY_TRACE", "1", 1);
    CIbberly front(1);
    front.CreatePlayer(&front);
    testing::internal::CaptureStderr();
    for (const char *url : {"ipcamera://{\"host\":\"relay\",\"key\":\"s3cret\"}", "https://lin:s3cret@host/s3cret",
                            "http://host?key=s3cret"})
        front.OpenWithPath(url, "cookie: s3cret", 0);
    const std::string trace = testing::internal::GetCapturedStderr();
    EXPECT_THAT(trace, HasSubstr("https://host,"));
    EXPECT_THAT(trace, Not(HasSubstr("s3cret")));
}
