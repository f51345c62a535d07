/*
 * Turns a camera's raw packets into samples on one time line that begins at 0 with the first video
 * frame. next() feeds parsed packets to process() until a sample is ready; configurations only set
 * the formats for later samples. Video leads: placeVideo derives a frame's time, duration, UTC and
 * gap from the frame before, and sound and detections are placed relative to the last video, so
 * they are dropped until there is one. Camera times are 32-bit milliseconds that may wrap, so they
 * are compared by their signed difference.
 */
#include <PlatformMedia/RawDemuxer.h>

#include <PlatformMedia/AnnexB.h>

#include <algorithm>
#include <utility>

namespace media {
namespace {

constexpr int64_t maxVideoGap = 1500;
constexpr int64_t maxAudioLead = 5000;
constexpr int64_t maxAudioLag = UINT16_MAX; // the sound of a static period follows its frames
constexpr int64_t defaultFrameDuration = 66;
constexpr int minKeptFrames = 3;
constexpr int staticRepeatInterval = 1000;
constexpr uint32_t maxFrameInterval = 200;
constexpr size_t longestReordering = 16; // of both codecs
constexpr int64_t maxUtc = int64_t(1) << 48;

bool isAudioCodec(uint32_t code)
{
    return code == Aac || code == G711A || code == G711U || code == G726 || code == Opus;
}

} // namespace

// Frames come in the order of decoding, so their times go back and forth; the result doesn't go
// back unless a jump makes it begin anew. The window m_latest holds times in rising order and
// grows by one when a frame is earlier than all in it, which is how the depth of reordering is
// learnt.
uint32_t RisingTimes::next(uint32_t time)
{
    const auto isBefore = [](uint32_t a, uint32_t b) { return int32_t(a - b) < 0; };
    const int64_t step = m_latest.empty() ? 0 : int32_t(time - m_latest.back());
    // An earlier time counts as reordering only if it is after the second-latest peak; otherwise
    // the clock has been set back.
    const bool isBFrame = step < 0 && isBefore(m_secondLatest, time) && m_latest.size() <= longestReordering;
    if (m_latest.empty() || step > maxVideoGap || (step < 0 && !isBFrame)) {
        m_latest = {time};
        return m_secondLatest = m_last = time;
    }
    if (step > 0)
        m_secondLatest = m_latest.back();

    const auto place = std::upper_bound(m_latest.begin(), m_latest.end(), time, isBefore);
    const bool isDecodedEarlier = place == m_latest.begin(); // than any frame so far
    m_latest.insert(place, time);
    if (isDecodedEarlier) {
        m_interval = 0;
    } else {
        const uint32_t interval = m_latest[1] - m_latest[0];
        m_latest.erase(m_latest.begin());
        if (interval > 0 && interval <= maxFrameInterval)
            m_interval = interval;
    }
    // With 40 ms between pictures, the times 0, 120, 40, 80, 240, 160, 200 give 0, 120, 120, 120,
    // 160, 200, 240: the window settles at two, so each result is its front plus one interval.
    const uint32_t shownNext = m_latest.front() + uint32_t(m_latest.size() - 1) * m_interval;
    if (isBefore(m_last, shownNext))
        m_last = shownNext;
    return m_last;
}

std::optional<Sample> RawDemuxer::next()
{
    while (m_ready.empty()) {
        std::optional<RawPacket> packet = m_parser.next();
        if (!packet)
            return {};
        process(std::move(*packet));
    }
    Sample sample = std::move(m_ready.front());
    m_ready.pop_front();
    return sample;
}

// m_lastVideo stays, so the new file's times go on where the last one ended. Bytes of an
// unfinished packet are dropped.
void RawDemuxer::beginFile(int64_t utc)
{
    m_parser = {};
    m_needsKeyFrame = m_isNewSegment = true;
    m_nextKeyFrameUtc = utc;
}

void RawDemuxer::process(RawPacket packet)
{
    const RawHeader header = packet.header;
    m_needsKeyFrame |= packet.followsDamage;
    switch (header.type) {
    case RawHeader::AudioConfig:
    case RawHeader::VideoConfig:
        return readConfig(packet);
    case RawHeader::VideoFrame:
        return header.kind == RawHeader::StaticFrame ? addStaticPeriod(header) : addVideo(std::move(packet));
    case RawHeader::AudioFrame:
        return addAudio(std::move(packet));
    case RawHeader::SegmentStart:
        m_isNewSegment |= m_origin == RawFile;
        return;
    case RawHeader::Utc:
        if (m_origin == StreamBuffer && header.utc() > 0 && header.utc() < maxUtc)
            m_nextKeyFrameUtc = header.utc();
        return;
    case RawHeader::Detection:
    case RawHeader::UntimedDetection:
        if (m_lastVideo) {
            const int64_t time = header.type == RawHeader::Detection ? toStreamTime(header.time) : m_lastVideo->end();
            m_ready.push_back(
                {Sample::Detection, false, time, 0, 0, std::make_shared<Bytes>(std::move(packet.payload)), nullptr});
        }
        return;
    case RawHeader::PlaybackEnd:
        m_hasEnded |= m_origin == StreamBuffer;
        return;
    }
}

void RawDemuxer::readConfig(const RawPacket &packet)
{
    if (packet.payload.size() < 8)
        return;
    m_videoCodec = readLittleEndian32(&packet.payload[0]);
    const uint32_t audioCodec = readLittleEndian32(&packet.payload[4]);
    const Bytes config(packet.payload.begin() + 8, packet.payload.end());
    const bool isAudioConfig = packet.header.type == RawHeader::AudioConfig;
    if (!isAudioConfig)
        m_announcedParameterSets = parameterSetsOf(*m_videoCodec, config);

    if (!isAudioCodec(audioCodec)) {
        m_audioFormat.reset();
        return;
    }
    // A configuration without details keeps an earlier format of the same codec; the default rates
    // are for a first or a different codec.
    const std::optional<Format> described = isAudioConfig ? parseAudioConfig(audioCodec, config) : std::nullopt;
    if (described && described->channels > 0)
        m_audioFormat = std::make_shared<Format>(*described);
    else if (!m_audioFormat || m_audioFormat->codec != audioCodec)
        m_audioFormat = std::make_shared<Format>(makeAudioFormat(audioCodec, audioCodec == Aac ? 16000 : 8000, 1));
}

void RawDemuxer::addVideo(RawPacket packet)
{
    const bool isKey = packet.header.kind == RawHeader::KeyFrame;
    if (!m_videoCodec || packet.payload.empty() || (m_needsKeyFrame && !isKey))
        return;
    if (isKey)
        updateVideoFormat(packet.payload);
    m_needsKeyFrame = false;
    placeVideo({Sample::Video, isKey, 0, packet.header.duration, 0, std::make_shared<Bytes>(std::move(packet.payload)),
                m_videoFormat},
               packet.header.time);
    if (isKey)
        m_lastKeyFrame = m_lastVideo;
}

void RawDemuxer::addStaticPeriod(const RawHeader &header)
{
    // A duration of 2500 gives the key frame three times, for 1000, 1000 and 500 ms. They share
    // its payload.
    for (int elapsed = 0; m_lastKeyFrame && elapsed < header.duration; elapsed += staticRepeatInterval) {
        Sample repeated = *m_lastKeyFrame;
        repeated.duration = std::min(staticRepeatInterval, header.duration - elapsed);
        repeated.isRepeated = elapsed > 0;
        placeVideo(std::move(repeated), header.time + elapsed);
    }
}

void RawDemuxer::addAudio(RawPacket packet)
{
    // After a new segment, sound waits for its first picture, as the last camera time still
    // belongs to the old one.
    if (!m_audioFormat || !m_lastVideo || m_isNewSegment || packet.payload.empty())
        return;
    // Comes before toStreamTime, since it may move the camera time that this counts from.
    closeGapAfterKeptVideo(packet.header.time);
    const int64_t time = toStreamTime(packet.header.time), distance = time - m_lastVideo->time;
    if (time < 0 || distance > maxAudioLead || distance < -maxAudioLag)
        return;
    m_ready.push_back({Sample::Audio, false, time, packet.header.duration,
                       m_lastVideo->utc ? m_lastVideo->utc + distance : 0,
                       std::make_shared<Bytes>(std::move(packet.payload)), m_audioFormat});
}

void RawDemuxer::updateVideoFormat(const Bytes &keyFrame)
{
    Bytes sets = parameterSetsOf(*m_videoCodec, keyFrame);
    if (sets.empty())
        sets = m_announcedParameterSets;
    // Samples share one Format until the codec or the parameter sets change; when no sets are
    // found, the old ones stay.
    if (!m_videoFormat || m_videoFormat->codec != *m_videoCodec || (!sets.empty() && sets != m_videoFormat->config))
        m_videoFormat = std::make_shared<Format>(makeVideoFormat(*m_videoCodec, sets, keyFrame));
}

// A relay server begins with the video that it has kept since the last key frame. All of it has the time of that key
// frame, so that it is shown at once. Were the time until now left as a gap, the picture would stand still for as long.
void RawDemuxer::closeGapAfterKeptVideo(uint32_t cameraTime)
{
    // Say three frames have the time 10000 and the last lasts 66 ms. If the next comes at 14000,
    // the gap is 3934 and the camera time moves to 13934, which leaves a step of 66.
    const int64_t gap = m_lastVideo ? int32_t(cameraTime - m_lastCameraTime) - m_lastVideo->duration : 0;
    if (gap <= 0 || std::exchange(m_framesOfKeyTime, 0) < minKeptFrames)
        return;
    // Nothing is missing at the start of the stream, nor what had been received before the connection was replaced.
    m_closedGap = m_lastKeyFrame->time > 0 ? std::max<int64_t>(0, gap - m_repeatedLength) : 0;
    m_lastCameraTime += uint32_t(gap);
    if (m_lastVideo->utc)
        m_lastVideo->utc += gap;
}

void RawDemuxer::placeVideo(Sample sample, uint32_t cameraTime)
{
    if (m_isNewSegment)
        m_videoTimes = {};
    cameraTime = m_videoTimes.next(cameraTime);
    closeGapAfterKeptVideo(cameraTime);
    sample.time = sample.utc = sample.gap = 0;
    sample.closedGap = std::exchange(m_closedGap, 0);
    int64_t expectedDuration = defaultFrameDuration;
    if (m_lastVideo) {
        const int64_t step = int32_t(cameraTime - m_lastCameraTime);
        // A step of 3000 after a frame at 5000 that lasts 40 ms is too long, so the new one is
        // placed at 5040. Of the 3000 ms elapsed, 40 are shown, and the missing 2960 are reported
        // as the gap.
        const bool isContinuous = !m_isNewSegment && step >= 0 && step <= m_lastVideo->duration + maxVideoGap;
        sample.time = isContinuous ? m_lastVideo->time + step : m_lastVideo->end();
        expectedDuration = isContinuous && step > 0 ? step : m_lastVideo->duration;
        const int64_t elapsed = step >= 0 && !m_isNewSegment ? step : m_lastVideo->duration;
        const int64_t shown = sample.time - m_lastVideo->time;
        if (m_lastVideo->utc)
            sample.utc = m_lastVideo->utc + elapsed;
        const bool hasNewUtc = m_lastVideo->utc && sample.isKey && m_nextKeyFrameUtc;
        const int64_t missing = (hasNewUtc ? m_nextKeyFrameUtc - m_lastVideo->utc : elapsed) - shown;
        sample.gap = missing > maxVideoGap ? missing : 0;
        // A negative value means that the key frame begins before the end of what was already
        // received; that length is later taken off a closed gap.
        if (sample.isKey)
            m_repeatedLength = std::max<int64_t>(0, -missing);
    }
    if (sample.isKey && m_nextKeyFrameUtc) {
        sample.utc = m_nextKeyFrameUtc;
        m_nextKeyFrameUtc = 0;
    }
    if (sample.duration == 0 || sample.duration > maxVideoGap)
        sample.duration = std::min(expectedDuration, maxVideoGap);

    // Counts the frames that have their key frame's time, so it must run before m_lastCameraTime
    // is updated.
    if (sample.isKey)
        m_framesOfKeyTime = m_origin == StreamBuffer;
    else if (m_framesOfKeyTime > 0)
        m_framesOfKeyTime = cameraTime == m_lastCameraTime ? m_framesOfKeyTime + 1 : 0;
    m_isNewSegment = false;
    m_lastCameraTime = cameraTime;
    m_lastVideo = sample;
    m_ready.push_back(std::move(sample));
}

// Needs a last video. The result is negative for a time before the stream's start, which addAudio
// checks.
int64_t RawDemuxer::toStreamTime(uint32_t cameraTime) const
{
    return m_lastVideo->time + int32_t(cameraTime - m_lastCameraTime);
}

} // namespace media
