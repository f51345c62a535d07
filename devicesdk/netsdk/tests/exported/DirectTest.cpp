#include "Session.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

using testbed::NetworkCamera;

namespace {

class DirectSession : public SessionTest
{
protected:
    void *open(int loginMode, const std::string &password = NetworkCamera::password)
    {
        return SessionTest::open(COM_AVD_CONNECT_DIRECT, loginMode, password);
    }
};

} // namespace

TEST_F(DirectSession, StartsTheSubStreamAfterTheLogin)
{
    void *const handle = open(0);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_CONNECTED), std::vector<int>{COM_AVD_EVENT_CONNECTED});
    EXPECT_EQ(camera.received(4, 1).front().body, "\1");
    EXPECT_FALSE(nextFrame(handle, COM_AVD_CONNECT_DIRECT).empty());
    EXPECT_EQ(camera.received(255, 1).front().body, "");
}

TEST_F(DirectSession, ChangesToTheOtherStream)
{
    void *const handle = open(0);
    eventsUntil(handle, COM_AVD_EVENT_CONNECTED);
    EXPECT_EQ(COM_AVD_DEV_Start_Real_Play(handle, 0), 1);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_CONNECTED), std::vector<int>{COM_AVD_EVENT_CONNECTED});
    const auto streams = camera.received(NetworkCamera::mediaClass, 2);
    ASSERT_EQ(streams.size(), 2u);
    EXPECT_NE(streams[0].body, streams[1].body);
    EXPECT_TRUE(waitUntil([&] { return camera.connectionCount() == 2; })) << "the first stream has ended";
    EXPECT_FALSE(nextFrame(handle, COM_AVD_CONNECT_DIRECT).empty());
}

TEST_F(DirectSession, RefusesAWrongPassword)
{
    EXPECT_EQ(eventsUntil(open(0, "guessed"), COM_AVD_EVENT_LOGIN_REFUSED),
              std::vector<int>{COM_AVD_EVENT_LOGIN_REFUSED});
}

TEST_F(DirectSession, SendsTalkInBlocks)
{
    void *const handle = open(0);
    eventsUntil(handle, COM_AVD_EVENT_CONNECTED);
    for (int i = 0; i < 2; ++i) { // the second changes nothing
        EXPECT_EQ(COM_AVD_DEV_StartVoice(handle), 1);
        EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_TALKING), std::vector<int>{COM_AVD_EVENT_TALKING});
    }
    const std::vector<std::int16_t> samples(800, 1000);
    EXPECT_EQ(COM_AVD_DEV_SendVoiceData(handle, samples.data(), int(samples.size() * 2)), 1);

    const auto blocks = camera.received(NetworkCamera::mediaClass + 3, 2);
    ASSERT_EQ(blocks.size(), 2u);
    EXPECT_EQ(blocks[0].body.size(), 177u);
    EXPECT_EQ(blocks[1].body[4], blocks[0].body[4] + 1); // the sequence number
    EXPECT_EQ(std::uint8_t(blocks[0].body[13]), 160);
    EXPECT_EQ(COM_AVD_DEV_StopVoice(handle), 1);
    EXPECT_EQ(camera.received(13, 1).size(), 1u);
}

TEST_F(DirectSession, MovesTheCamera)
{
    void *const handle = open(1);
    EXPECT_EQ(COM_AVD_DEV_PTZ_Ctrl_Standard(handle, 0x102, 7), 1);
    EXPECT_EQ(COM_AVD_DEV_PTZ_Ctrl_Zoom(handle, 1), 1);
    EXPECT_EQ(COM_AVD_DEV_PTZ_Ctrl_Zoom(handle, 2), 0);
    EXPECT_EQ(COM_AVD_DEV_PTZ_Ctrl_Preset(handle, 3, 0), 1);
    EXPECT_EQ(COM_AVD_DEV_PTZ_Ctrl_Preset(handle, 3, 1), 1);
    std::string codes;
    for (const auto &message : camera.received(14, 4))
        codes += message.body;
    EXPECT_EQ(codes, "\x02\x2A\x35\x99");
}

TEST_F(DirectSession, GoesOnAfterSoundAndTalkAreRefused)
{
    camera.refuse(8);
    camera.refuse(11);
    void *const handle = open(0);
    eventsUntil(handle, COM_AVD_EVENT_CONNECTED);
    COM_AVD_DEV_StartListen(handle);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_LISTEN_FAILED).back(), COM_AVD_EVENT_LISTEN_FAILED);
    COM_AVD_DEV_StartVoice(handle);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_TALK_FAILED).back(), COM_AVD_EVENT_TALK_FAILED);
    camera.refuse(8, 0);
    COM_AVD_DEV_StartListen(handle);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_LISTENING).back(), COM_AVD_EVENT_LISTENING);
}

TEST_F(DirectSession, StopsWhatTheCameraHasYetToStart)
{
    void *const handle = open(1);
    eventsUntil(handle, COM_AVD_EVENT_CONNECTED);
    const struct
    {
        int (*start)(void *handle);
        int (*stop)(void *handle);
        int stopCode;
    } cases[] = {{[](void *camera) { return COM_AVD_DEV_Start_Real_Play(camera, 0); }, COM_AVD_DEV_Stop_Real_Play, 6},
                 {COM_AVD_DEV_StartListen, COM_AVD_DEV_StopListen, 10},
                 {COM_AVD_DEV_StartVoice, COM_AVD_DEV_StopVoice, 13}};
    for (const auto &[start, stop, stopCode] : cases) {
        start(handle);
        stop(handle);
        EXPECT_EQ(camera.received(stopCode, 1).size(), 1u) << stopCode;
    }
}

TEST_F(DirectSession, ClosesACameraThatNeverResponds)
{
    const int listener = socket(AF_INET, SOCK_STREAM, 0);
    ASSERT_EQ(listen(listener, 1), 0);
    sockaddr_in address;
    socklen_t size = sizeof address;
    getsockname(listener, reinterpret_cast<sockaddr *>(&address), &size);

    void *handle = nullptr;
    ASSERT_EQ(COM_AVD_DEV_OpenCamera(&handle, "", 0, "", 0, 0, 0, "admin", "", "127.0.0.1", ntohs(address.sin_port), 0,
                                     COM_AVD_CONNECT_DIRECT, 0),
              1);
    COM_AVD_DEV_StartListen(handle);
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(COM_AVD_DEV_CloseCamera(handle), 1);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(5));
    close(listener);
}
