/*
 * Tests tunnel channels between two connected peers, and the times at which a client asks for its
 * servers again. The channel tests reach below the public calls to send signals or data that a
 * correct peer would not, then check that just the session concerned is closed and that others
 * still carry data. The client test has no peer: it feeds in server replies and reads the delay of
 * the timer that each one sets on the client's main thread.
 */
#include "Peers.h"
#include "base/clock.h"
#include "tunnel/tunnelClient.h"

#include <gmock/gmock.h>

#include <climits>
#include <future>

using namespace KESHP2P;

namespace {

std::shared_ptr<tunnelChannel> channelOf(Peer &peer, const std::string &channelId)
{
    // The cast is not checked, so the peer's client pointer must refer to a tunnelClient.
    return static_cast<tunnelClient *>(peer.client)->findChannel(channelId);
}

// An established session that no channel knows, and that encrypts with a key of its own.
class ForgedSession : sessionCarrier
{
public:
    explicit ForgedSession(std::uint32_t id) : stream(*this, id, SESSION_NO_LIMIT)
    {
        stream.sendSyn();
        // Supplies the answer to its own syn, so the session counts as established without a peer
        // taking part.
        stream.handleSignalMsg({SESSION_SYNWITHACK, id, {{sessionAttribute::CHOSEN_ALGORITHM, std::string(1, 0)}}});
    }

private:
    bool sendSignal(const sessionSignal &) override { return true; }
    const std::string &ownChannelKey() const override { return m_key; }
    const std::string &peerChannelKey() const override { return m_key; }

    // Declared above the stream so that it is built before it and destroyed after it, as the
    // stream can ask for the keys through this carrier.
    const std::string m_key = "abcdefgh";

public:
    tunnelSession stream;
};

// The delay of a thread's next timer, once it has handled the messages that are queued now.
int nextTimerDelay(KESHBase::thread &owner)
{
    struct Probe : KESHBase::messageHandler
    {
        // The delay is read on the owning thread, behind the messages queued earlier. Setting the
        // promise wakes the caller while this method may still be running, so the caller must not
        // leave the probe's scope yet.
        void onMessage(KESHBase::message *) override { delay.set_value(KESHBase::thread::currentThread()->getDelay()); }
        std::promise<int> delay;
    } probe;
    owner.post(&probe, 0);
    const int delay = probe.delay.get_future().get();
    owner.invoke([] {}); // the probe has returned
    return delay;
}

} // namespace

TEST(TunnelChannel, RejectsASynWhoseIdIsTaken)
{
    Peers peers;
    auto stream = peers.connect();
    const auto channel = channelOf(peers.viewer, stream.channelId);
    // The camera already has a session with this id and rejects the syn. The reject names the same
    // id, so it closes the viewer's session, while the camera's own remains.
    channel->sendSignal({SESSION_SYN, stream.atViewer.id});
    EXPECT_EQ(peers.viewer.nextSessionStatus(stream.atViewer.id), SESSION_CLOSED) << "by the reject";
    _channelInfo info;
    EXPECT_EQ(getChannelInfo(&peers.camera, stream.atCamera, info), 0);
    EXPECT_TRUE(peers.carriesIntact(peers.openSession(stream.channelId), 1000));
}

TEST(TunnelChannel, ResetsASessionThatSendsCiphertextWithoutAKey)
{
    Peers peers;
    const auto stream = peers.connect();
    const auto channel = channelOf(peers.viewer, stream.channelId);
    // With another channel key the camera cannot read the next session's key, and so has no cipher for it.
    const_cast<std::string &>(channelOf(peers.camera, stream.channelId)->peerChannelKey()) = "wrong";
    // Opened after the key was changed, unlike the first session, which keeps working and is
    // checked at the end.
    const auto keyless = peers.openSession(stream.channelId);
    ASSERT_EQ(peers.viewer.send(keyless.atViewer, "plain ", true), 6);

    ForgedSession forged(keyless.atViewer.id);
    // The forged data uses the keyless session's id, so the camera assigns it to that session and
    // has to reset it, being unable to decrypt.
    EXPECT_EQ(channel->sendData(forged.stream, "forged", true, 60000), 6);
    EXPECT_EQ(peers.viewer.nextSessionStatus(keyless.atViewer.id), SESSION_CLOSED);
    // Data that arrived before the reset can still be read.
    EXPECT_EQ(peers.camera.receive(keyless.atViewer.id, 6), "plain ");
    EXPECT_TRUE(peers.carriesIntact(stream, 1000));
}

TEST(TunnelClient, AsksForServersAgainByLifetimeOrWithBackOff)
{
    struct Client : _KESHP2PClient
    {
        // Runs before the members are destroyed, so the handler can still use them while the
        // client shuts down.
        ~Client() { destroyP2PClient(this); }
        std::promise<KESHBase::thread *> asked;
        std::once_flag once;
    } client;
    createP2PClient(&client, 1, 0);
    initP2PClient(&client, "127.0.0.1", 0, "127.0.0.1", 0);
    setP2PSignalHandler(&client, [](auto *record, auto, auto &, auto &, auto *, int) -> signed char {
        auto *self = static_cast<Client *>(record);
        // The client asks again later, but a promise can be set only once.
        std::call_once(self->once, [&] { self->asked.set_value(KESHBase::thread::currentThread()); });
        return 0;
    });
    startP2PClient(&client);
    KESHBase::thread &mainThread = *client.asked.get_future().get();

    const std::string failure = R"({"failflag":"1","failmsg":"busy"})";
    // The shortest lifetime above zero, 300, decides the first delay. Failures, and a reply
    // without servers, wait 12 seconds and then 2 more each time, up to 22. A success starts this
    // over, and a huge lifetime is limited to what an int holds.
    const std::pair<std::string, int> replies[] = {
        {R"({"failflag":"0","uris":[{"lifetime":0},{"lifetime":600},{"lifetime":300}]})", 240000},
        {failure, 12000},
        {failure, 14000},
        {"{}", 16000},
        {failure, 18000},
        {failure, 20000},
        {failure, 22000},
        {failure, 22000},
        {R"({"uris":[{"lifetime":2000000000}]})", INT_MAX},
        {failure, 12000}};
    // Copied, because the call below takes a pointer to bytes that are not const.
    for (auto [reply, expected] : replies) {
        const std::int64_t start = KESHBase::nowMs();
        handleP2PSignal(&client, GET_SERVER, reinterpret_cast<unsigned char *>(reply.data()), reply.size());
        const int delay = nextTimerDelay(mainThread);
        EXPECT_LE(delay, expected) << reply;
        // The timer has been running since some moment after the start, so it may have lost at
        // most the time that has passed.
        EXPECT_GE(delay, expected - (KESHBase::nowMs() - start)) << reply;
    }
}
