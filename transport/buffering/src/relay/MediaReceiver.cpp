#include "relay/MediaReceiver.h"

#include <RelayMessage.pb.h>

#include <utility>

namespace KESH {

namespace {

// How far behind the last frame the stream continues after a camera restarted its clock.
constexpr std::uint32_t gapAfterReset = 1000;

bool isKeyFrame(const _TCPRelayHeader &header)
{
    return header.package_type == PACKAGE_VIDEO && header.key_frame != 0;
}

} // namespace

MediaReceiver::MediaReceiver(const SessionContext &session, SessionOwner &owner) : m_session(session), m_owner(owner) {}

void MediaReceiver::start(const std::string &requestId)
{
    const bool hasStreamCallback = m_session.callbacks().get().stream;
    const auto params = m_session.params();
    const std::lock_guard lock(m_mutex);
    if (!hasStreamCallback && !m_buffer)
        m_buffer.emplace().reserve(MEDIA_BUFFER_SIZE);
    if (!std::exchange(m_isPlaying, true))
        m_lastVideoTime = 0;
    m_playStart = GetTickMs();
    m_hasVideoConfig = m_hasAudioConfig = m_hasKeyFrame = false;
    m_statistics.Begin("rlive", params->channelno, 0, params->dstdeviceid, requestId);
}

void MediaReceiver::stop()
{
    std::unique_lock lock(m_mutex);
    m_isPlaying = false;
    m_buffer.reset();
    m_deliveredVideoTime = m_deviceUtcStamp = 0;
    m_deviceUtc = 0;
    StreamStatistics statistics = std::exchange(m_statistics, {});
    lock.unlock();
    statistics.Report();
}

void MediaReceiver::connectionStarted()
{
    const std::lock_guard lock(m_mutex);
    m_hasVideoConfig = m_hasKeyFrame = false;
    m_bufferedVideo.reset();
    m_delay.connectionStarted();
}

int MediaReceiver::read(unsigned char *buffer, int capacity)
{
    const std::lock_guard lock(m_mutex);
    const int size = m_buffer ? static_cast<int>(m_buffer->size()) : 0;
    if (size == 0 || size > capacity)
        return 0;
    std::memcpy(buffer, m_buffer->data(), size);
    m_buffer->clear();
    return size;
}

bool MediaReceiver::hasBuffer() const
{
    const std::lock_guard lock(m_mutex);
    return m_buffer.has_value();
}

bool MediaReceiver::hasSeenKeyFrame() const
{
    const std::lock_guard lock(m_mutex);
    return m_hasKeyFrame;
}

long long MediaReceiver::deviceTime() const
{
    const std::lock_guard lock(m_mutex);
    return m_deviceUtc;
}

std::uint32_t MediaReceiver::newestVideoTime() const
{
    const std::lock_guard lock(m_mutex);
    return m_deliveredVideoTime;
}

void MediaReceiver::setTimeOffset(int offset)
{
    const std::lock_guard lock(m_mutex);
    m_timeOffset = offset;
}

void MediaReceiver::setLongestDelay(Millis limit)
{
    const std::lock_guard lock(m_mutex);
    m_delay.setLimit(limit);
}

void MediaReceiver::qualityChanged()
{
    const std::lock_guard lock(m_mutex);
    m_delay.qualityChanged();
}

transport::DelayWatch::Reason MediaReceiver::takeReconnect()
{
    const std::lock_guard lock(m_mutex);
    return m_isPlaying ? m_delay.takeReconnect(GetTickMs()) : transport::DelayWatch::NotDue;
}

void MediaReceiver::MediaPackageTypeAudioVideo(const MediaPackage &package)
{
    const StreamCallbacks::Set client = m_session.callbacks().get();
    Effects effects;
    std::unique_lock lock(m_mutex);
    _TCPRelayHeader header = headerOf(package);
    header.start_time += m_timeOffset;
    if (header.package_type == PACKAGE_VIDEO) {
        // Neither what the relay had kept nor a period without motion tells how late the line is.
        if (!m_bufferedVideo && header.key_frame <= 1)
            m_delay.frameReceived(package.start_time(), GetTickMs());
        followCameraClock(package, header, effects);
    }
    const bool isDelivered = passesConfigurationGate(header) && store(package, header, client.stream, effects);
    lock.unlock();

    if (effects.newTimeOffset)
        m_owner.PrivateCb(PRIVATE_TIME_OFFSET, *effects.newTimeOffset);
    if (effects.isFirstKeyFrame) {
        const auto params = m_session.params();
        const Json::Value json = JsonObject({{"deviceid", params->dstdeviceid},
                                             {"basetime", JsonInt64(package.utc_time())},
                                             {"channelno", params->channelno}});
        if (m_session.notify(NOTIFY_BASE_TIME, 0, json))
            SESSION_LOG(m_session, "%p:base time callback:%s\n", static_cast<void *>(this), JsonToText(json).c_str());
    }
    if (isDelivered && client.stream)
        client.stream(&header, const_cast<char *>(package.data().data()), client.streamUser);
}

_TCPRelayHeader MediaReceiver::headerOf(const MediaPackage &package) const
{
    return {static_cast<std::uint8_t>(package.package_type()),
            static_cast<std::uint8_t>(package.key_frame()),
            static_cast<std::uint16_t>(package.duration()),
            package.data_size(),
            package.start_time(),
            package.seq()};
}

void MediaReceiver::followCameraClock(const MediaPackage &package, _TCPRelayHeader &header, Effects &effects)
{
    if (isKeyFrame(header) && header.start_time < m_lastVideoTime) {
        const std::uint32_t continued = m_lastVideoTime + gapAfterReset;
        m_timeOffset = static_cast<int>(continued - package.start_time());
        SESSION_LOG(m_session, " ipcamera is reset, change offset to %d and start time from %u to %u!\n", m_timeOffset,
                    header.start_time, continued);
        header.start_time = continued;
        effects.newTimeOffset = m_timeOffset;
    }
    m_lastVideoTime = header.start_time;
}

// Nothing passes before the video configuration, and no video before the first key frame.
bool MediaReceiver::passesConfigurationGate(const _TCPRelayHeader &header)
{
    const bool isVideoConfig = header.package_type == PACKAGE_VIDEO_CONFIG;
    if (isVideoConfig || header.package_type == PACKAGE_AUDIO_CONFIG) {
        if (!std::exchange(isVideoConfig ? m_hasVideoConfig : m_hasAudioConfig, true))
            SESSION_LOG(m_session, " got %s config data, type=%d.starttime=%u,size=%u,seqnum=%u(0x%x)\n",
                        isVideoConfig ? "video" : "audio", header.package_type, header.start_time, header.data_size,
                        header.seq, header.seq);
    }
    if (!m_hasVideoConfig)
        return false;
    if (header.package_type == PACKAGE_VIDEO && !header.key_frame && !m_hasKeyFrame) {
        SESSION_LOG(m_session, " not sync frame, drop it, size:%u\n", header.data_size);
        return false;
    }
    return true;
}

bool MediaReceiver::store(const MediaPackage &package, _TCPRelayHeader &header, bool hasStreamCallback,
                          Effects &effects)
{
    const bool isVideo = header.package_type == PACKAGE_VIDEO;
    if (isKeyFrame(header))
        addKeyFrameTime(package, header, effects);
    if (m_bufferedVideo) {
        if (header.key_frame)
            m_bufferedVideo->forcedTime = header.start_time;
        if (header.package_type == PACKAGE_AUDIO)
            return false;
        if (isVideo) {
            m_bufferedVideo->duration += header.duration;
            m_bufferedVideo->bytes += header.data_size;
            header.start_time = m_bufferedVideo->forcedTime;
        }
    }
    if (m_buffer) {
        // A reader this far behind loses what it has not read. The record must leave one byte free.
        if (!hasRoomFor(header.data_size + 1)) {
            SESSION_LOG(m_session, " out of data memory.\n");
            m_buffer->clear();
        }
        append(header, package.data());
    }
    if (!m_buffer && !hasStreamCallback)
        m_deviceUtc = m_deviceUtcStamp = 0;
    else if (isVideo)
        trackDeviceTime(package, header);
    m_statistics.AddPacket(header);
    return true;
}

void MediaReceiver::addKeyFrameTime(const MediaPackage &package, const _TCPRelayHeader &header, Effects &effects)
{
    const long long utc = package.utc_time();
    effects.isFirstKeyFrame = !std::exchange(m_hasKeyFrame, true);
    SESSION_LOG(m_session, "%s key frame starttime: %u(%u)(%lld), sequenceNum: %u, size: %u, spend %lld(ms)\n",
                effects.isFirstKeyFrame ? "first" : "relay", header.start_time, package.start_time(), utc, header.seq,
                header.data_size, GetTickMs() - m_playStart);
    if (!m_buffer)
        return;
    if (utc == 0) {
        SESSION_LOG(m_session, "invalid utc time.\n");
    } else if (!hasRoomFor(0)) {
        SESSION_LOG(m_session, "out of data memory.\n");
    } else {
        SESSION_LOG(m_session, "add utc %lld before key\n", utc);
        append({PACKAGE_UTC, 0, 0, 0, static_cast<std::uint32_t>(utc), static_cast<std::uint32_t>(utc >> 32)});
    }
}

void MediaReceiver::trackDeviceTime(const MediaPackage &package, const _TCPRelayHeader &header)
{
    if (package.utc_time() > 0)
        m_deviceUtc = package.utc_time();
    else if (package.start_time() > m_deviceUtcStamp)
        m_deviceUtc = static_cast<long long>(m_deviceUtc + std::uint64_t{package.start_time() - m_deviceUtcStamp});
    m_deviceUtcStamp = package.start_time();
    m_deliveredVideoTime = header.start_time;
}

void MediaReceiver::MediaPackageTypeDetectInfo(const MediaPackage &package)
{
    const std::lock_guard lock(m_mutex);
    if (!m_buffer)
        return;
    _TCPRelayHeader header = headerOf(package);
    if (header.package_type == PACKAGE_DETECTION)
        header.start_time += m_timeOffset;
    if (!hasRoomFor(header.data_size)) {
        SESSION_LOG(m_session, " out of data memory %zu:%u.\n", m_buffer->size(), header.data_size);
        return;
    }
    append(header, package.data());
    SESSION_LOG(m_session, " get detect info, type:%d, size:%u, starttime:%u(%u)\n", header.package_type,
                header.data_size, header.start_time, package.start_time());
}

void MediaReceiver::addPlaybackMark(std::uint8_t type)
{
    const std::lock_guard lock(m_mutex);
    const bool isAdded = m_buffer && hasRoomFor(0);
    if (isAdded)
        append({type, 0, 0, 0, 0, 0});
    SESSION_LOG(m_session, "recv sdcard relay playback flag:%d res:%d\n", type, isAdded);
}

void MediaReceiver::beginBufferedVideo()
{
    const std::lock_guard lock(m_mutex);
    if (!m_hasVideoConfig)
        return;
    SESSION_LOG(m_session, " start to get buffered video!\n");
    m_bufferedVideo = BufferedVideo{GetTickMs()};
}

void MediaReceiver::endBufferedVideo()
{
    const std::lock_guard lock(m_mutex);
    if (const auto video = std::exchange(m_bufferedVideo, std::nullopt))
        SESSION_LOG(m_session, " Get Buffered video %lldB and %lldms with time %lldms!\n", video->bytes,
                    video->duration, GetTickMs() - video->start);
}

bool MediaReceiver::hasRoomFor(std::size_t payloadSize) const
{
    return m_buffer->size() + sizeof(_TCPRelayHeader) + payloadSize <= MEDIA_BUFFER_SIZE;
}

void MediaReceiver::append(const _TCPRelayHeader &header, std::string_view payload)
{
    m_buffer->append(reinterpret_cast<const char *>(&header), sizeof header).append(payload);
}

} // namespace KESH
