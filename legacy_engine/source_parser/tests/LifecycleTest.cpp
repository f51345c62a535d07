/*
 * These tests check the calls of the parser rather than its frames: the codes for calls that come
 * too early, twice or with null, what is left after many short rounds, and calls from several
 * threads during Open and Close. They all play the same recording of 8 seconds.
 */
#include "Reader.h"

#include <Footage/Footage.h>
#include <Testbed/OpenResources.h>

#include <algorithm>
#include <atomic>
#include <fstream>
#include <thread>

using namespace testing;
using namespace std::chrono_literals;

namespace {

std::string recording()
{
    const std::string path = std::string(getenv("HOME")) + "/camera.raw";
    std::ofstream(path, std::ios::binary)
        << footage::rawStream(footage::video(footage::Scene::Yard), &footage::audio(footage::AudioCodec::Aac), 8000);
    return path;
}

} // namespace

TEST(Lifecycle, RefusesWhatItCannotDo)
{
    IWJ2Spliter *parser = nullptr;
    EXPECT_EQ(CreateSourceInstance(WJ2_SPLITTER_ID, nullptr), 2);
    EXPECT_EQ(CreateSourceInstance(7, &parser), 3);
    EXPECT_EQ(ReleaseSourceInstance(WJ2_SPLITTER_ID, nullptr), 2);
    ASSERT_EQ(CreateSourceInstance(WJ2_SPLITTER_ID, &parser), 0);

    WJ2ClipInfo clip;
    MWJ2MediaSourceController *control = nullptr;
    uint32_t size = 0;
    uint8_t buffer[16];
    EXPECT_EQ(parser->Open(nullptr), 1);
    EXPECT_EQ(parser->GetClipInfo(nullptr), 2);
    // Code 5 says that there is no data yet, as opposed to a wrong argument.
    EXPECT_EQ(parser->GetClipInfo(&clip), 5);
    EXPECT_EQ(parser->GetSourceControl(&control), 8);
    EXPECT_EQ(parser->GetConfig(WJ2_CFG_VIDEO_SPECIFIC_DATA, nullptr), 16396);
    EXPECT_EQ(parser->ReadAudioFrame(buffer, sizeof buffer, &size, nullptr, nullptr), 5);
    EXPECT_EQ(parser->SetConfig(0x500004E, "x"), 0);

    const std::string path = recording();
    EXPECT_EQ(parser->Open(path.c_str()), 13);
    // A parser that is already open refuses a second address.
    EXPECT_EQ(parser->Open(path.c_str()), 1);
    int result = 5;
    // Open returned before anything was read, so the thread needs some time until a frame is
    // there.
    while (result == 5)
        result = parser->ReadVideoFrame(buffer, sizeof buffer, &size, nullptr, nullptr, nullptr);
    // The frame does not fit into 16 bytes. The call fails and size tells how much room it needs.
    EXPECT_EQ(result, 2);
    EXPECT_GT(size, sizeof buffer);
    EXPECT_EQ(parser->Close(), 0);
    EXPECT_EQ(parser->Close(), 0);
    EXPECT_EQ(ReleaseSourceInstance(WJ2_SPLITTER_ID, parser), 0);
}

TEST(Lifecycle, QuickRoundsLeaveNothingBehind)
{
    const std::string path = recording();
    const auto play = [&](int rounds) {
        for (int round = 0; round < rounds; ++round) {
            Reader reader;
            // The rounds stop after 0, 10, 20 or 30 of the 120 frames, so closing meets a thread
            // that is still opening as well as one that is delivering.
            EXPECT_EQ(reader.read(path, [&] { return reader.video.size() >= size_t(round % 4) * 10; }), 0);
        }
    };
    // The first rounds make the allocations that happen once in a process, so they do not count as
    // leaks below.
    play(20);
    const long threads = testbed::threadCount(), descriptors = testbed::descriptorCount();
    const long memory = testbed::heapInUse();
    play(200);
    // A thread may vanish from the system's count a little after it was joined, so the check
    // allows it some time.
    EXPECT_TRUE(testbed::threadCountFallsTo(threads));
    EXPECT_EQ(testbed::descriptorCount(), descriptors);
    // For 200 rounds this allows 500 bytes each, less than a single kept frame buffer would
    // usually take.
    EXPECT_LT(testbed::heapInUse(), memory + 100000);
}

TEST(Lifecycle, AnyThreadMayCallWhileAnotherCloses)
{
    const std::string path = recording();
    Reader reader;
    std::atomic<bool> isDone{false};
    std::vector<std::thread> threads;
    // One thread reads video, one reads sound, and all three query and change settings. Their
    // results are ignored, since any code can be right at such a moment; the test is about crashes
    // and hangs.
    for (int i = 0; i < 3; ++i) {
        threads.emplace_back([&, i] {
            std::vector<uint8_t> buffer(1 << 20);
            while (!isDone) {
                uint32_t size = 0, time = 0, state = 0;
                int isKey = 0;
                WJ2ClipInfo clip;
                WJ2SpecificData data;
                MWJ2MediaSourceController *control = nullptr;
                if (i == 0)
                    reader.parser->ReadVideoFrame(buffer.data(), buffer.size(), &size, &time, nullptr, &isKey);
                if (i == 1)
                    reader.parser->ReadAudioFrame(buffer.data(), buffer.size(), &size, &time, nullptr);
                if (reader.parser->GetSourceControl(&control) == 0)
                    control->QueryStatus(&state, nullptr, nullptr);
                reader.parser->GetClipInfo(&clip);
                reader.parser->GetConfig(WJ2_CFG_VIDEO_SPECIFIC_DATA, &data);
                reader.set(WJ2_CFG_SPLITTER_HTTPS_CERT_FILE, path);
                reader.setTimeline({{1000, 2000}});
            }
        });
    }
    for (int round = 0; round < 50; ++round) {
        EXPECT_EQ(reader.parser->Open(path.c_str()), 13);
        // Waits of 0 to 4 ms let Close meet the fetch at different stages. Every third round also
        // has a seek under way.
        std::this_thread::sleep_for(round % 5 * 1ms);
        if (round % 3 == 0) {
            uint32_t time = 4000;
            reader.parser->Seek(&time);
        }
        EXPECT_EQ(reader.parser->Close(), 0);
    }
    // The threads use the reader by reference, so they are joined before it goes out of scope.
    isDone = true;
    for (std::thread &thread : threads)
        thread.join();
}
