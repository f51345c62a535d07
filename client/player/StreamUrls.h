#pragma once

#include "player/PlayerTypes.h"
#include "records/Qv_DEVICE_INFO.h"
#include "streams/ZdrTcpbufferSession.h"

#include <array>
#include <deque>
#include <optional>

// Where a device's video comes from: the source URLs that the engine opens, the cloud's regions and the requests that
// start a device stream. Shared by the players and the conversion to MP4. Times are milliseconds since the epoch.
namespace streamurls {

inline constexpr char tcpLivePrefix[] = "tcpliveview://tcphandle=";
inline constexpr char rtpLivePrefix[] = "rtpliveview://tcphandle=";

std::string liveUrl(const char *prefix, void *streamHandle);

// Contains the product secret and the token: log it only through describe().
std::string cloudUrl(const Qv_DEVICE_INFO &device, const std::string &host);

// Of a cloud URL only the scheme, device id and host; other URLs as they are.
std::string describe(const std::string &url);

// The engine's timeline of one range. An `end` of 0 stands for the start.
std::array<std::int64_t, 3> timeline(std::int64_t start, std::int64_t end);

// The periods for which different servers hold the device's recordings, latest first; an open one ends at 0. Empty for
// a device that does not record to the cloud, and for a national-standard one, whose recordings arrive like live video.
// Nothing when the request fails. Blocks.
using Regions = std::vector<ZdrPlaySection>;
std::optional<Regions> fetchRegions(const Qv_DEVICE_INFO &device, const char *logName);

// The regions that overlap a range, earliest first: whole, or clipped to the range.
std::deque<ZdrPlaySection> regionsIn(const Regions &regions, std::int64_t start, std::int64_t end);
std::deque<ZdrPlaySection> sectionsIn(const Regions &regions, std::int64_t start, std::int64_t end);

// The request for playback from the memory card, with the link that the device's policy allows.
ZdrStreamRequest memoryCardRequest(const Qv_DEVICE_INFO &device, const QvSeekParam &range, const char *logName);
std::string playbackParam(const QvSeekParam &range);

} // namespace streamurls

// The links over which a live view is tried in turn.
class ZdrLinkPlan
{
public:
    ZdrLinkPlan() = default;
    ZdrLinkPlan(const Qv_DEVICE_INFO &device, int streamMode);

    KESH::EuChannelMode current() const { return m_links[m_index]; }
    // Returns the new index, 0 or 1.
    int advance() { return m_index = 1 - m_index; }

private:
    std::array<KESH::EuChannelMode, 2> m_links{KESH::CHANNEL_MODE_RELAY, KESH::CHANNEL_MODE_RELAY};
    int m_index = 0;
};
