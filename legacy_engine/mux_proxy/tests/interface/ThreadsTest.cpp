/*
 * Checks how a recorder ends: closed while other threads are inside its functions, closed from its
 * own progress callback, and opened and closed many times over. The tests use the fixture's clips
 * and folder but mostly open recorders of their own, because they close them in the middle of the
 * work. After closing, calls with the old handle have to be refused, callbacks have to stop, and
 * files, threads, descriptors and memory have to be in order.
 */
#include "RecorderTest.h"

#include <Testbed/OpenResources.h>

#include <atomic>
#include <fstream>
#include <thread>

using namespace kesh;

namespace {

#if defined(__SANITIZE_ADDRESS__) || defined(__SANITIZE_THREAD__)
// The sanitizers hold back freed memory to detect its later use, so the resident size grows even
// without a leak.
constexpr bool keepsFreedMemory = true;
#else
constexpr bool keepsFreedMemory = false;
#endif

long residentKilobytes()
{
    long total = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> total >> resident;
    // The second number in statm counts resident pages, taken here as 4 kB each: 2500 pages give
    // 10000.
    return resident * 4;
}

} // namespace

TEST_F(RecorderTest, CanBeClosedWhileOtherThreadsCallIt)
{
    const std::string raw = folder + "/raw";
    // The temporary stream is closed at the end of this statement, so the whole file is on disk
    // before a thread converts it.
    std::ofstream(raw, std::ios::binary) << footage::rawStream(video, &sound, 600000);
    for (int round = 0; round < 5; ++round) {
        void *const shared = KQ_mp4mux_proxy_init();
        const StreamDataCallback to = *KQ_mp4mux_proxy_getcb(shared);
        std::atomic<bool> isClosed{false}, isLate{false};
        struct Watch
        {
            std::atomic<bool> &isClosed, &isLate;
        } watch{isClosed, isLate};
        KQ_mp4mux_proxy_set_av_type(shared, MP4MUX_AUDIO_AAC, MP4MUX_VIDEO_H264);
        KQ_mp4mux_proxy_setlibrary(shared, folder.c_str());
        KQ_mp4mux_proxy_set_callback(
            shared,
            [](int, void *user) {
                // Runs on the recorder's behalf at any moment, hence the atomics. A call that gets
                // here after uninit has returned marks the round as failed.
                if (static_cast<Watch *>(user)->isClosed)
                    static_cast<Watch *>(user)->isLate = true;
            },
            &watch);
        push(to, true, video.config);
        push(to, false, sound.config);

        std::atomic<int> recorded{0};
        const auto deliver = [&](const footage::Clip &clip, bool isVideo) {
            for (uint64_t i = 0; !isClosed; ++i) {
                const footage::Frame &frame = clip.frameAt(i);
                // Counts accepted packets only. Between uninit and isClosed the threads go on
                // calling with a closed handle, and those packets have to be refused without harm.
                recorded += push(to, isVideo, frame.data, frame.isKey, uint32_t(clip.timeOf(i))) == 0;
            }
        };
        std::vector<std::thread> threads;
        threads.emplace_back([&] { deliver(video, true); });
        threads.emplace_back([&] { deliver(sound, false); });
        threads.emplace_back([&] {
            while (!isClosed) {
                KQ_mp4mux_proxy_startrecord(shared);
                std::this_thread::yield();
                KQ_mp4mux_proxy_stoprecord(shared);
            }
        });
        threads.emplace_back([&] {
            while (!isClosed)
                KQ_mp4mux_proxy_startgildry(shared, raw.c_str(), (folder + "/converted.mp4").c_str());
        });
        // Makes sure that the packet threads are well under way before the recorder is closed. If
        // no packets were accepted, this would wait forever.
        while (recorded < 2000)
            std::this_thread::yield();
        // Closing has to come before the flag. The other way round, the threads would stop calling
        // too early and a callback still allowed would count as late.
        KQ_mp4mux_proxy_uninit(shared);
        isClosed = true;
        // Joined before the result is read and before the variables that the threads use go out of
        // scope.
        for (std::thread &thread : threads)
            thread.join();
        EXPECT_FALSE(isLate);
    }
    // Not an MP4 file, so it must not be among those checked below.
    std::filesystem::remove(raw);
    for (const std::string &file : files()) {
        // Closing at a bad moment may leave an empty file, but one with any content has to hold a
        // picture.
        if (std::filesystem::file_size(file) > 0) {
            EXPECT_GT(footage::countVideoFrames(file), 0) << file;
        }
    }
}

TEST_F(RecorderTest, MayBeClosedByItsOwnCallback)
{
    struct Closer
    {
        void *recorder;
        int calls;
    } closer{recorder, 0};
    KQ_mp4mux_proxy_set_av_type(recorder, MP4MUX_AUDIO_AAC, MP4MUX_VIDEO_H264);
    KQ_mp4mux_proxy_set_callback(
        recorder,
        [](int, void *user) {
            auto &self = *static_cast<Closer *>(user);
            ++self.calls;
            // Closes the recorder while it is still busy with this call. The fixture's destructor
            // closes the same handle again, which merely answers 0.
            KQ_mp4mux_proxy_uninit(self.recorder);
        },
        &closer);
    push(stream, true, video.config);
    KQ_mp4mux_proxy_startrecord(recorder);
    EXPECT_EQ(push(stream, true, video.frames[0].data, true, 0), 0);
    EXPECT_EQ(push(stream, true, video.frames[1].data, false, 67), 0);
    // The handle is closed by now, so the third picture is refused and the file keeps two.
    EXPECT_EQ(push(stream, true, video.frames[2].data, false, 133), 1);
    EXPECT_EQ(closer.calls, 1);
    ASSERT_EQ(files().size(), 1u);
    EXPECT_EQ(footage::countVideoFrames(files()[0]), 2);
}

TEST_F(RecorderTest, LeavesNothingBehind)
{
    const Camera camera{&video, &footage::audio(footage::AudioCodec::G711A)};
    const auto record = [&](int rounds) {
        for (int round = 0; round < rounds; ++round) {
            void *const other = KQ_mp4mux_proxy_init();
            const StreamDataCallback to = *KQ_mp4mux_proxy_getcb(other);
            KQ_mp4mux_proxy_set_av_type(other, MP4MUX_AUDIO_G711A, MP4MUX_VIDEO_H264);
            KQ_mp4mux_proxy_setlibrary(other, (folder + "/round.mp4").c_str());
            camera.configure(to);
            KQ_mp4mux_proxy_startrecord(other);
            camera.play(to, 0, 500, 0);
            // Closed without stoprecord, so closing alone has to end the recording and release
            // what it holds.
            KQ_mp4mux_proxy_uninit(other);
        }
    };
    // The first rounds fill caches and load what is loaded once, so that the measurements below do
    // not count it as a leak.
    record(20);
    const long threads = testbed::threadCount(), descriptors = testbed::descriptorCount();
    const long memory = residentKilobytes();
    record(200);
    EXPECT_TRUE(testbed::threadCountFallsTo(threads));
    EXPECT_EQ(testbed::descriptorCount(), descriptors);
    // 2000 kB over 200 rounds allows less than 10 kB for each.
    EXPECT_TRUE(keepsFreedMemory || residentKilobytes() < memory + 2000);
}
