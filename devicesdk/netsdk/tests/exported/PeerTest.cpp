#include "Session.h"

#include <Footage/Footage.h>

#include <map>

using testbed::NetworkCamera;

namespace {

constexpr char keyBlock[] = "the key of 16 bytes and what else the camera wants";
constexpr int mode = 1, keyBlockLength = 33, keyLength = 16;

std::string number(std::int32_t value)
{
    return {reinterpret_cast<const char *>(&value), sizeof value};
}

std::string field(std::string text, std::size_t size)
{
    text.resize(size, '\0');
    return text;
}

class PeerSession : public SessionTest
{
protected:
    PeerSession() : handle(open(COM_AVD_CONNECT_PEER, 1)) { eventsUntil(handle, COM_AVD_EVENT_CONNECTED); }

    // The header and body of a command, as the camera sends it.
    std::string command(int code, const std::string &body) { return testbed::cameraMessage("MO_O", code, body); }

    // The number of a channel on which the camera says nothing by itself.
    int silentChannel()
    {
        COM_AVD_DEV_StartVoice(handle);
        eventsUntil(handle, COM_AVD_EVENT_TALKING);
        COM_AVD_DEV_StopVoice(handle);
        EXPECT_TRUE(waitUntil([&] { return camera.connectionCount() == 1; }));
        return 1;
    }

    // What the camera sends next also arrives on the channel that a session has just switched on.
    void sendOnBoth(const std::string &bytes)
    {
        EXPECT_TRUE(waitUntil([&] { return camera.connectionCount() == 2; }));
        camera.send(bytes);
    }

    void *const handle;
};

// The direct address leads to the camera, after one that leads nowhere.
void *openEncrypted(const NetworkCamera &camera, int loginMode)
{
    void *handle = nullptr;
    COM_AVD_DEV_OpenCameraEnc(&handle, "127.0.0.1", 1, camera.address().c_str(), 0, 0, 0, nullptr, nullptr, camera.user,
                              sizeof camera.user, camera.password, sizeof camera.password, camera.peerName, 0,
                              loginMode, COM_AVD_CONNECT_PEER, 1);
    return handle;
}

} // namespace

TEST_F(SessionTest, CarriesEncryptedMediaBothWays)
{
    void *const handle = openEncrypted(camera, 3);
    ASSERT_TRUE(handle);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_CONNECTED), std::vector<int>{COM_AVD_EVENT_CONNECTED});
    EXPECT_EQ(camera.received(0, 1).front().extra, 1);
    EXPECT_STREQ(COM_AVD_DEV_Get_DevList(), "yard-1\n");

    const char *const iv = NetworkCamera::mediaIv;
    EXPECT_EQ(COM_AVD_DEV_Start_Real_PlayEnc(handle, 1, mode, keyBlock, keyBlockLength, keyBlock, keyLength, iv, 16),
              1);
    EXPECT_EQ(camera.received(87, 1).front().body, number(mode) + std::string(keyBlock, keyBlockLength) + '\1');
    const footage::Clip &clip = footage::video(footage::Scene::Yard);
    for (int i = 0; i < 5; ++i)
        ASSERT_TRUE(nextFrame(handle, COM_AVD_CONNECT_PEER) == camera.picture(clip.frames[i])) << "frame " << i;
    EXPECT_GT(COM_AVD_DEV_Get_Timestamp(handle), 0);
    EXPECT_GT(camera.received(52, 1).size(), 0u) << "the camera is told what has arrived";

    EXPECT_EQ(COM_AVD_DEV_StartListenEnc(handle, mode, keyBlock, keyBlockLength, keyBlock, keyLength, iv, 16), 1);
    std::vector<char> sound(8192);
    int length = 0;
    EXPECT_TRUE(waitUntil([&] { return (length = COM_AVD_DEV_GetAudioData(handle, 8192, sound.data())) > 0; }));
    EXPECT_EQ(length, 8 + 2 * 320);

    EXPECT_EQ(COM_AVD_DEV_StartVoiceEnc(handle, mode, keyBlock, keyBlockLength, keyBlock, keyLength, iv, 16), 1);
    eventsUntil(handle, COM_AVD_EVENT_TALKING);
    const std::vector<std::int16_t> samples(320, 1000);
    COM_AVD_DEV_SendVoiceData(handle, samples.data(), 640);
    const std::string talk = camera.received(NetworkCamera::mediaClass + 12, 1).front().body;
    EXPECT_EQ(talk.size(), 29 + 320u);
    EXPECT_EQ(talk.substr(17, 8), number(320) + number(320));
    EXPECT_NE(talk.substr(29, 16), std::string(16, '\xFA'));

    // The wrong key gives no frames.
    COM_AVD_DEV_Stop_Real_Play(handle);
    COM_AVD_DEV_Start_Real_PlayEnc(handle, 0, mode, keyBlock, keyBlockLength, "another key here", 16, iv, 16);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_CONNECT_FAILED).back(), COM_AVD_EVENT_CONNECT_FAILED);
    EXPECT_EQ(COM_AVD_DEV_CloseCamera(handle), 1);
}

TEST_F(SessionTest, ChecksPeerLogins)
{
    void *const wrong = open(COM_AVD_CONNECT_PEER, 0, "guessed");
    EXPECT_EQ(eventsUntil(wrong, COM_AVD_EVENT_CONNECT_FAILED), std::vector<int>{COM_AVD_EVENT_CONNECT_FAILED});
    EXPECT_EQ(COM_AVD_DEV_Query_Camera_Status(wrong), 0);

    void *const live = openEncrypted(camera, 0);
    EXPECT_EQ(eventsUntil(live, COM_AVD_EVENT_CONNECTED), std::vector<int>{COM_AVD_EVENT_CONNECTED});
    EXPECT_EQ(camera.received(4, 1).front().body, "\1") << "video starts by itself";
    EXPECT_EQ(COM_AVD_DEV_Query_Camera_Status(live), 2);

    void *none = nullptr;
    EXPECT_EQ(COM_AVD_DEV_OpenCameraByDDNSV2(&none, "127.0.0.1:1", "yard-1", "admin", "", 0, 0), 0);
    EXPECT_EQ(COM_AVD_DEV_OpenCameraEncByDDNSV2(&none, camera.address().c_str(), "yard-1", "admin", "", keyBlock, 33,
                                                keyBlock, 32, 0, 0),
              0);
    EXPECT_EQ(none, nullptr);

    void *withBlocksAlone = nullptr;
    EXPECT_EQ(COM_AVD_DEV_OpenCameraEncByDDNSV2(&withBlocksAlone, camera.address().c_str(), camera.peerName, nullptr,
                                                nullptr, camera.user, sizeof camera.user, camera.password,
                                                sizeof camera.password, 1, 0),
              1);
    EXPECT_EQ(eventsUntil(withBlocksAlone, COM_AVD_EVENT_CONNECTED), std::vector<int>{COM_AVD_EVENT_CONNECTED});
}

TEST_F(PeerSession, DownloadsAWholeFileForASlowReader)
{
    int context = 0;
    ASSERT_EQ(COM_AVD_DEV_Start_Download(handle, NetworkCamera::recordPath, 5, &context), 1);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_DOWNLOAD_STARTED), std::vector<int>{COM_AVD_EVENT_DOWNLOAD_STARTED});
    // Nothing is read until all queues on the way are full. The session goes on meanwhile.
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    COM_AVD_DEV_RecordStatus_Query(handle);
    EXPECT_TRUE(waitUntil([&] { return COM_AVD_DEV_Get_RecordStatus(handle); }));

    std::string file;
    char bytes[1400];
    int length = 0;
    EXPECT_TRUE(waitUntil([&] {
        while ((length = COM_AVD_DEV_Get_Download_Data(handle, context, bytes)) > 0)
            file.append(bytes, std::size_t(length));
        return length < 0;
    }));
    EXPECT_EQ(length, -1);
    EXPECT_TRUE(file == NetworkCamera::recordedFile()) << file.size();
    EXPECT_EQ(COM_AVD_DEV_Get_Download_Data(handle, context, bytes), 0);
    EXPECT_EQ(COM_AVD_DEV_Stop_Download(handle, context), 1);
    EXPECT_EQ(COM_AVD_DEV_Stop_Download(handle, context), 0);
    EXPECT_EQ(COM_AVD_DEV_Get_Download_Data(handle, context, bytes), -2);
    EXPECT_EQ(camera.received(19, 1).size(), 1u);

    // One is stopped while it waits for the reader, one is open at the end, and one does not exist.
    ASSERT_EQ(COM_AVD_DEV_Start_Download(handle, NetworkCamera::recordPath, 5, &context), 1);
    eventsUntil(handle, COM_AVD_EVENT_DOWNLOAD_STARTED);
    EXPECT_EQ(COM_AVD_DEV_Stop_Download(handle, context), 1);
    ASSERT_EQ(COM_AVD_DEV_Start_Download(handle, NetworkCamera::recordPath, 5, &context), 1);
    ASSERT_EQ(COM_AVD_DEV_Start_Download(handle, "nothing", 5, &context), 1);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_DOWNLOAD_REFUSED).back(), COM_AVD_EVENT_DOWNLOAD_REFUSED);
    EXPECT_EQ(COM_AVD_DEV_CloseCamera(handle), 1);
}

TEST_F(PeerSession, ReportsADownloadWithAMissingPacket)
{
    const std::string file = NetworkCamera::recordedFile();
    constexpr int packetSize = 1400;
    const int lastPacket = int(file.size() - 1) / packetSize;
    for (const int missing : {0, 1000, lastPacket}) {
        camera.losePacket(missing);
        int context = 0;
        ASSERT_EQ(COM_AVD_DEV_Start_Download(handle, NetworkCamera::recordPath, 5, &context), 1);
        EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_DOWNLOAD_STARTED).back(), COM_AVD_EVENT_DOWNLOAD_STARTED);
        std::string received;
        char bytes[packetSize];
        int length = 0, event = COM_AVD_EVENT_NONE;
        EXPECT_TRUE(waitUntil([&] {
            event = COM_AVD_DEV_EventNotify(handle);
            while ((length = COM_AVD_DEV_Get_Download_Data(handle, context, bytes)) > 0)
                received.append(bytes, std::size_t(length));
            return length < 0 || event != COM_AVD_EVENT_NONE;
        }));
        EXPECT_EQ(event, COM_AVD_EVENT_DOWNLOAD_REFUSED) << missing;
        EXPECT_EQ(length, 0) << "a result of -1 would stand for a complete file";
        EXPECT_TRUE(received == file.substr(0, std::size_t(missing * packetSize))) << received.size();
        COM_AVD_DEV_Stop_Download(handle, context);
    }
}

TEST_F(PeerSession, PlaysARecording)
{
    const footage::Clip &clip = footage::video(footage::Scene::CarPark);
    const char *const iv = NetworkCamera::mediaIv;
    EXPECT_EQ(COM_AVD_DEV_Start_Play_RecordEnc(handle, NetworkCamera::recordPath, mode, keyBlock, keyBlockLength,
                                               keyBlock, keyLength, iv, 16),
              1);
    eventsUntil(handle, COM_AVD_EVENT_PLAYBACK_STARTED);
    EXPECT_EQ(COM_AVD_DEV_Get_Record_Len(handle), int(clip.duration));
    for (int i = 0; i < 3; ++i)
        ASSERT_TRUE(nextFrame(handle, COM_AVD_CONNECT_PEER) == camera.picture(clip.frames[i])) << "frame " << i;
    EXPECT_TRUE(camera.received(52).empty()) << "only for live video";

    EXPECT_EQ(COM_AVD_DEV_Seek_Play_RecordV2(handle, 50.25), 1);
    EXPECT_EQ(camera.received(22, 1).front().body, number(50));
    EXPECT_EQ(camera.received(22, 1).front().extra, 250000);
    const std::string target = camera.picture(clip.frameAt(clip.keyIndexAt(clip.duration / 2)));
    EXPECT_TRUE(waitUntil([&] { return nextFrame(handle, COM_AVD_CONNECT_PEER) == target; }));

    EXPECT_EQ(COM_AVD_Speed_Play_Record(handle, 4), 1);
    EXPECT_EQ(camera.received(24, 1).front().body, number(4));
    EXPECT_EQ(COM_AVD_Pause_Resume_Play_Record(handle, 1), 1);
    EXPECT_EQ(camera.received(70, 1).front().body, number(1));
    EXPECT_EQ(COM_AVD_DEV_Stop_Play_Record(handle), 1);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_PLAYBACK_STOPPED).back(), COM_AVD_EVENT_PLAYBACK_STOPPED);
    EXPECT_TRUE(waitUntil([&] { return camera.connectionCount() == 1; }));
}

TEST_F(PeerSession, PlaysARecordingFromItsFirstPicture)
{
    const int channel = silentChannel();
    camera.send(command(5, std::string("\0\0", 2) + number(channel)));
    eventsUntil(handle, COM_AVD_EVENT_CONNECTED);
    camera.refuse(93); // no other channel
    COM_AVD_DEV_Start_Play_RecordEnc(handle, NetworkCamera::recordPath, 0, nullptr, 0, nullptr, 0, nullptr, 0);
    eventsUntil(handle, COM_AVD_EVENT_PLAYBACK_STARTED);

    const auto frame = [](int time, const std::string &data) {
        const std::string header = number(time) + std::string(9, '\0') + number(int(data.size()));
        return testbed::cameraMessage("MO_V", 1, header + data);
    };
    std::string frames = frame(5000, "live");
    for (int i = 0; i < 30; ++i)
        frames += frame(i * 40, std::to_string(i));
    sendOnBoth(frames);
    EXPECT_EQ(nextFrame(handle, COM_AVD_CONNECT_PEER), "0");
}

TEST_F(PeerSession, BeginsEachVideoWithItsOwnFirstFrame)
{
    const std::string live = camera.picture(footage::video(footage::Scene::Yard).frames[0]);
    // Twice live, each time with frames left that nobody has taken, then a recording.
    for (int i = 0; i < 2; ++i) {
        COM_AVD_DEV_Start_Real_Play(handle, 0);
        EXPECT_TRUE(nextFrame(handle, COM_AVD_CONNECT_PEER) == live) << "live view " << i;
        COM_AVD_DEV_Stop_Real_Play(handle);
    }
    COM_AVD_DEV_Start_Play_RecordEnc(handle, NetworkCamera::recordPath, 0, nullptr, 0, nullptr, 0, nullptr, 0);
    const std::string recorded = camera.picture(footage::video(footage::Scene::CarPark).frames[0]);
    EXPECT_TRUE(nextFrame(handle, COM_AVD_CONNECT_PEER) == recorded);
}

TEST_F(PeerSession, SendsEachSetting)
{
    const std::string longText(128, 'x');
    const struct
    {
        int result;
        int expected;
        int code;
        std::string body;
    } cases[] = {
        {COM_AVD_DEV_PTZ_Ctrl_Standard(handle, 99, 0), 1, 14, "\1"},
        {COM_AVD_DEV_PTZ_Ctrl_Zoom(handle, 0), 1, 14, "\x29"},
        {COM_AVD_DEV_PTZ_Ctrl_Preset(handle, 3, 0), 1, 14, "\x17"},
        {COM_AVD_DEV_PTZ_Ctrl_Preset(handle, 3, 1), 1, 14, "\x21"},
        {COM_AVD_DEV_PTZ_Ctrl_Preset(handle, 11, 1), 0, 14, ""},
        {COM_AVD_DEV_SetImgFlip(handle, 1), 1, 14, "\x0B"},
        {COM_AVD_DEV_SetRecordState(handle, 7), 1, 20, "\1"},
        {COM_AVD_DEV_Set_Alarm_Status(handle, 1), 1, 32, "\1"},
        {COM_AVD_DEV_Set_Alarm_Sensitivity(handle, 9, 6), 1, 60, number(9) + number(6)},
        {COM_AVD_DEV_Set_CameraOSD(handle, longText.c_str()), 1, 57, longText + '\0'},
        {COM_AVD_DEV_Set_CameraOSD(handle, (longText + 'x').c_str()), 0, 57, ""},
        {COM_AVD_DEV_SetWifi(handle, "yard", "secret", 1, 2, 3, 4), 1, 31,
         field("yard", 32) + field("secret", 32) + number(1) + number(3) + number(4) + number(2)},
        {COM_AVD_DEV_SetWifi(handle, "yard", std::string(32, 'x').c_str(), 1, 2, 3, 4), 0, 31, ""},
        {COM_AVD_DEV_Search(handle, 1, "from", "to", 2, 3), 1, 15,
         std::string("\1\0", 2) + field("from", 16) + field("to", 16) + std::string("\2\0\3\0", 4)},
        {COM_AVD_DEV_Search(handle, 1, "from", "a text that is too long", 2, 3), 0, 15, ""},
    };
    // The camera takes them in their order.
    std::map<int, std::size_t> counts;
    for (const auto &[result, expected, code, body] : cases) {
        EXPECT_EQ(result, expected) << code;
        if (expected == 0)
            continue;
        const auto messages = camera.received(code, ++counts[code]);
        ASSERT_GE(messages.size(), counts[code]) << code;
        EXPECT_EQ(messages[counts[code] - 1].body, body) << code;
    }
}

TEST_F(PeerSession, TakesClearMediaWithoutKeys)
{
    COM_AVD_DEV_StartListenEnc(handle, 0, nullptr, 0, nullptr, 0, nullptr, 0);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_LISTENING), std::vector<int>{COM_AVD_EVENT_LISTENING});
    COM_AVD_DEV_Start_Real_PlayEnc(handle, 0, 0, nullptr, 0, nullptr, 0, nullptr, 0);
    const std::string first = camera.picture(footage::video(footage::Scene::Yard).frames[0]);
    EXPECT_TRUE(nextFrame(handle, COM_AVD_CONNECT_PEER) == first);
}

TEST_F(PeerSession, GivesResultsAsJson)
{
    const char *text = nullptr;
    int count = 0;
    EXPECT_FALSE(COM_AVD_DEV_Get_Search_Data(handle, &count));
    EXPECT_EQ(count, -1);
    COM_AVD_DEV_Search(handle, 1, "from", "to", 1, 1);
    ASSERT_TRUE(waitUntil([&] { return (text = COM_AVD_DEV_Get_Search_Data(handle, &count)); }));
    EXPECT_EQ(count, 2);
    EXPECT_STREQ(text, R"({"array":[{"PATH":"/sd/2026/yard \"1\".h264","TIME":"2026-12-27 9:05","SIZE":3000000},)"
                       R"({"PATH":"/sd/2026/gate.h264","TIME":"10:00","SIZE":7}],"size":2})");
    char small[20];
    COM_AVD_DEV_Search(handle, 1, "from", "to", 1, 1);
    ASSERT_TRUE(waitUntil([&] { return COM_AVD_DEV_Get_Search_DataV2(handle, small, sizeof small) > 0; }));
    EXPECT_STREQ(small, R"({"size":0})");

    EXPECT_EQ(COM_AVD_DEV_GetWifis(handle), 1);
    ASSERT_TRUE(waitUntil([&] { return (text = COM_AVD_DEV_GetWifiData(handle, &count)); }));
    EXPECT_EQ(count, 2);
    EXPECT_STREQ(text, R"({"array":[{"SSID":"guest \"net\"","QUALITY":70,"AUTH":1,"ENC":2,"MODE":3},)"
                       R"({"SSID":"yard","QUALITY":90,"AUTH":4,"ENC":5,"MODE":6}],"size":2})");

    COM_AVD_DEV_RecordStatus_Query(handle);
    ASSERT_TRUE(waitUntil([&] { return (text = COM_AVD_DEV_Get_RecordStatus(handle)); }));
    EXPECT_STREQ(text,
                 R"({"record_flag":1,"storage_flag":1,"storage_maxsize":32000,"alarm_flag":1,"connect_count":2})");
}

TEST_F(PeerSession, TellsWhetherSettingsWereTaken)
{
    EXPECT_EQ(COM_AVD_DEV_Modify_Password(handle, "13 characters"), 1);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_PASSWORD_CHANGED).back(), COM_AVD_EVENT_PASSWORD_CHANGED);
    EXPECT_EQ(COM_AVD_DEV_Get_ModifyPwd_Result(handle), 1);
    EXPECT_EQ(camera.received(35, 1).front().body, field("admin", 13) + "13 characters");
    EXPECT_EQ(camera.received(45, 1).size(), 1u) << "the camera is restarted";
    EXPECT_EQ(COM_AVD_DEV_Set_AlarmNoticeEmail(handle, "guard@example.com"), 1);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_EMAIL_SET).back(), COM_AVD_EVENT_EMAIL_SET);

    camera.refuse(35, 0);
    camera.refuse(58, 0);
    COM_AVD_DEV_Modify_Password(handle, "");
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_PASSWORD_REFUSED).back(), COM_AVD_EVENT_PASSWORD_REFUSED);
    EXPECT_EQ(COM_AVD_DEV_Get_ModifyPwd_Result(handle), 0);
    COM_AVD_DEV_Set_AlarmNoticeEmail(handle, "guard@example.com");
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_EMAIL_REFUSED).back(), COM_AVD_EVENT_EMAIL_REFUSED);
}

TEST_F(PeerSession, GoesOnAfterARefusal)
{
    camera.refuse(8);
    camera.refuse(11);
    COM_AVD_DEV_StartListen(handle);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_LISTEN_FAILED), std::vector<int>{COM_AVD_EVENT_LISTEN_FAILED});
    COM_AVD_DEV_StartVoice(handle);
    EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_TALK_FAILED), std::vector<int>{COM_AVD_EVENT_TALK_FAILED});
    camera.refuse(11, 0);
    for (int round = 0; round < 2; ++round) {
        COM_AVD_DEV_StartVoice(handle);
        EXPECT_EQ(eventsUntil(handle, COM_AVD_EVENT_TALKING), std::vector<int>{COM_AVD_EVENT_TALKING});
    }
    EXPECT_TRUE(waitUntil([&] { return camera.connectionCount() == 2; })) << "the second channel replaces the first";
    const std::vector<std::int16_t> samples(320, 1000);
    COM_AVD_DEV_SendVoiceData(handle, samples.data(), 640);
    EXPECT_EQ(camera.received(NetworkCamera::mediaClass + 3, 1).size(), 1u);
}

TEST_F(PeerSession, LeavesNoChannelOnWhenTalkStopsWhileItStarts)
{
    for (int round = 0; round < 120; ++round) {
        COM_AVD_DEV_StartVoice(handle);
        COM_AVD_DEV_StartVoice(handle);
        eventsUntil(handle, COM_AVD_EVENT_TALKING);
        COM_AVD_DEV_StopVoice(handle);
    }
    EXPECT_TRUE(waitUntil([&] { return camera.connectionCount() == 1; })) << camera.connectionCount();
}

TEST_F(PeerSession, WithstandsWhatACameraShouldNotSend)
{
    const std::string tooLong = [] {
        std::string header = testbed::cameraMessage("MO_O", 16, "");
        return header.replace(15, 4, number(131073));
    }();
    const struct
    {
        const char *what;
        std::string message;
        int event; // that it leads to; after _LISTENING the session goes on
    } cases[] = {
        {"an unknown code", command(4000, "body"), COM_AVD_EVENT_LISTENING},
        {"a response without its fields", command(9, ""), COM_AVD_EVENT_LISTEN_FAILED},
        {"the channel of the commands", command(9, std::string("\0\0", 2) + number(0)), COM_AVD_EVENT_LISTEN_FAILED},
        {"a channel that does not exist", command(12, std::string("\0\0", 2) + number(256)), COM_AVD_EVENT_TALK_FAILED},
        {"more recordings than came", command(16, "\xFF\xFF"), COM_AVD_EVENT_LISTENING},
        {"a download that nobody wants", command(18, std::string("\0\0\1\0", 4) + number(77)), COM_AVD_EVENT_LISTENING},
        {"a video channel that fails", command(5, std::string("\0\0", 2) + number(-1)), COM_AVD_EVENT_CONNECT_FAILED},
        {"too many networks", command(34, number(342)), COM_AVD_EVENT_CONNECT_FAILED},
        {"fewer than no networks", command(34, number(-1)), COM_AVD_EVENT_CONNECT_FAILED},
        {"a body that is too long", tooLong, COM_AVD_EVENT_CONNECT_FAILED},
    };
    for (const auto &[what, message, event] : cases) {
        void *const session = open(COM_AVD_CONNECT_PEER, 1);
        eventsUntil(session, COM_AVD_EVENT_CONNECTED);
        camera.send(message);
        if (event == COM_AVD_EVENT_LISTENING)
            COM_AVD_DEV_StartListen(session);
        EXPECT_EQ(eventsUntil(session, event), std::vector<int>{event}) << what;
        EXPECT_EQ(COM_AVD_DEV_CloseCamera(session), 1);
    }
}
