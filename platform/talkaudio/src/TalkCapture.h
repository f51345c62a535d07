#pragma once

#include "EchoCanceller.h"
#include "Microphone.h"
#include "TalkEncoder.h"

#include <atomic>
#include <mutex>
#include <optional>

// The path from the microphone through echo cancellation and the encoder to the record callback. Thread-safe.
class TalkCapture
{
public:
    TalkCapture(int sampleRate, std::uint32_t codec) : m_sampleRate(sampleRate), m_codec(codec) {}
    ~TalkCapture() { stop(); }

    bool start(KESH::AudioOutput *output);
    void stop();
    bool isUnplugged();
    void setCallback(KESH::AudioRecordCallback callback, void *user);
    long level() const { return m_level; }

private:
    void onCaptured(std::int16_t *samples, int count);

    const int m_sampleRate;
    const std::uint32_t m_codec;
    std::atomic<long> m_level{0};

    std::mutex m_captureMutex; // guards m_microphone
    std::optional<Microphone> m_microphone;

    // These belong to the microphone's thread while it runs.
    std::optional<EchoCanceller> m_echoCanceller;
    std::unique_ptr<TalkEncoder> m_encoder;
    std::int64_t m_encodedSamples = 0;

    std::mutex m_callbackMutex; // guards the following two; held during the callback, so that detaching waits for it
    KESH::AudioRecordCallback m_callback = nullptr;
    void *m_user = nullptr;
};
