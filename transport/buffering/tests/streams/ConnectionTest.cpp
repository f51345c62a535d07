#include "StreamTest.h"

#include <PlatformOs/Folders.h>
#include <Testbed/BrokenNetwork.h>
#include <Testbed/OpenResources.h>
#include <Testbed/SilentNames.h>

#include <curl/curl.h>
#include <netinet/in.h>
#include <poll.h>
#include <unistd.h>

#include <filesystem>
#include <future>
#include <thread>

using namespace testing;
using namespace std::chrono_literals;
using Connection = StreamTest;

namespace {

// Completes TCP connections and never sends a byte.
class SilentServer
{
public:
    explicit SilentServer(int family = AF_INET) : m_socket(socket(family, SOCK_STREAM, 0))
    {
        sockaddr_in ipv4{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        sockaddr_in6 ipv6{AF_INET6, 0, 0, in6addr_loopback, 0};
        auto *address = family == AF_INET ? reinterpret_cast<sockaddr *>(&ipv4) : reinterpret_cast<sockaddr *>(&ipv6);
        socklen_t size = family == AF_INET ? sizeof ipv4 : sizeof ipv6;
        if (bind(m_socket, address, size) == 0 && listen(m_socket, 8) == 0 &&
            getsockname(m_socket, address, &size) == 0)
            port = ntohs(family == AF_INET ? ipv4.sin_port : ipv6.sin6_port);
    }
    ~SilentServer()
    {
        close(m_client);
        close(m_socket);
    }
    bool awaitClient()
    {
        pollfd listener{m_socket, POLLIN, 0};
        return poll(&listener, 1, 30000) == 1 && (m_client = accept(m_socket, nullptr, nullptr)) >= 0;
    }

    // What the client sends first.
    std::string greeting()
    {
        std::string bytes(4096, '\0');
        bytes.resize(std::size_t(std::max<ssize_t>(recv(m_client, bytes.data(), bytes.size(), 0), 0)));
        return bytes;
    }

    int port = 0; // 0 when the machine has no such loopback address

private:
    const int m_socket;
    int m_client = -1;
};

void expectQuickDestruction(Stream &stream)
{
    const auto start = std::chrono::steady_clock::now();
    stream.destroy();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 3s);
}

class RelayWithoutDomain : public StreamTest, public WithParamInterface<const char *>
{
protected:
    RelayWithoutDomain() : StreamTest(Json{{"streams", {{"relayName", GetParam()}}}}.dump()) {}
};

class IPv6First : public StreamTest
{
protected:
    IPv6First() : StreamTest(R"({"streams": {"probeHost": "::1"}})") {}
};

} // namespace

TEST_F(Connection, LooksTheRelayUpAndIntroducesItself)
{
    const auto stream = connect();

    EXPECT_EQ(stream->await(Event::Lookup, LOOKUP_LIST).at(0).json, (Json{{"token", token},
                                                                          {"timeout", 30000},
                                                                          {"deviceid", camera},
                                                                          {"channelname", ""},
                                                                          {"channelno", -1},
                                                                          {"shareid", ""},
                                                                          {"streamname", "720p"}}));
    const ::Request request = parsed(relay.frames(camera, RelayFrame::Connect).at(0)).request();
    EXPECT_EQ(request.request_type(), 2u);
    EXPECT_EQ(request.user_name(), "lin");
    EXPECT_EQ(request.device_id(), "client-1");
    EXPECT_EQ(request.cloud_token(), token);
    EXPECT_FALSE(request.has_product_key() || request.has_channel_no() || request.has_reserved_text());

    EXPECT_EQ(stream->events(Event::Common, COMMON_LINK).at(0).json,
              (Json{{"deviceid", camera}, {"type", 1}, {"channelno", -1}, {"data", 1}}));
    EXPECT_EQ(stream->awaitReport("connect")["data"]["port"], relay.port());
    EXPECT_EQ(Json::parse(relay.waitForFrames(camera, RelayFrame::Command, 4).at(0).content),
              (Json{{"type", 120}, {"clientid", "client-1"}}));
}

TEST_F(Connection, TriesTheAddressInFrontOfTheLookupUrlFirst)
{
    _TCPBufferConnectParam params = record(camera);
    assign(params.servername, "localhost" + service.url());
    params.port = relay.port();
    const auto stream = open(params);
    stream->play();
    stream->readFrames(1);
    EXPECT_THAT(stream->events(Event::Lookup, LOOKUP_LIST), IsEmpty());
}

TEST_F(Connection, LooksTheRelayUpAtOnceWhenTheAddressInFrontIsOutdated)
{
    const int noRelay = SilentServer().port; // closed again
    for (const int port : {noRelay, relay.port()}) {
        SCOPED_TRACE(port == noRelay ? "no relay is there" : "the relay no longer has the camera");
        if (port != noRelay)
            relay.addFault(camera, {StreamFault::Refuse, 2011});
        _TCPBufferConnectParam params = record(camera);
        assign(params.servername, "127.0.0.1" + service.url());
        params.port = port;
        const auto stream = open(params);
        stream->play();
        stream->readFrames(1);
        EXPECT_EQ(stream->events(Event::Lookup, LOOKUP_LIST).size(), 1u);
        EXPECT_EQ(stream->errorCount, 0) << "players take some errors for final";
    }
}

TEST_F(Connection, ResumesTheTlsSessionWithItsRelay)
{
    const auto first = connect(), second = connect("WW24011102");
    const std::string text = log(), last = text.substr(text.rfind("resumed:"));
    EXPECT_THAT(text, HasSubstr("resumed:0"));
    EXPECT_THAT(last, StartsWith("resumed:1"));
}

TEST_F(Connection, ConnectsAgainAtOnceWhenTheRelayHasForgottenTheTlsSession)
{
    const auto first = connect();
    relay.addFault("", {StreamFault::Cut, 1});
    first->await(Event::Common, COMMON_LINK, 2);
    const auto second = connect("WW24011102");
    EXPECT_THAT(log(), HasSubstr("cannot connect ssl"));
    EXPECT_THAT(log(), Not(HasSubstr("SSL connect"))) << "the attempt has not failed";
}

TEST_F(Connection, DoesNotShowTheTlsSessionToAnotherRelayOnThatAddress)
{
    const auto first = connect();
    SilentServer another;
    _TCPBufferConnectParam params = record(camera);
    assign(params.servername, "127.0.0.1");
    params.port = another.port;
    const auto second = open(params, cameraFlags & ~FLAG_LOOKUP);
    ASSERT_TRUE(another.awaitClient());
    const std::string emptyTicket("\x00\x23\x00\x00", 4);
    EXPECT_THAT(another.greeting(), HasSubstr(emptyTicket));
}

TEST_F(Connection, ALiveViewThatFallsBehindGoesOnWithTheNewestVideoOverANewOne)
{
    const auto stream = connect();
    char limit[] = "1000";
    KQ_player_set_config(stream->handle, CONFIG_LONGEST_DELAY, limit);
    stream->play();
    stream->readFrames(10);
    relay.addFault(camera, {StreamFault::Late, 4000});
    EXPECT_EQ(stream->readError(), ERR_FELL_BEHIND);
    stream->awaitConnections(2);
    stream->readUntil([](const Record &record) { return record.header.package_type == PACKAGE_VIDEO_CONFIG; });
    const Record newest = stream->readFrames(40).back();
    const std::int64_t cameraTime = KQ_player_get_ipcamtime(stream->handle);
    EXPECT_GT(newest.header.start_time, 0u);
    EXPECT_LT(std::abs(now() - 4 * 60000 - cameraTime), 2000) << "the camera's clock is slow";
}

TEST_F(Connection, ShowsANewQualityAtOnceWithoutCallingTheLineSlow)
{
    const auto stream = connect();
    char limit[] = "3000";
    KQ_player_set_config(stream->handle, CONFIG_LONGEST_DELAY, limit);
    stream->play();
    stream->readFrames(10);
    relay.addFault(camera, {StreamFault::Late, 1000});
    stream->readFrames(20); // some of them come late
    KQ_player_set_config(stream->handle, CONFIG_NEW_QUALITY, nullptr);
    stream->awaitConnections(2);
    EXPECT_GE(stream->readError(2s), 0);
}

TEST_F(Connection, FindsAnIPv6AddressInEitherField)
{
    for (const auto &[servername, ipv6servername] : {std::pair("::1", ""), std::pair("127.0.0.1", "::1")}) {
        SilentServer server(AF_INET6);
        if (server.port == 0)
            GTEST_SKIP() << "this machine has no IPv6";
        _TCPBufferConnectParam params = record(camera);
        assign(params.servername, servername);
        assign(params.ipv6servername, ipv6servername);
        params.port = server.port;
        const auto stream = open(params, cameraFlags & ~FLAG_LOOKUP);
        EXPECT_TRUE(server.awaitClient()) << servername;
        expectQuickDestruction(*stream);
    }
}

TEST_F(IPv6First, ConnectsOverIPv4BeforeAPlayerGivesUpWhenIPv6PacketsVanish)
{
    const testbed::BrokenIPv6 network(relay.port());
    if (!network.isReady())
        GTEST_SKIP() << "this machine has no IPv6";
    _TCPBufferConnectParam params = record(camera);
    assign(params.servername, "localhost");
    assign(params.ipv6servername, "::1");
    params.port = relay.port();
    const auto start = std::chrono::steady_clock::now();
    const auto stream = open(params, cameraFlags & ~FLAG_LOOKUP);
    stream->awaitConnections();
    EXPECT_LT(std::chrono::steady_clock::now() - start, 8s); // a player waits 10 s for the first frame
}

// wolfSSL exports six names that OpenSSL has too. This program loads it first, so linking OpenSSL directly would weaken
// the test; libcurl brings it in.
TEST_F(Connection, WolfSslAndOpenSslHandshakeInTheSameProcess)
{
    ASSERT_THAT(curl_version_info(CURLVERSION_NOW)->ssl_version, StartsWith("OpenSSL"));
    ASSERT_THAT(service.url(), StartsWith("https://"));
    const auto stream = connectWebsocket();
    const Json request = {{"token", token}, {"deviceid", camera}, {"streamname", "720p"}};
    EXPECT_THAT(lookUp(LOOKUP_LIST, request), HasSubstr(std::to_string(relay.port())));
    connectWebsocket("client-2");
    EXPECT_EQ(KQ_player_send_app_message(stream->handle, "{}", 20000, nullptr), 0);
}

TEST_F(Connection, ReportsWhyTheRelayRefused)
{
    const std::pair<StreamFault, int> cases[] = {
        {{StreamFault::Refuse, 2001}, -26}, {{StreamFault::Refuse, 2008}, -27}, {{StreamFault::Refuse, 2009}, -28},
        {{StreamFault::Refuse, 2011}, -22}, {{StreamFault::Refuse, 2014}, -29}, {{StreamFault::Refuse, 16007}, -26},
        {{StreamFault::Refuse, 77}, -14},   {{StreamFault::HeadLength, 3}, -30}};
    for (const auto &[fault, error] : cases) {
        relay.addFault(camera, fault);
        const auto stream = open(record(camera));
        stream->play();
        EXPECT_EQ(stream->readError(), error) << fault.value;
        EXPECT_EQ(stream->awaitReport("connect_fail")["data"]["stage"], 2);
        EXPECT_EQ(stream->events(Event::Typed, NOTIFY_ERROR_16007).size(), fault.value == 16007 ? 1u : 0u);
    }
}

TEST_F(Connection, RefusesALookupResponseWithoutAUsableRelay)
{
    const auto wrap = [](const Json &data) { return Json{{"sdkCode", 0}, {"sdkData", data.dump()}}.dump(); };
    const auto list = [&](const Json &entries, const char *flag = "0") {
        return wrap({{"failflag", flag}, {"failmsg", ""}, {"username", ""}, {"iplist", entries}});
    };
    const auto entry = [&](const char *channel, const Json &port) {
        return Json::array({{{"channelname", channel}, {"relayhost", "127.0.0.1"}, {"relayport", port}}});
    };
    const std::string port = std::to_string(relay.port());
    const std::pair<std::string, int> cases[] = {{"[1]", 0},
                                                 {R"({"sdkCode":"0","sdkData":{}})", 0},
                                                 {R"({"sdkCode":16007,"sdkData":""})", NOTIFY_ERROR_16007},
                                                 {list(entry("720p", port), "1165"), NOTIFY_ERROR_1165},
                                                 {list("none"), 0},
                                                 {list(Json::array({1, "x"})), 0},
                                                 {list(entry("1080p", port)), 0},
                                                 {list(entry("720p", "0")), 0},
                                                 {list(entry("720p", relay.port())), 0}};
    for (const auto &[response, notification] : cases) {
        Stream stream(record(camera), cameraFlags, [text = response](int, const Json &) { return text; });
        stream.play();
        EXPECT_EQ(stream.readError(), ERR_LOOKUP_RESPONSE) << response;
        if (notification != 0)
            stream.await(Event::Typed, notification);
    }
    EXPECT_THAT(relay.frames(camera, RelayFrame::Connect), IsEmpty());
}

TEST_F(Connection, RejectsACertificateForAnotherName)
{
    Stream stream(record(""), websocketFlags, [&](int, const Json &) { return assignment("relay.example.com"); });
    EXPECT_EQ(stream.awaitReport("connect_fail")["data"]["reason"], ERR_TLS_HANDSHAKE);
    EXPECT_THAT(relay.frames("", RelayFrame::Connect), IsEmpty());
}

// These lookups give an address alone, while the relay's certificate names "localhost".
TEST_P(RelayWithoutDomain, MustHaveTheConfiguredNameOrItsAddressInTheCertificate)
{
    const auto stream = open(record(camera));
    stream->play();
    EXPECT_EQ(stream->readError(), ERR_TLS_HANDSHAKE);
    EXPECT_THAT(relay.frames(camera, RelayFrame::Connect), IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Connection, RelayWithoutDomain, Values("relay.example.com", ""));

TEST_F(Connection, RejectsACertificateOfAnUnknownAuthority)
{
    const std::string probe = "cert file path:";
    open(record(camera))->destroy();
    const std::string text = log(), rest = text.substr(text.rfind(probe) + probe.size());
    std::filesystem::copy_file(os::systemCertificateFile(), rest.substr(0, rest.find('\n')),
                               std::filesystem::copy_options::overwrite_existing);
    const auto stream = open(record(camera));
    stream->play();
    EXPECT_EQ(stream->readError(), ERR_TLS_HANDSHAKE);
}

TEST_F(Connection, ResumesThePlaybackAfterACut)
{
    const auto stream = connect();
    stream->play();
    stream->readFrames(2);
    const std::string flowInfo(520, 'f');
    EXPECT_EQ(KQ_player_set_flow_info(stream->handle, flowInfo.c_str(), 520), 0);

    relay.addFault(camera, {StreamFault::Cut});
    EXPECT_EQ(stream->readError(), ERR_READ);
    EXPECT_EQ(stream->await(Event::Common, COMMON_LINK, 2).at(1).json["data"], 0);
    stream->readUntil([](const Record &record) { return record.header.package_type == PACKAGE_VIDEO_CONFIG; });
    stream->readFrames(2);

    EXPECT_EQ(stream->events(Event::Lookup, LOOKUP_LIST).size(), 1u) << "an address that worked is kept";
    EXPECT_EQ(relay.frames(camera, RelayFrame::Connect).at(1).content, flowInfo);
}

TEST_F(Connection, SpeaksTwoBytePrefixesOnlyWhileTheRelayAsksForThem)
{
    relay.addFault(camera, {StreamFault::HeadLength, 2});
    const auto stream = connect();
    stream->play();
    stream->readFrames(3);
    const std::string tooLong(70000, 'x');
    EXPECT_EQ(KQ_player_send_app_message(stream->handle, tooLong.c_str(), 20000, nullptr), 1);
    EXPECT_EQ(KQ_player_send_app_message(stream->handle, "{}", 20000, nullptr), 0) << "the link stays";

    KQ_player_set_network_status(false);
    stream->await(Event::Common, COMMON_LINK, 2);
    KQ_player_set_network_status(true);
    stream->awaitConnections(2);
    EXPECT_EQ(KQ_player_send_app_message(stream->handle, tooLong.c_str(), 20000, nullptr), 0);
}

TEST_F(Connection, DropsBadFramesAndEndsOnlyAtAnImpossibleLength)
{
    const auto stream = playSilentCamera();
    RelayMessage ping;
    ping.set_type(RELAY_PING);
    ping.mutable_ping();
    send(ping); // lacks its required value
    relay.send(camera, "");
    relay.send(camera, std::string(819200, '\xFF'));
    ping.mutable_ping()->set_value(7);
    send(ping);
    EXPECT_EQ(relay.waitForFrames(camera, RelayFrame::Pong).size(), 1u);
    EXPECT_EQ(stream->events(Event::Common, COMMON_LINK).size(), 1u);

    relay.send(camera, std::string("\x00\x0C\x80\x01", 4), true);
    EXPECT_EQ(stream->readError(), ERR_BAD_FRAME);
    EXPECT_EQ(relay.frames(camera, RelayFrame::Pong).size(), 1u);
}

// Takes the 40 seconds of two ping intervals.
TEST_F(Connection, GivesUpOnlyTheRelayThatFallsSilent)
{
    const std::string healthy = "WW24011102", stalled = "WW24011103";
    const auto idle = connect(healthy), unanswered = connect(stalled);
    const auto stream = connect();
    stream->play();
    stream->readFrames(1);
    relay.addFault(camera, {StreamFault::Stall, 100000});
    relay.addFault(stalled, {StreamFault::Stall, 100000});

    EXPECT_EQ(stream->readError(55s), ERR_NO_PONG);
    EXPECT_THAT(relay.frames(healthy, RelayFrame::Ping), Not(IsEmpty()));
    EXPECT_EQ(idle->events(Event::Common, COMMON_LINK).size(), 1u);

    // Nobody has missed anything on an idle link, until it is to play.
    EXPECT_EQ(unanswered->events(Event::Common, COMMON_LINK).size(), 1u);
    unanswered->play();
    unanswered->readFrames(1);
    EXPECT_EQ(unanswered->events(Event::Common, COMMON_LINK).size(), 3u);
}

TEST_F(Connection, FollowsAnAddressUpdateFromEveryWait)
{
    for (const int flags : {cameraFlags, cameraFlags & ~static_cast<int>(FLAG_LOOKUP)}) {
        _TCPBufferConnectParam params = record(camera);
        if (!(flags & FLAG_LOOKUP))
            assign(params.servername, "");
        Stream stream(params, flags, [](int, const Json &) { return ""; });
        EXPECT_EQ(KQ_player_update_relay_address(stream.handle, "127.0.0.1", relay.port()), 0);
        stream.awaitConnections(1);
        KQ_player_update_relay_address(stream.handle, "localhost", relay.port());
        stream.awaitConnections(2);
    }
}

TEST_F(Connection, WaitsForItsCameraToBeNamed)
{
    _TCPBufferConnectParam params = record(camera);
    assign(params.dstdeviceid, "");
    assign(params.cloudtoken, "");
    const auto stream = open(params);
    char broken[] = "[1]";
    EXPECT_EQ(KQ_player_set_config(stream->handle, CONFIG_CONNECT_PARAM, broken), -1);
    std::string update = Json{{"dstdeviceid", camera}, {"cloudtoken", token}, {"port", 5}}.dump();
    EXPECT_EQ(KQ_player_set_config(stream->handle, CONFIG_CONNECT_PARAM, update.data()), 0);
    stream->awaitConnections();
    EXPECT_EQ(relay.connectionCount(camera), 1);
}

TEST_F(Connection, IsDestroyedQuicklyFromEveryWait)
{
    Stream inLookup(record(camera), cameraFlags, [](int, const Json &) { return ""; });
    inLookup.await(Event::Lookup, LOOKUP_LIST);
    expectQuickDestruction(inLookup);

    _TCPBufferConnectParam unknown = record(camera);
    assign(unknown.servername, "relay.silent");
    const auto inNameLookup = open(unknown, cameraFlags & ~FLAG_LOOKUP);
    std::this_thread::sleep_for(100ms); // it reports nothing before it is connected
    expectQuickDestruction(*inNameLookup);

    SilentServer server;
    _TCPBufferConnectParam params = record(camera);
    assign(params.servername, "127.0.0.1" + service.url());
    params.port = server.port;
    const auto inHandshake = open(params);
    ASSERT_TRUE(server.awaitClient());
    expectQuickDestruction(*inHandshake);

    const auto beforeReconnect = open(record("WW24011106")); // offline
    beforeReconnect->await(Event::Common, COMMON_LINK);
    KQ_player_tryreconnect(beforeReconnect->handle);
    beforeReconnect->await(Event::Common, COMMON_LINK, 2);
    expectQuickDestruction(*beforeReconnect);
}

TEST_F(Connection, RefusesAnIncompleteRecord)
{
    using Record = _TCPBufferConnectParam;
    const std::tuple<void (*)(Record &), int, bool> cases[] = {
        {[](Record &r) { r.mode = 2; }, cameraFlags, false},
        {[](Record &r) { r.username[0] = r.unifiedid[0] = 0; }, cameraFlags, false},
        {[](Record &r) { r.username[0] = 0; }, cameraFlags, true},
        {[](Record &r) { r.streamname[0] = 0; }, cameraFlags, false},
        {[](Record &r) { r.dstdeviceid[0] = 0; }, cameraFlags, false},
        {[](Record &r) { r.dstdeviceid[0] = 0; }, cameraFlags | FLAG_OWN_DEVICE, true},
        {[](Record &r) { r.productkey[0] = 0; }, websocketFlags, false},
        {[](Record &r) { r.mode = 1, r.shareid[0] = 's', r.deviceid[0] = 0; }, cameraFlags, true}};
    for (const auto &[change, flags, isAccepted] : cases) {
        Record params = record(camera);
        change(params);
        EXPECT_EQ(Stream(params, flags, [](int, const Json &) { return ""; }).handle != nullptr, isAccepted);
    }
    EXPECT_EQ(KQ_player_ts_create(nullptr, cameraFlags), nullptr);
}

TEST_F(Connection, IgnoresAHandleThatIsGone)
{
    const auto stream = connect();
    stream->destroy();
    unsigned char byte;
    EXPECT_EQ(KQ_player_ts_destroy(stream->handle), -1);
    EXPECT_EQ(KQ_player_read_data(stream->handle, &byte, 1), -1);
    EXPECT_EQ(KQ_player_start_playback(stream->handle, true, 0, CHANNEL_MODE_RELAY, nullptr, nullptr), -1);
    EXPECT_EQ(KQ_player_pre_setup_p2p_channel(stream->handle, nullptr), -30);
    EXPECT_EQ(KQ_player_send_servermsg(stream->handle, "x", 0, 0), 1);
}

TEST_F(Connection, NeedsOneInitialisationAndNoWritableFolder)
{
    _TCPBufferInitParam init{};
    assign(init.workdir, folder);
    EXPECT_EQ(KQ_player_tcpbuffer_init(&init), -1);
    KQ_player_tcpbuffer_uninit();
    EXPECT_EQ(KQ_player_tcpbuffer_init(nullptr), -1);
    assign(init.workdir, "/proc/nowhere");
    EXPECT_EQ(KQ_player_tcpbuffer_init(&init), 0);
    connect();
}

TEST_F(Connection, KeepsSecretsOutOfItsLog)
{
    const auto stream = connect();
    std::string update = Json{{"dstdeviceid", camera}, {"cloudtoken", token}}.dump();
    const std::string wifi =
        Json{{"msgContent", {{"requestParams", {{"ssid", "shop-network"}, {"key", "wifi-secret"}}}}}}.dump(4);
    KQ_player_send_xmpprelaymsg(stream->handle, camera.c_str(), wifi.c_str(), true, 20000, true, 1, -1, false, 0,
                                nullptr, nullptr, 0);
    KQ_player_send_app_message(stream->handle, wifi.c_str(), 20000, nullptr);
    KQ_player_send_servermsg(stream->handle, wifi.c_str(), 20000, 0);
    RelayMessage echo = serverCommand(38);
    echo.mutable_server_cmd()->set_content(wifi);
    send(echo);
    stream->await(Event::Common, COMMON_RELAYED_MESSAGE, 2);
    KQ_player_set_config(stream->handle, CONFIG_CONNECT_PARAM, update.data());

    EXPECT_THAT(log(), ContainsRegex(R"(\[tid:[0-9]+\]\[[A-Za-z_]+\.cpp:[A-Za-z]+:[0-9]+\] WW24011101_-1_720p_0x)"));
    EXPECT_THAT(log(), ContainsRegex("cmdid=1:1, [^\n]*len is " + std::to_string(wifi.size())));
    for (const char *secret : {token.c_str(), "willow-password", "wifi-secret", "shop-network"})
        EXPECT_EQ(log().find(secret), std::string::npos) << secret;
}

TEST_F(Connection, PlaysSixtyFourCamerasAtOnceAndLeavesNothingBehind)
{
    const std::vector<std::string> serials = {"WW24011101", "WW24011102", "WW24011103", "WW24011104",
                                              "WW24011105", "WW24012105", "WW24013105", "WW24013204"};
    const long descriptorsBefore = testbed::descriptorCount();
    std::vector<std::future<void>> viewers;
    std::atomic<int> playing = 0;
    for (int i = 0; i < 64; ++i) {
        viewers.push_back(std::async(std::launch::async, [&, i] {
            const auto stream = open(record(serials[i % serials.size()], "client-" + std::to_string(i)));
            stream->play();
            std::vector<Record> records = stream->readFrames(1);
            // Reads on while the others connect: a full buffer drops frames.
            for (++playing; playing < 64 && !records.empty();)
                records = stream->readFrames(1);
            ASSERT_FALSE(records.empty());
            std::uint32_t sequence = records.back().header.seq;
            for (const Record &record : stream->readFrames(45)) {
                if (record.header.package_type == PACKAGE_VIDEO) {
                    ASSERT_EQ(record.header.seq, ++sequence);
                }
            }
        }));
    }
    viewers.clear();

    // Both servers close the descriptors of ended connections when the next one arrives.
    for (const auto deadline = now() + 30000; testbed::descriptorCount() > descriptorsBefore + 6 && now() < deadline;)
        connect();
    EXPECT_LE(testbed::descriptorCount(), descriptorsBefore + 6);
}
