#include "Session.h"

#include <cstring>

using testbed::NetworkCamera;

namespace {

class RelaySession : public SessionTest
{
protected:
    RelaySession() : handle(open(COM_AVD_CONNECT_RELAY, 1)) { eventsUntil(handle, COM_AVD_EVENT_CONNECTED); }

    void *const handle;
};

std::uint64_t timeOf(const std::vector<char> &block)
{
    std::uint64_t time = 0;
    std::memcpy(&time, block.data(), sizeof time);
    return time;
}

} // namespace

TEST_F(RelaySession, PutsTimeAndKeyFlagInFrontOfFrames)
{
    EXPECT_EQ(COM_AVD_DEV_Start_Real_Play(handle, 5), 1);
    EXPECT_EQ(camera.received(4, 1).front().body, "1" + std::string(32, '\0'));

    std::vector<char> frame(COM_AVD_MAX_FRAME);
    std::string keyFlags;
    std::uint64_t lastTime = 0;
    for (int i = 0; i < 3; ++i) {
        ASSERT_TRUE(waitUntil([&] { return COM_AVD_DEV_GetVideoData(handle, frame.data()) > 9; }));
        keyFlags += frame[8] ? 'K' : '-';
        lastTime = timeOf(frame);
    }
    EXPECT_EQ(keyFlags, "K--");
    EXPECT_NEAR(double(lastTime), 133, 1);
}

TEST_F(RelaySession, GivesSoundInWholeBlocks)
{
    COM_AVD_DEV_Start_Real_Play(handle, 0);
    COM_AVD_DEV_StartListen(handle);
    std::vector<char> block(8192);
    int length = 0;
    ASSERT_TRUE(waitUntil([&] { return (length = COM_AVD_DEV_GetAudioData(handle, 8192, block.data())) > 0; }));
    // The blocks of the camera are all of one size.
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    EXPECT_EQ(COM_AVD_DEV_GetAudioData(handle, length - 1, block.data()), 0);
    EXPECT_EQ(COM_AVD_DEV_GetAudioData(handle, length, block.data()), length);
}

TEST_F(RelaySession, SendsTalkAsAlaw)
{
    COM_AVD_DEV_StartVoice(handle);
    eventsUntil(handle, COM_AVD_EVENT_TALKING);
    const std::vector<std::int16_t> samples(320, 1000);
    COM_AVD_DEV_SendVoiceData(handle, samples.data(), 640);
    const std::string body = camera.received(NetworkCamera::mediaClass + 3, 1).front().body;
    ASSERT_EQ(body.size(), 372u);
    EXPECT_EQ(body.substr(52), std::string(320, '\xFA'));
}

TEST_F(RelaySession, GoesOnAfterTalkIsRefused)
{
    camera.refuse(11);
    COM_AVD_DEV_StartVoice(handle);
    COM_AVD_DEV_StartListen(handle);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_LISTENING), std::vector<int>{COM_AVD_EVENT_LISTENING});
}

TEST_F(RelaySession, TakesResponsesOfTheMediaClass)
{
    camera.send(testbed::cameraMessage("MO_V", 9, "\1"));
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_LISTEN_FAILED), std::vector<int>{COM_AVD_EVENT_LISTEN_FAILED});
}

TEST_F(SessionTest, FailsToOpenARelayedCameraWithoutAProperLookup)
{
    const struct
    {
        const char *path;
        std::string reply;
    } cases[] = {{"/ddns/CGI!getTurnInfoByUID.action", ""},
                 {"/ddns/CGI!getTurnInfoByUID.action", R"({"result":1})"},
                 {"/ddns/CGI!getTurnInfoByUID.action", "127.0.0.1/x?:80"},
                 {"/ddns/CGI!getTurnInfoByUID.action", "127.0.0.1:99999999999999"},
                 {"/regclient", "127.0.0.1"},
                 {"/regclient", std::string(5000, '1')},
                 {"/regclient", ""}};
    for (const auto &[path, reply] : cases) {
        testbed::NetworkCamera broken;
        broken.setReply(path, reply);
        void *handle = &broken;
        EXPECT_EQ(COM_AVD_DEV_OpenCameraByDistribute(&handle, broken.address().c_str(), "yard", "admin", "", 0, 0), 0)
            << path << ' ' << reply.substr(0, 40);
        EXPECT_EQ(handle, nullptr);
    }
}
