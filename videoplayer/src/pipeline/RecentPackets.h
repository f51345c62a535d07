#pragma once

#include "MediaInput.h"

#include <cmath>

// For a stream that is read some seconds before it is shown: the last key frame that has been shown, and all packets
// after it. A recording begins with them.
class RecentPackets
{
public:
    // `keyFrameTime` is in seconds, and NaN for every packet that is not a key frame of the video.
    void Add(const AVPacket &packet, double keyFrameTime);

    // Drops what comes before the last key frame at or before that time.
    void ForgetBefore(double shownTime);
    void Clear();

    bool IsEmpty() const { return m_entries.empty(); }

    template <typename Function>
    void ForEach(Function function) const
    {
        for (const Entry &entry : m_entries)
            function(*entry.packet);
    }

private:
    struct Entry
    {
        Packet packet;
        double keyFrameTime;
    };

    std::deque<Entry> m_entries;
    size_t m_byteCount = 0;
};
