/*
 * Checks the parts that choose and watch a connection: the configured order of link types, the
 * round-trip check, the order of address families, the keep-alive, the search for a key frame and
 * the timer list. Times and round trips are passed in as plain numbers and addresses come from a
 * fake resolver, so limits can be tested to the exact value. The timer test alone depends on a
 * second thread, which it holds up with promises.
 */
#include "common/Network.h"
#include "manager/LinkStrategy.h"
#include "manager/StreamRecords.h"
#include "p2p/CMsgList.h"
#include "relay/KeepAlive.h"

#include <gtest/gtest.h>

#include <future>

using namespace KESH;

namespace {

// Further members of the option object go in after the candidates, so `more` has to begin with a
// comma.
std::string strategyWith(const std::string &candidates, const std::string &more = "")
{
    return R"({"option":{"candidates":[)" + candidates + "]" + more + "}}";
}

} // namespace

TEST(LinkStrategy, ReadsItsCandidatesInOrder)
{
    LinkStrategy strategy;
    strategy.SetLinkStrategy(strategyWith(R"({"type":"relay","timeout":3000,"retryTimes":9},
        {"type":"reTurn","retryTimes":2},{"type":"P2P","retryTimes":1,"timeout":"soon"})",
                                          R"(,"alwaysRelayFirst":true)"));
    EXPECT_EQ(strategy.FirstCandidate()->mode, CHANNEL_MODE_RELAY);
    // The best candidate is the last in the list, the first one to try is its head.
    EXPECT_EQ(strategy.BestCandidate()->type, "P2P");
    // The relay's 3000 passes through reTurn, which names no timeout, to P2P, whose text value
    // counts as missing.
    EXPECT_EQ(strategy.TimeoutOf(CHANNEL_MODE_P2P), 3000) << "inherited from the candidate before";
    EXPECT_EQ(strategy.MaxSwitchTimes(), 2);
    EXPECT_TRUE(strategy.SupportAutoSwitch() && strategy.SupportRelayToReturn() && strategy.isAlwaysRelayFirst());

    // The settings from above must survive each of these. In the last one, alwaysRelayFirst has no
    // effect because there are no candidates beside it.
    for (const char *ignored : {"", "[1]", R"({"option":7})", R"({"option":{"alwaysRelayFirst":false}})"}) {
        strategy.SetLinkStrategy(ignored);
        EXPECT_TRUE(strategy.SupportAutoSwitch() && strategy.isAlwaysRelayFirst()) << ignored;
    }

    strategy.SetLinkStrategy(strategyWith(R"({"type":"reTurn"},{"type":"relay"})"));
    EXPECT_FALSE(strategy.SupportAutoSwitch() || strategy.SupportRelayToReturn()) << "the old candidates are gone";
}

TEST(LinkStrategy, NeedsEnoughGoodRoundTripsInARow)
{
    LinkStrategy strategy;
    strategy.SetLinkStrategy(strategyWith(
        R"({"type":"P2P","RTTThreshold":200,"RTTCheckTimes":3},{"type":"P2PLocal"},{"type":"reTurn","RTTThreshold":-1})"));
    // The threshold of 200 is inclusive, so the third sample completes the run. 201 breaks it, and
    // three more good samples are needed.
    const std::pair<int, bool> samples[] = {{150, false}, {180, false}, {200, true}, {201, false},
                                            {10, false},  {10, false},  {10, true}};
    for (const auto &[rtt, isGood] : samples) {
        strategy.AddRtt(CHANNEL_MODE_P2P, rtt);
        EXPECT_EQ(strategy.CheckRTTOK(CHANNEL_MODE_P2P), isGood) << rtt;
    }
    strategy.ClearRtt();
    EXPECT_FALSE(strategy.CheckRTTOK(CHANNEL_MODE_P2P));
    EXPECT_FALSE(strategy.CheckRTTOK(CHANNEL_MODE_P2P_LOCAL));
    // A threshold of -1 passes without any sample.
    EXPECT_TRUE(strategy.CheckRTTOK(CHANNEL_MODE_RETURN));
}

TEST(Network, OrdersTheFamiliesByResolverAndPriority)
{
    using Environment = NetworkEnvironment;
    const std::string v4 = "192.0.2.1", v6 = "2001:db8::1";
    // Priority 0 follows the first address of the resolver, 1 puts IPv4 first and 2 IPv6. With
    // addresses of one family, that family decides whatever the priority says.
    const std::tuple<std::vector<std::string>, int, Environment, bool> cases[] = {
        {{v6, v4}, 0, Environment::Both, true},  {{v6, v4}, 1, Environment::Both, false},
        {{v4, v6}, 0, Environment::Both, false}, {{v4, v6}, 2, Environment::Both, true},
        {{v4}, 2, Environment::IPv4, false},     {{v6}, 0, Environment::IPv6, true},
        {{}, 2, Environment::IPv4, false}};
    for (const auto &[addresses, priority, expected, expectsIPv6First] : cases) {
        // The list is copied into the lambda under a new name, as structured bindings cannot be
        // captured directly before C++20.
        Network network("probe", [list = addresses](const std::string &, const Cancellation &) { return list; });
        network.SetIpModePriority(priority);
        // Left unset on purpose of the check: the call has to fill it even when it returns false
        // for an empty list.
        Environment environment;
        bool isIPv6First = false;
        EXPECT_EQ(network.GetNetWorkStatus(environment, isIPv6First, [] { return false; }), !addresses.empty());
        EXPECT_EQ(std::pair(environment, isIPv6First), std::pair(expected, expectsIPv6First));
    }
}

TEST(KeepAlive, ALinkIsDeadOnlyWithoutAPongAndWithoutOtherFrames)
{
    KeepAlive link(0);
    EXPECT_EQ(link.check(20000), KeepAlive::Alive);
    // A ping is due after more than 20000 ms of silence, not at 20000 exactly.
    EXPECT_EQ(link.check(20001), KeepAlive::SendPing);
    EXPECT_EQ(link.check(40001), KeepAlive::Alive);
    link.frameReceived(30000);
    // The ping of 20001 is overdue by now, but the frame of 30000 is just 15000 ms old and keeps
    // the link from being given up until one millisecond later.
    EXPECT_EQ(link.check(45000), KeepAlive::AwaitPong);
    EXPECT_EQ(link.check(45001), KeepAlive::Dead);
    link.pingOrPongReceived(45002);
    EXPECT_EQ(link.check(65002), KeepAlive::Alive);
}

TEST(FindKeyFrame, SkipsEarlierFramesAndStopsAtACutRecord)
{
    std::string records;
    // With 16-byte headers the records start at 0, 19, 40 and 57 and end at 75. The audio record
    // carries the key flag too, so the search has to look at the type as well.
    for (const _TCPRelayHeader &header : {_TCPRelayHeader{PACKAGE_AUDIO, 1, 0, 3, 50, 0},
                                          {PACKAGE_VIDEO, 1, 0, 5, 100, 0},
                                          {PACKAGE_VIDEO, 0, 0, 1, 200, 0},
                                          {PACKAGE_VIDEO, 1, 0, 2, 300, 0}})
        records.append(reinterpret_cast<const char *>(&header), sizeof header).append(header.data_size, 'x');
    const auto *bytes = reinterpret_cast<const unsigned char *>(records.data());
    const int size = static_cast<int>(records.size());
    EXPECT_EQ(FindKeyFrame(bytes, size)->offset, 19);
    EXPECT_EQ(FindKeyFrame(bytes, size, 101)->offset, 57);
    // One byte short, the last record is incomplete and its key frame does not count.
    EXPECT_FALSE(FindKeyFrame(bytes, size - 1, 101));
    EXPECT_FALSE(FindKeyFrame(bytes, -31));
}

TEST(CMsgList, RunsOnlyTheLatestTimerOfAnObjectAndNoneThatWasCancelled)
{
    CMsgList list;
    std::promise<void> entered, release, last;
    // Only the addresses matter, as the identities of the timers' owners.
    int a, b, c;
    // Keeps the timer thread busy until the release, so that the timers below cannot fire before
    // they are replaced or cancelled.
    list.SetTimer(
        0, [&] { entered.set_value(), release.get_future().wait(); }, &c);
    entered.get_future().wait();
    list.SetTimer(
        0, [] { ADD_FAILURE() << "replaced"; }, &a);
    list.SetTimer(
        0, [] { ADD_FAILURE() << "cancelled"; }, &b);
    list.SetTimer(
        1, [&] { last.set_value(); }, &a);
    list.CancelTimer(&b);
    release.set_value();
    // The wrong timers were due earlier than this one, so they would have run by now.
    last.get_future().wait();
}
