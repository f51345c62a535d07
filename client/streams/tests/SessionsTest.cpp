#include "streams/RelayLookup.h"
#include "streams/ZdrTcpbufferSession.h"
#include "streams/tests/CameraTest.h"

#include <QElapsedTimer>

namespace {

class Sessions : public CameraTest
{
protected:
    static bool receivesVideo(ZdrTcpbufferSession &session)
    {
        std::vector<unsigned char> buffer(KESH::MEDIA_BUFFER_SIZE);
        return waitFor([&] { return session.readData(buffer.data(), int(buffer.size())) > 0; });
    }

    const std::string lookupPath = "lookup/getRelayIPList";
};

} // namespace

TEST_F(Sessions, StreamFromTheRelayThatTheCloudNames)
{
    const Qv_DEVICE_INFO camera = record(ownCamera);
    const SessionPtr session = sessions.GetSession(&camera);
    EXPECT_TRUE(session->isIdle());
    session->startStreaming({});
    EXPECT_FALSE(session->isIdle());
    ASSERT_TRUE(receivesVideo(*session));
    EXPECT_EQ(sessions.GetSession(&camera), session);
    EXPECT_EQ(requestCount(lookupPath), 1);

    sessions.RemoveSession("WW24011101_w0");
    EXPECT_EQ(session->handle(), nullptr);
    EXPECT_TRUE(session->isIdle());
    EXPECT_TRUE(waitFor([&] { return relay.connectionCount(ownCamera) == 0; }));
}

TEST_F(Sessions, EndWithoutWaitingForASlowLookup)
{
    const Qv_DEVICE_INFO camera = record(ownCamera);
    service.addFault(lookupPath, {Fault::Slow, 5000});
    sessions.GetSession(&camera);
    ASSERT_TRUE(waitFor([&] { return requestCount(lookupPath) == 1; }));
    QElapsedTimer elapsed;
    elapsed.start();
    sessions.RemoveAllSessions();
    EXPECT_LT(elapsed.elapsed(), 3000);
}

TEST_F(Sessions, ArePrunedAbove30OnlyWhenIdleAndUnused)
{
    Qv_DEVICE_INFO camera = record(ownCamera);
    const auto open = [&](int number) {
        setText(camera.sessionTag, QByteArray::number(number));
        return sessions.GetSession(&camera);
    };
    const auto exists = [&](int number) { return bool(sessions.FindSession("WW24011101_" + std::to_string(number))); };
    open(0)->startStreaming({});
    const SessionPtr held = open(1);
    for (int number = 2; number <= 30; ++number)
        open(number);
    EXPECT_TRUE(exists(2));
    open(31);
    EXPECT_TRUE(exists(0) && exists(1) && exists(31));
    EXPECT_FALSE(exists(2) || exists(30));
}

TEST_F(Sessions, OfANationalStandardCameraStopEachSubscriptionOnce)
{
    const Qv_DEVICE_INFO camera = record(nationalCamera);
    const GbIds first = gbstream::wakeLive(nationalCamera);
    const SessionPtr session = sessions.GetSession(&camera, first);
    EXPECT_EQ(session->handle(), nullptr);
    session->startStreaming({});
    ASSERT_TRUE(receivesVideo(*session));

    sessions.GetSession(&camera, gbstream::wakeLive(nationalCamera))->startStreaming({});
    const auto stops = service.requests("gb/device/media/stop");
    ASSERT_FALSE(stops.empty());
    EXPECT_NE(stops[0].body.find(first->subscribeToken), std::string::npos);
    ASSERT_TRUE(receivesVideo(*session));

    sessions.RemoveAllSessions();
    RelayLookup::waitForAll();
    EXPECT_EQ(requestCount("gb/device/media/stop"), requestCount("gb/device/media/play"));
}

TEST_F(Sessions, OfANationalStandardCameraWakeItAgainWhenItsRelayIsGone)
{
    const Qv_DEVICE_INFO camera = record(nationalCamera);
    GBDeviceExt unreachable = *gbstream::wakeLive(nationalCamera);
    unreachable.sslRelayPort = 1;
    const SessionPtr session = sessions.GetSession(&camera, std::make_shared<GBDeviceExt>(unreachable));
    session->startStreaming({});
    ASSERT_TRUE(receivesVideo(*session));
    EXPECT_EQ(session->gbIds()->sslRelayPort, relay.port());
    session->disConnect();
    EXPECT_EQ(requestCount("gb/device/media/stop"), 2);
}

TEST_F(Sessions, OfANationalStandardCameraGoOnWithItsRecordingsWhenTheRelayIsGone)
{
    const Qv_DEVICE_INFO camera = record(nationalCamera);
    const std::int64_t end = QDateTime::currentMSecsSinceEpoch() / 1000 * 1000, start = end - 3600'000;
    GBDeviceExt unreachable = *gbstream::wakePlayback(nationalCamera, start, end);
    unreachable.sslRelayPort = 1;
    const SessionPtr session = sessions.GetSession(&camera, std::make_shared<GBDeviceExt>(unreachable));
    ZdrStreamRequest request;
    request.gbRecordings = ZdrPeriod{start, end};
    session->startStreaming(request);
    ASSERT_TRUE(receivesVideo(*session));
    const auto wakeUps = service.requests("gb/device/media/play");
    EXPECT_EQ(wakeUps[1].body, wakeUps[0].body);
}

TEST_F(Sessions, TurnTheCloudsResponseIntoALookupReply)
{
    ZdrRelayRequest request;
    request.deviceId = ownCamera;
    request.token = record(ownCamera).detail.token;
    bool isRefused = false;
    const auto codeOf = [&](int type) {
        return QJsonDocument::fromJson(RelayLookup::askCloud(type, request, isRefused).c_str())["sdkCode"].toInt(1);
    };
    EXPECT_EQ(codeOf(KESH::LOOKUP_LIST), 0);
    service.addFault(lookupPath, {Fault::Code, 32005});
    EXPECT_EQ(codeOf(KESH::LOOKUP_LIST), -1001);
    EXPECT_TRUE(isRefused);
    service.addFault("lookup/sigV2/assignRelayIp", {Fault::Code, 32005});
    EXPECT_EQ(codeOf(KESH::LOOKUP_ASSIGN), -1000);
    service.addFault(lookupPath, {Fault::NotJson});
    EXPECT_EQ(codeOf(KESH::LOOKUP_LIST), 0);
    EXPECT_EQ(RelayLookup::askCloud(7, request, isRefused), "{\n    \"sdkCode\": 0,\n    \"sdkData\": \"\"\n}");
}

TEST(RelayRequest, IsReadOnlyWhenEveryMemberHasItsType)
{
    EXPECT_EQ(ZdrRelayRequest::parse(R"({"deviceid":"a","token":null,"timeout":30000})")->deviceId, "a");
    for (const char *json : {"", "[]", "{", R"({"token":1})", R"({"timeout":"1"})", R"({"channelno":1.5})"})
        EXPECT_FALSE(ZdrRelayRequest::parse(json)) << json;
}

TEST(ConnectBlock, DiffersBetweenTheCloudAndAnAccessPoint)
{
    ZdrSessionParam param;
    param.clientId = "pc_1";
    param.serverHost = "10.0.0.1";
    param.serverPort = 50921;
    param.relayListUrl = "https://service/list";
    param.shareId = "share";
    param.apHost = "192.168.1.1";
    param.apPort = 9000;
    param.apKey = std::string(30, 'k');

    KESH::_TCPBufferConnectParam block{};
    ASSERT_TRUE(ZdrTcpbufferSession::BuildConnectBlock(&block, &param));
    EXPECT_STREQ(block.servername, "10.0.0.1https://service/list");
    EXPECT_EQ(block.mode, 1);
    EXPECT_EQ(strlen(block.key), 64u);
    EXPECT_STREQ(block.username, "testAccount");

    param.apMode = true;
    ASSERT_TRUE(ZdrTcpbufferSession::BuildConnectBlock(&(block = {}), &param));
    EXPECT_STREQ(block.servername, "192.168.1.1");
    EXPECT_EQ(block.port, 9000);
    EXPECT_STREQ(block.deviceid, "pc_1_lan");
    EXPECT_EQ(block.key, std::string(24, 'k'));

    param.deviceId = std::string(sizeof block.dstdeviceid, 'x');
    EXPECT_FALSE(ZdrTcpbufferSession::BuildConnectBlock(&(block = {}), &param));
}

TEST(StringReplaceAll, EndsForEveryPattern)
{
    const std::array<std::string, 4> cases[] = {
        {"a.stg.b", ".stg.", ".", "a.b"}, {"aaaa", "aa", "a", "a"}, {"ab", "", "x", "ab"}, {"aa", "a", "aa", "aaaa"}};
    for (auto [text, pattern, replacement, expected] : cases)
        EXPECT_EQ(qv::StringReplaceAll(text, pattern, replacement), expected);
}
