/*
 * Buffers clones of packets in stream order and counts their bytes, so that the buffer can be
 * trimmed up to a key frame or emptied when it grows too large.
 */
#include "RecentPackets.h"

#include <algorithm>

namespace {

constexpr size_t maxBytes = 32 << 20;

} // namespace

void RecentPackets::Add(const AVPacket &packet, double keyFrameTime)
{
    // Thus the first entry is always a key frame.
    if (IsEmpty() && std::isnan(keyFrameTime))
        return;
    Packet copy(av_packet_clone(&packet)); // shares the data
    m_byteCount += packet.size;
    if (!copy || m_byteCount > maxBytes)
        return Clear(); // a recording begins with the next key frame then
    m_entries.push_back({std::move(copy), keyFrameTime});
}

void RecentPackets::ForgetBefore(double shownTime)
{
    // This is false for NaN, too.
    const auto isShown = [&](const Entry &entry) { return entry.keyFrameTime <= shownTime; };
    const auto shown = std::find_if(m_entries.rbegin(), m_entries.rend(), isShown);
    if (shown == m_entries.rend())
        return;
    // With key frames at 0, 2 and 4 seconds, a shownTime of 3 keeps everything from 2 on.
    const auto keyFrame = std::prev(shown.base());
    std::for_each(m_entries.begin(), keyFrame, [this](const Entry &old) { m_byteCount -= old.packet->size; });
    m_entries.erase(m_entries.begin(), keyFrame);
}

void RecentPackets::Clear()
{
    m_entries.clear();
    m_byteCount = 0;
}
