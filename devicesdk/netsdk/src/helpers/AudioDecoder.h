#pragma once

#include "helpers/MediaQueue.h"
#include "helpers/Threads.h"

#include <functional>

namespace netsdk {

// Decodes the device's sound on a thread of its own, so that the thread that receives never waits for it.
class AudioDecoder
{
public:
    // Longer records are dropped.
    AudioDecoder(std::uint32_t queueSize, std::uint32_t longestRecord);

    // `prepare` and then `decode`, once for each record, are called on the thread. Returns false when it runs already.
    bool start(std::function<void()> prepare, std::function<void(std::string_view record)> decode);

    // Returns whether there was a thread. Records that wait are lost.
    bool stop();
    bool isActive() const { return m_thread.isActive(); }

    // Sound that comes while the thread does not run is ignored.
    void put(std::initializer_list<std::string_view> parts);

    // Drops what waits.
    void clear() { m_queue.clear(); }

private:
    const std::uint32_t m_longestRecord;
    MediaQueue m_queue;
    Worker m_thread{"audio_decoder"};
};

// Decodes a record that consists of a time of 64 bits and A-law. `pcm` gets a record with the same time.
void decodeTimedAlaw(std::string_view record, MediaQueue &pcm);

} // namespace netsdk
