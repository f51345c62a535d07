/*
 * Plays the program that uses a recorder: it makes the plugin and the recorder, sets the clip, and
 * decodes the frames it is handed into one growing list of samples. Frames may arrive on another
 * thread than the test's, so one mutex guards the results and a condition variable wakes waiting
 * tests. A test calls create, then Record on the recorder, then record to wait for sound.
 */
#pragma once

#include <Cathold/Cathold.h>
#include <PlatformMedia/AudioDecoder.h>

#include <gtest/gtest.h>

#include <cmath>
#include <condition_variable>
#include <functional>
#include <mutex>

// Another program with a recorder. It decodes the frames.
class Host
{
public:
    explicit Host(uint32_t codec = media::G711A, uint32_t sampleRate = 8000, uint32_t channels = 1)
        : audio{codec, 0, channels, 16, 0, sampleRate, {}}
        , m_decoder(media::AudioDecoder::open(media::makeAudioFormat(codec, int(sampleRate), int(channels)),
                                              int(sampleRate), int(channels)))
    {
        EXPECT_EQ(WJ_GetPlugin(&plugin), 0);
        EXPECT_EQ(plugin->CreateInstance(WJ2_RECORDER_ID, 0, &recorder), 0);
        EXPECT_EQ(recorder->SetCallback(onFrame, this), 0);
    }
    // The recorder goes before the plugin that made it, and may still be recording.
    ~Host()
    {
        EXPECT_EQ(plugin->ReleaseInstance(WJ2_RECORDER_ID, 0, recorder), 0);
        EXPECT_EQ(WJ_ReleasePlugin(plugin), 0);
    }

    int create()
    {
        ClipInfo clip{};
        clip.hasAudio = 1;
        recorder->SetClipInfo(&clip);
        recorder->SetAudioInfo(&audio);
        return recorder->Create("talk.aac");
    }

    template <typename Condition>
    bool waitFor(Condition condition)
    {
        // The condition runs with the mutex held: it may read the results, but must not lock
        // again.
        std::unique_lock lock(m_mutex);
        return m_changed.wait_for(lock, std::chrono::seconds(30), condition);
    }

    // Waits for that much further sound, in ms, and returns its last 200 ms.
    std::vector<int16_t> record(size_t time)
    {
        const size_t second = audio.sampleRate * audio.channels;
        {
            const std::lock_guard lock(m_mutex);
            sound.clear();
        }
        if (!waitFor([&] { return sound.size() >= second * time / 1000; }))
            return {};
        const std::lock_guard lock(m_mutex);
        // At 16000 Hz and two channels, a fifth of a second is 6400 values. A time below 200 ms
        // could reach back before the first one.
        return {sound.end() - ptrdiff_t(second / 5), sound.end()};
    }

    IWJ2Plugin *plugin = nullptr;
    IWJ2Recorder *recorder = nullptr;
    AudioInfo audio;
    std::function<void()> onSound; // set before Record

    // Read them in waitFor, or after Stop.
    std::vector<int16_t> sound;
    std::vector<uint32_t> durations;

private:
    static void onFrame(EncodedFrameInfo *frame, void *user)
    {
        Host &self = *static_cast<Host *>(user);
        constexpr size_t adtsHeaderSize = 7;
        const size_t start = self.audio.codec == media::Aac ? adtsHeaderSize : 0;
        {
            const std::lock_guard lock(self.m_mutex);
            EXPECT_TRUE(self.m_decoder->decode(frame->data + start, frame->size - start, self.sound));
            self.durations.push_back(frame->duration);
        }
        self.m_changed.notify_all();
        // Runs after the mutex is released, so a slow onSound does not block a test that reads the
        // results.
        if (self.onSound)
            self.onSound();
    }

    std::mutex m_mutex; // guards the sound and the decoder
    std::condition_variable m_changed;
    const std::unique_ptr<media::AudioDecoder> m_decoder;
};

inline int peak(const std::vector<int16_t> &sound)
{
    int highest = 0;
    // As an int, -32768 becomes 32768, which int16_t could not hold.
    for (const int sample : sound)
        highest = std::max(highest, std::abs(sample));
    return highest;
}
