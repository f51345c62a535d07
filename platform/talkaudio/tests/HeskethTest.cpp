/*
 * Tests the talk buffer through its public functions, from a simulated microphone to decoded
 * sound. Talk registers a callback that decodes each frame on the buffer's thread and wakes the
 * test waiting in soundUntil(). Some tests feed the microphone directly, while others run a sound
 * server of their own, whose devices they load and unload, and are skipped where it is not
 * installed.
 */
#include <Hesketh/Hesketh.h>
#include <PlatformMedia/AudioDecoder.h>
#include <Testbed/Microphone.h>
#include <Testbed/SoundServer.h>

#include <gtest/gtest.h>

#include <condition_variable>
#include <random>
#include <thread>

using namespace KESH;

namespace {

// A buffer whose frames are decoded as a camera would decode them.
class Talk
{
public:
    Talk(std::uint32_t codec, int sampleRate)
        : buffer(KQ_audio_buffer_init(sampleRate, codec)), m_sampleRate(sampleRate)
    {
        m_decoder = media::AudioDecoder::open({codec, {}, 0, 0, 0, sampleRate, 1}, sampleRate, 1);
        // Registered before the test starts the capture, so that no frame is missed and m_sound
        // begins at time 0.
        KQ_audio_buffer_set_record_cb(buffer, onFrame, this);
    }

    // Runs before the members are destroyed, so the decoder and the mutex still exist for the last
    // frame.
    ~Talk() { KQ_audio_buffer_uninit(buffer); }

    // The 200 ms that end at a time, once they have arrived.
    std::vector<std::int16_t> soundUntil(unsigned time)
    {
        // At 8000 Hz a time of 500 gives sample 4000, and the result is samples 2400 to 3999. The
        // time must be at least 200, or the range would begin before the sound.
        const std::size_t end = std::size_t(m_sampleRate) * time / 1000;
        std::unique_lock lock(m_mutex);
        // Empty after 30 seconds without enough sound, so that a silent buffer fails the test
        // instead of hanging it.
        if (!m_changed.wait_for(lock, std::chrono::seconds(30), [&] { return m_sound.size() >= end; }))
            return {};
        return {m_sound.begin() + end - m_sampleRate / 5, m_sound.begin() + end};
    }

    std::size_t sampleCount()
    {
        const std::lock_guard lock(m_mutex);
        return m_sound.size();
    }

    void *const buffer;

private:
    static void onFrame(unsigned char *data, int length, unsigned time, unsigned duration, int, void *user)
    {
        Talk &self = *static_cast<Talk *>(user);
        const std::lock_guard lock(self.m_mutex);
        EXPECT_LT(length, 10240);
        EXPECT_LT(duration, 300u);
        // The frame must start where the decoded sound ends, so a lost frame or a gap shows up
        // here.
        EXPECT_EQ(time, self.m_sound.size() * 1000 / self.m_sampleRate);
        // The decoder appends to m_sound, whose size is therefore the position in the talk.
        EXPECT_TRUE(self.m_decoder->decode(data, length, self.m_sound));
        self.m_changed.notify_all();
    }

    const int m_sampleRate;
    std::mutex m_mutex; // guards the decoder and the sound
    std::condition_variable m_changed;
    std::unique_ptr<media::AudioDecoder> m_decoder;
    std::vector<std::int16_t> m_sound;
};

double decibels(const std::vector<std::int16_t> &sound)
{
    // Unlike the buffer's own level this is not rounded. An empty sound gives NaN, which fails the
    // comparisons of the tests, so a timeout in soundUntil() is noticed.
    double energy = 0;
    for (const double sample : sound)
        energy += sample * sample;
    return 10 * std::log10(energy / sound.size());
}

// A talk that has begun, with the only microphone of a sound server.
class TalkThroughServer : public testing::Test
{
protected:
    void SetUp() override
    {
        if (!server.waitUntilReady())
            GTEST_SKIP() << "PulseAudio is not installed";
        server.command({"load-module", "module-null-source"});
        ASSERT_EQ(KQ_audio_buffer_start(talk.buffer, nullptr, nullptr), 0);
        // Waits for real sound, so that the tests begin with a running stream and not just an
        // opened device.
        ASSERT_FALSE(talk.soundUntil(300).empty());
    }

    // Declared before the talk and so destroyed after it: the capture ends while its server still
    // exists.
    testbed::SoundServer server;
    Talk talk{media::G711A, 8000};
};

} // namespace

TEST(TalkAudio, DeliversTheMicrophoneInEveryCodec)
{
    // The 48000 Hz entry also covers the larger capture block, and the others the smaller one.
    const std::pair<std::uint32_t, int> formats[] = {
        {media::Aac, 48000}, {media::G726, 16000}, {media::G711A, 8000}, {media::G711U, 8000}};
    for (const auto &[codec, rate] : formats) {
        SCOPED_TRACE(codec);
        testbed::feedMicrophone(testbed::tone(rate));
        Talk talk(codec, rate);
        ASSERT_EQ(KQ_audio_buffer_start(talk.buffer, nullptr, nullptr), 0);
        const std::vector<std::int16_t> sound = talk.soundUntil(500);
        // A sine with an amplitude of 10000 has a mean square of 50 million, which is 77 dB.
        EXPECT_NEAR(decibels(sound), 77, 1);
        // Counts the upward crossings of 1000, one for each period. 100 in 200 ms make 500 Hz, so
        // a wrong rate fails even if the level is right.
        int periods = 0;
        for (std::size_t i = 1; i < sound.size(); ++i)
            periods += sound[i - 1] < 1000 && sound[i] >= 1000;
        EXPECT_NEAR(periods, 100, 1);
        EXPECT_EQ(KQ_audio_buffer_get_recorder_audio_decibel(talk.buffer), 77);
        EXPECT_EQ(KQ_audio_buffer_stop(talk.buffer), 0);
        EXPECT_EQ(KQ_audio_buffer_get_recorder_audio_decibel(talk.buffer), 0);
    }
}

TEST(TalkAudio, RemovesTheEchoOfTheLoudspeaker)
{
    struct Loudspeaker final : AudioOutput
    {
        int sampleRate() const override { return 8000; }
        // One block for each block of the microphone, after the call that discards the past.
        std::vector<std::int16_t> takePlayed() override
        {
            // Calls 0 and 1 both return block 0, call 2 returns block 1, and so on. The limit of
            // 900 keeps the last range, which ends at sample 230656, within the 240000 of noise.
            const auto begin = noise.begin() + 256 * std::min(std::max(calls++ - 1, 0), 900);
            return {begin, begin + 256};
        }
        std::vector<std::int16_t> noise = std::vector<std::int16_t>(30 * 8000);
        int calls = 0;
    } loudspeaker;
    // Seeded by default, so each run has the same noise.
    std::minstd_rand random;
    std::vector<std::int16_t> echo(800); // 100 ms late
    for (std::int16_t &sample : loudspeaker.noise) {
        // From -8000 to 7999; the echo has half of that.
        sample = std::int16_t(int(random() % 16000) - 8000);
        echo.push_back(sample / 2);
    }
    testbed::feedMicrophone(echo);

    Talk talk(media::G711A, 8000);
    ASSERT_EQ(KQ_audio_buffer_start(talk.buffer, nullptr, &loudspeaker), 0);
    // Measures from 3.8 to 4 seconds, when the filter has had time to adapt to the echo.
    EXPECT_LT(decibels(talk.soundUntil(4000)), decibels(echo) - 10);
}

TEST(TalkAudio, ReportsAnUnknownCodecAndAMissingMicrophone)
{
    // Refused for its codec alone, before a microphone matters.
    EXPECT_EQ(KQ_audio_buffer_init(8000, media::Opus), nullptr);
    testbed::unplugMicrophone();
    void *const buffer = KQ_audio_buffer_init(8000, media::G711A);
    EXPECT_NE(KQ_audio_buffer_start(buffer, nullptr, nullptr), 0);
    testbed::feedMicrophone({});
    // The failed start has left no microphone behind, so the same buffer can try again.
    EXPECT_EQ(KQ_audio_buffer_start(buffer, nullptr, nullptr), 0);
    KQ_audio_buffer_uninit(buffer);
    // The handle is no longer in the registry, so it is refused without being dereferenced.
    EXPECT_NE(KQ_audio_buffer_start(buffer, nullptr, nullptr), 0);
}

TEST(TalkAudio, DoesNotTakeTheLoudspeakerForAMicrophone)
{
    testbed::SoundServer server;
    if (!server.waitUntilReady())
        GTEST_SKIP() << "PulseAudio is not installed";

    void *const buffer = KQ_audio_buffer_init(8000, media::G711A);
    // No source has been loaded yet, so a start that succeeds would have recorded something other
    // than a microphone.
    EXPECT_NE(KQ_audio_buffer_start(buffer, nullptr, nullptr), 0);
    server.command({"load-module", "module-null-source", "source_name=microphone"});
    EXPECT_EQ(KQ_audio_buffer_start(buffer, nullptr, nullptr), 0);
    KQ_audio_buffer_uninit(buffer);
}

TEST_F(TalkThroughServer, EndsWhenItsMicrophoneIsUnplugged)
{
    EXPECT_FALSE(KQ_audio_buffer_is_unplugged(talk.buffer));

    server.command({"unload-module", "module-null-source"});
    // The loss is noticed some time after the command, so the test polls for it.
    while (!KQ_audio_buffer_is_unplugged(talk.buffer))
        std::this_thread::yield();
    const std::size_t atEnd = talk.sampleCount();
    server.command({"load-module", "module-null-source"});
    Talk next(media::G711A, 8000);
    // The new source may take a moment to appear, and each failed start can be repeated.
    while (KQ_audio_buffer_start(next.buffer, nullptr, nullptr) != 0)
        std::this_thread::yield();
    // Half a second of sound on the second buffer gives the first one time to receive something
    // wrongly.
    EXPECT_FALSE(next.soundUntil(500).empty());
    EXPECT_EQ(talk.sampleCount(), atEnd) << "The sound server has connected the stream with something else.";

    // A stopped buffer has no microphone and so doesn't count as unplugged. The next start creates
    // a new one, whose flag is clear.
    KQ_audio_buffer_stop(talk.buffer);
    EXPECT_FALSE(KQ_audio_buffer_is_unplugged(talk.buffer));
    EXPECT_EQ(KQ_audio_buffer_start(talk.buffer, nullptr, nullptr), 0);
}

TEST_F(TalkThroughServer, DoesNotWaitForASoundServerThatHangs)
{
    server.hang();
    // One limit for both calls: neither the stop nor the failing start may wait for the server's
    // answer.
    const auto start = std::chrono::steady_clock::now();
    EXPECT_EQ(KQ_audio_buffer_stop(talk.buffer), 0);
    EXPECT_NE(KQ_audio_buffer_start(talk.buffer, nullptr, nullptr), 0);
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(8));

    server.stop();
    testbed::feedMicrophone({});
    // Once the server has gone, the same buffer must become usable again.
    while (KQ_audio_buffer_start(talk.buffer, nullptr, nullptr) != 0)
        std::this_thread::yield();
}
