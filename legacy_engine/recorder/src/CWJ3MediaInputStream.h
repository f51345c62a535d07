#pragma once

#include <Cathold/Cathold.h>
#include <Sulvane/AudioEncoder.h>

#include <atomic>
#include <memory>
#include <vector>

// Cuts the sound into the frames that its codec needs, measures each, encodes it and hands it to the callback. After
// Create, one thread at a time uses it; any thread may ask for the level.
class CWJ3MediaInputStream
{
public:
    CWJ3MediaInputStream(IWJ2Recorder::FrameCallback callback, void *user) : m_callback(callback), m_user(user) {}

    int Create(const AudioInfo &info, uint32_t timespan);

    // After an error, what waits for a whole frame is dropped.
    int RecordAudioFrame(const int16_t *samples, size_t count);

    // Of the last frame, from 0 to 96.
    uint32_t level() const { return m_level; }

private:
    int LoadEncoder(const AudioInfo &info, uint32_t timespan);
    int encodeFrame(const int16_t *samples);
    uint32_t nextDuration();

    const IWJ2Recorder::FrameCallback m_callback;
    void *const m_user;

    std::unique_ptr<ISulvaneEncoder, void (*)(ISulvaneEncoder *)> m_encoder{nullptr, nullptr};
    uint32_t m_frameSize = 0; // bytes
    double m_frameDuration = 0;
    double m_carriedDuration = 0; // what the whole milliseconds handed out so far have left over
    std::vector<int16_t> m_pending;
    std::vector<uint8_t> m_encoded;
    std::atomic<uint32_t> m_level{0};
};
