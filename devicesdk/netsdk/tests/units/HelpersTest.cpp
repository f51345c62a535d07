#include "helpers/CAdpcm.h"
#include "helpers/CAes.h"
#include "helpers/Md5.h"
#include "helpers/MediaQueue.h"
#include "helpers/RingBuffer.h"
#include "helpers/Threads.h"
#include "protocol/Alaw.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <numeric>
#include <thread>
#include <vector>

using namespace netsdk;

namespace {

std::vector<std::uint8_t> fromHex(std::string_view text)
{
    std::vector<std::uint8_t> bytes;
    for (std::size_t i = 0; i < text.size(); i += 2)
        bytes.push_back(std::uint8_t(std::stoi(std::string(text.substr(i, 2)), nullptr, 16)));
    return bytes;
}

std::vector<std::int16_t> tone(std::size_t count, double amplitude)
{
    std::vector<std::int16_t> samples(count);
    for (std::size_t i = 0; i < count; ++i)
        samples[i] = std::int16_t(amplitude * std::sin(double(i) * 0.35));
    return samples;
}

double signalToNoise(const std::vector<std::int16_t> &original, const std::vector<std::int16_t> &copy)
{
    double signal = 0, noise = 0;
    for (std::size_t i = 0; i < original.size(); ++i) {
        signal += double(original[i]) * original[i];
        noise += std::pow(double(original[i]) - copy[i], 2);
    }
    return 10 * std::log10(signal / noise);
}

} // namespace

TEST(RingBuffer, KeepsBytesInOrderAcrossItsEndAndTheCountersWrap)
{
    std::array<std::uint8_t, 16> storage{};
    RingBuffer ring;
    ring_init(ring, storage.size(), storage.data());
    ring.read_count = ring.write_count = 0xFFFFFFF0u;

    std::uint8_t next = 0, expected = 0;
    for (int round = 0; round < 100; ++round) {
        std::array<std::uint8_t, 7> bytes;
        std::iota(bytes.begin(), bytes.end(), next);
        next = std::uint8_t(next + bytes.size());
        EXPECT_EQ(ring_free(ring), 15u);
        EXPECT_EQ(ring_put(ring, bytes.data(), bytes.size()), 7u);
        EXPECT_EQ(ring_used(ring), 7u);

        EXPECT_EQ(ring_get(ring, nullptr, 2), 2u);
        std::array<std::uint8_t, 16> taken;
        ASSERT_EQ(ring_get(ring, taken.data(), taken.size()), 5u);
        for (int i = 0; i < 5; ++i)
            ASSERT_EQ(taken[i], std::uint8_t(expected + 2 + i)) << "round " << round;
        expected = next;
    }
}

TEST(MediaQueue, DropsWhatIsOldWhenFullAndRefusesWhatNeverFits)
{
    MediaQueue queue(64);
    char taken[64];
    EXPECT_TRUE(queue.putRecord({"first ", "record"}));
    EXPECT_TRUE(queue.putRecord({"second record"}));
    EXPECT_EQ(queue.takeRecord(taken, sizeof taken), 12u);
    EXPECT_EQ(std::string_view(taken, 12), "first record");

    EXPECT_TRUE(queue.putRecord({std::string(50, 'x')}));
    EXPECT_EQ(queue.recordCount(), 1u);
    EXPECT_FALSE(queue.putRecord({std::string(60, 'y')}));
    EXPECT_EQ(queue.takeRecord(taken, 49, true), 0u);
    EXPECT_EQ(queue.takeRecord(taken, 10), 50u);
    EXPECT_EQ(queue.takeRecord(taken, sizeof taken), 0u);
}

TEST(MediaQueue, StopsAWaitingThread)
{
    MediaQueue queue(64);
    Worker worker("waiting");
    ASSERT_TRUE(worker.start([&] { queue.waitFor(1, worker.isRunning()); }, [&] { queue.wake(); }));
    EXPECT_TRUE(worker.stop());
}

TEST(Worker, RunsOnceAtATimeAndAgainAfterItsEnd)
{
    Worker worker("worker");
    std::atomic<int> starts = 0;
    const auto untilStopped = [&] {
        ++starts;
        while (worker.isRunning())
            worker.sleep(60'000);
    };
    std::vector<std::thread> owners;
    for (int i = 0; i < 4; ++i) {
        owners.emplace_back([&] {
            for (int round = 0; round < 50; ++round) {
                worker.start(untilStopped);
                worker.stop();
            }
        });
    }
    for (std::thread &owner : owners)
        owner.join();
    EXPECT_GE(starts, 1);
    EXPECT_FALSE(worker.stop());

    std::atomic<bool> hasRun = false;
    ASSERT_TRUE(worker.start([&] { hasRun = true; }));
    while (!hasRun || !worker.start([] {})) // the first has yet to end
        std::this_thread::yield();
    EXPECT_TRUE(worker.stop());
}

TEST(CAdpcm, CodesPairsWithTheFirstSampleInTheHighHalf)
{
    const std::vector<std::int16_t> samples = tone(321, 8000);
    std::vector<std::uint8_t> codes(161);
    CAdpcm coder;
    coder.encode(samples.data(), samples.size() * 2 + 1, codes.data()); // half a sample more does not count
    EXPECT_EQ(codes.back() & 15, 0);

    std::vector<std::int16_t> decoded(322);
    EXPECT_EQ(coder.decode(codes.data(), codes.size(), decoded.data()), decoded.size());
    EXPECT_GT(signalToNoise(samples, decoded), 15);

    // By hand: code 9 moves down by 7 * 1 / 4 + 7 / 8 = 1, code 10 by 7 * 2 / 4 + 0 = 3.
    const std::uint8_t byte = 0x9A;
    coder.reset_decoder();
    coder.decode(&byte, 1, decoded.data());
    EXPECT_EQ(decoded[0], -1);
    EXPECT_EQ(decoded[1], -4);
}

TEST(CAes, GivesTheStandardVectorsForEachKeyLength)
{
    // NIST SP 800-38A, F.2: the first two blocks.
    const auto plain = fromHex("6bc1bee22e409f96e93d7e117393172aae2d8a571e03ac9c9eb76fac45af8e51");
    const auto iv = fromHex("000102030405060708090a0b0c0d0e0f");
    const struct
    {
        const char *key;
        const char *encrypted;
    } cases[] = {
        {"2b7e151628aed2a6abf7158809cf4f3c", "7649abac8119b246cee98e9b12e9197d5086cb9b507219ee95db113a917678b2"},
        {"8e73b0f7da0e6452c810f32b809079e562f8ead2522c6b7b",
         "4f021db243bc633d7178183a9fa071e8b4d9ada9ad7dedf4e5e738763f69145a"},
        {"603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4",
         "f58c4c04d6e5f1ba779eabfb5f7bfbd69cfc4e967edb808d679f777bc6702c7d"}};
    for (const auto &[keyText, encryptedText] : cases) {
        const auto key = fromHex(keyText);
        const CAes aes(int(key.size() * 8));
        std::size_t length = 0;
        const auto encrypted = aes.encrypt_cbc(plain.data(), plain.size(), key.data(), iv.data(), length);
        ASSERT_EQ(length, plain.size());
        EXPECT_EQ(std::vector(encrypted.get(), encrypted.get() + length), fromHex(encryptedText));
        const auto decrypted = aes.decrypt_cbc(encrypted.get(), length, key.data(), iv.data());
        EXPECT_EQ(std::vector(decrypted.get(), decrypted.get() + length), plain);
    }
    EXPECT_THROW(CAes(100), std::invalid_argument);
}

TEST(CAes, FillsTheLastBlockWithZeros)
{
    const std::vector<std::uint8_t> key(16, 1), iv(16, 2), plain(17, 3);
    std::size_t length = 1;
    CAes(128).encrypt_cbc(plain.data(), 0, key.data(), iv.data(), length);
    EXPECT_EQ(length, 0u);
    const auto encrypted = CAes(128).encrypt_cbc(plain.data(), plain.size(), key.data(), iv.data(), length);
    ASSERT_EQ(length, 32u);
    const auto decrypted = CAes(128).decrypt_cbc(encrypted.get(), length, key.data(), iv.data());
    std::vector<std::uint8_t> expected = plain;
    expected.resize(32);
    EXPECT_EQ(std::vector(decrypted.get(), decrypted.get() + length), expected);
}

TEST(Md5, HashesAMessageInPieces)
{
    Md5Context context;
    md5_init(context);
    md5_update(context, "message ", 8);
    md5_update(context, "digest", 6);
    std::array<std::uint8_t, 16> digest;
    md5_final(digest.data(), context);
    EXPECT_EQ(std::vector(digest.begin(), digest.end()), fromHex("f96b697d7cb7938d525a2f31aaf161d0"));
}

TEST(Alaw, GivesTheStandardCodesAndSamples)
{
    const struct
    {
        std::int16_t sample;
        std::uint8_t code;
        std::int16_t decoded;
    } cases[] = {{0, 0xD5, 8},       {-1, 0x55, -8},       {100, 0xD3, 104},     {-100, 0x53, -104},
                 {1000, 0xFA, 1008}, {-5000, 0x06, -4992}, {32767, 0xAA, 32256}, {-32768, 0x2A, -32256}};
    for (const auto &[sample, code, decoded] : cases) {
        std::uint8_t byte = 0;
        std::int16_t back = 0;
        EXPECT_EQ(alaw_encode_buffer(&sample, 1, &byte), 1);
        EXPECT_EQ(byte, code) << sample;
        EXPECT_EQ(alaw_decode_buffer(&back, &byte, 1), 1);
        EXPECT_EQ(back, decoded) << sample;
    }
    EXPECT_EQ(alaw_decode_buffer(nullptr, nullptr, 1), 0);
}
