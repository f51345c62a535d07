#pragma once

#include "helpers/MediaQueue.h"
#include "p2p/ChannelReader.h"

#include <atomic>
#include <functional>

namespace netsdk {

// A recording on its way from the camera to the application. When the application reads slowly, the camera waits.
class Download
{
public:
    static constexpr int noChannel = 0xFFFF;

    Download();

    // The channel that the camera has chosen. `onBroken` is called on the download's thread when the camera ends it
    // before its time. Returns false when the channel cannot be used.
    bool start(int session, int channel, std::function<void()> onBroken);
    void stop() { m_reader.stop(); }

    int channel() const { return m_channel; }

    // Copies the next bytes, up to 1400. Returns how many, 0 when there are none yet, and -1 once at the end.
    int take(void *destination);

private:
    // Returns false when the download breaks off, or when a packet is missing.
    bool download_video_thread();

    // Waits for room. Returns false when the thread is being stopped.
    bool put(std::int32_t index, std::string_view bytes);

    std::atomic<int> m_channel = noChannel;
    MediaQueue m_packets; // each is its index, and the bytes
    ChannelReader m_reader{"download_video"};
};

} // namespace netsdk
