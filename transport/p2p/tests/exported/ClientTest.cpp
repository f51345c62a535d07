/*
 * Tests the exported client functions from the outside, mostly with a viewer and a camera that
 * `Peers` connects over a link and servers controlled by the test. A typical test opens a channel
 * and a session, disturbs something, and then waits for the status reported under that channel's
 * or session's id. Data is compared at the far end, so a test also notices when a connection
 * survives but its content does not. The log tests share one text buffer, which they empty before
 * or while checking it.
 */
#include "Peers.h"

#include <Deployment/Deployment.h>
#include <Testbed/OpenResources.h>

#include <gmock/gmock.h>

#include <atomic>
#include <future>

using namespace KESHP2P;
using testing::HasSubstr;
using testing::Not;

namespace {

// Held both by the log callback and by takeLog, because a client may log from its own threads
// while a test reads.
std::mutex logLock;
std::string logText;

void captureLog()
{
    // Has no captures and therefore writes to the globals above. The text is taken by its length,
    // without relying on a terminator.
    setKESHP2PLogCb([](int, char *text, unsigned short length) {
        const std::lock_guard lock(logLock);
        logText.append(text, length);
    });
    setKESHP2PLevel(P2P_LOG_DEBUG);
}

std::string takeLog()
{
    const std::lock_guard lock(logLock);
    // Leaves the buffer empty, so each check sees only what was logged since the one before.
    return std::exchange(logText, {});
}

} // namespace

// Walks through the required order: create, initialise, set the callbacks, start. A call made too
// early must return -1 and must not spoil the later, correct call.
TEST(Client, ChecksArgumentsAndCallOrder)
{
    captureLog();
    _KESHP2PClient client;
    const auto handler = [](auto *, auto, auto &, auto &, auto *, int) -> signed char { return 0; };
    const auto onStatus = [](auto *, auto &, auto) {};
    std::string id;
    EXPECT_EQ(createP2PClient(&client, 0, 0), -1);
    EXPECT_THAT(takeLog(), testing::ContainsRegex("M=WDP2P;V=unknown;L=error;T=[0-9]+;FC=KESHP2P::createP2PClient;"
                                                  "MSG=max channel should been > 0\n"));
    EXPECT_EQ(startP2PClient(&client), -1);
    ASSERT_EQ(createP2PClient(&client, 1, 0), 0);
    EXPECT_EQ(setP2PSignalHandler(&client, handler), -1);
    initP2PClient(&client, "127.0.0.1", 0, "127.0.0.1", 0);
    EXPECT_EQ(setP2PSignalHandler(&client, handler), 0);
    EXPECT_EQ(setP2PChanStatusCb(&client, onStatus), 0);
    // The status callback can be set once; the second attempt is refused even with the same
    // function.
    EXPECT_EQ(setP2PChanStatusCb(&client, onStatus), -1);
    EXPECT_EQ(createP2PChannel(&client, "a", "b", nullptr, 0, id), -1);

    startP2PClient(&client);
    EXPECT_EQ(createP2PChannel(&client, "a", "b", nullptr, 0, id), 0);
    EXPECT_EQ(destroyP2PChannel(&client, id), 0) << "even before the main thread has opened it";
    EXPECT_EQ(destroyP2PChannel(&client, "unknown"), -1);
    for (int round = 0; round < 2; ++round) {
        stopP2PClient(&client, true);
        startP2PClient(&client);
        // With a limit of 1 given to createP2PClient, two calls are accepted after each start and
        // the third is refused. The second round shows that stopping frees the places taken in the
        // first.
        for (const int expected : {0, 0, -1})
            EXPECT_EQ(createP2PChannel(&client, "a", "b", nullptr, 0, id), expected);
    }
    stopP2PClient(&client, false);
    EXPECT_EQ(destroyP2PClient(&client), 0);
    EXPECT_EQ(destroyP2PClient(&client), -1);

    destoryKESHP2PLogParams();
    // Throws away earlier text, so that the check below sees only what the next createP2PClient
    // writes.
    takeLog();
    createP2PClient(&client, 0, 0);
    EXPECT_THAT(takeLog(), Not(HasSubstr("build:"))) << "nothing is written until the log is initialised again";
}

TEST(Client, CarriesASessionWithAnEncryptedHeadAndLogsNoSecret)
{
    Peers peers;
    std::vector<std::size_t> pieces;
    peers.camera.onData = [&](std::size_t size) { pieces.push_back(size); };
    // Capturing begins before connect, so the exchange of keys is part of the log that is searched
    // at the end.
    captureLog();
    auto stream = peers.connect();
    // The low four bits carry the link type, as in CHANNEL_CREATE_OK | linkType further down, and
    // are masked out here.
    EXPECT_EQ(peers.camera.nextChannelStatus(stream.channelId) & 0xF0, CHANNEL_NEW);

    const std::string data = noise(50000);
    EXPECT_EQ(peers.viewer.send(stream.atViewer, data, true), 50000);
    EXPECT_TRUE(peers.camera.receive(stream.atCamera.id, 50000) == data);
    // Only the head is encrypted, which takes 128 bytes. Of the remaining 49872, two pieces of
    // 20480 are cut off, and the last 8912 fit into one message.
    EXPECT_THAT(pieces, testing::ElementsAre(128, 20480, 20480, 8912));
    EXPECT_EQ(peers.camera.send(stream.atCamera, data), 50000);
    EXPECT_TRUE(peers.viewer.receive(stream.atViewer.id, 50000) == data);

    _channelInfo info;
    EXPECT_EQ(getChannelInfo(&peers.camera, stream.atCamera, info), 0);
    EXPECT_EQ(info.channelId + info.localId + info.peerId, stream.channelId + "cameraviewer");
    EXPECT_THAT(info.connInfo, HasSubstr("127.0.0.1"));

    // This copy of the handle is used after its session, and then its client, are gone.
    const Peer::Session stale = stream.atViewer;
    EXPECT_EQ(destroyP2PSession(&peers.viewer, stream.atViewer), 0);
    EXPECT_EQ(peers.camera.nextSessionStatus(stale.id), SESSION_CLOSED);
    // The camera's channel is still up and only the session has ended, which gives 0. The stopped
    // viewer below gives -1 instead.
    EXPECT_EQ(peers.camera.send(stream.atCamera, "late"), 0);
    std::thread([&] { stopP2PClient(&peers.viewer, true); }).join();
    EXPECT_EQ(peers.viewer.send(stale, "late"), -1);
    EXPECT_EQ(peers.camera.nextChannelStatus(stream.channelId), CHANNEL_CLOSED);

    const std::string log = takeLog();
    // Makes sure that the key's field was logged at all; without it the next check would pass on a
    // log that never mentions the key.
    EXPECT_THAT(log, HasSubstr("chanEncryKey"));
    // Fails if the logged value begins with a letter, so a masked value has to begin with
    // something else.
    EXPECT_THAT(log, Not(testing::ContainsRegex("(chanEncryKey|password)\" : \"[A-Za-z]")));
    EXPECT_THAT(log, Not(HasSubstr(deployment::text("peerToPeer.relayPassword"))));
}

TEST(Client, ConnectsOverEachRouteAndSurvivesABadLink)
{
    const std::pair<Peers::Route, int> routes[] = {{Peers::Route::Local, CHANNAL_TYPE_DIRECT_LOCAL},
                                                   {Peers::Route::Stun, CHANNAL_TYPE_DIRECT},
                                                   {Peers::Route::Relay, CHANNAL_TYPE_RETURN}};
    for (const auto &[route, linkType] : routes) {
        Peers peers;
        peers.useOnly(route);
        peers.link.setQuality({0.05, 0.02, 0.05});
        const auto stream = peers.connect();
        EXPECT_EQ(stream.channelStatus, CHANNEL_CREATE_OK | linkType);
        EXPECT_TRUE(peers.carriesIntact(stream, 300000)) << linkType;
        // Compares two truth values, so it checks both directions: the relay must have carried
        // over 200 datagrams on its own route and no more than that on the direct ones. At 1500
        // bytes each, 300000 bytes already fill 200 datagrams before any headers.
        EXPECT_EQ(peers.servers.relayCounts().relayedDatagrams > 200, route == Peers::Route::Relay);
    }
}

TEST(Client, KeepsItsRelayAllocationAliveAndReleasesIt)
{
    Peers peers;
    peers.useOnly(Peers::Route::Relay);
    peers.servers.setRelayLifetime(12);
    const auto stream = peers.connect();
    const auto directOnly = peers.openSession(stream.channelId, SESSION_ONLY_DIRECT);
    // The channel runs over the relay, so a session restricted to direct links accepts nothing and
    // says so with its own code, -2.
    EXPECT_EQ(peers.viewer.send(directOnly.atViewer, "x"), -2);

    // The first refresh is to receive this longer lifetime, so that no second one falls due and
    // the count checked below stays at 1.
    peers.servers.setRelayLifetime(600);
    // The client's next request carries an outdated nonce, so the refresh has to succeed with a
    // new one.
    peers.servers.expireNonce();
    // Keeps data flowing while waiting, so an allocation that lapses before its refresh shows up
    // as a failed transfer.
    while (peers.servers.relayCounts().refreshes == 0) {
        ASSERT_TRUE(peers.carriesIntact(stream, 800));
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    EXPECT_TRUE(peers.carriesIntact(stream, 100000));
    EXPECT_EQ(peers.servers.relayCounts().refreshes, 1);

    stopP2PClient(&peers.camera, true);
    // Polls because the release reaches the server as a datagram, possibly after stopP2PClient has
    // returned.
    while (peers.servers.relayCounts().releases == 0)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
}

TEST(Client, ReportsChannelsThatFailOrAreLost)
{
    Peers peers;
    peers.useOnly(Peers::Route::Local);
    std::string unanswered;
    createP2PChannel(&peers.viewer, "viewer", "nobody", nullptr, 50, unanswered);
    EXPECT_EQ(peers.viewer.nextChannelStatus(unanswered), CHANNEL_CREATE_FAILED);

    const auto stream = peers.connect();
    peers.link.setQuality({1});
    const int accepted = peers.viewer.send(stream.atViewer, noise(500000), false, 100);
    // The local buffers take in part of the data, but with the link down nothing is acknowledged
    // and they cannot empty, so the call has to give up before the end.
    EXPECT_THAT(accepted, testing::AllOf(testing::Gt(0), testing::Lt(500000)));
    EXPECT_EQ(peers.viewer.nextChannelStatus(stream.channelId), CHANNEL_CLOSED);
    EXPECT_EQ(peers.viewer.send(stream.atViewer, "x"), -1);
}

TEST(Client, RefusesChannelsAndSessionsAboveThePeersLimits)
{
    Peers peers(1);
    const auto stream = peers.connect();
    // The call to open the channel gets through; the refusal arrives later as a status.
    EXPECT_EQ(peers.viewer.nextChannelStatus(peers.openChannel()), CHANNEL_CREATE_FAILED);

    // The session opened by connect already fills this limit, so the second one must fail without
    // disturbing the first.
    setP2PChanMaxSession(&peers.camera, stream.channelId, 1);
    Peer::Session second;
    createP2PSession(&peers.viewer, stream.channelId, nullptr, SESSION_NO_LIMIT, second);
    EXPECT_EQ(peers.viewer.nextSessionStatus(second.id), SESSION_CREATE_FAILED);
    EXPECT_TRUE(peers.carriesIntact(stream, 1000));
}

TEST(Client, IgnoresGarbageAndForgedMessages)
{
    Peers peers;
    peers.useOnly(Peers::Route::Stun);
    const auto stream = peers.connect();
    // Correct ids bring the texts below past the lookup of the channel, so that it is the wrong
    // sender, type or port that has to be noticed.
    const std::string ids = R"("transId":")" + stream.channelId + R"(","dstId":"viewer",)";
    for (const std::string &text : std::vector<std::string>{
             "[1]", "7", R"({"type":"a"})", R"({"dstId":{}})", std::string(5000, '['), R"({"uris":[3]})",
             "{" + ids + R"("srcId":"intruder","type":5})", "{" + ids + R"("srcId":"camera","type":"5"})",
             "{" + ids + R"("srcId":"camera","type":4,"candidates":[{"port":1e30}]})"}) {
        peers.viewer.deliver(THROUGH_NAT_INFO, text);
        peers.viewer.deliver(GET_SERVER, text);
    }
    // Sends 39 datagrams of 3 to 117 bytes. The seed is fixed for each, so a failure can be
    // repeated.
    for (unsigned seed = 1; seed < 40; ++seed)
        peers.link.broadcast(noise(seed * 3, seed));
    EXPECT_TRUE(peers.carriesIntact(stream, 100000));

    // Port 65558 would be port 22 in 16 bits.
    peers.viewer.deliver(THROUGH_NAT_INFO,
                         "{" + ids +
                             R"("srcId":"camera","type":4,"candidates":[{"address":"192.0.2.1","port":65558}]})");
    // Unlike the texts above, this message closes the channel: the port is neither shortened to 22
    // nor skipped.
    EXPECT_EQ(peers.viewer.nextChannelStatus(stream.channelId), CHANNEL_CLOSED);
}

// Each client stops on its own callback thread, where waiting for that same thread to finish would
// never end.
TEST(Client, MayBeStoppedFromItsOwnCallback)
{
    Peers peers;
    peers.camera.onData = [&](std::size_t) { stopP2PClient(&peers.camera, true); };
    peers.viewer.onChannelStatus = [&](const std::string &, int status) {
        // Earlier statuses, such as the one for a successful connect, must not stop the viewer
        // before any data has been sent.
        if (status == CHANNEL_CLOSED)
            stopP2PClient(&peers.viewer, true);
    };
    const auto stream = peers.connect();
    peers.viewer.send(stream.atViewer, noise(60000));
    EXPECT_EQ(peers.viewer.nextChannelStatus(stream.channelId), CHANNEL_CLOSED);
}

TEST(Client, MayBeDestroyedFromItsOwnCallback)
{
    Peers peers;
    const long threads = testbed::threadCount();
    peers.viewer.onChannelStatus = [&](const std::string &, int) { EXPECT_EQ(destroyP2PClient(&peers.viewer), 0); };
    std::string channelId;
    createP2PChannel(&peers.viewer, "viewer", "nobody", nullptr, 500, channelId);
    EXPECT_EQ(peers.viewer.nextChannelStatus(channelId), CHANNEL_CREATE_FAILED);
    // A callback cannot wait for the thread it runs on, so the viewer's threads may end only after
    // destroyP2PClient has returned. The baseline was taken with both clients alive.
    EXPECT_TRUE(testbed::threadCountFallsTo(threads - 2));
    EXPECT_EQ(startP2PClient(&peers.viewer), -1);
}

// WENDAL_TEST_ROUNDS makes a soak test of it.
TEST(Client, OpensAndCloses64ChannelsInMidTrafficWithoutLeaks)
{
    const int rounds = getenv("WENDAL_TEST_ROUNDS") ? atoi(getenv("WENDAL_TEST_ROUNDS")) : 2;
    const std::string data = noise(200000);
    Peers().connect(); // lets lazily started helpers, such as a sanitizer's thread, appear
    // These baselines are taken after one complete connect and teardown, so that what the first
    // use leaves behind does not count as a leak.
    const long threads = testbed::threadCount(), descriptors = testbed::descriptorCount();
    const long heap = testbed::heapInUse();
    {
        // Eight users hold up to nine channels each, 72 at a time, which stays well below this
        // limit.
        Peers peers(200);
        peers.camera.onChannelStatus = [&](const std::string &channelId, int status) {
            if (status == CHANNEL_CLOSED)
                destroyP2PChannel(&peers.camera, channelId);
        };
        const auto useEightChannels = [&] {
            std::vector<std::string> channelIds(8);
            // Opens all eight before waiting for the first, so that their negotiations overlap.
            for (std::string &id : channelIds)
                id = peers.openChannel();
            std::vector<Peers::Stream> streams;
            for (const std::string &id : channelIds) {
                EXPECT_EQ(peers.viewer.nextChannelStatus(id) & 0xF0, CHANNEL_CREATE_OK);
                streams.push_back(peers.openSession(id));
            }
            for (const auto &stream : streams) {
                auto sending = std::async(std::launch::async, [&] { peers.camera.send(stream.atCamera, data); });
                const std::string start = peers.viewer.receive(stream.atViewer.id, 1);
                // More than one byte may arrive, so whatever came is compared with the beginning
                // of the data.
                EXPECT_TRUE(!start.empty() && data.rfind(start, 0) == 0);
                // The camera may still be sending here. The future's destructor at the end of the
                // loop body waits for that send, which therefore has to return although its
                // channel is gone.
                destroyP2PChannel(&peers.viewer, stream.channelId);
            }
            destroyP2PChannel(&peers.viewer, peers.openChannel()); // and one in mid-negotiation
        };
        for (int round = 0; round < rounds && !HasFailure(); ++round) {
            std::vector<std::future<void>> users;
            for (int i = 0; i < 8; ++i)
                users.push_back(std::async(std::launch::async, useEightChannels));
            // Destroying the futures waits for all users, so that forget() runs when none of them
            // still needs a recorded status.
            users.clear();
            peers.viewer.forget();
            peers.camera.forget();
        }
    }
    EXPECT_EQ(testbed::descriptorCount(), descriptors);
    EXPECT_TRUE(testbed::threadCountFallsTo(threads));
    // The margin is for what the allocator itself keeps.
    EXPECT_LT(testbed::heapInUse(), heap + 512 * 1024);
}
