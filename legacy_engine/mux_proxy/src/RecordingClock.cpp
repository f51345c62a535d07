/*
 * Turns the 32-bit millisecond times of a camera's packets into places on a 64-bit line that has
 * the first picture at 0. `place` converts a time with the newest mark, or with the one from
 * before the last jump for stragglers, then decides whether the packet continues the line or is
 * moved to its end. Pictures also feed `measurePictures`, whose interval sets the limit that
 * `longestStep` gives. Each call changes this state, so packets must be passed in the order in
 * which they arrive.
 */
#include "RecordingClock.h"

#include <algorithm>

namespace {

constexpr int64_t defaultLongestStep = 4200;
constexpr int64_t longestReordering = 250;      // pictures may come in the order in which they are decoded
constexpr uint32_t stillPictureDuration = 1000; // of the key frames that a camera repeats while nothing moves

} // namespace

RecordingClock::RecordingClock(const kesh::RecorderCBData &firstPicture)
    : m_newest{firstPicture.dwTimeStamp, 0}, m_lastPlainTime(firstPicture.dwTimeStamp)
{
    m_last[1] = m_newest;
}

RecordingClock::Place RecordingClock::place(const kesh::RecorderCBData &packet)
{
    const uint32_t time = packet.dwTimeStamp;
    // The two tracks may be far apart, but each comes in order.
    std::optional<Mark> &last = m_last[packet.bVideo ? 1 : 0];
    const auto isInOrder = [&](int64_t start) { return !last || start >= last->start - longestReordering; };

    int64_t start = m_newest.toStart(time);
    bool isLate = false;
    if (m_beforeJump) {
        const int64_t startBeforeJump = m_beforeJump->toStart(time);
        isLate =
            isInOrder(startBeforeJump) && std::abs(startBeforeJump - m_newest.start) < std::abs(start - m_newest.start);
        start = isLate ? startBeforeJump : start;
    }

    const int64_t step = start - m_newest.start;
    // Some callers never set the duration: the field holds anything then.
    const uint32_t toldDuration = packet.dwDuration <= defaultLongestStep ? packet.dwDuration : 0;
    // A camera that has become slow does not pause.
    const int64_t expected = std::max<int64_t>(toldDuration, m_lastStep * 3 / 2);
    // The step counts from the newest packet of either track, so one silent track alone makes no
    // gap. After a step of 3000 ms, one of up to 4500 is still accepted.
    const bool isGap = m_hasPlainPictures && step > std::max(longestStep(), expected);
    const bool wasSetBack = last ? !isInOrder(start) : step < -defaultLongestStep;

    // Unsigned, so it survives the wrap: 5 after 4294967290 gives 11. A time that went back gives
    // a huge value, which the next line turns down.
    const uint32_t elapsed = last ? time - last->time : 0;
    const uint32_t duration = elapsed > 0 && elapsed <= longestStep() ? elapsed : toldDuration;
    if (packet.bVideo)
        measurePictures(packet, duration);

    if (isGap || wasSetBack) {
        // The packet follows directly on the latest end of both tracks. The old mark is kept for
        // packets of the other track that still have times from before the jump.
        start = m_end;
        m_beforeJump = m_newest;
        isLate = false;
    }
    if (start >= m_newest.start && !isLate) {
        m_newest = {time, start};
        m_lastStep = step;
    }
    if (m_beforeJump && m_newest.start > m_beforeJump->start + defaultLongestStep)
        m_beforeJump.reset();
    last = {time, start};
    m_end = std::max(m_end, start + duration);
    return {start, start + duration};
}

int64_t RecordingClock::longestStep() const
{
    const int64_t withTolerance = m_pictureInterval * 3 / 2;
    if (m_pictureInterval == 0)
        return defaultLongestStep;
    // An interval of 140 gives 210 ms. One of 3000 would give 4500, above the default, and is used
    // without the tolerance.
    return withTolerance < defaultLongestStep ? withTolerance : m_pictureInterval;
}

void RecordingClock::measurePictures(const kesh::RecorderCBData &picture, uint32_t duration)
{
    constexpr int64_t reserve = 100;
    const bool isPlain = !picture.bSync || duration == stillPictureDuration;
    m_hasPlainPictures |= isPlain;
    const auto sincePlain = int32_t(picture.dwTimeStamp - m_lastPlainTime);
    // Measured once: a key frame 40 ms after the last plain picture gives 140.
    if (m_pictureInterval == 0 && m_hasPlainPictures && picture.bSync && sincePlain > 0)
        m_pictureInterval = sincePlain + reserve;
    if (isPlain)
        m_lastPlainTime = picture.dwTimeStamp;
}
