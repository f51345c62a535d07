/*
 * Reads a raw recording packet by packet and gives the packets times on one continuous timeline.
 * Open() must come first: it reads ahead until both codecs are known, then rewinds, keeping the
 * codecs, audio configuration and parameter sets but not the timing. ReadPacket() absorbs
 * configuration packets, turns a static frame into repeats of the last key frame, and passes on
 * the rest. The state in m_timing carries over from call to call, so packets must be read in file
 * order.
 */
#include "TavVDemuxer.h"

#include "Support.h"

#include <PlatformMedia/AnnexB.h>

#include <algorithm>
#include <utility>

namespace vosk {
namespace {

using media::RawHeader;
using media::RecordingClock;

// Milliseconds between two repeats of the key frame while the picture is static.
constexpr int repeatInterval = 1000;
// Milliseconds put after the last video frame when a new segment begins and no start times are
// known.
constexpr int frameDuration = 40;
constexpr std::uint32_t latestAudioTime = 100'000'000;

std::uint32_t oneOf(std::uint32_t codec, std::initializer_list<std::uint32_t> known)
{
    return std::find(known.begin(), known.end(), codec) != known.end() ? codec : media::NoCodec;
}

} // namespace

TavVDemuxer::TavVDemuxer(const std::vector<RawDataItem> &rawList)
{
    // Only the start times are kept. An empty list makes beginSegment derive the offsets from the
    // video itself.
    for (const RawDataItem &item : rawList)
        m_segmentStarts.push_back(item.startTime);
}

int TavVDemuxer::Open(const std::string &path)
{
    if (path.empty()) {
        LOG_ERROR("Error: input is invalid\n");
        return -1;
    }
    m_file.open(path, std::ios::binary);
    if (!m_file) {
        LOG_ERROR("Error: cannot open %s\n", path.c_str());
        return -1;
    }
    TavPacket packet;
    int result = 0;
    while (result >= 0 && !(m_videoCodec && m_audioCodec))
        result = ReadPacket(packet);
    // Reading ahead has moved the clock and the segment count, and the second pass must begin
    // without them. The stream's error state is cleared before seekg, which would otherwise fail.
    m_timing = {};
    m_file.clear();
    m_file.seekg(0);
    return result < 0 ? -1 : 0;
}

int TavVDemuxer::ReadPacket(TavPacket &packet)
{
    if (!m_file.is_open()) {
        LOG_ERROR("Error: input file not opened!\n");
        return NotOpen;
    }
    // A static frame is spread over several calls. With time 10000 and duration 2500, the first
    // call uses 10000 and leaves 1500; the next ones use 11000, leaving 500, and 11500, leaving 0.
    if (m_timing.staticDuration > 0) {
        LOG_INFO("Info: process static GOP! %lld %d\n", (long long)m_timing.lastVideoTime, m_timing.staticDuration);
        m_timing.staticTime += std::uint32_t(std::min(repeatInterval, m_timing.staticDuration));
        return repeatKeyFrame(packet);
    }

    RawHeader header;
    media::Bytes payload;
    const auto isStatic = [&] { return header.type == RawHeader::VideoFrame && header.kind == RawHeader::StaticFrame; };
    // Goes on past configuration packets, and past static frames that come before any key frame,
    // as there is nothing to repeat yet.
    for (bool isConsumed = true; isConsumed;) {
        if (const int error = readRaw(header, payload))
            return error;
        const bool isConfig = header.type == RawHeader::AudioConfig || header.type == RawHeader::VideoConfig;
        if (isConfig)
            readConfig(header, payload);
        isConsumed = isConfig || (isStatic() && !m_timing.keyFrame);
    }
    if (isStatic()) {
        LOG_INFO("Info: out kStaticFrame\n");
        m_timing.staticDuration = header.duration;
        m_timing.staticTime = header.time;
        return repeatKeyFrame(packet);
    }

    const bool isKeyFrame = header.type == RawHeader::VideoFrame && header.kind == RawHeader::KeyFrame;
    packet = {header.type, isKeyFrame, header.duration, header.size, header.time, std::move(payload)};
    if (isKeyFrame) {
        // A copy, because the caller owns `packet` and may change it. Its time does not matter:
        // repeatKeyFrame sets a new one.
        m_timing.keyFrame = packet;
        UpdateParameterSets(packet.payload);
    }
    if (header.type == RawHeader::VideoFrame) {
        m_timing.lastVideoTime = packet.pts = place(RecordingClock::Packet(header));
        LOG_INFO("Info: out video_pts=%lld, pts_offset=%lld\n", (long long)packet.pts, (long long)m_timing.offset);
    } else if (header.type == RawHeader::AudioFrame) {
        // Audio with a time beyond the limit is put at the start of the segment and does not go
        // through the clock.
        packet.pts =
            header.time > latestAudioTime ? std::uint32_t(m_timing.offset) : place(RecordingClock::Packet(header));
    } else if (header.type == RawHeader::SegmentStart) {
        beginSegment();
    }
    // The size may be 0 for a packet without payload, so 0 does not mean the end of the file.
    return int(packet.size);
}

TavPacket TavVDemuxer::GetVideoConfigPacket() const
{
    TavPacket packet;
    packet.type = TAV_PACKET_VIDEO_CONFIG;
    // The map is ordered by unit type, so H.264's SPS (7) comes before its PPS (8). Each unit gets
    // the four-byte start code of Annex B.
    for (const auto &[type, unit] : m_parameterSets) {
        packet.payload.insert(packet.payload.end(), {0, 0, 0, 1});
        packet.payload.insert(packet.payload.end(), unit.begin(), unit.end());
    }
    packet.size = std::uint32_t(packet.payload.size());
    return packet;
}

int TavVDemuxer::readRaw(RawHeader &header, media::Bytes &payload)
{
    // A file that ends exactly between two packets has ended properly. One that ends inside a
    // header or payload is damaged.
    if (m_file.peek() == EOF) {
        LOG_INFO("Info: input file is EOF\n");
        return EndOfFile;
    }
    std::uint8_t bytes[RawHeader::byteCount];
    if (!m_file.read(reinterpret_cast<char *>(bytes), sizeof bytes)) {
        LOG_ERROR("Error: input file is invalid, cannot read correct packet header!\n");
        return Damaged;
    }
    header = RawHeader::parse(bytes);
    if (header.size > RawHeader::maxPayloadSize) {
        LOG_ERROR("Error: input file is invalid, packet size too large!\n");
        return Damaged;
    }
    payload.resize(header.size);
    if (!m_file.read(reinterpret_cast<char *>(payload.data()), header.size)) {
        LOG_ERROR("Error: input file is invalid, cannot read %ld bytes data from input file!\n", long(header.size));
        return Damaged;
    }
    return 0;
}

void TavVDemuxer::readConfig(const RawHeader &header, const media::Bytes &payload)
{
    constexpr std::size_t codesSize = 8;
    if (payload.size() < codesSize)
        return;
    // Bytes 0 to 3 name the video codec, 4 to 7 the audio codec, and the rest is the audio
    // configuration. Both kinds of configuration packet set both codecs; an unknown code becomes
    // NoCodec.
    m_videoCodec = oneOf(media::readLittleEndian32(&payload[0]), {media::H264, media::Hevc});
    m_audioCodec = oneOf(media::readLittleEndian32(&payload[4]), {media::Aac, media::G726, media::G711A, media::G711U});
    if (header.type == RawHeader::AudioConfig) {
        media::Bytes config(payload.begin() + codesSize, payload.end());
        // The muxer refuses what may follow, such as the extensions of HE-AAC.
        if (const std::optional<media::Format> format = media::parseAudioConfig(m_audioCodec, config))
            config = format->config;
        // The size must be taken before the bytes are moved into the packet.
        const auto size = std::uint32_t(config.size());
        m_audioConfig = TavPacket{TAV_PACKET_AUDIO_CONFIG, 0, 0, size, 0, std::move(config)};
    }
}

void TavVDemuxer::UpdateParameterSets(const media::Bytes &keyFrame)
{
    const media::Bytes sets = media::parameterSetsOf(m_videoCodec, keyFrame);
    // The units point into `sets`, which ends with this function, so their bytes are copied. A
    // newer unit replaces the one of the same type.
    for (const media::NalUnit &unit : media::splitNalUnits(sets.data(), sets.size()))
        m_parameterSets[unit.type(m_videoCodec)].assign(unit.data, unit.data + unit.size);

    // After a change of codec, the other codec's sets are stale.
    const auto firstOfHevc = m_parameterSets.lower_bound(media::HevcVps);
    if (m_videoCodec == media::Hevc)
        m_parameterSets.erase(m_parameterSets.begin(), firstOfHevc);
    else
        m_parameterSets.erase(firstOfHevc, m_parameterSets.end());
}

// With segment starts 5000 and 65000, the second segment gets the offset 60000 plus the delay of
// the earlier ones; segments beyond the list keep the last offset. Without start times, the offset
// grows by the video time that has passed since the previous segment began.
void TavVDemuxer::beginSegment()
{
    m_timing.clock.reset();
    // Setting the delay to 0 keeps it from being added again if the next segment has no video.
    m_timing.earlierDelay += std::exchange(m_timing.delay, 0);
    if (!m_segmentStarts.empty()) {
        if (m_timing.nextSegment < m_segmentStarts.size())
            m_timing.offset = m_segmentStarts[m_timing.nextSegment] - m_segmentStarts.front() + m_timing.earlierDelay;
        ++m_timing.nextSegment;
        return;
    }
    const std::int64_t start = m_timing.lastVideoTime + frameDuration;
    LOG_INFO("Info: update start_time = %lld\n", (long long)start);
    m_timing.offset = m_timing.segmentStart ? m_timing.offset + start - m_timing.segmentStart : 0;
    if (m_timing.offset < 0)
        LOG_ERROR("Error: pts_offset is %lld\n", (long long)m_timing.offset);
    m_timing.segmentStart = start;
}

// The muxer leaves out what seems to have been shown already, as when the camera's clock was set back.
std::uint32_t TavVDemuxer::place(const RecordingClock::Packet &packet)
{
    // Until the first video packet of a segment has started the clock, audio keeps its own time.
    // Later packets get the clock's time, and only video updates the delay that following segments
    // must add.
    std::int64_t time = packet.time;
    if (m_timing.clock) {
        time = m_timing.clockStart + m_timing.clock->place(packet).start;
        m_timing.delay = packet.isVideo ? time - packet.time : m_timing.delay;
    } else if (packet.isVideo) {
        m_timing.clock.emplace(packet, RecordingClock::Kept);
        m_timing.clockStart = packet.time;
    }
    return std::uint32_t(time + m_timing.offset);
}

// Needs a stored key frame, which ReadPacket ensures by skipping static frames until there is one.
// lastVideoTime moves along, so that a following segment starts after the repeats.
int TavVDemuxer::repeatKeyFrame(TavPacket &packet)
{
    packet = *m_timing.keyFrame;
    m_timing.lastVideoTime = packet.pts = place({true, true, m_timing.staticTime, 0});
    m_timing.staticDuration = std::max(0, m_timing.staticDuration - repeatInterval);
    return int(packet.size);
}

} // namespace vosk
