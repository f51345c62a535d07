#include "player/DeviceCommands.h"
#include "player/tests/PlayerTest.h"
#include "streams/ZdrTcpbufferSession.h"
#include "streams/ZdrWebSocketSession.h"

#include <Testbed/Microphone.h>

#include <gmock/gmock.h>

#include <QImage>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr int gbMessage = 30, deviceRequest = 33, audioPackage = 1;
constexpr char messageStream[] = "";

QJsonDocument parse(const std::string &text)
{
    return QJsonDocument::fromJson(text.c_str());
}

class DeviceCommands : public CameraTest
{
protected:
    // The app messages on a stream, each as "<subRequest> <requestParams>".
    std::vector<std::string> commands(const char *stream, std::size_t count)
    {
        std::vector<std::string> lines;
        for (const RelayFrame &frame : relay.waitForFrames(stream, RelayFrame::Command, deviceRequest, count)) {
            EXPECT_EQ(frame.deviceId, ownCamera);
            const QJsonValue content = parse(frame.content)["msgContent"];
            lines.push_back(
                std::to_string(content["subRequest"].toInt()) + ' ' +
                QJsonDocument(content["requestParams"].toObject()).toJson(QJsonDocument::Compact).toStdString());
        }
        return lines;
    }
};

class LiveCommands : public PlayerTest
{
protected:
    std::size_t talkPackages() const { return relay.frames(ownCamera, RelayFrame::Package, audioPackage).size(); }

    // The camera learns of the end from an empty package.
    bool talkEnds() const
    {
        return waitFor(
            [&] { return relay.frames(ownCamera, RelayFrame::Package, audioPackage).back().content.empty(); });
    }
};

} // namespace

TEST_F(DeviceCommands, AskForTheWifiListAndGetItsReply)
{
    static std::atomic<int> replies{0};
    qv::AddXmppResponseListener(
        [](int response, const char *device, const char *text, int request, int subRequest, std::int64_t, void *) {
            EXPECT_EQ(std::tuple(response, std::string(device), request, subRequest),
                      std::tuple(0, ownCamera, 1792, 16));
            EXPECT_THAT(text, HasSubstr("Wren & Willow"));
            ++replies;
        },
        nullptr);
    ASSERT_EQ(qv::Api_GetWifiList(ownCamera), 0);
    ASSERT_TRUE(waitFor([] { return replies == 1; }));

    const std::string text = relay.waitForFrames(messageStream, RelayFrame::Command, deviceRequest).at(0).content;
    const qint64 stamp = parse(text)["msgTimeStamp"].toVariant().toLongLong();
    EXPECT_NEAR(stamp, QDateTime::currentSecsSinceEpoch(), 60);
    EXPECT_EQ(text, "{\n    \"msgTimeStamp\": " + std::to_string(stamp) + R"(,
    "msgSession": 1000000,
    "msgSequence": 0,
    "msgCategory": "camera",
    "msgContent": {
        "request": 1792,
        "subRequest": 16,
        "requestParams": {}
    }
})");
}

TEST_F(DeviceCommands, KeepTheirOrder)
{
    std::string joined;
    qv::AddWifiSwitchListener([](auto, auto ssid, int, void *to) { *static_cast<std::string *>(to) = ssid; }, &joined);
    for (const int result :
         {qv::Api_FocusStep(ownCamera, 2, 3), qv::Api_Focus(ownCamera, 0), qv::Api_ZoomStep(ownCamera, 1, 3),
          qv::Api_Zoom(ownCamera, 2), qv::Api_ResetFocusZoom(ownCamera), qv::Api_SendSubRequest96(ownCamera),
          qv::Api_FormatSDCard(ownCamera), qv::Api_ConnectWifi(ownCamera, "b", "e", "Shop", "k")})
        EXPECT_EQ(result, 0);
    EXPECT_EQ(joined, "Shop");
    EXPECT_THAT(commands(messageStream, 8),
                ElementsAre(R"(229 {"action":2,"value":3})", R"(230 {"action":0})", R"(231 {"action":1,"value":3})",
                            R"(232 {"action":2})", "233 {}", R"(96 {"value":0})", "87 {}",
                            R"(17 {"bssid":"b","encryption":"e","key":"k","ssid":"Shop"})"));
}

TEST_F(DeviceCommands, DoNotWaitForALinkThatIsDown)
{
    const WebSocketSessionPtr session = sessions.GetWebSocketSession();
    ZdrSessionParam param = ZdrSessionParam::forWebSocket();
    param.cloudToken = "expired";
    session->connect(param);

    QElapsedTimer elapsed;
    elapsed.start();
    for (int i = 0; i < 5; ++i)
        EXPECT_EQ(qv::Api_ZoomStep(ownCamera, 2, 3), 0);
    session->disconnect();
    EXPECT_LT(elapsed.elapsed(), 4000);
    EXPECT_EQ(qv::Api_ZoomStep(ownCamera, 2, 3), -1);
}

TEST_F(DeviceCommands, ListenersOutlastAChangeOfUser)
{
    static std::atomic<int> lastAction{-1};
    qv::AddDeviceActionListener([](const char *, int action, void *) { lastAction = action; }, nullptr);
    ASSERT_EQ(relay.waitForFrames(messageStream, RelayFrame::Connect).size(), 1u);
    signIn(secondUser);
    ASSERT_EQ(relay.waitForFrames(messageStream, RelayFrame::Connect, -1, 2).size(), 2u);
    relay.sendDeviceMessage(ownCamera, R"({"action":"offline","deviceid":"WW24011101"})");
    EXPECT_TRUE(waitFor([] { return lastAction == 5; }));
}

TEST_F(DeviceCommands, PanAndTilt)
{
    const Qv_DEVICE_INFO camera = record(ownCamera);
    qv::SDCARD_INFO card;
    ASSERT_EQ(qv::Api_GetSDCardInfo(&camera, &card), 0) << "the link is up";
    for (const QvPtzKind kind : {QV_PTZ_STEP, QV_PTZ_MOVE, QV_PTZ_MOVE_STOP, QV_PTZ_STEP_STOP})
        EXPECT_EQ(qv::setPtzPostion({&camera, kind, 4, {}}), 0);
    EXPECT_THAT(commands(ownCamera, 4),
                ElementsAre(R"(5 {"value":4})", R"(82 {"value":4})", R"(82 {"value":0})", R"(5 {"value":0})"));
}

TEST_F(DeviceCommands, AMoveIsDroppedWhileTheLinkIsDownButItsEndIsNot)
{
    const Qv_DEVICE_INFO camera = record(ownCamera);
    qv::SDCARD_INFO card;
    ASSERT_EQ(qv::Api_GetSDCardInfo(&camera, &card), 0);
    service.pause();
    ASSERT_TRUE(waitFor([&] { return relay.connectionCount(ownCamera) == 0; }));
    QElapsedTimer elapsed;
    elapsed.start();
    qv::setPtzPostion({&camera, QV_PTZ_MOVE, 4, {}});
    qv::setPtzPostion({&camera, QV_PTZ_MOVE_STOP, 4, {}});
    EXPECT_LT(elapsed.elapsed(), 2000);
    service.resume();
    EXPECT_THAT(commands(ownCamera, 1), ElementsAre(R"(82 {"value":0})"));
}

TEST_F(DeviceCommands, PanAndTiltANationalStandardCamera)
{
    const Qv_DEVICE_INFO camera = record(nationalCamera);
    sessions.GetSession(&camera, gbstream::wakeLive(nationalCamera));
    EXPECT_EQ(qv::setPtzPostion({&camera, QV_PTZ_STEP, 1, {}}), 0);
    EXPECT_EQ(qv::setPtzPostion({&camera, QV_PTZ_MOVE, 4, {}}), 0);
    EXPECT_EQ(qv::setPtzPostion({&camera, QV_PTZ_MOVE_STOP, -1, {}}), 0);
    std::vector<int> codes;
    for (const testbed::Request &request : service.requests("gb/device/ptz/control"))
        codes.push_back(parse(request.body)["data"]["code"].toInt(-1));
    EXPECT_THAT(codes, ElementsAre(3, 0, 2, 0));

    service.addFault("gb/device/ptz/control", {Fault::Code, 500});
    EXPECT_EQ(qv::setPtzPostion({&camera, QV_PTZ_MOVE_STOP, -1, {}}), 0) << "a lost stop is repeated";

    ASSERT_EQ(relay.waitForFrames(messageStream, RelayFrame::Connect).size(), 1u);
    const WebSocketSessionPtr session = sessions.GetWebSocketSession();
    const std::pair<std::function<void()>, std::string> cases[] = {
        {[&] { session->sendScaleMessageWithGbDevice("abc", 2); }, R"("scale_ctrl": 2.0)"},
        {[&] { session->sendScaleMessageWithGbDevice("abc", 0.1f); }, R"("scale_ctrl": 0.10000000149011612)"},
        {[&] { session->sendPauseMessageWithGbDevice("abc"); }, R"("type": "pause")"},
        {[&] { session->sendResumeMessageWithGbDevice("abc"); }, R"("type": "resume")"},
        {[&] { session->sendPtzMessage("abc", 1, QV_PTZ_MOVE, 1, {}); }, "\"ptz_ctrl\": 3,\n    \"speed\": 88"},
        {[&] { session->sendPtzMessage("abc", 1, QV_PTZ_STEP, 5, {}); }, "\"ptz_ctrl\": 5,\n    \"speed\": 88"},
        {[&] { session->sendPtzMessage("abc", 1, QV_PTZ_MOVE_STOP, 1, {}); }, "\"ptz_ctrl\": 0,\n    \"speed\": 88"},
    };
    std::size_t count = 0;
    for (const auto &[send, members] : cases) {
        send();
        const auto frames = relay.waitForFrames(messageStream, RelayFrame::Command, gbMessage, ++count);
        EXPECT_EQ(frames.at(count - 1).content, "{\n    \"device_id\": \"abc\",\n    " + members + "\n}");
    }
}

TEST_F(DeviceCommands, NoStopOvertakesTheMoveOfANationalStandardCamera)
{
    const Qv_DEVICE_INFO camera = record(nationalCamera);
    sessions.GetSession(&camera, gbstream::wakeLive(nationalCamera));
    service.addFault("gb/device/ptz/control", {Fault::Slow, 3000});
    QElapsedTimer elapsed;
    elapsed.start();
    qv::setPtzPostion({&camera, QV_PTZ_MOVE, 4, {}});
    qv::setPtzPostion({&camera, QV_PTZ_MOVE, 1, {}});
    qv::setPtzPostion({&camera, QV_PTZ_MOVE_STOP, -1, {}});
    const auto requests = [this] { return service.requests("gb/device/ptz/control"); };
    ASSERT_TRUE(waitFor([&] { return requests().size() >= 2; }));
    EXPECT_GE(elapsed.elapsed(), 3000);
    EXPECT_EQ(parse(requests()[1].body)["data"]["code"].toInt(-1), 0) << "the second move came too late";
}

TEST_F(DeviceCommands, QueryTheCardSizeAndAThumbnail)
{
    const Qv_DEVICE_INFO camera = record(ownCamera);
    qv::SDCARD_INFO card;
    EXPECT_EQ(qv::Api_GetSDCardInfo(&camera, nullptr), 258);
    ASSERT_EQ(qv::Api_GetSDCardInfo(&camera, &card), 0);
    EXPECT_EQ(card.totalSize, 64LL << 30);
    EXPECT_TRUE(card.writable && card.freeSize > 0 && card.freeSize < card.totalSize);

    const SessionPtr session = sessions.GetSession(&camera);
    unsigned char *image = nullptr;
    int length = 0;
    ASSERT_EQ(session->getThumbnail(&image, &length), 0);
    EXPECT_FALSE(QImage::fromData(image, length).isNull());
    EXPECT_EQ(session->releaseThumbnailBuffer(&image), 0);
}

TEST_F(DeviceCommands, CancelAnEbikeAlarm)
{
    const Qv_DEVICE_INFO camera = record(ownCamera);
    EXPECT_EQ(qv::CancelEbikeDetectAlarm(&camera), 0);
    EXPECT_EQ(parse(service.requests("notify/send").at(0).body)["data"]["templateParam"].toString().toStdString(),
              R"({"message":"{\"msgContent\":{\"request\":1793,\"subRequest\":531}}\n"})"
              "\n");
    service.addFault("notify/send", {Fault::Code, 3006});
    EXPECT_EQ(qv::CancelEbikeDetectAlarm(&camera), -1);
}

TEST_F(LiveCommands, SwitchTheQualityOnEitherCloudPath)
{
    std::atomic<int> width{0};
    const auto widthOfNewStream = [&] {
        width = 0;
        Qv_DEVICE_INFO camera = record(ownCamera);
        ZdrPlayerUse *player = qv::CreatePlayer(screen.createWindow(0, 0, 640, 360), &camera, 0);
        qv::SetFirstFrameCallback(
            qv::GetPlayerController(player), [](int w, int, void *to) { *static_cast<std::atomic<int> *>(to) = w; },
            &width);
        qv::PreparePlayer(qv::GetPlayerController(player), &camera);
        EXPECT_TRUE(waitFor([&] { return width > 0; }));
        qv::DestroyPlayer(player, &camera);
        return width.load();
    };
    const int standard = widthOfNewStream();
    Qv_DEVICE_INFO camera = record(ownCamera);
    for (const bool is4k : {false, true}) {
        camera.abilities.support4k = is4k;
        EXPECT_TRUE(qv::setDeviceVideoClarity(&camera, 1));
        EXPECT_GT(widthOfNewStream(), standard) << is4k;
        EXPECT_TRUE(qv::setDeviceVideoClarity(&camera, 0));
        EXPECT_EQ(widthOfNewStream(), standard) << is4k;
    }
    service.addFault("pavro/sig/profile/saveJsonSettings", {Fault::Code, 3006});
    EXPECT_FALSE(qv::setDeviceVideoClarity(&camera, 1));
}

TEST_F(DeviceCommands, ReachACameraWhoseTokenHasEndedDuringALongLiveView)
{
    for (const char *request : {"HD", "4K", "alarm"}) {
        Qv_DEVICE_INFO camera = record(ownCamera);
        camera.abilities.support4k = request == std::string("4K");
        setText(camera.detail.token, "ended");
        device(ownCamera)->setDeviceToken("ended");
        if (request == std::string("alarm"))
            EXPECT_EQ(qv::CancelEbikeDetectAlarm(&camera), 0);
        else
            EXPECT_TRUE(qv::setDeviceVideoClarity(&camera, 1)) << request;
    }
}

TEST_F(LiveCommands, TalkReachesTheCameraUntilItEnds)
{
    testbed::unplugMicrophone();
    Qv_DEVICE_INFO camera = record(ownCamera);
    camera.abilities.fullDuplexTalk = true; // with echo cancellation
    TestPlayer window(screen, camera);
    window.playLive();
    ASSERT_TRUE(window.reaches(ZDR_STATE_FIRST_FRAME));
    EXPECT_EQ(qv::StartAudioTalk(&window.device, window.player), -1);

    testbed::feedMicrophone(testbed::tone(48000));
    ASSERT_EQ(qv::StartAudioTalk(&window.device, window.player), 0);
    ASSERT_TRUE(waitFor([&] { return talkPackages() >= 3; }));
    EXPECT_GT(sessions.GetSession(&window.device)->getAudioLevel(), 60);
    EXPECT_EQ(qv::EndAudioTalk(&window.device), 0);
    EXPECT_TRUE(talkEnds());

    // Again, and the player goes away in the middle of it.
    const std::size_t before = talkPackages();
    ASSERT_TRUE(waitFor([&] { return qv::StartAudioTalk(&window.device, window.player) == 0; }));
    ASSERT_TRUE(waitFor([&] { return talkPackages() >= before + 3; }));
    window.destroy();
    EXPECT_FALSE(qv::IsAudioTalkInitialized(&window.device));
}

TEST_F(LiveCommands, RemovingASessionSwitchesItsMicrophoneOff)
{
    testbed::feedMicrophone(testbed::tone(48000));
    TestPlayer window(screen, record(ownCamera));
    window.playLive();
    ASSERT_TRUE(window.reaches(ZDR_STATE_FIRST_FRAME));
    ASSERT_EQ(qv::StartAudioTalk(&window.device, window.player), 0);
    const SessionPtr session = sessions.GetSession(&window.device);
    ASSERT_TRUE(waitFor([&] { return session->getAudioLevel() > 0; }));
    sessions.RemoveAllSessions();
    EXPECT_EQ(session->getAudioLevel(), 0);
}

// The camera only tells with its next key frame whom it has chosen.
TEST_F(LiveCommands, OneOfTwoTalksThatBeginTogetherIsRefusedLater)
{
    testbed::feedMicrophone(testbed::tone(48000));
    TestPlayer first(screen, record(ownCamera)), second(screen, record(ownCamera, "w1"), {0, 360, 640, 360});
    for (TestPlayer *window : {&first, &second}) {
        window->playLive();
        ASSERT_TRUE(window->reaches(ZDR_STATE_FIRST_FRAME));
    }
    ASSERT_EQ(qv::StartAudioTalk(&first.device, first.player), 0);
    ASSERT_EQ(qv::StartAudioTalk(&second.device, second.player), 0);
    EXPECT_TRUE(waitFor([&] { return qv::IsCameraBusy(&first.device) != qv::IsCameraBusy(&second.device); }));
}

TEST_F(LiveCommands, ARefusedTalkSwitchesTheMicrophoneOff)
{
    testbed::feedMicrophone(testbed::tone(48000));
    TestPlayer first(screen, record(ownCamera)), second(screen, record(ownCamera, "w1"), {0, 360, 640, 360});
    first.playLive();
    ASSERT_TRUE(first.reaches(ZDR_STATE_FIRST_FRAME));
    ASSERT_EQ(qv::StartAudioTalk(&first.device, first.player), 0);
    ASSERT_TRUE(waitFor([&] { return talkPackages() > 0; }));

    second.playLive();
    ASSERT_TRUE(second.reaches(ZDR_STATE_FIRST_FRAME));
    EXPECT_EQ(qv::StartAudioTalk(&second.device, second.player), -1);
    const std::size_t before = talkPackages();
    ASSERT_TRUE(waitFor([&] { return talkPackages() >= before + 3; }));
    EXPECT_EQ(sessions.GetSession(&second.device)->getAudioLevel(), 0);
}
