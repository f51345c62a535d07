/*
 * Fills the audio queue from the demuxer and hands its units to the output. UpdateBuffer drives
 * ReadAudio, which fills free units until none is left, the source has no more, or the end time is
 * passed; GetAudioFrame takes them out on the audio thread. The two sides meet in the queue and in
 * m_lastAudioResult, which tells the consumer why the queue is empty. m_consumerMutex guards the
 * unit that the output holds.
 */
#include "demux/DemuxerMgr.h"

#include "Support.h"

#include <algorithm>

namespace vosk {
namespace {

constexpr char Module[] = "DemuxerMgr";

} // namespace

int CVoskDemuxerMgr::UpdateBuffer(bool fill)
{
    if (!m_isStarted)
        return VERR_NOT_READY;
    const int result = fill && m_isAudioOn ? ReadAudio(true) : VERR_NONE;
    // The flags are looked at after the read, which may have just switched audio off. Reaching the
    // end of the audio is not reported as an invalid track.
    if (!m_isAudioOn && !m_isVideoOn && result != VERR_NONE && result != VERR_AUDIO_END) {
        MODULE_TRACE("CVoskDemuxerMgr::UpdateBuffer Audio Track invalid. res:%d", result);
        return VERR_SOURCE_TRACK_INVALID;
    }
    return result;
}

int CVoskDemuxerMgr::ReadAudio(bool fillAll)
{
    if (!m_audioQueue)
        return VERR_UNKNOWN;
    const bool hasEnded = m_lastAudioResult == VERR_AUDIO_END || m_lastAudioResult == VERR_SOURCE_READ_END;
    // Audio has ended here, so underflow can only mean that the queue is empty while video waits
    // for data. Audio is then switched off.
    if (hasEnded && IsAudioUnderflow()) {
        m_isAudioOn = false;
        return VERR_NONE;
    }
    if (m_endTime < m_audioPosition)
        return VERR_NONE;

    while (AudioUnit *unit = m_audioQueue->GetFreeUnit()) {
        const int result = ReadAudioUnit(*unit);
        if (result != VERR_NONE || unit->size <= 0) {
            // Gives the unit back unfilled, so the output never sees it.
            m_audioQueue->CommitUnit(unit, false);
            m_lastAudioResult = result;
            // While units are still queued, audio stays on after an error so that they can be
            // played; GetAudioFrame switches it off once they are gone. VERR_NOT_READY is only a
            // pause and leaves the track on.
            const bool isDrained = result != VERR_NONE && result != VERR_NOT_READY && m_audioQueue->IsEmpty();
            if (isDrained && result == VERR_AUDIO_END)
                MODULE_TRACE("CVoskDemuxerMgr::ReadAudio End  & Empty AFalseErr ");
            if (isDrained || result == VERR_SOURCE_TRACK_INVALID)
                m_isAudioOn = false;
            return result;
        }

        m_audioPosition = unit->time + unit->duration;
        // The unit that crosses the end is still queued, but is the last. With an end at 10000, a
        // unit at 9960 lasting 80 ms reaches 10040 and sets VERR_AUDIO_END.
        const bool isPastEnd = m_endTime < m_audioPosition;
        // Worked out before the commit, since afterwards the audio thread may consume the unit and
        // it may be filled anew.
        const bool stopsFilling = isPastEnd || unit->formatChanged || !fillAll;
        m_audioQueue->CommitUnit(unit, true);
        // Set after the commit: a consumer that sees the end here must also be able to find the
        // last unit.
        m_lastAudioResult = isPastEnd ? VERR_AUDIO_END : VERR_NONE;
        if (stopsFilling)
            break;
    }
    return VERR_NONE;
}

int CVoskDemuxerMgr::ReadAudioUnit(AudioUnit &unit)
{
    const std::uint32_t remainder = m_audioRemainder;
    std::uint32_t value = 0;
    unit.size = 0;
    const int result =
        m_demuxer->ReadAudioFrame(unit.data, NextAudioCapacity(unit.capacity), &unit.size, &unit.time, &value);
    // Nothing was read, so the step that NextAudioCapacity took is undone; otherwise empty reads
    // would shift the average size.
    if (unit.size <= 0)
        m_audioRemainder = remainder;
    unit.hasData = true;
    unit.formatChanged = result == VERR_MEDIACODEC_RESTART;

    // With this result the source asks for another playback speed, and the value is not a duration.
    if (result == VERR_SPLITER_SPEED_CHANGED && value > 0) {
        unit.duration = 0;
        // The callback runs only when the requested speed differs from the last one, and gets at
        // most _minPlaySpeed.
        if (m_speedCallback && value != m_dwLastPlaybackSpeed) {
            m_dwLastPlaybackSpeed = value;
            MODULE_TRACE("CVoskDemuxerMgr::ReadAudio change Forward Factor current:%u", value);
            m_speedCallback(std::min(float(value), _minPlaySpeed), m_speedUser);
        }
        return VERR_NONE;
    }
    unit.duration = value;
    // A format change travels with the unit instead of ending the read, so GetAudioFrame reports
    // it just when the output reaches that unit.
    return unit.formatChanged ? VERR_NONE : result;
}

// Units are multiples of 16 bytes; the two sizes around the nominal one alternate so that the average is right.
std::int32_t CVoskDemuxerMgr::NextAudioCapacity(std::int32_t capacity)
{
    // With 3528 bytes due and units of 3536, the first call offers 3520 and carries 8 over; the
    // next has 3536 due, offers all of it and carries 0. The two average 3528.
    const std::uint32_t due = m_audioRemainder + m_audioUnitBytes;
    const std::int32_t offered = due < std::uint32_t(capacity) ? capacity - 16 : capacity;
    m_audioRemainder = due - offered;
    return offered;
}

int CVoskDemuxerMgr::GetAudioFrame(AudioFrame &frame)
{
    if (!m_isStarted)
        return VERR_NOT_READY;
    if (!m_isAudioOn)
        return VERR_AUDIO_END;
    if (!m_audioQueue)
        return VERR_UNKNOWN;

    std::lock_guard lock(m_consumerMutex);
    // The output is done with the previous unit only now, which is why its bytes stay valid until
    // this call.
    if (m_heldUnit)
        m_audioQueue->ReleaseFilled(m_heldUnit, true);
    // Read first: a unit may be queued, and the end reached, right after the queue was found empty.
    const int lastResult = m_lastAudioResult;
    m_heldUnit = m_audioQueue->PeekFilled();
    if (!m_heldUnit) {
        // Reads were going well, so the queue has merely run dry. VERR_NOT_READY also leaves the
        // track on, and other results end it.
        if (lastResult == VERR_NONE)
            return VERR_PLAYER_AUDIO_UNDERFLOW;
        if (lastResult != VERR_NOT_READY) {
            MODULE_TRACE("CVoskDemuxerMgr::GetAudioFrame turn off audio");
            m_isAudioOn = false;
        }
        return lastResult;
    }
    frame = {m_heldUnit->data, m_heldUnit->size, m_heldUnit->time, m_heldUnit->hasData};
    // The frame is filled in either case; VERR_MEDIACODEC_RESTART comes along with valid data.
    return m_heldUnit->formatChanged ? VERR_MEDIACODEC_RESTART : VERR_NONE;
}

int CVoskDemuxerMgr::GetAudioBufferState(AudioBufferState *state)
{
    if (!m_isStarted || !m_isAudioOn || !m_audioQueue)
        *state = AudioBufferOff;
    else if (m_audioQueue->IsEmpty())
        *state = AudioBufferEmpty;
    else
        *state = m_audioQueue->IsFull() ? AudioBufferFull : AudioBufferPartial;
    // An unfilled queue comes with the last read's result, which tells whether more can be
    // expected.
    return *state == AudioBufferOff || *state == AudioBufferFull ? VERR_NONE : m_lastAudioResult.load();
}

bool CVoskDemuxerMgr::IsAudioUnderflow()
{
    // An empty queue alone is not enough: audio or video must also be waiting for data.
    const bool isStarved = m_lastAudioResult == VERR_NOT_READY || m_lastVideoResult == VERR_NOT_READY;
    return IsAudioRate() && isStarved && (!m_audioQueue || m_audioQueue->IsEmpty());
}

bool CVoskDemuxerMgr::IsAudioRefilled()
{
    return !m_isLiveAudio || !m_isAudioOn || !m_audioQueue || m_audioQueue->IsFull();
}

void CVoskDemuxerMgr::DropQueuedAudio()
{
    // Keeps the audio thread from taking a unit while the queue is reset.
    std::lock_guard lock(m_consumerMutex);
    m_heldUnit = nullptr;
    m_audioRemainder = 0;
    if (m_audioQueue)
        m_audioQueue->Reset();
}

int CVoskDemuxerMgr::ReallocAudioBuffer(bool byType, std::uint32_t count)
{
    if (byType) {
        const auto type = DemuxerValue<std::int32_t>(Vosk_OPT_SOURCE_SOURCE_TYPE);
        // Stores the new type while comparing it with the old one, so an unchanged type leaves the
        // queue and its sound alone.
        if (type == std::exchange(m_sourceType, type))
            return VERR_NONE;
        count = type == SOURCE_TYPE_LIVE ? 2 : type == SOURCE_TYPE_FAST_PLAYBACK ? 35 : 5;
    }
    if (count == 0 || count == m_dwABufferUnitCount)
        return VERR_NONE;
    m_dwABufferUnitCount = count;
    // The held unit must be forgotten before Init sets the queue up again. Without a queue only
    // the count is kept.
    DropQueuedAudio();
    return m_audioQueue ? m_audioQueue->Init(count, m_audioUnitSize) : VERR_NONE;
}

} // namespace vosk
