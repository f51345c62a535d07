/*
 * Plays endless clips to one viewer as packages with a time stamp and a moment at which each is
 * due. The caller waits for nextDue(), then takes next(), which empties the queue of
 * configurations before it picks the earlier of video and audio. Three clocks meet here: clip time
 * is the camera's time plus its phase, time stamps are the camera's time less m_clockStart, and
 * due times lie on the steady clock, counted from m_startedAt.
 */
#include "CameraStream.h"

namespace testbed {

// Members are initialised in the order of their declaration, and these build on one another: the
// clips come from m_camera, the index from the video clip and m_firstTime from the index.
// Reordering the declarations would break that.
CameraStream::CameraStream(CameraMedia camera, footage::Quality quality, std::int64_t start, std::int64_t clockStart)
    : m_camera(std::move(camera))
    , m_clockStart(clockStart)
    , m_video(&m_camera.video(quality))
    , m_audio(m_camera.audio())
    , m_videoIndex(m_video->keyIndexAt(start + m_camera.phase))
    , m_firstTime(m_video->timeOf(m_videoIndex))
{
    // Begins after the audio frame that covers the moment before the key frame, so that no sound
    // precedes the picture.
    if (m_audio)
        m_audioIndex = m_audio->indexAt(m_firstTime - 1) + 1;
    queueConfigurations();
}

CameraStream CameraStream::fromMemoryCard(const CameraMedia &camera, std::int64_t start)
{
    // A key frame 2000 ms before the start thus gets the time stamp 8000, and one exactly at the
    // start 10000.
    return {camera, footage::Quality::Standard, start, start - 10000};
}

void CameraStream::catchUpWith(std::int64_t start)
{
    // With a key frame 1500 ms before `start`, the stream counts as begun 1500 ms earlier. Each
    // call shifts it again, so one call per stream is enough.
    m_startedAt -= std::chrono::milliseconds(start + m_camera.phase - static_cast<std::int64_t>(m_firstTime));
}

bool CameraStream::isAudioNext() const
{
    // At equal times the video goes first.
    return m_audio && m_audio->timeOf(m_audioIndex) < m_video->timeOf(m_videoIndex);
}

CameraStream::Clock::time_point CameraStream::nextDue() const
{
    const std::uint64_t time = isAudioNext() ? m_audio->timeOf(m_audioIndex) : m_video->timeOf(m_videoIndex);
    // Measured from the first frame instead of adding up durations, so rounding does not
    // accumulate. At a clock speed of 2, 1000 ms of the clip pass in 500.
    const std::chrono::duration<double, std::milli> elapsed((time - m_firstTime) / m_camera.clockSpeed);
    return m_startedAt + std::chrono::duration_cast<Clock::duration>(elapsed);
}

bool CameraStream::isAtKeyFrame() const
{
    return m_configurations.empty() && !isAudioNext() && m_video->frameAt(m_videoIndex).isKey;
}

void CameraStream::setQuality(footage::Quality quality)
{
    const footage::Clip *video = &m_camera.video(quality);
    if (video == m_video)
        return;
    m_videoIndex = video->keyIndexAt(m_video->timeOf(m_videoIndex)); // the frame rate may differ
    m_video = video;
    queueConfigurations();
}

CameraStream::Package CameraStream::next()
{
    if (!m_configurations.empty()) {
        Package package = std::move(m_configurations.front());
        m_configurations.pop_front();
        return package;
    }
    return isAudioNext() ? packageOf(1, *m_audio, m_audioIndex++) : packageOf(2, *m_video, m_videoIndex++);
}

CameraStream::Package CameraStream::packageOf(int type, const footage::Clip &clip, std::uint64_t index) const
{
    const footage::Frame &frame = clip.frameAt(index);
    const std::int64_t utc = clip.timeOf(index) - m_camera.phase;
    return {type,
            frame.isKey,
            static_cast<std::uint32_t>(utc - m_clockStart),
            frame.duration,
            static_cast<std::uint32_t>(index),
            utc,
            frame.data};
}

void CameraStream::queueConfigurations()
{
    // Configurations borrow time and sequence from the video frame that comes next, without using
    // it up, so m_videoIndex must be set before this is called.
    const Package key = packageOf(2, *m_video, m_videoIndex);
    const auto queue = [&](int type, const footage::Clip &clip) {
        m_configurations.push_back(
            {type, false, key.time, 0, key.sequence, key.utc, footage::configPayload(*m_video, m_audio, clip.config)});
    };
    queue(4, *m_video);
    if (m_audio)
        queue(3, *m_audio);
}

} // namespace testbed
