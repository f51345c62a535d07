#include "allocator/basicPortAllocator.h"
#include "ports/connection.h"
#include "ports/udpPort.h"
#include "relay/relayPort.h"
#include "signalling/sessionManager.h"
#include "stream/pseudoTcp.h"
#include "tunnel/tunnelSession.h"

#include <fuzzer/FuzzedDataProvider.h>

namespace fuzzing {

using namespace KESHP2P;

const KESHBase::network loopback{"lo", socketAddress("127.0.0.1", 0).ip()};
const socketAddress anyPort(loopback.ip, 0), peerAddress(loopback.ip, 9);

KESHBase::thread &thisThread()
{
    return *KESHBase::thread::currentThread();
}

void runMessages()
{
    for (KESHBase::message next; thisThread().get(next, 0);)
        thisThread().dispatch(&next);
}

std::string nextPacket(FuzzedDataProvider &input)
{
    return input.ConsumeRandomLengthString(1500);
}

void stunMessages(const std::string &bytes)
{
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
        return length > 1400 ? WRITE_TOO_LARGE : WRITE_OK;
    }
    std::uint32_t streamClock() const override { return clock; }

    std::uint32_t clock = 1;
};

void segments(FuzzedDataProvider &input)
{
    static char buffer[65000];
    StreamOwner owner;
    const auto stream = std::make_unique<pseudoTcp>(owner, input.ConsumeIntegral<std::uint8_t>());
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
            const std::string packet = std::string(4, 0) + nextPacket(input) + std::string(action == 3 ? 0 : amount, 0);
            stream->notifyPacket(packet.data(), packet.size());
        }
    }
}

struct Carrier : sessionCarrier
{
    bool sendSignal(const sessionSignal &signal) override { return !signal.toBytes().empty(); }
    const std::string &ownChannelKey() const override { return key; }
    const std::string &peerChannelKey() const override { return key; }

    const std::string key = "abcdefgh";
};

void sessionMessages(FuzzedDataProvider &input)
{
    Carrier carrier;
    tunnelSession receiver(carrier, 1, SESSION_NO_LIMIT);
    if (input.ConsumeBool())
        receiver.sendSyn();
    const std::string bytes = input.ConsumeRemainingBytesAsString();
    std::string_view unread = bytes;
    for (std::size_t size; (size = completeMessageSize(unread)) != 0; unread.remove_prefix(size)) {
        sessionSignal signal{};
        std::string output;
        if (isSessionSignal(unread)) {
            handleSessionSignal(unread.substr(0, size), signal);
            receiver.handleSignalMsg(signal);
        } else {
            KESHBase::encrypt::decryptWithKey(carrier.key, parseSessionData(unread.substr(0, size)).payload, output);
        }
    }
}

void signalling(const std::string &text)
{
    Json::Value message;
    if (!parseJson(text, message))
        return;
    KESHBase::networkManager networks;
    networks.setNetworks({loopback});
    basicPortAllocator allocator(networks, peerAddress, {});
    allocator.flags = ALLOCATOR_DISABLE_UDP | ALLOCATOR_DISABLE_STUN; // no pings to the addresses in the input
    sessionManager manager(allocator, thisThread(), nullptr);
    manager.createSession("b", "", "t", false, 0)->initiate("a", "key");
    manager.onIncomingMessage(message);
    manager.onIncomingMessage(makeSignalMessage(SIGNAL_ACCEPT, "a", "b", "t"));
    manager.onIncomingMessage(message);
    runMessages();
    manager.destroySession("t");
    if (isWellFormed(message)) {
        reportsFailure(message);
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
    char request[4096] = {};
    for (int round = 0; round < 8 && input.remaining_bytes() > 0; ++round) {
        relayed.sendTo("data", 4, peerAddress, true);
        runMessages();
        while (server->recvFrom(request, sizeof request, &client) >= 0) {
        }
        std::string packet = nextPacket(input);
        if (packet.size() >= 20 && input.ConsumeBool())
            packet.replace(4, 16, request + 4, 16);
        server->sendTo(packet.data(), packet.size(), client);
        runMessages();
    }
}

} // namespace fuzzing

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t *data, std::size_t size)
{
    if (size == 0)
        return 0;
    FuzzedDataProvider input(data + 1, size - 1);
    switch (data[0] % 5) {
    case 0:
        fuzzing::stunMessages(input.ConsumeRemainingBytesAsString());
        break;
    case 1:
        fuzzing::segments(input);
        break;
    case 2:
        fuzzing::sessionMessages(input);
        break;
    case 3:
        fuzzing::signalling(input.ConsumeRemainingBytesAsString());
        break;
    default:
        fuzzing::relayFrames(input);
    }
    return 0;
}
