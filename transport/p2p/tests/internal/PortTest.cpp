#include "base/clock.h"
#include "ports/connection.h"
#include "ports/stunPort.h"
#include "relay/relayPort.h"
#include "signalling/sessionManager.h"
#include "signalling/transport.h"

#include "allocator/basicPortAllocator.h"

#include <Deployment/Deployment.h>
#include <IceServers/IceServers.h>

#include <gtest/gtest.h>

using namespace KESHP2P;

namespace {

// Runs ports on the test's own thread.
class Ports : public testing::Test, public sigslot::hasSlots
{
public:
    void onCandidateError(transport *, const std::string &text) { candidateError = text; }
    void onPacket(connection *, const char *data, std::size_t size) { received.append(data, size); }

protected:
    bool runUntil(const std::function<bool()> &condition)
    {
        for (const auto deadline = KESHBase::nowMs() + 30000; !condition() && KESHBase::nowMs() < deadline;) {
            if (KESHBase::message next; thread.get(next, 10))
                thread.dispatch(&next);
        }
        return condition();
    }

    bool prepare(port &prepared)
    {
        prepared.prepareAddress();
        return runUntil([&] { return !prepared.candidates().empty(); });
    }

    // Pings until both directions work, then sends a datagram each way.
    bool exchangesData(port &first, const candidate &firstAddress, port &second)
    {
        connection *const pair[] = {first.createConnection(second.candidates().back(), ORIGIN_SIGNALLING),
                                    second.createConnection(firstAddress, ORIGIN_SIGNALLING)};
        runUntil([&] {
            for (connection *each : pair) {
                if (KESHBase::nowMs() > each->lastPingSent() + 28)
                    each->ping(KESHBase::nowMs());
            }
            return pair[0]->writeState() == connection::WRITABLE && pair[1]->writeState() == connection::WRITABLE;
        });
        for (connection *each : pair) {
            each->signalReadPacket.connect(this, &Ports::onPacket);
            each->send("x", 1);
        }
        return runUntil([&] { return received == "xx"; });
    }

    KESHBase::thread &thread = *KESHBase::thread::currentThread();
    const socketAddress local{"127.0.0.1", 0};
    const KESHBase::network loopback{"lo", local.ip()};
    const relayAccount account{deployment::text("peerToPeer.relayUser"), deployment::text("peerToPeer.relayPassword")};
    std::string candidateError, received;
};

} // namespace

TEST_F(Ports, AConnectionTimesOutStepByStep)
{
    testbed::IceServers servers;
    udpPort host(thread, loopback, local);
    stunPort reflexive(thread, loopback, local, {"127.0.0.1", std::uint16_t(servers.stunPort())});
    ASSERT_TRUE(prepare(host) && prepare(reflexive));
    EXPECT_EQ(reflexive.candidates()[0].type, "stun");
    ASSERT_TRUE(exchangesData(host, host.candidates()[0], reflexive));

    connection &watched = *host.connections()[0];
    const std::int64_t start = KESHBase::nowMs();
    for (int i = 0; i < 5; ++i)
        watched.ping(start);
    watched.updateState(start + 5001);
    EXPECT_EQ(watched.writeState(), connection::WRITE_PENDING);
    EXPECT_EQ(watched.send("x", 1), -1);
    watched.updateState(start + 8001);
    EXPECT_EQ(watched.writeState(), connection::WRITE_TIMEOUT);
    watched.updateState(start + 30000);
    EXPECT_TRUE(host.connections().empty());
    thread.clear(&watched);
    delete &watched;
}

TEST_F(Ports, ARelayPortMovesToTheNextServerWhenAChannelBindTimesOut)
{
    std::optional<testbed::IceServers> failing(std::in_place);
    testbed::IceServers spare;
    relayPort relayed(thread, loopback, local, account);
    for (const int number : {failing->relayPort(), spare.relayPort()})
        relayed.addServerAddress({{"127.0.0.1", std::uint16_t(number)}});
    udpPort peer(thread, loopback, local);
    ASSERT_TRUE(prepare(relayed) && prepare(peer));

    failing.reset();
    EXPECT_EQ(relayed.sendTo("x", 1, peer.candidates()[0].address, true), 1);
    ASSERT_TRUE(runUntil([&] { return relayed.candidates().size() == 2; }));
    EXPECT_TRUE(exchangesData(relayed, relayed.candidates()[1], peer));
}

TEST_F(Ports, RemoteCandidatesAreChecked)
{
    KESHBase::networkManager networks;
    basicPortAllocator allocator(networks, {}, {});
    sessionManager manager(allocator, thread, nullptr);
    p2pTransport checker(manager);
    checker.signalCandidateError.connect(this, &Ports::onCandidateError);
    const std::tuple<const char *, int, const char *, const char *> cases[] = {
        {"10.0.0.5", 3478, "aB3+/", ""},
        {"192.0.2.1", 443, "a", ""},
        {"10.0.0.5", 443, "a", "candidate has port of 80 or 443 with private"},
        {"0.0.0.0", 3478, "a", "candidate has address of zero"},
        {"127.0.0.1", 3478, "a", "candidate has local IP address 127.0.0.1:3478"},
        {"10.0.0.5", 1023, "a", "candidate has port below 1024, but not 80 or 443"},
        {"10.0.0.5", 3478, "a=", "candidate username has non-base64 encoded characters"}};
    for (const auto &[address, number, username, expected] : cases) {
        Json::Value element;
        element["address"] = address;
        element["port"] = number;
        element["username"] = username;
        candidate parsed;
        candidateError.clear();
        EXPECT_EQ(checker.parseCandidate(element, parsed), !*expected);
        EXPECT_EQ(candidateError, expected);
    }
}
