/*
 * Lets a peer open one channel after another to the channel manager and checks that the manager
 * can still open its own afterwards. Both ends run in this process: each one's signalling callback
 * hands the text straight to the other, and server list requests are answered from local ICE
 * servers. The callbacks reach the camera through a global pointer, which has to be set before
 * either client starts.
 */
#include "p2p/P2PChannelMgr.h"

#include <IceServers/IceServers.h>

#include <gtest/gtest.h>

using namespace KESH;
using namespace KESHP2P;

namespace {

constexpr char viewerId[] = "viewer", cameraId[] = "camera";

// A camera whose signalling is crossed with that of the manager.
struct Camera : _KESHP2PClient
{
    // Takes a copy of the text because the handler wants a pointer to bytes that it may change.
    void receive(unsigned char type, std::string text)
    {
        handleP2PSignal(this, type, reinterpret_cast<unsigned char *>(text.data()), text.size());
    }

    // Whether a channel to the client has ended before the time-out.
    bool losesItsNextChannel()
    {
        // Read before the channel is created, so that one that ends at once is not missed.
        const int before = ends;
        std::string id;
        createP2PChannel(this, cameraId, viewerId, nullptr, 15000, id);
        return change.WaitFor(10000, [&] { return ends > before; });
    }

    testbed::IceServers servers;
    std::atomic<int> ends{0};
    Waiter change;
};

// passToCamera is given no pointer to the camera and finds it here.
Camera *current = nullptr;

bool passToCamera(unsigned char type, const std::string &, const std::string &, const std::string &text)
{
    // The server list goes back to the manager as kind 3, signalling from the camera as kind 1.
    if (type == GET_SERVER)
        P2PChannelMgr::GetInstance().HandleP2PMsg(3, current->servers.serverList());
    else
        current->receive(type, text);
    return true;
}

signed char passToClient(_KESHP2PClient *, unsigned char type, const std::string &, const std::string &,
                         _uint8Array *message, int)
{
    // Built from the length, as the array need not end with a zero byte.
    const std::string text(message->data, message->data + message->length);
    if (type == GET_SERVER)
        current->receive(type, current->servers.serverList());
    else
        P2PChannelMgr::GetInstance().HandleP2PMsg(1, text);
    return 0;
}

} // namespace

TEST(P2PChannelMgr, ChannelsOfThePeerTakeNoRoomFromItsOwn)
{
    Camera peer;
    current = &peer;
    P2PChannelMgr &channels = P2PChannelMgr::GetInstance();
    channels.SetMsgCallback(passToCamera, nullptr);
    channels.SetServerAddr("127.0.0.1", peer.servers.stunPort(), "127.0.0.1", peer.servers.relayPort());
    ASSERT_EQ(channels.StartP2PClient(), 0);
    createP2PClient(&peer, 100, 0);
    initP2PClient(&peer, "127.0.0.1", peer.servers.stunPort(), "127.0.0.1", peer.servers.relayPort());
    setP2PSignalHandler(&peer, passToClient);
    setP2PChanStatusCb(&peer, [](auto *, auto &, auto status) {
        // The low four bits are masked off, so just the group of the status counts. A channel that
        // could not be created counts as ended too.
        if ((status & 0xF0) == CHANNEL_CLOSED || (status & 0xF0) == CHANNEL_CREATE_FAILED) {
            ++current->ends;
            current->change.Wake();
        }
    });
    startP2PClient(&peer);

    // One at a time, each ended before the next begins. If ended channels kept their places, the
    // manager would have no room left for the channel below.
    for (int count = 0; count < 34; ++count)
        ASSERT_TRUE(peer.losesItsNextChannel()) << count;
    EXPECT_TRUE(channels.CheckCreateChannel(viewerId, cameraId, 15000, false, std::make_shared<Waiter>()));

    // The manager goes first, so that it no longer sends signalling to a camera that is being
    // destroyed.
    channels.Uninit();
    destroyP2PClient(&peer);
}
