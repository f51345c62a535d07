#include "p2p/PacedVideo.h"
#include "p2p/StreamCipher.h"

#include <gtest/gtest.h>

#include <chrono>
#include <vector>

using namespace netsdk;
using namespace std::chrono;

namespace {

constexpr char key[] = "a key of 32 bytes, for AES-256..";

StreamKeys keysFor(int mode)
{
    return {mode, "block", 5, key, 32, key, 16};
}

} // namespace

TEST(StreamCipher, DecryptsWhatItHasEncrypted)
{
    for (const int mode : {1, 2}) {
        StreamCipher cipher;
        cipher.set(keysFor(mode));
        const std::string encrypted = cipher.encrypt("some sound, which fills no whole block");
        std::unique_ptr<std::uint8_t[]> buffer;
        const EncryptionHeader header{mode, {}, 0, 38, std::int32_t(encrypted.size()), {}};
        EXPECT_EQ(cipher.decrypt(header, encrypted, buffer), "some sound, which fills no whole block") << mode;
        const EncryptionHeader otherMode{3 - mode, {}, 0, 38, std::int32_t(encrypted.size()), {}};
        EXPECT_NE(cipher.decrypt(otherMode, encrypted, buffer), "some sound, which fills no whole block") << mode;
    }
}

TEST(StreamCipher, RefusesLengthsThatContradictEachOther)
{
    const struct
    {
        std::int32_t plain, encrypted;
    } cases[] = {{33, 32}, {32, 48}, {10, 17}, {-1, 32}, {0, 0}, {-16, -16}, {INT32_MAX, INT32_MIN}};
    StreamCipher cipher;
    cipher.set(keysFor(1));
    for (const auto &[plain, encrypted] : cases) {
        std::unique_ptr<std::uint8_t[]> buffer;
        EXPECT_EQ(cipher.decrypt({1, {}, 0, plain, encrypted, {}}, std::string(32, 'x'), buffer), "")
            << plain << ' ' << encrypted;
    }
}

TEST(StreamKeys, RefusesWhatDoesNotFit)
{
    EXPECT_TRUE(keysFor(1).isValid(5));
    EXPECT_FALSE(keysFor(1).isValid(4));
    EXPECT_TRUE((StreamKeys{0, nullptr, 0, nullptr, 0, nullptr, 0}.isValid(33)));
    EXPECT_FALSE((StreamKeys{1, "block", 5, nullptr, 16, key, 16}.isValid(33)));
    EXPECT_FALSE((StreamKeys{1, "block", 5, key, 33, key, 16}.isValid(33)));
    EXPECT_FALSE((StreamKeys{1, "block", 5, key, 16, key, -1}.isValid(33)));
}

TEST(PacedVideo, HoldsTheFirstSecondAndThenKeepsThePace)
{
    PacedVideo video;
    std::vector<char> frame(100);
    video.setFrameRates({50, 0});
    video.choose(0);
    video.choose(1); // not known: the pace stays
    const auto firstArrival = steady_clock::now();
    for (int i = 0; i < 50; ++i)
        video.put(i, i == 0, "frame");
    EXPECT_EQ(video.take(frame.data()), 0);
    video.release();
    const int length = video.take(frame.data());
    EXPECT_TRUE(length == 0 || steady_clock::now() > firstArrival + seconds(1));
    video.put(50, false, "frame");
    if (length == 0) {
        ASSERT_EQ(video.take(frame.data()), 14);
    }
    EXPECT_EQ(std::string(frame.data(), 14), std::string(8, '\0') + "\1frame");

    auto start = steady_clock::now();
    for (int i = 1; i <= 50; ++i) {
        ASSERT_EQ(video.take(frame.data()), 14);
        EXPECT_EQ(frame[0], i);
        if (i == 25) // until then, more than half a second is left
            start = steady_clock::now();
    }
    EXPECT_GE(steady_clock::now() - start, milliseconds(25 * 19));
    video.put(51, false, "frame");
    video.hold();
    EXPECT_EQ(video.take(frame.data()), 0);
}

TEST(PacedVideo, LetsFewFramesWaitForASecondAtMost)
{
    PacedVideo video;
    video.release();
    std::vector<char> frame(100);
    const auto start = steady_clock::now();
    video.put(0, true, "frame");
    while (video.take(frame.data()) == 0)
        ASSERT_LT(steady_clock::now() - start, seconds(10));
    EXPECT_GE(steady_clock::now() - start, seconds(1));
}

TEST(PacedVideo, KeepsUpWithFastPlayback)
{
    PacedVideo video;
    video.setFrameRates({1, 0}); // a frame each second, of which ten come at once
    video.choose(0);
    video.release();
    for (int i = 0; i < 10; ++i)
        video.put(i, false, "frame");
    std::vector<char> frame(100);
    const auto start = steady_clock::now();
    for (int i = 0; i < 9; ++i)
        EXPECT_EQ(video.take(frame.data()), 14);
    EXPECT_LT(steady_clock::now() - start, seconds(4));
}
