#include "../../../../engine/ossory/tests/RelayCamera.h"

#include <Deployment/Deployment.h>
#include <Footage/Footage.h>
#include <Footage/Mp4Check.h>
#include <Ibberly/CIbberly.h>
#include <TestScreen/Screen.h>
#include <Testbed/Eventually.h>
#include <Testbed/OpenResources.h>
#include <Testbed/Service.h>

#include <gmock/gmock.h>

#include <atomic>
#include <condition_variable>
#include <filesystem>
#include <fstream>
#include <functional>
#include <thread>

using namespace std::chrono_literals;
using namespace testing;
using testbed::eventually;

namespace {

// Another program with a window, which plays a source as soon as it is ready.
struct Playing : Test
{
    Playing()
    {
        setenv("PULSE_SERVER", "/nonexistent", 1);
        EXPECT_EQ(player.CreatePlayer(reinterpret_cast<void *>(window)), 1);
        const auto self = reinterpret_cast<unsigned long>(this);
        player.RegisterPlayerStatusCallback(onStatus, self);
        player.RegisterMp4RecordCallback(onRecord, self);
        player.RegisterDataCollectionCallback(onData, self);
    }
    ~Playing() override { player.DestroyPlayer(); }

    static Playing &fromHandle(unsigned long handle) { return *reinterpret_cast<Playing *>(handle); }

    static void onStatus(PLAYERSTATUSINFO *info, unsigned long self)
    {
        Playing &test = fromHandle(self);
        if (info->status == IBBERLY_READY)
            info->player->Play();
        if (test.answer)
            test.answer(*info);
        const std::lock_guard lock(test.mutex);
        test.statuses.push_back(*info);
        test.changed.notify_all();
    }
    static void onRecord(MP4RECORDINFO *info, unsigned long self)
    {
        Playing &test = fromHandle(self);
        const std::lock_guard lock(test.mutex);
        test.recordedTime = std::max(test.recordedTime, info->progress);
        if (info->path[0])
            test.recordedFile = info->path;
        test.recordError = info->error;
        test.changed.notify_all();
    }
    static void onData(DATACOLLECTIONINFO *info, unsigned long self)
    {
        Playing &test = fromHandle(self);
        const std::lock_guard lock(test.mutex);
        test.records.push_back(info->json);
    }

    // The next status of this kind; of kind 0 when none comes.
    PLAYERSTATUSINFO waitFor(uint32_t kind)
    {
        std::unique_lock lock(mutex);
        const auto isFound = [&] {
            while (passed < statuses.size()) {
                if (statuses[passed++].status == kind)
                    return true;
            }
            return false;
        };
        return changed.wait_for(lock, 30s, isFound) ? statuses[passed - 1] : PLAYERSTATUSINFO{};
    }

    std::string writeClip(uint32_t duration)
    {
        const std::string path = folder + "/clip.raw";
        std::ofstream(path) << footage::rawStream(footage::video(footage::Scene::Yard),
                                                  &footage::audio(footage::AudioCodec::Aac), duration);
        return path;
    }

    const std::string folder = getenv("HOME");
    testbed::Screen screen;
    const uintptr_t window = screen.createWindow(0, 0, 320, 180);
    std::function<void(const PLAYERSTATUSINFO &)> answer; // set before OpenWithPath

    std::mutex mutex;
    std::condition_variable changed;
    std::vector<PLAYERSTATUSINFO> statuses;
    size_t passed = 0;
    int recordedTime = 0, recordError = 0;
    std::string recordedFile;
    std::vector<std::string> records;
    CIbberly player{1};
};

} // namespace

TEST_F(Playing, AFileIsShownSoughtRecordedAndCompleted)
{
    int isOn = 1;
    player.SetConfig(WJ2_CFG_ENABLE_DATA_COLLECT, &isOn);
    player.SetVolume(30);
    ASSERT_EQ(player.OpenWithPath(writeClip(8000).c_str(), nullptr, 0), 1);
    EXPECT_NEAR(waitFor(IBBERLY_READY).value, 8000, 100);
    EXPECT_EQ(waitFor(IBBERLY_RENDERING_START).extra1, 640u);
    EXPECT_EQ(player.GetVolume(), 30);
    EXPECT_EQ(player.GetVideoSize().bottom, 360);
    EXPECT_NEAR(player.GetVideoDuration(), 8000, 100);
    void *output = nullptr;
    EXPECT_EQ(player.GetAudioOutputHandle(&output), 1);
    EXPECT_NE(output, nullptr);

    EXPECT_EQ(player.StartRecord((folder + "/record.mp4").c_str(), 0), 1);
    EXPECT_TRUE(eventually([&] { return player.GetPosition() > 1500; }));
    EXPECT_EQ(player.StopRecord(), 1);

    EXPECT_EQ(player.Pause(), 1);
    EXPECT_EQ(player.Seek(4000), 1);
    EXPECT_TRUE(eventually([&] { return screen.frameNumber(window) == 60; })) << screen.frameNumber(window);
    int result = -1;
    const std::string picture = folder + "/picture.jpg";
    EXPECT_EQ(player.GetSnapshot(picture.c_str(), result, 0, 1), 1);
    EXPECT_EQ(result, 0);
    EXPECT_GT(std::filesystem::file_size(picture), 1000u);

    player.UpdateFishEyeTouchPinch(4, 300, 10); // moves the frame's mark out of sight
    EXPECT_TRUE(eventually([&] { return screen.frameNumber(window) == -1; }));
    player.UpdateFishEyeTouchPinch(1, 300, 10);
    EXPECT_TRUE(eventually([&] { return screen.frameNumber(window) == 60; }));

    EXPECT_EQ(player.SetPlaybackSpeed(2), 1);
    EXPECT_EQ(player.Play(), 1);
    EXPECT_EQ(waitFor(IBBERLY_STOPPED).value, 100018);
    EXPECT_EQ(player.Close(), 1);

    EXPECT_EQ(recordError, 0);
    ASSERT_FALSE(recordedFile.empty());
    EXPECT_GT(footage::countVideoFrames(recordedFile), 5);
    ASSERT_GE(records.size(), 2u);
    Json::Value stopped;
    EXPECT_TRUE(Json::Reader().parse(records[1], stopped));
    EXPECT_EQ(stopped["action"], "playerstop");
    EXPECT_GT(stopped["duration"].asDouble(), 3);
}

TEST_F(Playing, AFileIsPlayedFaster)
{
    ASSERT_EQ(player.OpenWithPath(writeClip(16000).c_str(), nullptr, 0), 1);
    waitFor(IBBERLY_RENDERING_START);
    EXPECT_EQ(player.SetPlaybackSpeed(4), 1);
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(waitFor(IBBERLY_STOPPED).value, 100018);
    EXPECT_LT(std::chrono::steady_clock::now() - start, 8s);
}

TEST_F(Playing, AFileIsPlayedAndSoughtAgainAfterItsEnd)
{
    ASSERT_EQ(player.OpenWithPath(writeClip(2000).c_str(), nullptr, 0), 1);
    EXPECT_EQ(waitFor(IBBERLY_STOPPED).value, 100018);
    EXPECT_EQ(player.Play(), 1);
    waitFor(IBBERLY_RENDERING_START);
    EXPECT_TRUE(eventually([&] { return player.GetPosition() > 0 && player.GetPosition() < 1500; }));
    EXPECT_EQ(waitFor(IBBERLY_STOPPED).value, 100018);

    EXPECT_EQ(player.Seek(1000), 1);
    EXPECT_TRUE(eventually([&] { return player.GetPosition() >= 1000; }));
    EXPECT_EQ(waitFor(IBBERLY_STOPPED).value, 100018);
}

TEST_F(Playing, ALongFileMayBeClosedWhileItIsOpened)
{
    const std::string path = writeClip(2000);
    std::filesystem::resize_file(path, uint64_t(20) << 30); // with a hole, which takes no space
    int isOpen = -1;
    std::thread opening([&] { isOpen = player.OpenWithPath(path.c_str(), nullptr, 0); });
    std::this_thread::sleep_for(200ms);
    player.Close();
    opening.join();
    EXPECT_EQ(isOpen, 0);
}

TEST_F(Playing, ACloudRecordingGoesOnAtTheNextAddress)
{
    testbed::Service service;
    Json::Value access;
    access["clientId"] = deployment::text("organisation.accessKey");
    access["secretKey"] = deployment::text("organisation.signingKey");
    access["cloudDid"] = 81000011101;
    access["host"] = service.url();
    access["token"] = service.openSession();
    const std::string url = "ipcamera://" + access.toStyledString();
    const int64_t start = time(nullptr) * 1000LL - 3600000;
    int64_t first[] = {1, start, start + 1000}, second[] = {1, start + 60000, start + 63000};
    answer = [&, hasSwitched = false](const PLAYERSTATUSINFO &info) mutable {
        if (info.status != IBBERLY_MESSAGE || info.value != 32793 || std::exchange(hasSwitched, true))
            return;
        EXPECT_EQ(info.player->UpdateTimelineURL(url.c_str()), 1);
        EXPECT_EQ(info.player->SetTimeline(second), 1);
    };
    player.SetTimeline(first);
    ASSERT_EQ(player.OpenWithPath(url.c_str(), nullptr, 0), 1);
    EXPECT_EQ(waitFor(IBBERLY_RENDERING_START).extra1, 640u);
    EXPECT_EQ(waitFor(IBBERLY_RENDERING_START).extra1, 640u);
    EXPECT_TRUE(eventually([&] { return player.GetPosition() > 2500; }));
    EXPECT_EQ(waitFor(IBBERLY_STOPPED).value, 100018);

    EXPECT_EQ(player.Play(), 1); // the last section again
    EXPECT_EQ(waitFor(IBBERLY_RENDERING_START).extra1, 640u);
    EXPECT_EQ(waitFor(IBBERLY_STOPPED).value, 100018);
}

TEST_F(Playing, AStreamOfTheStreamBufferIsPlayedByItsHandle)
{
    RelayCamera camera("WW24011101");
    camera.IoOpen(nullptr);
    const std::string address = "tcpliveview://tcphandle=" + std::to_string(intptr_t(camera.handle()));
    player.EnableStatisticInfo(1);
    EXPECT_EQ(player.OpenWithPath(address.c_str(), nullptr, 1), 1);
    EXPECT_EQ(waitFor(IBBERLY_RENDERING_START).status, IBBERLY_RENDERING_START);
    int last = -1, shown = 0;
    EXPECT_TRUE(eventually([&] {
        const int number = screen.frameNumber(window);
        shown += number >= 0 && std::exchange(last, number) != number;
        return shown > 10;
    }));
    EXPECT_TRUE(eventually([&] { return player.GetPlayFPS() > 5 && player.GetBitrate() > 0; }));
    int codec = 0;
    EXPECT_EQ(player.GetConfig(WJ2_CFG_VIDEO_TYPE, &codec), 1);
    EXPECT_NE(codec, 0);
    EXPECT_EQ(player.SetPlaybackSpeed(2), 0) << "a live stream can't be read ahead";
    EXPECT_EQ(player.Seek(1000), 0);
    EXPECT_EQ(player.Close(), 1);
    EXPECT_EQ(player.OpenWithPath("tcpliveview://tcphandle=5", nullptr, 1), 0);
}

TEST_F(Playing, AFishEyeViewIsSavedAsABitmapAndItsStateRestored)
{
    ASSERT_EQ(player.OpenWithPath(writeClip(8000).c_str(), nullptr, 0), 1);
    waitFor(IBBERLY_RENDERING_START);
    EXPECT_EQ(player.SetFEMode(2), 1);
    const std::string picture = folder + "/picture.bmp";
    int result = -1;
    EXPECT_TRUE(eventually([&] { return player.GetSnapshot(picture.c_str(), result, 0, 1) == 1; }));
    EXPECT_EQ(std::filesystem::file_size(picture), 640u * 360 * 4 + 54);

    EXPECT_EQ(player.SetFishEyeCuriseModeVelocity(1, 0.5f), 1);
    _tagWJ2FESaveStatusData *state = nullptr;
    EXPECT_EQ(player.GetFECurrentStatus(&state), 1);
    ASSERT_NE(state, nullptr);
    EXPECT_EQ(state->isCruising, 1);
    EXPECT_EQ(state->cruiseVelocity, 0.5f);
    EXPECT_EQ(player.SetFEBasicAnimation(1, state), 1);
    EXPECT_EQ(state->isCruising, 0);
    EXPECT_EQ(player.SetFEMode(0), 1);
}

TEST_F(Playing, AStatusMayBeAnsweredWithTheNextSourceOrTheEnd)
{
    const std::string clip = writeClip(2000);
    std::atomic<int> starts{0};
    answer = [&](const PLAYERSTATUSINFO &info) {
        if (info.status != IBBERLY_RENDERING_START)
            return;
        if (++starts < 3)
            EXPECT_EQ(info.player->OpenWithPath(clip.c_str(), nullptr, 0), 1);
        else
            info.player->DestroyPlayer();
    };
    EXPECT_EQ(player.OpenWithPath(clip.c_str(), nullptr, 0), 1);
    for (int start = 0; start < 3; ++start)
        waitFor(IBBERLY_RENDERING_START);
    EXPECT_EQ(starts, 3);
    EXPECT_EQ(player.GetVolume(), -1);
}

TEST_F(Playing, ItIsClosedWhileOtherThreadsUseIt)
{
    const std::string clip = writeClip(8000);
    std::atomic<bool> isOver{false};
    std::vector<std::thread> threads;
    const auto repeat = [&](std::function<void()> call) {
        threads.emplace_back([&isOver, call = std::move(call)] {
            while (!isOver) {
                call();
                std::this_thread::sleep_for(1ms);
            }
        });
    };
    repeat([&] { player.GetPosition(); });
    repeat([&] { player.Seek(3000); });
    repeat([&] {
        player.Pause();
        player.Play();
    });
    repeat([&] {
        int64_t timeline[] = {1, 1000, 2000};
        player.SetTimeline(timeline);
        player.SetVolume(20);
        player.GetVideoSize();
    });
    for (int round = 0; round < 20; ++round) {
        EXPECT_EQ(player.OpenWithPath(clip.c_str(), nullptr, 0), 1);
        if (round % 2)
            waitFor(IBBERLY_READY);
        EXPECT_EQ(player.Close(), 1);
    }
    isOver = true;
    for (std::thread &thread : threads)
        thread.join();
}

TEST_F(Playing, NothingIsLeftBehindAfter200Rounds)
{
    const std::string clip = writeClip(2000);
    const auto run = [&](int rounds) {
        for (int round = 0; round < rounds; ++round) {
            CIbberly other(2);
            other.CreatePlayer(reinterpret_cast<void *>(window));
            ASSERT_EQ(other.OpenWithPath(clip.c_str(), nullptr, 0), 1);
            if (round % 2)
                other.Close();
        }
    };
    run(20);
    const long threads = testbed::threadCount(), descriptors = testbed::descriptorCount();
    const long memory = testbed::heapInUse();
    run(200);
    EXPECT_TRUE(testbed::threadCountFallsTo(threads));
    EXPECT_EQ(testbed::descriptorCount(), descriptors);
    EXPECT_LT(testbed::heapInUse(), memory + 500000);
}
