#include <Ardley/GlobalConfiger.h>

#include <gmock/gmock.h>

#include <thread>

using namespace vosk;
using testing::ElementsAre;

TEST(GlobalConfiger, StoresIntegerOptionsAndIgnoresNullValues)
{
    GlobalConfiger config;
    WJConfigerBaseData &data = config.GetConfigBaseData();
    const struct
    {
        unsigned id;
        WJConfigerBaseData::Int &field;
        int initial;
    } cases[] = {
        {0x50000f2, data.dwConnTimeout, 15000}, {0x50000f3, data.dwRecvTimeout, 30000},
        {0x50000f4, data.dwReconnectCount, 3},  {0x50000a4, data.dwLiveMaxDynamicBufLen, 3000},
        {0x9000049, data.dwScaleRatio, 100},    {0x9000022, data.bOpenGLESSupport, 1},
        {0x41, data.bUseSoundTouch, 1},         {0x45, data.bLogCollect, 0},
        {0x1000018, data.bUseHWCodec, 0},       {0x900002a, data.dwFishEyeMode, 0},
    };
    for (const auto &each : cases) {
        config.SetConfig(each.id, nullptr);
        EXPECT_EQ(each.field, each.initial) << std::hex << each.id;
        int value = 77;
        config.SetConfig(each.id, &value);
        EXPECT_EQ(each.field, 77) << std::hex << each.id;
    }
}

TEST(GlobalConfiger, HoldersKeepTheirValueWhenAnOptionIsSetAgain)
{
    GlobalConfiger config;
    EXPECT_FALSE(config.GetRequestID());

    char twoCharacters[] = "ab", oneCharacter[] = "a";
    config.SetConfig(Vosk_OPT_SOURCE_REQUEST_ID, twoCharacters);
    const SharedString id = config.GetRequestID();
    config.SetConfig(Vosk_OPT_SOURCE_REQUEST_ID, oneCharacter);
    EXPECT_EQ(*id, "ab");
    EXPECT_EQ(*config.GetRequestID(), "");

    std::int64_t list[] = {2, 10, 20, 30, 40}, empty[] = {0};
    config.SetConfig(Vosk_OPT_SOURCE_IPCAMERA_TIMELINE, list);
    const SharedTimeline timeline = config.GetTimelineList();
    config.SetConfig(Vosk_OPT_SOURCE_IPCAMERA_TIMELINE, empty);
    EXPECT_THAT(*timeline, ElementsAre(2, 10, 20, 30, 40));
    EXPECT_THAT(*config.GetTimelineList(), ElementsAre(0));
}

TEST(GlobalConfiger, NotifiesEachAttachedObserverOnce)
{
    struct Observer : GlobalConfigObserver
    {
        void GlobalConfigObserverUpdate(unsigned id, void *) override { ids.push_back(id); }
        std::vector<unsigned> ids;
    } first, second;

    GlobalConfiger config;
    config.AttachObserver(&first);
    config.AttachObserver(&first);
    config.RemoveObserver(&second);
    config.NotifyObserver(1, nullptr);
    config.AttachObserver(&second);
    config.RemoveObserver(&first);
    config.NotifyObserver(2, nullptr);
    EXPECT_THAT(first.ids, ElementsAre(1));
    EXPECT_THAT(second.ids, ElementsAre(2));
}

TEST(GlobalConfiger, NoCallbackRunsOnceItsRecordIsWithdrawn)
{
    GlobalConfiger config;
    std::atomic<bool> done{false};
    std::thread source([&] {
        while (!done) {
            config.SendSourceMessage({});
            config.SendRecordPacket({});
            std::this_thread::yield();
        }
    });
    for (int round = 0; round < 20; ++round) {
        std::atomic<int> calls{0};
        const auto count = [](auto *, std::int64_t user) {
            ++*reinterpret_cast<std::atomic<int> *>(user);
            std::this_thread::yield();
            return ++*reinterpret_cast<std::atomic<int> *>(user);
        };
        _tag_WJ2SPLITERCallback events{reinterpret_cast<std::int64_t>(&calls), count};
        WJ2SPLITTERRECORDCALLBACK packets{reinterpret_cast<std::int64_t>(&calls), count};
        config.SetConfig(Vosk_OPT_SOURCE_EVENT_CALLBACK, &events);
        config.SetConfig(Vosk_OPT_SOURCE_RECORD_CALLBACK, &packets);
        while (calls < 3)
            std::this_thread::yield();
        config.SetConfig(Vosk_OPT_SOURCE_EVENT_CALLBACK, nullptr);
        config.SetConfig(Vosk_OPT_SOURCE_RECORD_CALLBACK, nullptr);
        EXPECT_EQ(calls % 2, 0);
    }
    done = true;
    source.join();
}
