/*
 * Tests how a viewer's session reacts to signalling messages. The fixture records what the manager
 * sends, and the test writes the camera's messages by hand and passes them in through receive. The
 * manager leaves part of its work to queued messages, so receive also empties the thread's queue
 * before the test looks at the result. Sessions share the id "call", which links the messages to
 * them.
 */
#include "allocator/basicPortAllocator.h"
#include "signalling/sessionManager.h"

#include <gtest/gtest.h>

using namespace KESHP2P;

namespace {

// A session manager that gathers no candidates, on the test's own thread. The test plays the peer.
class Signalling : public testing::Test, public sigslot::hasSlots
{
public:
    void onSend(unsigned char, const std::string &, const std::string &, const Json::Value &message)
    {
        sent.push_back(message);
    }
    void onConnectionState(session *, int state) { connectionState = state; }

protected:
    Signalling()
    {
        networks.setNetworks({{"lo", socketAddress("127.0.0.1", 0).ip()}});
        // With these kinds of port disabled no candidates are gathered, so the recorded messages
        // are those of the session itself.
        allocator.flags = ALLOCATOR_DISABLE_UDP | ALLOCATOR_DISABLE_STUN | ALLOCATOR_DISABLE_RELAY;
        manager.signalSendMessage.connect(this, &Signalling::onSend);
    }

    ~Signalling() override
    {
        // The thread outlives the fixture, so queued messages must run while the manager still
        // exists, or a later test would dispatch them to freed objects.
        manager.destroySession("call");
        runMessages();
    }

    void initiate()
    {
        sent.clear();
        connectionState = session::CONNECTION_NONE;
        session *started = manager.createSession("viewer", "", "call", false, 600000);
        // Connected before the session starts, so that no change of state is missed.
        started->signalConnectionState.connect(this, &Signalling::onConnectionState);
        started->initiate("camera", "key");
    }

    // Takes the members of a JSON object without the braces, and adds the sender, the receiver and
    // the session id.
    void receive(const std::string &members)
    {
        Json::Value message;
        ASSERT_TRUE(parseJson(R"({"srcId":"camera","dstId":"viewer","transId":"call",)" + members + "}", message));
        manager.onIncomingMessage(message);
        runMessages();
    }

    void runMessages()
    {
        // Does not wait: it handles what is due now, including messages posted along the way, and
        // leaves later timers alone.
        for (KESHBase::message next; thread.get(next, 0);)
            thread.dispatch(&next);
    }

    KESHBase::thread &thread = *KESHBase::thread::currentThread();
    KESHBase::networkManager networks;
    basicPortAllocator allocator{networks, {}, {}};
    sessionManager manager{allocator, thread, nullptr};
    std::vector<Json::Value> sent;
    int connectionState = session::CONNECTION_NONE;
};

} // namespace

TEST_F(Signalling, RejectsAnAcceptForAnUnknownSession)
{
    receive(R"("type":5)");
    receive(R"("type":2)");
    Json::Value expected = makeSignalMessage(SIGNAL_REJECT, "viewer", "camera", "call");
    expected["error"] = "p2p signal message error";
    // Comparing the whole list shows that the accept gets one reject and the message of type 5
    // gets no answer.
    EXPECT_EQ(sent, std::vector{expected});
}

TEST_F(Signalling, ChecksCandidatesThatOvertookTheAccept)
{
    initiate();
    receive(R"("type":4,"candidates":[{"address":"192.0.2.1","port":22}])");
    // The candidate is kept but not yet judged, since the session has not been accepted. The
    // accept then brings the check, and port 22 fails it.
    EXPECT_EQ(connectionState, session::CONNECTION_NONE);
    receive(R"("type":2)");
    EXPECT_EQ(connectionState, session::CONNECTION_FAILED);
    EXPECT_EQ(sent.back()["type"], SIGNAL_TERMINATE);
    EXPECT_EQ(sent.back()["reason"], "candidate has port below 1024, but not 80 or 443");
}

TEST_F(Signalling, FailsWithoutAReplyOnAnythingButAnAcceptOrCandidates)
{
    for (const char *members : {R"("type":1)", R"("type":3)", R"("type":5)", R"("type":9,"failflag":"1")"}) {
        initiate();
        receive(members);
        EXPECT_EQ(connectionState, session::CONNECTION_FAILED) << members;
        // The one message is the session's own initiate, so the failure was not reported to the
        // peer.
        EXPECT_EQ(sent.size(), 1u) << members;
    }
}
