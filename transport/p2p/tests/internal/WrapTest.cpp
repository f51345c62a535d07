/*
 * Sends data both ways over bad links while the sequence numbers pass 2^32, once for each route.
 */
#include "Peers.h"
#include "stream/pseudoTcp.h"

#include <gtest/gtest.h>

namespace {

// WENDAL_TEST_BYTES makes a long run of it.
bool carriesAcrossTheWrap(Peers::Route route)
{
    const std::size_t size = getenv("WENDAL_TEST_BYTES") ? atol(getenv("WENDAL_TEST_BYTES")) : 300000;
    // Starts size / 16 below 2^32. For 300000 bytes that is 18750, so both the 300000 bytes down
    // and the 37500 up cross zero.
    KESHP2P::pseudoTcp::initialSequence = static_cast<std::uint32_t>(0 - size / 16);
    Peers peers;
    peers.useOnly(route);
    peers.link.setQuality({0.05, 0.02, 0.05});
    const Peers::Stream stream = peers.connect();
    KESHP2P::pseudoTcp::initialSequence = 0;
    return peers.carriesIntact(stream, size);
}

} // namespace

TEST(SequenceWrap, OverABadLocalLink)
{
    EXPECT_TRUE(carriesAcrossTheWrap(Peers::Route::Local));
}

TEST(SequenceWrap, OverABadStunLink)
{
    EXPECT_TRUE(carriesAcrossTheWrap(Peers::Route::Stun));
}

TEST(SequenceWrap, OverABadRelayedLink)
{
    EXPECT_TRUE(carriesAcrossTheWrap(Peers::Route::Relay));
}
