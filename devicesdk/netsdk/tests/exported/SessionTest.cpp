#include "Session.h"

#include <Footage/Footage.h>
#include <Testbed/OpenResources.h>

#include <atomic>

using testbed::NetworkCamera;

namespace {

class AnySession : public SessionTest
{
};
INSTANTIATE_TEST_SUITE_P(, AnySession,
                         testing::Values(COM_AVD_CONNECT_PEER, COM_AVD_CONNECT_DIRECT, COM_AVD_CONNECT_HTTP,
                                         COM_AVD_CONNECT_DISTRIBUTE, COM_AVD_CONNECT_RELAY),
                         [](const auto &info) {
                             switch (info.param) {
                             case COM_AVD_CONNECT_PEER:
                                 return "PeerToPeer";
                             case COM_AVD_CONNECT_DIRECT:
                                 return "Direct";
                             case COM_AVD_CONNECT_HTTP:
                                 return "Http";
                             case COM_AVD_CONNECT_DISTRIBUTE:
                                 return "Distributed";
                             default:
                                 return "Relayed";
                             }
                         });

} // namespace

TEST_P(AnySession, ShowsLiveVideoAndSound)
{
    void *const handle = openParameter(1);
    ASSERT_TRUE(handle);
    eventsUntil(handle, COM_AVD_EVENT_CONNECTED);
    EXPECT_EQ(COM_AVD_DEV_Start_Real_Play(handle, 0), 1);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_CONNECTED).back(), COM_AVD_EVENT_CONNECTED);

    const footage::Clip &clip = footage::video(footage::Scene::Yard);
    for (int i = 0; i < 10; ++i)
        ASSERT_TRUE(nextFrame(handle, GetParam()) == camera.picture(clip.frames[i])) << "frame " << i;

    EXPECT_EQ(COM_AVD_DEV_StartListen(handle), 1);
    if (GetParam() != COM_AVD_CONNECT_HTTP) {
        EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_LISTENING).back(), COM_AVD_EVENT_LISTENING);
        std::vector<char> sound(8192);
        EXPECT_TRUE(waitUntil([&] { return COM_AVD_DEV_GetAudioData(handle, 1000, sound.data()) > 0; }));
        EXPECT_NE(sound, std::vector<char>(8192));
    }
    EXPECT_EQ(COM_AVD_DEV_StopListen(handle), 1);
    EXPECT_EQ(COM_AVD_DEV_Stop_Real_Play(handle), 0);
    EXPECT_EQ(COM_AVD_DEV_CloseCamera(handle), 1);
    EXPECT_TRUE(waitUntil([&] { return camera.connectionCount() == 0; }));
    EXPECT_EQ(COM_AVD_DEV_CloseCamera(handle), 0);
}

TEST_P(AnySession, LeavesTheApplicationsOutputAlone)
{
    testing::internal::CaptureStdout();
    void *const handle = openParameter(1);
    eventsUntil(handle, COM_AVD_EVENT_CONNECTED);
    COM_AVD_DEV_Start_Real_Play(handle, 0);
    nextFrame(handle, GetParam());
    COM_AVD_DEV_CloseCamera(handle);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
}

TEST_P(AnySession, ReportsALostConnection)
{
    void *const handle = openParameter(1);
    ASSERT_TRUE(handle);
    eventsUntil(handle, COM_AVD_EVENT_CONNECTED);
    COM_AVD_DEV_Start_Real_Play(handle, 0);
    nextFrame(handle, GetParam());
    camera.cut();
    const bool isPeer = GetParam() == COM_AVD_CONNECT_PEER;
    const int expected = isPeer ? COM_AVD_EVENT_SESSION_LOST : COM_AVD_EVENT_CONNECT_FAILED;
    EXPECT_EQ(eventsUntil(handle, expected).back(), expected);
    EXPECT_EQ(COM_AVD_DEV_Query_Camera_Status(handle), isPeer ? -1 : 0);
}

TEST_P(AnySession, ShowsPicturesOfEverySizeThatTheApplicationHasRoomFor)
{
    const std::size_t longest = GetParam() == COM_AVD_CONNECT_PEER    ? 1048576
                                : GetParam() == COM_AVD_CONNECT_RELAY ? COM_AVD_MAX_FRAME - 9
                                                                      : 524288;
    camera.setPictureSizes(longest + 1, 100'000); // 16 Mbit/s and more
    void *const handle = openParameter(1);
    eventsUntil(handle, COM_AVD_EVENT_CONNECTED);
    COM_AVD_DEV_Start_Real_Play(handle, 0);
    const std::string second = camera.picture(footage::video(footage::Scene::Yard).frames[1]);
    EXPECT_TRUE(nextFrame(handle, GetParam()) == second) << "the key frame was too long";
    camera.setPictureSizes(longest, 100'000);
    EXPECT_TRUE(waitUntil([&] { return nextFrame(handle, GetParam()).size() == longest; }));
}

TEST_P(AnySession, ReportsADamagedStream)
{
    void *const handle = openParameter(1);
    eventsUntil(handle, COM_AVD_EVENT_CONNECTED);
    COM_AVD_DEV_Start_Real_Play(handle, 0);
    nextFrame(handle, GetParam());
    while (COM_AVD_DEV_EventNotify(handle) != COM_AVD_EVENT_NONE) {
    }
    camera.send(std::string(64, 'x'));
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_CONNECT_FAILED), std::vector<int>{COM_AVD_EVENT_CONNECT_FAILED});
}

TEST_P(AnySession, MayBeClosedWhileItsCallsAreUnderWay)
{
    camera.setPictureSizes(0, 0); // the calls shall be what takes the time
    for (int round = 0; round < 10; ++round) {
        void *const handle = openParameter(0);
        ASSERT_TRUE(handle);
        std::atomic<bool> isOver = false;
        const std::function<void(char *)> calls[] = {
            [&](char *buffer) { COM_AVD_DEV_GetVideoData(handle, buffer); },
            [&](char *buffer) { COM_AVD_DEV_GetAudioData(handle, 640, buffer); },
            [&](char *buffer) { COM_AVD_DEV_SendVoiceData(handle, buffer, 640); },
            [&](char *) { COM_AVD_DEV_StartListen(handle), COM_AVD_DEV_StopListen(handle); },
            [&](char *) { COM_AVD_DEV_StartVoice(handle), COM_AVD_DEV_StopVoice(handle); },
            [&](char *) { COM_AVD_DEV_Start_Real_Play(handle, 0), COM_AVD_DEV_Stop_Real_Play(handle); },
            [&](char *) { COM_AVD_DEV_PTZ_Ctrl_Standard(handle, COM_AVD_MOVE_UP, 0); },
            [&](char *) { COM_AVD_DEV_EventNotify(handle); },
            [&](char *buffer) {
                int context = 0;
                COM_AVD_DEV_Start_Download(handle, NetworkCamera::recordPath, 0, &context);
                for (int i = 0; i < 100; ++i)
                    COM_AVD_DEV_Get_Download_Data(handle, context, buffer);
                COM_AVD_DEV_Stop_Download(handle, context);
            },
            [&](char *) {
                COM_AVD_DEV_Start_Play_RecordEnc(handle, NetworkCamera::recordPath, 0, "", 0, "", 0, "", 0);
                COM_AVD_DEV_Seek_Play_Record(handle, 50), COM_AVD_DEV_Stop_Play_Record(handle);
            },
        };
        std::vector<std::thread> threads;
        for (const auto &call : calls) {
            threads.emplace_back([&] {
                std::vector<char> buffer(COM_AVD_MAX_FRAME);
                while (!isOver)
                    call(buffer.data());
            });
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(20 * round));
        EXPECT_EQ(COM_AVD_DEV_CloseCamera(handle), 1);
        isOver = true;
        for (std::thread &thread : threads)
            thread.join();
    }
}

TEST_P(AnySession, LeavesNothingBehind)
{
    const auto useOnce = [&](int round) {
        void *const handle = openParameter(round % 2);
        ASSERT_TRUE(handle);
        if (round % 10 == 0)
            eventsUntil(handle, COM_AVD_EVENT_CONNECTED);
        if (round % 4 == 0)
            COM_AVD_DEV_StartVoice(handle);
        ASSERT_EQ(COM_AVD_DEV_CloseCamera(handle), 1);
    };
    for (int round = 0; round < 12; ++round)
        useOnce(round);
    EXPECT_TRUE(waitUntil([&] { return camera.connectionCount() == 0; }));
    const long threads = testbed::threadCount(), descriptors = testbed::descriptorCount();
    const long memory = testbed::heapInUse();
    for (int round = 0; round < 200; ++round)
        useOnce(round);
    // The camera, which is in this process, ends its side a little later.
    EXPECT_TRUE(waitUntil([&] {
        return camera.connectionCount() == 0 && testbed::threadCount() <= threads &&
               testbed::descriptorCount() <= descriptors;
    }));
    EXPECT_LE(testbed::heapInUse(), memory + 1'000'000);
}

TEST_F(SessionTest, ReportsACameraThatFallsSilent)
{
    std::vector<void *> handles;
    for (const auto type : {COM_AVD_CONNECT_PEER, COM_AVD_CONNECT_DIRECT, COM_AVD_CONNECT_HTTP,
                            COM_AVD_CONNECT_DISTRIBUTE, COM_AVD_CONNECT_RELAY}) {
        void *const handle = handles.emplace_back(open(type, 1));
        eventsUntil(handle, COM_AVD_EVENT_CONNECTED);
        COM_AVD_DEV_Start_Real_Play(handle, 0);
        EXPECT_FALSE(nextFrame(handle, type).empty());
    }
    camera.fallSilent();
    for (const auto type : {COM_AVD_CONNECT_PEER, COM_AVD_CONNECT_DIRECT, COM_AVD_CONNECT_HTTP}) {
        void *const handle = handles.emplace_back(open(type, 0));
        if (type == COM_AVD_CONNECT_HTTP)
            COM_AVD_DEV_Start_Real_Play(handle, 0);
    }
    for (void *const handle : handles)
        EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_CONNECT_FAILED).back(), COM_AVD_EVENT_CONNECT_FAILED);
}
