#include <PlatformMedia/RecordingClock.h>

#include <algorithm>
#include <utility>

namespace media {
namespace {

constexpr int64_t defaultLongestStep = 4200;
// How much earlier than the last packet one may be without a change of the clock. A picture may be even earlier in the
// order of decoding.
constexpr int64_t pictureTolerance = 200, longestReordering = 5000;
constexpr uint32_t stillPictureDuration = 1000; // of the key frames that a camera repeats while nothing moves

} // namespace

RecordingClock::RecordingClock(const Packet &firstPicture, Pauses pauses)
    : m_pauses(pauses)
    , m_soundTolerance(pauses == Kept ? 250 : 50)
    , m_anchor{firstPicture.time, 0}
    , m_lastPlainTime(firstPicture.time)
{
    m_last[1] = {firstPicture.time, {0, 0}, false};
}

RecordingClock::Place RecordingClock::place(const Packet &packet)
{
    const uint32_t time = packet.time;
    std::optional<Last> &last = m_last[packet.isVideo ? 1 : 0];
    const int64_t lastStart = last ? last->place.start : m_latestStart;

    int64_t start = m_anchor.toStart(time);
    bool isLate = false;
    if (m_oldAnchor) {
        const int64_t oldStart = m_oldAnchor->toStart(time);
        isLate = std::abs(oldStart - lastStart) < std::abs(start - lastStart) &&
                 oldStart >= m_latestStart - defaultLongestStep;
        start = isLate ? oldStart : start;
        if (isLate && packet.isVideo == m_hasVideoJumped) { // the camera's clock has been put right again
            std::swap(m_anchor, *m_oldAnchor);
            isLate = false;
        }
    }

    const int64_t step = start - m_latestStart;
    // Some callers never set the duration: the field holds anything then.
    const uint32_t toldDuration = packet.duration <= defaultLongestStep ? packet.duration : 0;
    // A camera that has become slow does not pause.
    const int64_t expected = std::max<int64_t>(toldDuration, m_lastStep * 3 / 2);
    // A track that had not followed the last jump does so now.
    const bool follows = last && last->isLate && !isLate;
    const bool isGap = m_pauses == LeftOut && !packet.followsPause && !follows && m_hasPlainPictures &&
                       step > std::max(longestStep(), expected);
    // The two tracks may be far apart, but each comes in order. In that of decoding, a picture may come after the one
    // that follows it, but not after two of these.
    const bool wasSetBack = !last ? step < -defaultLongestStep
                            : packet.isVideo
                                ? start < std::max(std::min(m_secondLatestPicture, lastStart - pictureTolerance),
                                                   m_latestPicture - longestReordering)
                                : start < lastStart - m_soundTolerance;

    const uint32_t elapsed = last ? time - last->time : 0;
    const uint32_t duration = elapsed > 0 && elapsed <= longestStep() ? elapsed : toldDuration;
    if (packet.isVideo)
        measurePictures(packet, duration);

    if (isGap || (wasSetBack && !follows)) {
        start = isGap || !last ? m_end : std::max(last->place.end, m_latestPicture * packet.isVideo);
        m_oldAnchor = std::exchange(m_anchor, {time, start});
        m_hasVideoJumped = packet.isVideo;
        isLate = false;
    }
    if (start >= m_latestStart) {
        m_latestStart = start;
        m_lastStep = step;
        if (!isLate)
            m_anchor = {time, start};
    }
    if (m_oldAnchor && m_latestStart > m_oldAnchor->start + defaultLongestStep)
        m_oldAnchor.reset();
    if (packet.isVideo && start > m_latestPicture)
        m_secondLatestPicture = std::exchange(m_latestPicture, start);
    last = {time, {start, start + duration}, isLate};
    m_end = std::max(m_end, start + duration);
    return last->place;
}

int64_t RecordingClock::longestStep() const
{
    const int64_t withTolerance = m_pictureInterval * 3 / 2;
    if (m_pictureInterval == 0)
        return defaultLongestStep;
    return withTolerance < defaultLongestStep ? withTolerance : m_pictureInterval;
}

void RecordingClock::measurePictures(const Packet &picture, uint32_t duration)
{
    constexpr int64_t reserve = 100;
    const bool isPlain = !picture.isKey || duration == stillPictureDuration;
    m_hasPlainPictures |= isPlain;
    const auto sincePlain = int32_t(picture.time - m_lastPlainTime);
    if (m_pictureInterval == 0 && m_hasPlainPictures && picture.isKey && sincePlain > 0)
        m_pictureInterval = sincePlain + reserve;
    if (isPlain)
        m_lastPlainTime = picture.time;
}

} // namespace media
