#include "p2p/P2PMediaBuffer.h"

#include "common/Log.h"

#include <RelayMessage.pb.h>

#include <cstring>
#include <utility>

namespace KESH {

namespace {

constexpr std::size_t headerSize = sizeof(_TCPRelayHeader);
constexpr std::uint32_t gapAfterReset = 1000;

_TCPRelayHeader timeRecord(std::int64_t utc)
{
    _TCPRelayHeader record{};
    record.package_type = PACKAGE_UTC;
    std::memcpy(reinterpret_cast<char *>(&record) + headerSize - sizeof utc, &utc, sizeof utc);
    return record;
}

} // namespace

StreamStatistics P2PMediaBuffer::start(long long playbackTime, const StreamStatistics &statistics)
{
    const std::lock_guard lock(m_mutex);
    m_isStarted = true;
    m_isLive = playbackTime == 0;
    m_hasVideoConfig = m_hasKeyFrame = false;
    m_records.clear();
    m_startTick = GetTickMs();
    m_lastVideoTime = 0;
    return std::exchange(m_statistics, statistics);
}

StreamStatistics P2PMediaBuffer::stop()
{
    const std::lock_guard lock(m_mutex);
    m_isStarted = false;
    std::string().swap(m_records);
    return std::exchange(m_statistics, {});
}

void P2PMediaBuffer::sessionStarted()
{
    const std::lock_guard lock(m_mutex);
    m_hasKeyFrame = false;
    m_delay.connectionStarted();
}

P2PMediaBuffer::Effects P2PMediaBuffer::OnMediaPackageData(const MediaPackage &package, std::string_view payload)
{
    const std::uint32_t cameraTime = package.start_time();
    const long long utc = package.utc_time();
    _TCPRelayHeader header{static_cast<std::uint8_t>(package.package_type()),
                           static_cast<std::uint8_t>(package.key_frame()),
                           static_cast<std::uint16_t>(package.duration()),
                           static_cast<std::uint32_t>(payload.size()),
                           cameraTime,
                           package.seq()};
    Effects effects;
    const std::lock_guard lock(m_mutex);
    if (!m_isStarted)
        return effects;
    if (m_records.size() + payload.size() + (header.key_frame ? 2 : 1) * headerSize > MEDIA_BUFFER_SIZE) {
        CORVANE_LOG("####[%p]p2p buffer full, reset buffer now####\n", static_cast<void *>(this));
        m_records.clear();
        m_hasKeyFrame = false;
        return effects;
    }
    if (!passesConfigurationGate(header))
        return effects;

    header.start_time += m_timeOffset;
    const bool isVideo = header.package_type == PACKAGE_VIDEO;
    if (isVideo && m_isLive && header.key_frame <= 1) { // others mark a period without motion
        const Millis now = GetTickMs();
        m_delay.frameReceived(cameraTime, now);
        effects.newSession = m_delay.takeReconnect(now);
    }
    if (isVideo && header.key_frame == 1 && !std::exchange(m_hasKeyFrame, true)) {
        effects.baseTime = m_baseUtc = utc;
        m_baseTime = cameraTime;
    }
    if (header.key_frame) {
        followCameraClock(cameraTime, header, effects);
        CORVANE_LOG("key frame utcms:%lld[%s], pts:%u[%u], size:%zu, data offset:%zu\n", utc, FormatTimeMs(utc).c_str(),
                    header.start_time, cameraTime, payload.size(), m_records.size());
        append(timeRecord(utc), {});
    }
    append(header, payload);
    m_statistics.AddPacket(header);
    if (isVideo) {
        m_lastVideoTime = header.start_time;
        m_deviceTime = static_cast<std::uint64_t>(m_baseUtc) + (cameraTime - m_baseTime); // any UTC may arrive
    }
    return effects;
}

bool P2PMediaBuffer::passesConfigurationGate(const _TCPRelayHeader &header)
{
    if (header.package_type == PACKAGE_VIDEO_CONFIG && !std::exchange(m_hasVideoConfig, true))
        CORVANE_LOG(" got video config data, type=%d.starttime=%u,size=%u,seqnum=%u(0x%x)\n", header.package_type,
                    header.start_time, header.data_size, header.seq, header.seq);
    if (m_hasVideoConfig || header.package_type == PACKAGE_PLAYBACK_MARK_201)
        return true;
    CORVANE_LOG("####### drop msg:type %d\n", header.package_type);
    return false;
}

// A live view's times keep increasing when the camera restarts its clock.
void P2PMediaBuffer::followCameraClock(std::uint32_t cameraTime, _TCPRelayHeader &header, Effects &effects)
{
    if (!m_isLive || header.start_time >= m_lastVideoTime)
        return;
    const std::uint32_t continued = m_lastVideoTime + gapAfterReset;
    effects.newTimeOffset = m_timeOffset = static_cast<int>(continued - cameraTime);
    CORVANE_LOG(" ipcamera is reset, change offset to %d and start time from %u to %u\n", m_timeOffset,
                header.start_time, continued);
    header.start_time = continued;
}

void P2PMediaBuffer::append(const _TCPRelayHeader &header, std::string_view payload)
{
    m_records.append(reinterpret_cast<const char *>(&header), headerSize).append(payload);
}

int P2PMediaBuffer::ReadData(unsigned char *buffer, int capacity)
{
    const std::lock_guard lock(m_mutex);
    const int size = static_cast<int>(m_records.size());
    if (size > capacity)
        return 0;
    m_records.copy(reinterpret_cast<char *>(buffer), size);
    m_records.clear();
    return size;
}

void P2PMediaBuffer::setLongestDelay(Millis limit)
{
    const std::lock_guard lock(m_mutex);
    m_delay.setLimit(limit);
}

void P2PMediaBuffer::qualityChanged()
{
    const std::lock_guard lock(m_mutex);
    m_delay.qualityChanged();
}

void P2PMediaBuffer::SetTimeOffset(int offset)
{
    const std::lock_guard lock(m_mutex);
    m_timeOffset = offset;
}

std::uint32_t P2PMediaBuffer::GetPlayPts() const
{
    const std::lock_guard lock(m_mutex);
    return m_lastVideoTime;
}

long long P2PMediaBuffer::GetIpcamTime() const
{
    const std::lock_guard lock(m_mutex);
    return m_deviceTime;
}

Millis P2PMediaBuffer::startTick() const
{
    const std::lock_guard lock(m_mutex);
    return m_startTick;
}

} // namespace KESH
