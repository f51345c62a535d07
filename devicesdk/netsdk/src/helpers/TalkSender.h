#pragma once

#include "helpers/MediaQueue.h"
#include "helpers/Threads.h"

#include <functional>

namespace netsdk {

// Collects what the application says, and hands it on in blocks on a thread of its own.
class TalkSender
{
public:
    static constexpr std::size_t blockSampleCount = 320;

    explicit TalkSender(std::uint32_t queueSize);

    // `send` gets a block of 16-bit samples. Returns false when the thread runs already.
    bool start(std::function<void(const std::int16_t *samples)> send);

    // Returns whether there was a thread. Samples that wait are lost.
    bool stop();
    bool isActive() const { return m_thread.isActive(); }

    // Samples given while the thread does not run are ignored. `length` counts bytes.
    void put(const void *samples, int length);

private:
    MediaQueue m_queue;
    Worker m_thread{"audio_talk"};
};

} // namespace netsdk
