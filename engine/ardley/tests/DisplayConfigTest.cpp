#include <Ardley/DisplayConfig.h>

#include <gmock/gmock.h>

using namespace vosk;

TEST(DisplayConfig, CallsAnObserverForTheEventsOfItsMask)
{
    const std::pair<unsigned, std::vector<int>> cases[] = {
        {0x21, {0x28, 3}}, {0x02, {3, 2}}, {0x04, {4}}, {0x18, {0x28, 16}}, {128, {}}, {0, {}},
    };
    for (const auto &[mask, expected] : cases) {
        DisplayConfig config;
        std::vector<int> events;
        config.setPlain(DISPLAY_CONFIG_FISHEYE_MODE, 1);
        DisplayConfigUserData *handle = config.registObserver(
            DISPLAY_CONFIG_FISHEYE_MODE,
            [&](DisplayConfig &, DisplayConfigUserData &registration) {
                events.push_back(registration.getState());
                return 0;
            },
            nullptr, mask);
        config.setPlain(DISPLAY_CONFIG_FISHEYE_MODE, 2);
        config.setPlain(DISPLAY_CONFIG_FISHEYE_MODE, 2);
        config.getConfig(DISPLAY_CONFIG_FISHEYE_MODE);
        EXPECT_EQ(config.unRegistObserver(handle), expected.empty() ? -1 : 0);
        config.setPlain(DISPLAY_CONFIG_FISHEYE_MODE, 3);
        EXPECT_EQ(events, expected) << "mask " << mask;
    }
}

TEST(DisplayConfig, KeepsTheLastTwoCopies)
{
    DisplayConfig config;
    EXPECT_EQ(config.getConfig(DISPLAY_CONFIG_TOUCH_UP).second, -1);
    EXPECT_EQ(config.setValues(0x90000000 + 33, 1.0f), -1);
    for (float x : {1.0f, 2.0f, 3.0f})
        config.setValues(DISPLAY_CONFIG_TOUCH_UP, x, -x);

    std::vector<float> seen;
    DisplayConfigKit kit(&config);
    kit.regist(
        DISPLAY_CONFIG_TOUCH_UP,
        [&](DisplayConfig &, DisplayConfigUserData &registration) {
            seen = {static_cast<float *>(registration.lastData())[1], static_cast<float *>(registration.getData())[1]};
            return 0;
        },
        DISPLAY_EVENT_PRESENT);
    EXPECT_THAT(seen, testing::ElementsAre(-2, -3));
}

TEST(DisplayConfig, AnObserverMayRegisterAnotherForItsOwnKey)
{
    DisplayConfig config;
    DisplayConfigKit player(&config), renderer(&config);
    int mode = 0;
    const auto readMode = [&](DisplayConfig &, DisplayConfigUserData &registration) {
        return mode = registration.getPlain<int>();
    };
    player.regist(
        DISPLAY_CONFIG_FISHEYE_MODE,
        [&](DisplayConfig &, DisplayConfigUserData &) {
            return renderer.regist(DISPLAY_CONFIG_FISHEYE_MODE, readMode, 0x21);
        },
        0x21);
    config.setPlain(DISPLAY_CONFIG_FISHEYE_MODE, 5);
    EXPECT_EQ(mode, 5);
}
