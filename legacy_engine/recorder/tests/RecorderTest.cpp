/*
 * Drives the recorder through its plugin interface and judges it by the sound that a Host decodes
 * from its frames. A typical test feeds the microphone, makes a Host, calls create and Record,
 * waits for sound and checks its peak, pitch or frame durations. Others look at result codes, at
 * the trace on stderr, or at calls from several threads. The plain numbers expected from calls are
 * values of Result.
 */
#include "Host.h"

#include <Drosk/AudioRenderInterface.h>
#include <Testbed/Microphone.h>
#include <Testbed/OpenResources.h>
#include <Testbed/SoundServer.h>

#include <gmock/gmock.h>

#include <atomic>
#include <random>
#include <thread>

using namespace testing;

namespace {

struct Recorder : Test
{
    // PulseAudio clients find their server through this variable, so a path that leads nowhere
    // keeps the machine's own sound server out of the tests.
    Recorder() { setenv("PULSE_SERVER", "/nonexistent", 1); }
};

// A player's audio output, as far as a recorder uses it.
struct AudioOutput final : vosk::IVoskAudioRenderInterface
{
    int Initialize(const vosk::_tag_audio_info *, vosk::CVoskDemuxerMgr *, vosk::CVoskTimeMgr *) override { return 0; }
    int Uninitialize() override { return 0; }
    int Play() override { return 0; }
    int Pause() override { return 0; }
    int Stop() override { return 0; }
    int GetVolume(int *) override { return 0; }
    int RegisterPlayCallback(vosk::IAudioPlayCallback *callback) override
    {
        listener = callback;
        return 0;
    }
    // The option takes an untyped pointer, so the address has to be that of the interface before
    // its type is lost.
    void *handle() { return static_cast<vosk::IVoskAudioRenderInterface *>(this); }

    std::atomic<vosk::IAudioPlayCallback *> listener{nullptr};
};

} // namespace

TEST_F(Recorder, HandsOutTheMicrophonesSoundInEveryCodec)
{
    const struct
    {
        uint32_t codec, sampleRate, channels;
        // An AAC frame holds 1024 samples, which last 64 ms at 16000 Hz but 21.33 ms at 48000 Hz,
        // hence the mix of 21 and 22.
        std::vector<uint32_t> durations;
    } cases[] = {
        {media::Aac, 48000, 1, {21, 21, 21, 22, 21, 21, 21, 22}},
        {media::Aac, 16000, 2, {64, 64}},
        {media::Pcm, 16000, 1, {120, 120}},
        {media::G711A, 8000, 1, {120, 120}},
        {media::G711U, 8000, 2, {120, 120}},
        {media::G726, 8000, 1, {256}},
        {media::Opus, 16000, 1, {20, 20}},
    };
    for (const auto &test : cases) {
        SCOPED_TRACE(testing::Message() << std::hex << test.codec << std::dec << " at " << test.sampleRate);
        std::vector<int16_t> fed;
        for (const int16_t sample : testbed::tone(int(test.sampleRate)))
            fed.insert(fed.end(), test.channels, sample);
        testbed::feedMicrophone(fed);
        Host host(test.codec, test.sampleRate, test.channels);
        ASSERT_EQ(host.create(), 0);
        ASSERT_EQ(host.recorder->Record(), 0);
        const std::vector<int16_t> sound = host.record(600);
        uint32_t level = 0;
        EXPECT_EQ(host.recorder->GetConfig(WJ2_CFG_GET_AUDIO_LEVEL, &level), 0);
        EXPECT_NEAR(level, 77, 3);
        EXPECT_EQ(host.recorder->Stop(), 0);

        // Counts where the first channel rises through zero, comparing samples one frame apart.
        // 100 periods in the 200 ms that record returns make a tone of 500 Hz.
        int periods = 0;
        for (size_t i = test.channels; i < sound.size(); i += test.channels)
            periods += sound[i - test.channels] < 0 && sound[i] >= 0;
        EXPECT_NEAR(periods, 100, 2);
        // Keeps only the first frames. Had fewer come, resize would add zeros and the comparison
        // would fail.
        host.durations.resize(test.durations.size());
        EXPECT_EQ(host.durations, test.durations);
    }
}

TEST_F(Recorder, RecordsAgainAfterPauseStopAndCreate)
{
    testbed::feedMicrophone(testbed::tone(8000));
    Host host;
    EXPECT_EQ(host.recorder->Record(), 5);
    uint32_t timespan = 50;
    EXPECT_EQ(host.recorder->SetConfig(WJ2_CFG_RECORDER_AUDIO_FRAME_TIMESPAN, &timespan), 0);
    // Values outside the range are answered with 0 too, but the 50 set before stays in force, as
    // the durations show below.
    for (const uint32_t refused : {49u, 501u}) {
        timespan = refused;
        EXPECT_EQ(host.recorder->SetConfig(WJ2_CFG_RECORDER_AUDIO_FRAME_TIMESPAN, &timespan), 0);
    }
    for (const auto end : {&IWJ2Recorder::Pause, &IWJ2Recorder::Stop, &IWJ2Recorder::Close}) {
        ASSERT_EQ(host.create(), 0);
        for (int round = 0; round < 2; ++round) {
            ASSERT_EQ(host.recorder->Record(), 0);
            ASSERT_EQ(host.recorder->Record(), 0);
            EXPECT_GT(peak(host.record(300)), 5000);
            EXPECT_EQ((host.recorder->*end)(), 0);
            // Read without the mutex, since the call above has waited for the last frame.
            const size_t received = host.sound.size();
            // Longer than a frame of 50 ms, so that one still on its way would be noticed.
            std::this_thread::sleep_for(std::chrono::milliseconds(70));
            EXPECT_EQ(host.sound.size(), received);
            EXPECT_EQ((host.recorder->*end)(), 0);
            // After Close, a second round would need another create first.
            if (end == &IWJ2Recorder::Close)
                break;
        }
        EXPECT_THAT(host.durations, Each(50));
    }
    // Host::create would set the clip anew, so Create is called directly.
    EXPECT_EQ(host.recorder->Create("talk.aac"), 0) << "Close has forgotten the clip";
    EXPECT_EQ(host.recorder->Record(), 5);
}

TEST_F(Recorder, SuppressesTheNoiseOfOneChannelBesideTheSoundOfAnother)
{
    std::minstd_rand random;
    std::vector<int16_t> fed;
    // A second takes 32000 values, so 3200 are 100 ms: values 3200 to 6399 carry the tone on the
    // left and the next 6400 are silent there, while the right gets noise from -300 to 299
    // throughout.
    for (const int16_t sample : testbed::tone(16000)) {
        const bool isBeeping = fed.size() / 3200 % 3 == 1; // for 100 of 300 ms
        fed.insert(fed.end(), {isBeeping ? sample : int16_t(0), int16_t(int(random() % 600) - 300)});
    }
    testbed::feedMicrophone(fed);
    Host host(media::Pcm, 16000, 2);
    ASSERT_EQ(host.create(), 0);
    ASSERT_EQ(host.recorder->Record(), 0);
    const std::vector<int16_t> sound = host.record(2000);
    std::vector<int16_t> left, right;
    for (size_t i = 0; i < sound.size(); ++i)
        (i % 2 ? right : left).push_back(sound[i]);
    EXPECT_GT(peak(left), 5000);
    // The noise goes in with peaks near 300, so less than a fifth of it may be left.
    EXPECT_LT(peak(right), 60);
}

TEST_F(Recorder, BoostsTheSoundWhileAPlayerIsAttached)
{
    testbed::feedMicrophone(testbed::tone(8000));
    // Declared outside the Host's block, because the recorder still unregisters from its output
    // when the Host ends.
    AudioOutput output, next;
    float boost = 1000;
    {
        Host host(media::Pcm);
        EXPECT_EQ(host.recorder->SetConfig(WJ2_CFG_RECORDER_AUDIO_BOOST_MULTIPLE, &boost), 0);
        ASSERT_EQ(host.create(), 0);
        ASSERT_EQ(host.recorder->Record(), 0);
        // The multiple of 1000 has no effect as long as no output is attached.
        EXPECT_LT(peak(host.record(500)), 11000);

        EXPECT_EQ(host.recorder->SetConfig(WJ2_CFG_RECORDER_AUDIO_OUTPUT_ECHO, output.handle()), 0);
        // The boosted samples hit the limits of 16 bits. The peak may even be 32768, when the
        // lowest value occurs.
        EXPECT_GE(peak(host.record(500)), INT16_MAX);
        // The player says that its output goes away. The recorder has to unregister itself, and
        // the boost ends.
        output.listener.load()->OnAudioOutputRelease();
        EXPECT_EQ(output.listener, nullptr);
        EXPECT_LT(peak(host.record(500)), 11000);

        host.recorder->SetConfig(WJ2_CFG_RECORDER_AUDIO_OUTPUT_ECHO, output.handle());
        host.recorder->SetConfig(WJ2_CFG_RECORDER_AUDIO_OUTPUT_ECHO, next.handle());
        EXPECT_EQ(output.listener, nullptr);
        EXPECT_NE(next.listener, nullptr);
        // Neither output nor multiple is set again, so both have to outlast another Create. It is
        // Stop that detaches the output.
        ASSERT_EQ(host.create(), 0);
        ASSERT_EQ(host.recorder->Record(), 0);
        EXPECT_GE(peak(host.record(500)), INT16_MAX);
        host.recorder->Stop();
        EXPECT_EQ(next.listener, nullptr);

        // Attached while nothing is recorded, so that only the end of the Host is left to detach
        // it.
        host.recorder->SetConfig(WJ2_CFG_RECORDER_AUDIO_OUTPUT_ECHO, next.handle());
        EXPECT_NE(next.listener, nullptr);
    }
    EXPECT_EQ(next.listener, nullptr);
}

TEST_F(Recorder, RefusesWhatItCannotRecord)
{
    const struct
    {
        uint32_t codec, sampleRate, channels;
        int result;
    } cases[] = {
        {0x616D726E, 8000, 1, 8}, // "amrn"
        {0x696D6161, 8000, 1, 8}, // "imaa"
        {media::Aac, 0, 1, 8},
        {media::Aac, 1000000, 1, 8},
        {media::Pcm, 4000000000, 1, 8},
        {media::Pcm, 70000, 1, 8449},
        {media::Pcm, 8000, 0, 1},
        {media::Pcm, 8000, 9, 8449},
        {media::Pcm, 8000, 4000000000, 8},
    };
    testbed::feedMicrophone({});
    // One Host serves all cases. Its decoder stays set for G.711 at 8000 Hz, which does not
    // matter, as no case gets as far as a frame.
    Host host;
    for (const auto &test : cases) {
        host.audio = {test.codec, 0, test.channels, 16, 0, test.sampleRate, {}};
        EXPECT_EQ(host.create(), test.result) << test.codec << ' ' << test.sampleRate << ' ' << test.channels;
        // A refused Create must not leave a recorder that can start.
        EXPECT_EQ(host.recorder->Record(), 5);
    }
    host.audio = {media::Pcm, 0, 1, 16, 0, 8000, {}};
    testbed::unplugMicrophone();
    EXPECT_EQ(host.create(), 8449);

    ClipInfo video{};
    video.hasVideo = 1;
    host.recorder->SetClipInfo(&video);
    EXPECT_EQ(host.recorder->Create(nullptr), 1);
    EXPECT_EQ(host.recorder->SetCallback([](EncodedFrameInfo *, void *) {}, nullptr), 2);
    EXPECT_EQ(host.recorder->SetConfig(WJ2_CFG_RECORDER_AUDIO_BOOST_MULTIPLE, nullptr), 2);
    EXPECT_EQ(host.recorder->SetConfig(1, &video), 4);
    EXPECT_EQ(host.recorder->GetConfig(1, &video), 4);

    // Starts with a valid pointer, so that the null below can only come from CreateInstance.
    IWJ2Recorder *none = host.recorder;
    EXPECT_EQ(host.plugin->CreateInstance(1, 0, &none), 4);
    EXPECT_EQ(none, nullptr);
    // The type is refused before the recorder is touched, so ~Host can still release it.
    EXPECT_EQ(host.plugin->ReleaseInstance(1, 0, host.recorder), 4);
    EXPECT_EQ(host.plugin->IsTypeSupported(1), 4);
    EXPECT_EQ(WJ_GetPlugin(nullptr), 2);
}

TEST_F(Recorder, TracesTheContainerThatAPathAsksFor)
{
    const std::pair<const char *, const char *> cases[] = {
        {"ARTP://", "0x61727470"},  {"utcp://host/clip.mp4", "0x74637061"},
        {"clip.MP4", "0x6d703420"}, {"file://a.3gp", "0x33677020"},
        {"amp4", "0x6d703420"},     {"artp://host/x", "0x4006"},
        {".wav", "0x77617620"},     {"a.m", "0x4006"},
    };
    setenv("DORVIK_LEGACY_TRACE", "1", 1);
    Host host;
    for (const auto &[path, type] : cases) {
        testing::internal::CaptureStderr();
        host.recorder->Create(path);
        // The line break at the end pins the whole number, so a longer one that begins alike does
        // not match.
        EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr(std::string("LoadMuxer res=") + type + '\n'))
            << path;
    }
}

TEST_F(Recorder, TakesTheNewMicrophoneAfterOneWasUnplugged)
{
    testbed::SoundServer server;
    if (!server.waitUntilReady())
        GTEST_SKIP() << "PulseAudio is not installed";

    // Made after the server, so it is destroyed first, while the server still exists.
    Host host;
    const auto recordUntilItReturns = [&](int result) {
        while (host.recorder->Record() != result)
            std::this_thread::yield();
    };
    EXPECT_EQ(host.create(), 8449);
    server.command({"load-module", "module-null-source", "source_name=first"});
    ASSERT_EQ(host.create(), 0);
    recordUntilItReturns(0); // a busy sound server may respond too late at first
    EXPECT_FALSE(host.record(300).empty());

    // No Create follows from here on: Record itself has to report the lost microphone and later
    // open the new one.
    server.command({"unload-module", "module-null-source"});
    recordUntilItReturns(8449);
    server.command({"load-module", "module-null-source", "source_name=second"});
    recordUntilItReturns(0);
    EXPECT_FALSE(host.record(300).empty());
}

TEST_F(Recorder, IsClosedWhileOtherThreadsUseIt)
{
    testbed::feedMicrophone(testbed::tone(8000));
    Host host;
    // Runs inside the frame callback, which Close waits for. If these calls needed a lock that
    // Close holds meanwhile, the test would hang.
    host.onSound = [&] {
        uint32_t level = 0;
        host.recorder->GetConfig(WJ2_CFG_GET_AUDIO_LEVEL, &level);
        float boost = 2;
        host.recorder->SetConfig(WJ2_CFG_RECORDER_AUDIO_BOOST_MULTIPLE, &boost);
    };
    std::atomic<bool> isOver{false};
    std::vector<std::thread> threads;
    const auto repeat = [&](int (IWJ2Recorder::*call)(), int interval) {
        // The method and the interval are copied, since repeat returns while the thread runs on.
        threads.emplace_back([=, &host, &isOver] {
            while (!isOver) {
                (host.recorder->*call)();
                std::this_thread::sleep_for(std::chrono::milliseconds(interval));
            }
        });
    };
    // These two start the recording after each create below and resume it after Pause and Stop;
    // the main thread does not call Record itself.
    repeat(&IWJ2Recorder::Record, 1);
    repeat(&IWJ2Recorder::Record, 2);
    repeat(&IWJ2Recorder::Pause, 300);
    repeat(&IWJ2Recorder::Stop, 400);
    for (int round = 0; round < 10; ++round) {
        EXPECT_EQ(host.create(), 0);
        EXPECT_TRUE(host.waitFor([&] { return !host.sound.empty(); }));
        EXPECT_EQ(host.recorder->Close(), 0);
        // Needs no lock: after Close, the other threads' calls of Record fail until the next
        // create.
        host.sound.clear();
    }
    // The threads use the host, so they have to end before it is destroyed.
    isOver = true;
    for (std::thread &thread : threads)
        thread.join();
}

TEST_F(Recorder, TellsTheLevelUntilTheLastFrame)
{
    testbed::feedMicrophone(testbed::tone(8000));
    Host host;
    std::atomic<bool> isClosing{false};
    std::atomic<int> withoutLevel{0};
    host.onSound = [&] {
        // Close() waits for this frame.
        const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(isClosing ? 300 : 0);
        do {
            // Stays as it is when GetConfig writes no level, which then counts as a miss.
            uint32_t level = UINT32_MAX;
            host.recorder->GetConfig(WJ2_CFG_GET_AUDIO_LEVEL, &level);
            withoutLevel += level == UINT32_MAX;
        } while (std::chrono::steady_clock::now() < end);
    };
    ASSERT_EQ(host.create(), 0);
    ASSERT_EQ(host.recorder->Record(), 0);
    size_t frames = 0;
    EXPECT_TRUE(host.waitFor([&] { return (frames = host.durations.size()) > 0; }));
    isClosing = true;
    // The next frame may have looked at isClosing before it was set, so the one after it is
    // awaited. That one keeps asking for the level for 300 ms, while Close runs.
    EXPECT_TRUE(host.waitFor([&] { return host.durations.size() > frames + 1; }));
    EXPECT_EQ(host.recorder->Close(), 0);
    EXPECT_EQ(withoutLevel, 0);
}

TEST_F(Recorder, LeavesNothingBehindAfter200Rounds)
{
    testbed::feedMicrophone({});
    const auto run = [](int rounds) {
        // The Host ends while it still records, so releasing the recorder has to clean up without
        // Stop or Close.
        for (int round = 0; round < rounds; ++round) {
            Host host(media::Aac, 16000);
            ASSERT_EQ(host.create(), 0);
            ASSERT_EQ(host.recorder->Record(), 0);
        }
    };
    // Lets whatever is allocated only once settle before anything is counted.
    run(20);
    const long threads = testbed::threadCount(), descriptors = testbed::descriptorCount();
    const long memory = testbed::heapInUse();
    run(200);
    EXPECT_TRUE(testbed::threadCountFallsTo(threads));
    EXPECT_EQ(testbed::descriptorCount(), descriptors);
    // Over 200 rounds, a leak of 500 bytes in each is enough to fail.
    EXPECT_LT(testbed::heapInUse(), memory + 100000);
}
