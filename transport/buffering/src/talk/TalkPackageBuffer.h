#pragma once

#include "common/PacketQueue.h"

#include <string>

namespace KESH {

struct TalkFormat
{
    int sampleRate = 8000;
    int encodeFormat = 2; // 0 AAC, 1 G.726, 2 G.711 A-law, 3 G.711 mu-law
    int channels = 1;
};

// The 10 bytes of the audio configuration package that announces this format to the camera.
std::string EncodeFormatToWJ2(const TalkFormat &format);

// Joins small audio frames into packets of about 300 ms and queues up to 15 of them. The owner serialises the calls.
class TalkPackageBuffer
{
public:
    static constexpr std::size_t largestPacket = 10240;
    // A packet is complete once it is longer than this.
    static constexpr std::uint32_t fullDuration = 285;

    struct Audio
    {
        std::string bytes;
        std::uint32_t startTime = 0;
        std::uint32_t duration = 0;
    };

    TalkPackageBuffer();

    // Drops a frame that is larger than a packet.
    void SetAudio(std::string_view frame, std::uint32_t timestamp, std::uint32_t duration);
    // Queues the frames held so far as a packet.
    void WriteAudioBuffer();
    // The oldest packet; it has no bytes when none is queued.
    Audio pop();

    void dropQueued() { m_queue.Clear(); }
    void reset();

private:
    PacketQueue m_queue;
    Audio m_held;
};

} // namespace KESH
