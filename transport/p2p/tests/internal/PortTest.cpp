/*
 * Runs ICE ports, relay ports and a transport channel against local test servers, all on the
 * test's own thread. A test prepares ports until they have candidates, connects two of them, pings
 * until both ends are writable and then passes a byte each way. Nothing arrives unless runUntil is
 * dispatching messages, so each wait goes through it. The fixture collects received data, pings
 * and errors in shared members, which a test must clear before it uses them a second time.
 * Timeouts are checked either by passing made-up times or by really shutting a server down.
 */
#include "base/clock.h"
#include "channel/p2pTransportChannel.h"
#include "ports/connection.h"
#include "ports/stunPort.h"
#include "relay/relayPort.h"
#include "signalling/sessionManager.h"
#include "signalling/transport.h"

#include "allocator/basicPortAllocator.h"

#include <Deployment/Deployment.h>
#include <IceServers/IceServers.h>
#include <IceServers/StreamGateway.h>
#include <PlatformOs/Folders.h>

#include <gtest/gtest.h>

using namespace KESHP2P;

namespace {

// A TLS gateway writes its CA beside the settings, which by default all test programs share. Call this before anything
// reads them.
relayAccount accountFromPrivateSettings()
{
    const std::string settingsFile = os::writableFolder() + "/deployment.json";
    EXPECT_TRUE(os::replaceFile(settingsFile, R"({"extraCertificateFile": "authority.pem"})"));
    // The last argument replaces a value inherited from the environment. The settings are read
    // just below, so the file and the variable must be in place by now.
    setenv("DORVIK_DEPLOYMENT", settingsFile.c_str(), 1);
    return {deployment::text("peerToPeer.relayUser"), deployment::text("peerToPeer.relayPassword")};
}

// Runs ports on the test's own thread.
class Ports : public testing::Test, public sigslot::hasSlots
{
public:
    void onCandidateError(transport *, const std::string &text) { candidateError = text; }
    // Data from both directions ends up in the same string.
    void onPacket(connection *, const char *data, std::size_t size) { received.append(data, size); }
    void answerPing(port *receiver, const socketAddress &source, const stunMessage &request, const std::string &)
    {
        // Counts the ping before answering it. The answer is what lets the pinging connection
        // become writable, although the receiving port has no connection for that address.
        ++pings[receiver][source];
        receiver->sendBindingResponse(request, source);
    }

protected:
    std::unique_ptr<KESHBase::asyncSocket> openSocket()
    {
        auto opened = thread.getSocketServer().createAsyncSocket(SOCK_DGRAM, AF_INET);
        opened->bind(local);
        return opened;
    }

    // Dispatches this thread's messages until the condition holds or 30 seconds have passed,
    // waiting at most 10 ms for each message. The condition is evaluated once more for the result,
    // so one with side effects must stay true, without repeating them, once it has been true.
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
        // Candidates may arrive later than the call, for example after a server has answered, so
        // success means at least one is there.
        return runUntil([&] { return !prepared.candidates().empty(); });
    }

    // Pings until both directions work, then sends a datagram each way.
    bool exchangesData(port &first, const candidate &firstAddress, port &second)
    {
        // The first port's address is passed in because a relay port that changed servers has
        // several candidates, and the caller must choose the one that still works.
        connection *const pair[] = {first.createConnection(second.candidates().back(), ORIGIN_SIGNALLING),
                                    second.createConnection(firstAddress, ORIGIN_SIGNALLING)};
        runUntil([&] {
            for (connection *each : pair) {
                // Pings each connection again once its last ping is more than 28 ms old, instead
                // of on every pass of the loop.
                if (KESHBase::nowMs() > each->lastPingSent() + 28)
                    each->ping(KESHBase::nowMs());
            }
            return pair[0]->writeState() == connection::WRITABLE && pair[1]->writeState() == connection::WRITABLE;
        });
        for (connection *each : pair) {
            each->signalReadPacket.connect(this, &Ports::onPacket);
            each->send("x", 1);
        }
        // Matches exactly one byte from each side, so the string must be empty when this method
        // starts.
        return runUntil([&] { return received == "xx"; });
    }

    KESHBase::thread &thread = *KESHBase::thread::currentThread();
    // Port 0 lets the system pick a free port for each socket. This member must stay above the
    // network, which is built from its address.
    const socketAddress local{"127.0.0.1", 0};
    const KESHBase::network loopback{"lo", local.ip()};
    // Runs while the fixture is built, and so before a test body can start a server or gateway
    // that reads the settings.
    const relayAccount account = accountFromPrivateSettings();
    std::string candidateError, received;
    std::map<port *, std::map<socketAddress, int>> pings; // by receiver and sender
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
    // From here on time is only an argument: nothing is dispatched, so the five pings stay
    // unanswered, and the later states are reached without waiting.
    const std::int64_t start = KESHBase::nowMs();
    for (int i = 0; i < 5; ++i)
        watched.ping(start);
    watched.updateState(start + 5001);
    EXPECT_EQ(watched.writeState(), connection::WRITE_PENDING);
    // A connection that is no longer writable refuses data rather than dropping it silently.
    EXPECT_EQ(watched.send("x", 1), -1);
    watched.updateState(start + 8001);
    EXPECT_EQ(watched.writeState(), connection::WRITE_TIMEOUT);
    // This update takes the connection off the port's list, but the object still exists and the
    // reference stays valid.
    watched.updateState(start + 30000);
    EXPECT_TRUE(host.connections().empty());
    // Messages still queued for the connection must go before the object does, or the thread could
    // later dispatch to freed memory.
    thread.clear(&watched);
    delete &watched;
}

TEST_F(Ports, ARelayPortMovesToTheNextServerWhenAChannelBindTimesOut)
{
    // Optional, so that this server can be shut down in the middle of the test.
    std::optional<testbed::IceServers> failing(std::in_place);
    testbed::IceServers spare;
    relayPort relayed(thread, loopback, local, account);
    for (const int number : {failing->relayPort(), spare.relayPort()})
        relayed.addServerAddress({{"127.0.0.1", std::uint16_t(number)}});
    udpPort peer(thread, loopback, local);
    ASSERT_TRUE(prepare(relayed) && prepare(peer));

    failing.reset();
    // The send reports success although the server is gone. The loss shows only when the bind gets
    // no answer, after which the port allocates on the spare server.
    EXPECT_EQ(relayed.sendTo("x", 1, peer.candidates()[0].address, true), 1);
    ASSERT_TRUE(runUntil([&] { return relayed.candidates().size() == 2; }));
    // The first candidate stays in the list, so index 1 is the one from the spare server.
    EXPECT_TRUE(exchangesData(relayed, relayed.candidates()[1], peer));
}

TEST_F(Ports, ARelayPortWorksOverTcpAndTlsAndLeavesServersThatFail)
{
    using testbed::StreamGateway;
    testbed::IceServers servers;
    const StreamGateway impostor(servers.relayPort(), StreamGateway::TlsWithWrongCertificate);
    const StreamGateway tls(servers.relayPort(), StreamGateway::Tls);
    std::optional<StreamGateway> tcp(std::in_place, servers.relayPort(), StreamGateway::Tcp);
    const auto refusing = thread.getSocketServer().createSocket(SOCK_STREAM, AF_INET);
    // Bound but never listening: the port number stays taken, and TCP connections to it are
    // refused.
    refusing->bind(local);

    relayPort relayed(thread, loopback, local, account);
    // The order matters. The two servers that must fail come first, then plain TCP, then TLS, so
    // the first candidate shows that both bad ones were left behind.
    relayed.addServerAddress({refusing->getLocalAddress(), PROTO_TCP});
    relayed.addServerAddress({{"127.0.0.1", std::uint16_t(impostor.port())}, PROTO_SSLTCP});
    relayed.addServerAddress({{"127.0.0.1", std::uint16_t(tcp->port())}, PROTO_TCP});
    relayed.addServerAddress({{"127.0.0.1", std::uint16_t(tls.port())}, PROTO_SSLTCP});
    // The second exchange gets a peer to which the relay port has not yet made a connection.
    udpPort peer(thread, loopback, local), laterPeer(thread, loopback, local);
    ASSERT_TRUE(prepare(relayed) && prepare(peer) && prepare(laterPeer));
    EXPECT_TRUE(exchangesData(relayed, relayed.candidates()[0], peer));

    // Had the impostor been accepted, closing this one would change nothing.
    tcp.reset();
    ASSERT_TRUE(runUntil([&] { return relayed.candidates().size() == 2; }));
    // Without this the string would still hold "xx" from the first exchange, and the second would
    // pass before any new data came.
    received.clear();
    EXPECT_TRUE(exchangesData(relayed, relayed.candidates()[1], laterPeer));
}

// The test plays the server itself with plain sockets, so it sees the exact bytes and can also
// send a reply from an address that is not the server's.
TEST_F(Ports, TheOlderRelayProtocolLocksToItsPeerAndHearsOnlyItsServer)
{
    const auto server = openSocket(), stranger = openSocket();
    relayPort relayed(thread, loopback, local, {"user", "", "", "", "", FRAMING_CLASSIC});
    relayed.addServerAddress({server->getLocalAddress()});
    relayed.prepareAddress();

    socketAddress client;
    // Returns the next datagram the server gets and remembers its sender for reply. The size check
    // comes first so that the last evaluation in runUntil does not read another datagram. After a
    // timeout the result is empty.
    const auto next = [&] {
        char bytes[4096];
        int size = -1;
        runUntil([&] { return size >= 0 || (size = server->recvFrom(bytes, sizeof bytes, &client)) >= 0; });
        return std::string(bytes, std::max(size, 0));
    };
    const auto reply = [&](KESHBase::socket &from, int type, const std::string &request, auto... attributes) {
        stunMessage response;
        response.type = type;
        // The transaction id is the 16 bytes after the type and length. The request must be at
        // least 4 bytes long, or substr throws.
        response.transactionId = request.substr(4, 16);
        response.addBytes(STUN_ATTR_RELAY_COOKIE, "\x72\xC6\x4B\xC6");
        (response.addAttribute(attributes), ...);
        from.sendTo(response.toBytes().data(), response.toBytes().size(), client);
    };

    const std::string allocate = next();
    const socketAddress granted("192.0.2.1", 5000), forged("192.0.2.66", 5000), peer("192.0.2.2", 6000);
    const stunUInt32Attribute lifetime(STUN_ATTR_LIFETIME, 600);
    // The stranger answers first and with the right transaction id, so only its source address
    // gives it away. Had it been believed, the candidate would be the forged address.
    reply(*stranger, 0x0103, allocate, stunAddressAttribute(STUN_ATTR_MAPPED_ADDRESS, forged), lifetime);
    reply(*server, 0x0103, allocate, stunAddressAttribute(STUN_ATTR_MAPPED_ADDRESS, granted), lifetime);
    ASSERT_TRUE(runUntil([&] { return !relayed.candidates().empty(); }));
    EXPECT_EQ(relayed.candidates()[0].address.toString(), granted.toString());

    EXPECT_EQ(relayed.sendTo("abc", 3, peer, true), 3);
    std::string request;
    // Skips repeats of the allocate request that were sent before the answer came, which are equal
    // byte for byte.
    while ((request = next()) == allocate) {
    }
    using namespace std::string_literals;
    // The transaction id is cut out because it differs from run to run. The length 0x2B is 43,
    // from attributes of 8, 8, 12, 8 and 7 bytes, the last without padding. Port 6000 appears as
    // 0x1770.
    ASSERT_EQ(request.substr(0, 4) + request.substr(20), "\0\4\0\x2B"
                                                         "\0\x0F\0\4\x72\xC6\x4B\xC6"
                                                         "\0\6\0\4user"
                                                         "\0\x11\0\x08\0\1\x17\x70\xC0\0\2\2"
                                                         "\x80\1\0\4\0\0\0\1"
                                                         "\0\x13\0\3abc"s);
    // After this reply the port may send bare payloads to the peer, without the header and
    // attributes above.
    reply(*server, STUN_SEND_RESPONSE, request, stunUInt32Attribute(STUN_ATTR_RELAY_OPTIONS, 1));
    // Remembers success, so that the final evaluation in runUntil does not send and wait again.
    // Framed datagrams may still be queued, hence the repeated tries.
    bool isLocked = false;
    EXPECT_TRUE(
        runUntil([&] { return isLocked = isLocked || (relayed.sendTo("abc", 3, peer, true), next() == "abc"); }));
}

TEST(ChannelTable, WrapsItsNumbersAndRefreshesAndExpiresBindings)
{
    const socketAddress first("192.0.2.1", 5000), second("192.0.2.2", 5000);
    // Numbers continue after the given one: 0x7FFF is next and the last of the range, then they
    // start again at 0x4000.
    channelTable table(0x7FFE);
    table.findOrCreate(first, 1000).refreshDue = 1240;
    EXPECT_EQ(table.findOrCreate(first, 1000).number, 0x7FFF);
    EXPECT_EQ(table.findOrCreate(second, 1000).number, 0x4000);

    EXPECT_TRUE(table.takeDueForRefresh(1239).empty());
    // Taking a binding also marks it as handled, so it is not reported again at 1241.
    EXPECT_EQ(table.takeDueForRefresh(1240), std::vector{first});
    EXPECT_TRUE(table.takeDueForRefresh(1241).empty());

    // A binding made at 1000 holds up to and including 1600. At 1601 the same address gets a new
    // number, the next in line, and the old one is no longer found.
    EXPECT_TRUE(table.find(0x7FFF, 1600));
    EXPECT_EQ(table.findOrCreate(first, 1601).number, 0x4001);
    EXPECT_FALSE(table.find(0x7FFF, 1601));
}

TEST_F(Ports, AChannelPrunesWorseConnectionsOnTheSameNetworkOnly)
{
    KESHBase::networkManager networks;
    // Two local networks and two peers allow four connections. Pruning should leave the better
    // peer on both networks, so the second network must not lose its connection to the first.
    networks.setNetworks({loopback, {"other", socketAddress("127.0.0.2", 0).ip()}});
    basicPortAllocator allocator(networks, {}, {});
    sessionManager manager(allocator, thread, nullptr);
    p2pTransport owner(manager);
    udpPort better(thread, loopback, local), worse(thread, loopback, local);
    better.setPreference(1);
    worse.setPreference(0.5);
    ASSERT_TRUE(prepare(better) && prepare(worse));
    for (port *peer : {&better, &worse})
        peer->signalUnknownAddress.connect(this, &Ports::answerPing);

    p2pTransportChannel channel(owner, allocator);
    channel.connect();
    Json::Value offered;
    // The worse candidate comes first, so that the better one has to displace a connection that
    // already exists.
    transport::writeCandidates({worse.candidates()[0], better.candidates()[0]}, offered);
    for (const Json::Value &each : offered)
        channel.onRemoteCandidate(each);

    // Only connections that were not pruned go on pinging.
    const auto pingsFromBothNetworks = [&](int count) {
        const auto &sources = pings[&better];
        // The size is checked as well because all_of is true for an empty map.
        return std::all_of(sources.begin(), sources.end(), [&](const auto &each) { return each.second >= count; }) &&
               sources.size() == 2;
    };
    ASSERT_TRUE(runUntil([&] { return pingsFromBothNetworks(2); }));
    // Pings sent before pruning do not count. Once both networks have pinged the better peer twice
    // more, the worse one must have had none.
    pings.clear();
    ASSERT_TRUE(runUntil([&] { return pingsFromBothNetworks(2); }));
    EXPECT_TRUE(pings[&worse].empty());
    EXPECT_TRUE(channel.writable());
}

TEST_F(Ports, RemoteCandidatesAreChecked)
{
    KESHBase::networkManager networks;
    basicPortAllocator allocator(networks, {}, {});
    sessionManager manager(allocator, thread, nullptr);
    p2pTransport checker(manager);
    checker.signalCandidateError.connect(this, &Ports::onCandidateError);
    // Address, port, username and the expected error, where an empty error means the candidate is
    // accepted. Port 443 is fine for a public address but not for a private one, and '=' is
    // refused in a username while '+' and '/' are not.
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
        // Cleared for each case, as an accepted candidate sets no error and would otherwise show
        // the previous one.
        candidateError.clear();
        EXPECT_EQ(checker.parseCandidate(element, parsed), !*expected);
        EXPECT_EQ(candidateError, expected);
    }
}
