/*
 * Plays footage clips to the player as if a camera were sending them live. IoRead advances a
 * footage clock by real time multiplied by speed, and appendNextFrame packs the frames that have
 * become due into m_pending, from which each read takes its bytes. A test steers the stream
 * through the atomics and changeTo, while m_mutex keeps an open from resetting the clock, the
 * indices and the pending bytes in the middle of a read.
 */
#pragma once

#include <Ardley/ExternalCorvaneIo.h>
#include <Footage/Footage.h>

#include <atomic>
#include <chrono>
#include <mutex>

// Stands in for the stream buffer: hands out the testbed's footage as it becomes due.
class FootageCamera : public vosk::IExternalCorvaneIo
{
public:
    explicit FootageCamera(const footage::Clip *audio = nullptr,
                           const footage::Clip &video = footage::video(footage::Scene::Yard))
        : m_video(&video), m_audio(audio)
    {
    }
    virtual ~FootageCamera() = default;

    // Goes on with other video at its next key frame.
    void changeTo(const footage::Clip &video) { m_nextVideo = &video; }

    int IoOpen(void *) override
    {
        std::lock_guard lock(m_mutex);
        m_lastRead = std::chrono::steady_clock::now();
        m_elapsed = {};
        m_videoIndex = m_audioIndex = 0;
        m_pending = configuration();
        isOpen = true;
        return 0;
    }

    int IoReopen(void *argument) override { return IoOpen(argument); }

    int IoClose() override
    {
        isOpen = false;
        return 0;
    }

    int IoRead(char *buffer, int capacity) override
    {
        std::lock_guard lock(m_mutex);
        const auto now = std::chrono::steady_clock::now();
        // At speed 0 this adds nothing while m_lastRead still moves on, so after a stall the
        // footage resumes where it stood instead of jumping ahead.
        m_elapsed += (now - m_lastRead) * speed.load();
        m_lastRead = now;
        if (error != 0 || speed == 0)
            return error;

        // With a capacity of 8192 this stops once 4096 bytes wait. Whatever the last frame brings
        // beyond 8192 stays for the next read.
        while (m_pending.size() < std::size_t(capacity) / 2 && appendNextFrame()) {
        }
        const int size = int(m_pending.copy(buffer, capacity));
        m_pending.erase(0, size);
        return size;
    }

    std::atomic<int> speed{1}; // 0 stalls the stream
    std::atomic<int> error{0};
    std::atomic<bool> isOpen{false};

private:
    // Cameras count from their own start, not from that of the stream.
    static constexpr std::uint32_t firstTime = 500000;

    std::string configuration() const
    {
        std::string packets =
            footage::packet(4, 0, 0, 0, 0, footage::configPayload(*m_video, m_audio, m_video->config));
        if (m_audio)
            packets += footage::packet(3, 0, 0, 0, 0, footage::configPayload(*m_video, m_audio, m_audio->config));
        return packets;
    }

    bool appendNextFrame()
    {
        // At equal times the video goes first.
        const bool isAudio = m_audio && m_audio->timeOf(m_audioIndex) < m_video->timeOf(m_videoIndex);
        std::uint64_t &index = isAudio ? m_audioIndex : m_videoIndex;
        const std::uint64_t time = (isAudio ? m_audio : m_video)->timeOf(index);
        if (std::chrono::milliseconds(time) > m_elapsed)
            return false;
        // The new clip is entered at the index the old one had reached, so both need their key
        // frames in the same places. Its configuration has to go out before that key frame.
        if (!isAudio && m_video->frameAt(index).isKey && m_nextVideo) {
            m_video = m_nextVideo.exchange(nullptr);
            m_pending += configuration();
        }
        const footage::Frame &frame = (isAudio ? m_audio : m_video)->frameAt(index);
        m_pending +=
            footage::packet(isAudio ? 1 : 2, frame.isKey, frame.duration, firstTime + time, index++, frame.data);
        return true;
    }

    std::mutex m_mutex;
    const footage::Clip *m_video;
    const footage::Clip *const m_audio;
    std::atomic<const footage::Clip *> m_nextVideo{nullptr};
    std::chrono::steady_clock::time_point m_lastRead;
    std::chrono::steady_clock::duration m_elapsed{};
    std::uint64_t m_videoIndex = 0;
    std::uint64_t m_audioIndex = 0;
    std::string m_pending;
};
