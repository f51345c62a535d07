#include "common/StreamStatistics.h"

#include "common/CInfoReport.h"
#include "common/Json.h"

namespace KESH {

void StreamStatistics::Track::add(const _TCPRelayHeader &header)
{
    if (lastSequence > 0 && header.seq > lastSequence + 1)
        ++gaps;
    ++count;
    bytes += header.data_size;
    lastSequence = header.seq;
}

void StreamStatistics::Begin(const std::string &action, int channelNo, long long playbackTime,
                             const std::string &peerId, const std::string &requestId)
{
    *this = {};
    m_action = action;
    m_channelNo = channelNo;
    m_playbackTime = playbackTime;
    m_peerId = peerId;
    m_requestId = requestId;
    m_start = GetTickMs();
    m_isActive = true;
}

void StreamStatistics::AddPacket(const _TCPRelayHeader &header)
{
    if (header.package_type == PACKAGE_AUDIO)
        m_audio.add(header);
    if (header.package_type != PACKAGE_VIDEO)
        return;
    m_video.add(header);
    if (header.key_frame && m_keyFrames++ == 0)
        m_firstKeyFrame = GetTickMs();
}

void StreamStatistics::Report()
{
    if (!m_isActive)
        return;
    m_isActive = false;
    const Json::Value report = JsonObject({{"action", m_action},
                                           {"span", JsonInt64(GetTickMs() - m_start)},
                                           {"acnt", m_audio.count},
                                           {"vcnt", m_video.count},
                                           {"firstI", JsonInt64(std::max(m_firstKeyFrame - m_start, 0LL))},
                                           {"alost", m_audio.gaps},
                                           {"vlost", m_video.gaps},
                                           {"asize", m_audio.bytes / 1024},
                                           {"vsize", m_video.bytes / 1024},
                                           {"pbtime", JsonInt64(m_playbackTime)},
                                           {"peerid", m_peerId},
                                           {"channelno", m_channelNo},
                                           {"iframe", m_keyFrames}});
    CInfoReport::GetInstance().ReportStatisitcs(report, m_requestId);
}

} // namespace KESH
