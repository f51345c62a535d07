/*
 * Tests the engine against a camera in a forked process, with STUN and relay servers started for
 * the test, and also a lone channel and the exit of a process whose engine still runs. Host queues
 * the engine's callbacks, so a typical test starts the engine, creates a channel, takes the
 * "connected" event and works with the session in it. Much of the rest is about the end: Uninit()
 * is called while other threads are busy, from a callback, and again and again.
 */
#include "Host.h"

#include <Deployment/Deployment.h>
#include <IceServers/IceServers.h>
#include <Testbed/OpenResources.h>

#include <gmock/gmock.h>

#include <sys/wait.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <future>
#include <iterator>
#include <optional>

using namespace KESHP2P;
using namespace std::chrono_literals;
using namespace zarn;
using testing::AnyOf;
using testing::HasSubstr;
using testing::Not;

namespace {

class SorrinTest : public testing::Test
{
protected:
    SorrinTest()
    {
        // The camera reads this as its first message, before it has a Host of its own, so nothing
        // else may be sent earlier.
        host->sendEvent(std::to_string(servers.stunPort()) + " " + std::to_string(servers.relayPort()) + " " +
                        servers.serverList());
        host->next("started"); // until then the camera misses what is sent to it
    }

    ~SorrinTest() override
    {
        // Closing the socket ends the camera's loop. Without this, wait() would block for good.
        // Status 0 means an exit with code 0 and no signal.
        host.reset();
        int status = 0;
        wait(&status);
        EXPECT_EQ(status, 0) << "of the camera's process";
    }

    // Sends `text` to the camera and compares what comes back.
    void expectEcho(const Host::Event &event, const std::string &text)
    {
        struct Received
        {
            std::mutex lock;
            std::condition_variable changed;
            std::string bytes;
        } received;
        event.session->onRecv = [&](const unsigned char *data, unsigned length) {
            const std::lock_guard lock(received.lock);
            received.bytes.append(reinterpret_cast<const char *>(data), length);
            received.changed.notify_all();
        };
        std::string copy = text;
        _p2pSessionId id = event.session->id;
        EXPECT_EQ(event.channel->SendSessionData(id, reinterpret_cast<unsigned char *>(copy.data()), copy.size()),
                  int(copy.size()));
        std::unique_lock lock(received.lock);
        // The bytes may come in several pieces, so it is their total that counts.
        received.changed.wait_for(lock, 30s, [&] { return received.bytes.size() >= text.size(); });
        EXPECT_TRUE(received.bytes == text) << received.bytes.size() << " bytes";
    }

    // Members are initialised in the order of their declaration. The fork has to come before host,
    // which starts a thread, since a forked child has only the thread that called fork().
    const int socket = Host::startCamera();
    testbed::IceServers servers;
    std::optional<Host> host{std::in_place, socket, servers.stunPort(), servers.relayPort(), servers.serverList()};
};

// The path is relative to the folder that startCamera() has set. A file that is not there yet
// gives an empty text.
std::string logText()
{
    std::ifstream file("log/p2pEngine.log");
    return {std::istreambuf_iterator<char>(file), {}};
}

} // namespace

TEST_F(SorrinTest, ExchangesDataWithAnotherEngine)
{
    const std::string data(50000, 'd');
    for (int round = 0; round < 2; ++round) {
        ASSERT_EQ(host->start(), 0);
        EXPECT_EQ(host->start(), 0) << "it runs already";
        const auto channel = host->engine.CreateChannel("viewer", "camera", this);
        ASSERT_TRUE(channel);
        EXPECT_EQ(channel->Context(), this);
        const auto first = host->next("connected");
        ASSERT_EQ(first.channel, channel);
        ASSERT_TRUE(first.session);
        EXPECT_TRUE(first.session->IsConnected());
        EXPECT_THAT(channel->ConnectType(), AnyOf("P2P_Local", "P2P")); // that of the first link that works
        expectEcho(first, data);

        // A copy of a record does not close the session.
        _P2PSessionInfo(*first.session).Reset();
        const auto opened = channel->CreateSession();
        const auto second = host->next("connected");
        ASSERT_TRUE(opened);
        EXPECT_EQ(second.session, opened);
        EXPECT_EQ(channel->GetSessionMap().size(), 2u);
        expectEcho(first, data);
        expectEcho(second, "x");

        channel->DestorySession(opened->id);
        EXPECT_FALSE(channel->GetSession(opened->id));
        expectEcho(first, "y");

        first.session->userData = std::make_shared<int>();
        host->sendEvent("restart");
        const auto closed = host->next("closed");
        // next() takes the oldest "closed", so this would also fail if DestorySession() above had
        // reported one.
        EXPECT_EQ(closed.session, first.session);
        EXPECT_FALSE(first.session->onRecv);
        // The next round needs the camera's engine running, or its first signals would be lost.
        EXPECT_EQ(host->next("started").name, "started");
        host->engine.Uninit();
        EXPECT_FALSE(channel->CreateSession());
    }
}

// Host answers the signals to "offline" with a refusal, so the attempt ends in "closed", with a
// session that is not connected.
TEST_F(SorrinTest, ReportsAPeerThatCannotBeReached)
{
    ASSERT_EQ(host->start(), 0);
    const auto channel = host->engine.CreateChannel("viewer", "offline");
    ASSERT_TRUE(channel);
    EXPECT_FALSE(channel->CreateSession()) << "not connected yet";
    const auto closed = host->next("closed");
    EXPECT_EQ(closed.channel, channel);
    ASSERT_TRUE(closed.session);
    EXPECT_FALSE(closed.session->IsConnected());
    EXPECT_FALSE(channel->CreateSession());
}

TEST_F(SorrinTest, MayBeUsedByManyThreadsAndEndedMeanwhile)
{
    for (int round = 0; round < 5; ++round) {
        ASSERT_EQ(host->start(), 0);
        ASSERT_TRUE(host->engine.CreateChannel("viewer", "camera"));
        const auto event = host->next("connected");
        ASSERT_TRUE(event.session);
        std::atomic<bool> isEnding = false;
        std::vector<std::thread> threads;
        // The operation is copied, as the parameter is gone once repeat() returns. All else is
        // captured by reference and must live until the threads are joined.
        const auto repeat = [&](auto operation) {
            threads.emplace_back([&, operation] {
                for (; !isEnding; std::this_thread::sleep_for(1ms)) // the transport needs time for its work
                    operation();
            });
        };
        std::atomic<int> sent = 0;
        for (int i = 0; i < 2; ++i) {
            repeat([&] {
                std::string data(100000, 's');
                _p2pSessionId id = event.session->id;
                sent += event.channel->SendSessionData(id, reinterpret_cast<unsigned char *>(data.data()),
                                                       data.size()) == int(data.size());
            });
        }
        repeat([&] {
            event.channel->CreateSession();
            // Closes the sessions other than the one that the senders use, so that they do not
            // pile up.
            for (const auto &[number, session] : event.channel->GetSessionMap()) {
                if (session != event.session)
                    event.channel->DestorySession(session->id);
            }
        });
        repeat([&] {
            host->engine.CreateChannel("viewer", "nobody");
            std::string servers = "{}";
            host->engine.UpdateIceInfo(servers);
            host->engine.HandleSignal(THROUGH_NAT_INFO, "{", 1);
            event.channel->OnChannelStatus(CHANNEL_CREATE_OK, event.channel->ConnectType());
            EXPECT_TRUE(event.channel->IsConnected());
        });
        // Waits for five full sends, for at most 30 s, so that Uninit() meets threads that have
        // really been at work.
        for (const auto end = std::chrono::steady_clock::now() + 30s;
             sent < 5 && std::chrono::steady_clock::now() < end;)
            std::this_thread::sleep_for(1ms);
        EXPECT_GE(sent, 5);
        // Uninit() comes before isEnding is set, so the threads keep calling while the engine
        // stops and afterwards. The other order would test nothing of that.
        host->engine.Uninit();
        isEnding = true;
        for (std::thread &thread : threads)
            thread.join();
        // Sessions opened by the threads may have left "connected" events, which the next round
        // would take for its own.
        host->forget();
    }
}

TEST_F(SorrinTest, MayBeEndedByItsCallback)
{
    int connections = 0;
    std::promise<void> ended;
    host->engine.SetOnConnected([&](auto &&...) {
        // This runs inside the engine's callback, so Uninit() must not wait for the callback that
        // calls it. Connections 1 to 4 start the engine anew; the fifth leaves it stopped and ends
        // the test.
        host->engine.Uninit();
        if (++connections == 5)
            return ended.set_value();
        EXPECT_EQ(host->start(), 0);
        EXPECT_TRUE(host->engine.CreateChannel("viewer", "camera"));
    });
    ASSERT_EQ(host->start(), 0);
    ASSERT_TRUE(host->engine.CreateChannel("viewer", "camera"));
    EXPECT_EQ(ended.get_future().wait_for(60s), std::future_status::ready);
}

TEST_F(SorrinTest, RefusesEverythingWhileItDoesNotRun)
{
    std::string servers = "{}";
    // Round one finds an engine that this test has not started yet, round two one that was
    // stopped; both must refuse alike.
    for (int round = 0; round < 2; ++round) {
        EXPECT_FALSE(host->engine.CreateChannel("viewer", "camera"));
        EXPECT_EQ(host->engine.HandleSignal(GET_SERVER, "{}", 2), -1);
        host->engine.UpdateIceInfo(servers);
        host->engine.Uninit();
        ASSERT_EQ(host->start(), 0);
        EXPECT_FALSE(host->engine.CreateChannel("viewer", ""));
        EXPECT_EQ(host->engine.HandleSignal(GET_SERVER, "{}", 2), 0);
        EXPECT_EQ(host->engine.HandleSignal(GET_SERVER, "{", 1), -1);
        EXPECT_EQ(host->engine.HandleSignal(GET_SERVER, "{}", -2), -1);
        EXPECT_EQ(host->engine.HandleSignal(GET_SERVER, nullptr, 2), -1);
        host->engine.Uninit();
    }
}

TEST_F(SorrinTest, LogsWhatIsLostButNoSecrets)
{
    // Without this callback no signal leaves, so the channel has to fail. The loop below waits up
    // to 2000 times 10 ms, or 20 s, for the log to say so.
    host->engine.SetSendSignalCb(nullptr);
    ASSERT_EQ(host->start(), 0);
    ASSERT_TRUE(host->engine.CreateChannel("viewer", "camera"));
    std::string text;
    for (int tries = 0; tries < 2000 && text.find("Message From viewer To camera Failed") == std::string::npos;
         ++tries) {
        std::this_thread::sleep_for(10ms);
        text = logText();
    }
    EXPECT_THAT(text, HasSubstr("[error]"));
    EXPECT_THAT(text, HasSubstr("zarn::P2PEngine::OnSignalMsg] SendSignal is empty\n"));
    EXPECT_THAT(text, HasSubstr("Message From viewer To camera Failed"));

    std::string list = servers.serverList();
    const std::string password = deployment::text("peerToPeer.relayPassword");
    // Proves that the list holds the password, else its absence from the log would mean nothing.
    ASSERT_THAT(list, HasSubstr(password));
    host->engine.UpdateIceInfo(list);
    host->engine.Uninit();
    EXPECT_THAT(logText(), HasSubstr("UpdateIceInfo ice server info"));
    EXPECT_THAT(logText(), Not(HasSubstr(password)));
}

TEST_F(SorrinTest, LeavesNothingBehindAfter200Rounds)
{
    const auto useOnce = [&] {
        EXPECT_EQ(host->start(), 0);
        EXPECT_TRUE(host->engine.CreateChannel("viewer", "nobody"));
        host->engine.Uninit();
    };
    // The first use may allocate what stays for the life of the process, so the counts are taken
    // after it.
    useOnce();
    const long threads = testbed::threadCount(), descriptors = testbed::descriptorCount(), heap = testbed::heapInUse();
    for (int round = 0; round < 200; ++round)
        useOnce();
    EXPECT_TRUE(testbed::threadCountFallsTo(threads));
    EXPECT_EQ(testbed::descriptorCount(), descriptors);
    // Spread over 200 rounds, 512 KiB allows about 2.6 KB a round.
    EXPECT_LT(testbed::heapInUse() - heap, 512 * 1024) << "bytes, of which the allocator keeps a part";
}

TEST(P2PNewChannel, FollowsTheStatusThatItsHostReports)
{
    P2PNewChannel channel({"a", "b", "c", nullptr, nullptr});
    EXPECT_EQ(channel.ConnectType(), "P2P");
    EXPECT_EQ(channel.GetRTT(), 0);
    // The steps build on one another: CHANNEL_UNKNOW keeps what was there, false at the start but
    // true after CHANNEL_CREATE_OK. The type changes with each step.
    const struct
    {
        unsigned char status;
        bool isConnected, needsReconnect;
    } steps[] = {{CHANNEL_UNKNOW, false, false},   {CHANNEL_NEW, true, false},    {CHANNEL_CREATE_FAILED, false, true},
                 {CHANNEL_CREATE_OK, true, false}, {CHANNEL_UNKNOW, true, false}, {CHANNEL_CLOSED, false, true}};
    for (const auto &step : steps) {
        channel.OnChannelStatus(step.status, "type " + std::to_string(step.status));
        EXPECT_EQ(channel.IsConnected(), step.isConnected) << int(step.status);
        EXPECT_EQ(channel.NeedReconnect(), step.needsReconnect) << int(step.status);
        EXPECT_EQ(channel.ConnectType(), "type " + std::to_string(step.status));
    }
    EXPECT_EQ((_P2PChannelInfo{"a", "b", "c", nullptr, nullptr}.ToString()),
              "{\"channelId\":\"c\",\"localId\":\"a\",\"peerId\":\"b\"}\n");
}

TEST(Engine, EndsWithTheProcess)
{
    // EXPECT_EXIT runs this in a child process, so neither the exit nor the change of folder
    // reaches the other tests. Code 0 requires that Init() and CreateChannel() worked and that the
    // exit itself did not crash.
    const auto leaveRunning = [] {
        std::filesystem::current_path(getenv("HOME"));
        IP2PEngine &engine = *IP2PEngine::Instance();
        const bool isRunning = engine.Init("127.0.0.1", 0, "127.0.0.1", 0) == 0;
        static const auto channel = engine.CreateChannel("viewer", "camera"); // released after the engine
        std::exit(isRunning && channel ? 0 : 1);
    };
    EXPECT_EXIT(leaveRunning(), testing::ExitedWithCode(0), "");
}
