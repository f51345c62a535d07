#include "RecordingClock.h"

#include <algorithm>

namespace {

constexpr int64_t defaultLongestStep = 4200;
constexpr uint32_t stillPictureDuration = 1000; // of the key frames that a camera repeats while nothing moves

} // namespace

RecordingClock::RecordingClock(const kesh::RecorderCBData &firstPicture)
    : m_newestTime(firstPicture.dwTimeStamp), m_lastPlainTime(firstPicture.dwTimeStamp)
{
    m_lastTimes[1] = firstPicture.dwTimeStamp;
}

RecordingClock::Place RecordingClock::place(const kesh::RecorderCBData &packet)
{
    const uint32_t time = packet.dwTimeStamp;
    const auto step = int32_t(time - m_newestTime); // the camera's clock wraps around
    // Some callers never set the duration: the field holds anything then.
    const uint32_t toldDuration = packet.dwDuration <= defaultLongestStep ? packet.dwDuration : 0;
    // A camera that has become slow does not pause.
    const int64_t expected = std::max<int64_t>(toldDuration, m_lastStep * 3 / 2);
    const bool isGap = m_hasPlainPictures && step > std::max(longestStep(), expected);
    const bool wasSetBack = step < -defaultLongestStep;

    std::optional<uint32_t> &lastTime = m_lastTimes[packet.bVideo ? 1 : 0];
    const uint32_t elapsed = lastTime ? time - *lastTime : 0;
    const uint32_t duration = elapsed > 0 && elapsed <= longestStep() ? elapsed : toldDuration;
    lastTime = time;
    if (packet.bVideo)
        measurePictures(packet, duration);

    Place place{};
    place.start = isGap || wasSetBack ? m_end : m_newestStart + step;
    place.end = place.start + duration;
    if (place.start >= m_newestStart) {
        m_newestTime = time;
        m_newestStart = place.start;
        m_lastStep = step;
    }
    m_end = std::max(m_end, place.end);
    return place;
}

int64_t RecordingClock::longestStep() const
{
    const int64_t withTolerance = m_pictureInterval * 3 / 2;
    if (m_pictureInterval == 0)
        return defaultLongestStep;
    return withTolerance < defaultLongestStep ? withTolerance : m_pictureInterval;
}

void RecordingClock::measurePictures(const kesh::RecorderCBData &picture, uint32_t duration)
{
    constexpr int64_t reserve = 100;
    const bool isPlain = !picture.bSync || duration == stillPictureDuration;
    m_hasPlainPictures |= isPlain;
    const auto sincePlain = int32_t(picture.dwTimeStamp - m_lastPlainTime);
    if (m_pictureInterval == 0 && m_hasPlainPictures && picture.bSync && sincePlain > 0)
        m_pictureInterval = sincePlain + reserve;
    if (isPlain)
        m_lastPlainTime = picture.dwTimeStamp;
}
