/*
 * Feeds fuzzer input into one layer of the transport at a time, from single STUN packets up to the
 * routing of sessions inside a channel. The environment variable FUZZ_TARGET chooses the function,
 * which splits the input into actions and packets. Everything runs on the calling thread: work
 * that the code posts to itself is carried out by runMessages between the steps. Where random
 * bytes would hardly get past a first check, a target fills in the right name, key or transaction
 * id. Problems show up as a crash or an abort.
 */
#include "allocator/basicPortAllocator.h"
#include "ports/connection.h"
#include "ports/udpPort.h"
#include "relay/relayPort.h"
#include "relay/relayStreamSocket.h"
#include "signalling/sessionManager.h"
#include "stream/pseudoTcpChannel.h"
#include "tunnel/tunnelClient.h"

#include <fuzzer/FuzzedDataProvider.h>

#include <cstdlib>

namespace fuzzing {

using namespace KESHP2P;

const KESHBase::network loopback{"lo", socketAddress("127.0.0.1", 0).ip()};
// Uses `loopback`, so it must stay below it: globals in one file are initialised in order. Port 0
// lets the system choose a free one.
const socketAddress anyPort(loopback.ip, 0), peerAddress(loopback.ip, 9);

KESHBase::thread &thisThread()
{
    return *KESHBase::thread::currentThread();
}

// With a wait of 0 the loop ends as soon as nothing is due. Messages posted during a dispatch are
// handled in the same loop if they are due at once.
void runMessages()
{
    for (KESHBase::message next; thisThread().get(next, 0);)
        thisThread().dispatch(&next);
}

std::string nextPacket(FuzzedDataProvider &input)
{
    // The length is encoded within the input itself, so the fuzzer can lengthen one packet without
    // shifting the meaning of all that follows. The result may be empty.
    return input.ConsumeRandomLengthString(1500);
}

void stunMessages(FuzzedDataProvider &input)
{
    const std::string bytes = input.ConsumeRemainingBytesAsString();
    // The same bytes are tried in both framings, and whatever can be read must also survive being
    // written again.
    for (const stunFraming framing : {FRAMING_CLASSIC, FRAMING_RFC5389}) {
        stunMessage message;
        message.framing = framing;
        byteBuffer buffer(bytes.data(), bytes.size());
        if (message.read(buffer))
            message.toBytes();
    }
    // Behind a USERNAME that the port accepts.
    static auto *host = new udpPort(thisThread(), loopback, anyPort);
    std::string packet = bytes;
    // A STUN header has 20 bytes and an attribute header 4, so the value of the first attribute
    // starts at 24. With 16 bytes for the name, the packet needs at least 40.
    if (packet.size() >= 40)
        packet.replace(24, 16, host->usernameFragment());
    host->dispatchPacket(packet.data(), packet.size(), peerAddress);
}

struct StreamOwner : ipseudoTcpNotify
{
    void onStreamOpened(pseudoTcp *) override {}
    void onStreamReadable(pseudoTcp *) override {}
    void onStreamWritable(pseudoTcp *) override {}
    void onStreamClosed(pseudoTcp *, int) override {}
    writeResult tcpWritePacket(pseudoTcp *, const char *, std::size_t length) override
    {
        // Refusing long packets makes the stream go through its handling of a path that takes only
        // smaller ones.
        return length > 1400 ? WRITE_TOO_LARGE : WRITE_OK;
    }
    // Time moves only when the input says so, which keeps a run repeatable.
    std::uint32_t streamClock() const override { return clock; }

    std::uint32_t clock = 1;
};

void segments(FuzzedDataProvider &input)
{
    static char buffer[65000];
    StreamOwner owner;
    const auto stream = std::make_unique<pseudoTcp>(owner, input.ConsumeIntegral<std::uint8_t>());
    // Covers both roles: a stream that opens the connection and one that waits for the other side.
    if (input.ConsumeBool())
        stream->connect();
    while (input.remaining_bytes() > 0) {
        const int action = input.ConsumeIntegralInRange(0, 4);
        const std::size_t amount = input.ConsumeIntegralInRange<std::size_t>(0, sizeof buffer);
        if (action == 0) {
            stream->sendData(buffer, amount);
        } else if (action == 1) {
            stream->recvData(buffer, amount);
        } else if (action == 2) {
            owner.clock += amount;
            stream->onClock();
        } else {
            // Four zero bytes lead every packet, so the input need not produce them. Action 4 also
            // appends up to 65000 zeros, giving packets of up to 66504 bytes from little input.
            const std::string packet = std::string(4, 0) + nextPacket(input) + std::string(action == 3 ? 0 : amount, 0);
            stream->notifyPacket(packet.data(), packet.size());
        }
    }
}

struct Carrier : sessionCarrier
{
    // Serialises each signal although nothing is sent, so that the writing of answers is exercised
    // as well.
    bool sendSignal(const sessionSignal &signal) override { return !signal.toBytes().empty(); }
    // Both directions share one key, so a session key protected by this side can also be read by
    // it.
    const std::string &ownChannelKey() const override { return key; }
    const std::string &peerChannelKey() const override { return key; }

    const std::string key = "abcdefgh";
};

void sessionMessages(FuzzedDataProvider &input)
{
    Carrier carrier;
    tunnelSession receiver(carrier, 1, SESSION_NO_LIMIT);
    // After its own syn the session can accept a synwithack; without it, a syn. Each start reaches
    // a different half of the handshake.
    if (input.ConsumeBool())
        receiver.sendSyn();
    const std::string bytes = input.ConsumeRemainingBytesAsString();
    std::string_view unread = bytes;
    // A size of 0 means that no complete message is left, which ends the loop and drops the
    // incomplete rest.
    for (std::size_t size; (size = completeMessageSize(unread)) != 0; unread.remove_prefix(size)) {
        sessionSignal signal{};
        std::string output;
        if (isSessionSignal(unread)) {
            handleSessionSignal(unread.substr(0, size), signal);
            receiver.handleSignalMsg(signal);
        } else {
            // Data does not go through the session here; its payload is decrypted directly with
            // the carrier's key.
            KESHBase::encrypt::decryptWithKey(carrier.key, parseSessionData(unread.substr(0, size)).payload, output);
        }
    }
}

// Initialised but never started, so its own threads stay idle.
tunnelClient &idleClient()
{
    // Created once and never destroyed, so all inputs of a run share it.
    static auto *client = new tunnelClient(nullptr, 1);
    client->initTunnelClient("127.0.0.1", 9, "127.0.0.1", 9);
    return *client;
}

// The input is the byte stream of a connected channel, mixed with the caller's use of sessions 1 to 3.
void channelRouting(FuzzedDataProvider &input)
{
    sessionManager manager(*idleClient().m_allocator, thisThread(), nullptr);
    session negotiation(manager, "b", "a", "t", 1);
    pseudoTcpChannel blockedStream(thisThread(), negotiation);
    const auto channel = std::make_shared<tunnelChannel>(idleClient(), negotiation, "a", thisThread());
    // Sets the channel's members by hand, as if the negotiation had already succeeded, so that the
    // input reaches the routing at once.
    channel->m_stream = &blockedStream;
    channel->m_phase = tunnelChannel::PHASE_CONNECTED;
    channel->m_peerKey = "abcdefgh";
    const auto receive = [&](const std::string &bytes) {
        // Only the first m_receivedSize bytes of the buffer count as received, so new bytes go in
        // right behind them and the count grows before handleRecvData looks at it.
        channel->m_receiveBuffer.insert(channel->m_receiveBuffer.begin() + channel->m_receivedSize, bytes.begin(),
                                        bytes.end());
        channel->m_receivedSize += bytes.size();
        channel->handleRecvData();
    };
    while (input.remaining_bytes() > 0) {
        const int action = input.ConsumeIntegralInRange(0, 5);
        const std::uint32_t id = input.ConsumeIntegralInRange(1, 3);
        // Looked up afresh for every action, because the one before may have opened or ended the
        // session. Actions 4 and 5 do nothing without it.
        const auto established = channel->lookUp(channel->m_established, id);
        std::string bytes = nextPacket(input);
        if (action == 0) {
            receive(bytes);
        } else if (action == 1) {
            sessionSignal signal{input.PickValueInArray({SESSION_SYN, SESSION_FIN, SESSION_RESET, SESSION_REJECT,
                                                         SESSION_SYNACK, SESSION_SYNWITHACK}),
                                 id};
            std::string key;
            KESHBase::encrypt cipher;
            cipher.initial(KESHBase::encrypt::MODE_ENCRYPT, 0, channel->m_peerKey);
            // Encrypted with the key the channel expects from its peer, so that it can be
            // decrypted on arrival. A session accepts it only if exactly 8 bytes come out.
            cipher.encryptData(bytes.substr(0, 200), key);
            signal.attributes = {{input.ConsumeIntegralInRange<std::uint8_t>(1, 4), bytes.substr(0, 4)},
                                 {input.ConsumeIntegralInRange<std::uint8_t>(2, 3), key}};
            // Goes in as bytes, so the signal passes through the channel's own parsing like one
            // from the network.
            receive(signal.toBytes());
        } else if (action == 2) {
            std::string message;
            sessionData{id, input.ConsumeBool(), bytes}.appendTo(message);
            receive(message);
        } else if (action == 3 && channel->addPendingSession(id, SESSION_NO_LIMIT)) {
            channel->startSession(id);
        } else if (action == 4 && established) {
            channel->sendData(*established, bytes, true, 0);
        } else if (action == 5 && established) {
            channel->destorySession(*established);
        }
        runMessages();
        // The stream was never connected and takes nothing away, so the output would otherwise
        // pile up over a long input.
        channel->m_sendBuffer.clear();
    }
    // Has to come before the function returns, because m_stream points to a local object.
    channel->releaseChannel();
}

void signalling(FuzzedDataProvider &input)
{
    Json::Value message;
    if (!parseJson(input.ConsumeRemainingBytesAsString(), message))
        return;
    KESHBase::networkManager networks;
    networks.setNetworks({loopback});
    basicPortAllocator allocator(networks, peerAddress, {});
    allocator.flags = ALLOCATOR_DISABLE_UDP | ALLOCATOR_DISABLE_STUN; // no pings to the addresses in the input
    sessionManager manager(allocator, thisThread(), nullptr);
    manager.createSession("b", "", "t", false, 0)->initiate("a", "key");
    // The same message is delivered before and after the accept, so it meets the session in two
    // different states.
    manager.onIncomingMessage(message);
    manager.onIncomingMessage(makeSignalMessage(SIGNAL_ACCEPT, "a", "b", "t"));
    manager.onIncomingMessage(message);
    runMessages();
    manager.destroySession("t");
    // The calls inside read fields without checking their types; asString, for one, throws on an
    // object.
    if (isWellFormed(message)) {
        reportsFailure(message);
        idleClient().applyServerList(message);
        // The message may have created a session under its own id, which is removed here in
        // addition to "t".
        manager.destroySession(message["transId"].asString());
    }
    runMessages();
}

// The input is what the server sends; a packet may borrow the transaction id of the latest request.
void relayFrames(FuzzedDataProvider &input)
{
    const auto server = thisThread().getSocketServer().createAsyncSocket(SOCK_DGRAM, AF_INET);
    server->bind(anyPort);
    relayPort relayed(thisThread(), loopback, anyPort,
                      {"user", "password", "", "", "", stunFraming(input.ConsumeBool())});
    relayed.addServerAddress({server->getLocalAddress()});
    relayed.prepareAddress();
    socketAddress client;
    // Zeroed, so that a transaction id borrowed before any request has arrived is still defined.
    char request[4096] = {};
    for (int round = 0; round < 8 && input.remaining_bytes() > 0; ++round) {
        relayed.sendTo("data", 4, peerAddress, true);
        runMessages();
        // Empties the socket, so that `request` ends up with the latest datagram and `client` with
        // the address to answer.
        while (server->recvFrom(request, sizeof request, &client) >= 0) {
        }
        std::string packet = nextPacket(input);
        // Bytes 4 to 19 of a STUN header identify the transaction. Without a match, an answer
        // would not be taken for one to the pending request.
        if (packet.size() >= 20 && input.ConsumeBool())
            packet.replace(4, 16, request + 4, 16);
        server->sendTo(packet.data(), packet.size(), client);
        runMessages();
    }
}

struct StreamReader : sigslot::hasSlots
{
    explicit StreamReader(bool useTls)
        : stream(thisThread().getSocketServer().createAsyncSocket(SOCK_STREAM, AF_INET), peerAddress, useTls)
    {
        stream.signalReadPacket.connect(this, &StreamReader::onPacket);
    }

    void onPacket(const char *data, std::size_t size, const socketAddress &, KESHBase::asyncPacketSocket *)
    {
        // Copies the bytes, because the pointer need not stay valid after the callback.
        packets.emplace_back(data, size);
    }

    relayStreamSocket stream;
    std::vector<std::string> packets;
};

// The input is what a relay server sends over TCP or TLS. The packets must not depend on how it is split.
void relayStream(FuzzedDataProvider &input)
{
    // One value in 256 selects TLS. An input that has run out yields 0 and therefore plain TCP.
    const bool useTls = input.ConsumeIntegral<std::uint8_t>() == 0xFF;
    StreamReader inPieces(useTls), atOnce(useTls);
    std::string all;
    while (input.remaining_bytes() > 0) {
        const std::string piece = nextPacket(input);
        inPieces.stream.receive(piece);
        all += piece;
    }
    atOnce.stream.receive(all);
    // Aborting turns a difference into a crash, which the fuzzer records together with its input.
    if (inPieces.packets != atOnce.packets)
        std::abort();
    // Sends the extracted packets back out, so that the framing for the other direction runs on
    // the same material.
    for (const std::string &packet : atOnce.packets)
        atOnce.stream.sendTo(packet.data(), packet.size(), peerAddress);
}

} // namespace fuzzing

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t *data, std::size_t size)
{
    using namespace fuzzing;
    static const std::map<std::string, void (*)(FuzzedDataProvider &)> targets = {
        {"stun", stunMessages},     {"segments", segments}, {"sessions", sessionMessages}, {"routing", channelRouting},
        {"signalling", signalling}, {"relay", relayFrames}, {"relay-stream", relayStream}};
    // Static, so the variable is read for the first input only. A name missing from the table
    // makes at() throw, instead of fuzzing nothing unnoticed.
    static const auto target = targets.at(std::getenv("FUZZ_TARGET"));
    FuzzedDataProvider input(data, size);
    target(input);
    return 0;
}
