/*
 * Starts, seeks and stops the tracks of one demuxer, and works out the playback position. Start
 * reads the clip's information, prepares video and then audio, and seeks both when playback
 * doesn't begin at 0; the audio side also sizes the queue that decoded sound passes through.
 * m_isVideoOn and m_isAudioOn decide which tracks take part, and many track errors only clear one
 * of them so that the other track can go on. Stop empties the queue but keeps it for the next
 * Start, while Uninit gives it up.
 */
#include "demux/DemuxerMgr.h"

#include "Support.h"

#include <algorithm>
#include <cmath>

namespace vosk {
namespace {

constexpr char Module[] = "DemuxerMgr";

// A duration of 0 means that the length is not known, so it must not become an end at 0, which
// would put every start position past the end.
std::uint32_t endOf(std::uint32_t duration)
{
    return duration ? duration : UnknownTime;
}

} // namespace

CVoskDemuxerMgr::CVoskDemuxerMgr(CVoskDemuxer *demuxer) : m_demuxer(demuxer) {}

void CVoskDemuxerMgr::RegisterPlaybackSpeedCallback(SpeedCallback callback, std::int64_t user)
{
    m_speedCallback = callback;
    m_speedUser = user;
}

int CVoskDemuxerMgr::SetConfig(unsigned id, void *value)
{
    if (!value)
        return VERR_INVALID_PARAM;
    switch (id) {
    case Vosk_OPT_UTILITY_TIME_MANAGER:
    case Vosk_OPT_ENGINE_MODE:
    case Vosk_OPT_DEMUXER_VIDEO_STATE:
        // The result is dropped, so VERR_NONE only says that the id is known.
        m_demuxer->SetConfig(id, value);
        return VERR_NONE;
    case Vosk_OPT_UTILITY_MIN_AUDIO_BUFFER_LEN:
        // Takes effect at the next InitialAudio, and changes the unit size only if no queue exists
        // by then.
        m_dwABufferUnitLenMin = optionValue<std::uint32_t>(value);
        return VERR_NONE;
    case Vosk_OPT_ENGINE_SYNC_HINT:
        return VERR_NONE;
    case Vosk_OPT_ENGINE_CONFIGER_OBJECT:
        m_config = static_cast<GlobalConfiger *>(value);
        return VERR_NONE;
    case Vosk_OPT_SOURCE_SYNCSEEKTYPE:
        m_syncSeekType = optionValue<std::int32_t>(value);
        return m_demuxer->SetConfig(id, value);
    default:
        return VERR_UNSUPPORTED;
    }
}

int CVoskDemuxerMgr::GetConfig(unsigned id, void *value)
{
    if (!value)
        return VERR_INVALID_PARAM;
    switch (id) {
    case Vosk_OPT_DEMUXER_FRAMEINFO:
    case Vosk_OPT_SOURCE_NEXT_KEYFRAME:
    case Vosk_OPT_SOURCE_POSITION:
    case Vosk_OPT_SOURCE_ERROR_CODE:
    case Vosk_OPT_MEIDACODEC_VIDEOINFO:
        m_demuxer->GetConfig(id, value);
        return VERR_NONE;
    case Vosk_OPT_DEMUXER_AUDIO_UNIT_COUNT:
        optionValue<std::uint32_t>(value) = m_dwABufferUnitCount;
        return VERR_NONE;
    case Vosk_OPT_SOURCE_LAST_PLAYBACK_SPEED:
        optionValue<std::uint32_t>(value) = m_dwLastPlaybackSpeed;
        return VERR_NONE;
    case Vosk_OPT_MEIDACODEC_AUDIOINFO:
        return m_demuxer->GetAudioInfo(static_cast<_tag_audio_info *>(value));
    default:
        return VERR_UNSUPPORTED;
    }
}

void CVoskDemuxerMgr::SetForwardFactor(float rate)
{
    m_fForwardFactor = rate;
    // Back at normal speed, within a millionth, the skip limit returns to its initial 3.
    if (std::fabs(rate - 1.0f) < 0.000001f)
        m_dwMaxSkipCnt = 3;
    m_demuxer->SetConfig(Vosk_OPT_UTILITY_FORWARD_FACTOR, &rate);
}

bool CVoskDemuxerMgr::IsAudioRate() const
{
    return m_fForwardFactor > 0 && m_fForwardFactor <= MaxAudioRate;
}

// The bits are read by Start and Seek, so a track that is already running stays on until the next
// of these calls.
void CVoskDemuxerMgr::SetTrackOffBits(std::uint32_t bits)
{
    m_trackOffBits = bits ? m_trackOffBits | bits : 0;
}

void CVoskDemuxerMgr::TurnTrackOff(TrackOff track)
{
    // The bit is kept as well as the flag cleared, because Seek works the flags out anew and would
    // otherwise turn the track on again. The demuxer gets the whole mask, not just the new bit.
    m_trackOffBits |= track;
    (track == TRACK_OFF_AUDIO ? m_isAudioOn : m_isVideoOn) = false;
    m_demuxer->SetConfig(Vosk_OPT_ENGINE_TRACK_OFF, &m_trackOffBits);
}

int CVoskDemuxerMgr::Start(std::uint32_t start, std::uint32_t end)
{
    m_lastFrameDuration = 0;
    m_hasNoNextKeyFrame = false;
    // A second Start without a Stop leaves position, tracks and queue alone; only the two fields
    // above are reset.
    if (m_isStarted)
        return VERR_NONE;

    _tag_clip_info clip;
    if (const int result = m_demuxer->GetClipInfo(&clip))
        return result;
    // The earlier of the clip's end and the requested end counts: a clip of 60000 ms with an end
    // of 45000 stops at 45000.
    m_endTime = std::min(endOf(clip.dwDuration), end);
    if (start >= m_endTime || (start != 0 && !m_demuxer->IsSeekable()))
        return VERR_INVALID_PARAM;

    m_isVideoOn = clip.bHasVideo && !(m_trackOffBits & TRACK_OFF_VIDEO);
    m_isAudioOn = clip.bHasAudio && !(m_trackOffBits & TRACK_OFF_AUDIO);
    if (clip.bHasAudio && !m_isAudioOn) {
        MODULE_TRACE("CVoskDemuxerMgr:: Start disable audio");
        TurnTrackOff(TRACK_OFF_AUDIO);
    }
    if (const int result = m_isVideoOn ? InitialVideo() : VERR_NONE)
        return result;
    if (const int result = m_isAudioOn ? InitialAudio() : VERR_NONE)
        return result;
    if (const int result = m_demuxer->Reset())
        return result;
    if (start != 0)
        SeekTracksToStart(start);

    std::int32_t started = 1;
    m_demuxer->SetConfig(Vosk_OPT_MEIDACODEC_STARTED, &started);
    // Preparing or seeking may have switched off tracks that the clip has. With none left, Start
    // fails and the object stays stopped.
    m_isStarted = m_isVideoOn || m_isAudioOn;
    return m_isStarted ? VERR_NONE : VERR_UNKNOWN;
}

int CVoskDemuxerMgr::InitialVideo()
{
    _tag_video_info info;
    if (const int result = m_demuxer->GetVideoInfo(&info))
        return result;
    m_videoEnd = endOf(info.dwDuration);
    // A codec error costs only this track and is not returned, so a clip with undecodable video
    // can still play its sound.
    if (DemuxerValue<std::uint32_t>(Vosk_OPT_DEMUXER_CODECERRSET) & (CODEC_ERROR_VIDEO | CODEC_ERROR_NO_VIDEO))
        TurnTrackOff(TRACK_OFF_VIDEO);
    return VERR_NONE;
}

int CVoskDemuxerMgr::InitialAudio()
{
    m_dwABufferUnitLen = m_dwABufferUnitLenMin;
    _tag_audio_info info;
    if (const int result = m_demuxer->GetAudioInfo(&info))
        return result;
    m_audioEnd = endOf(info.dwDuration);
    if (DemuxerValue<std::uint32_t>(Vosk_OPT_DEMUXER_CODECERRSET) & (CODEC_ERROR_AUDIO | CODEC_ERROR_NO_AUDIO)) {
        TurnTrackOff(TRACK_OFF_AUDIO);
        return VERR_NONE;
    }

    m_isHighSpeedSource = DemuxerValue<std::int32_t>(Vosk_OPT_SOURCE_IS_HIGH_SPEED);
    m_isLiveAudio = IsLive();
    // The count sets how much sound can wait: with units of 80 ms, 2 units hold 160 ms and 35 hold
    // 2800 ms. For other sources the count stays as it was, 5 unless it has been changed.
    if (m_isLiveAudio)
        m_dwABufferUnitCount = 2;
    else if (m_isHighSpeedSource)
        m_dwABufferUnitCount = 35;
    m_sourceType = DemuxerValue<std::int32_t>(Vosk_OPT_SOURCE_SOURCE_TYPE);
    MODULE_TRACE("CVoskDemuxerMgr::InitialAudio source type:%d, m_dwABufferUnitCount:%u", m_sourceType,
                 m_dwABufferUnitCount);

    // A queue from an earlier Start is emptied and used again with the unit size it has.
    if (m_audioQueue) {
        DropQueuedAudio();
        return VERR_NONE;
    }
    // Sizes a unit by duration, but never below the buffer size that the demuxer reports. For
    // example, 16-bit mono at 22050 Hz gives 44100 bytes per second, so 80 ms take 3528 bytes,
    // rounded up to 3536 with a padding of 8. The product is taken in 64 bits so that it can't
    // overflow before the division.
    const std::uint64_t bytesPerSecond = std::uint64_t(info.dwBitsPerSample / 8) * info.dwChannel * info.dwSamplingRate;
    m_audioUnitBytes = std::max<std::int64_t>(bytesPerSecond * m_dwABufferUnitLen / 1000,
                                              DemuxerValue<std::int32_t>(Vosk_OPT_DEMUXER_AUDIO_BUFFER_SIZE));
    m_audioUnitSize = (m_audioUnitBytes + 15) / 16 * 16;
    auto queue = std::make_unique<CMQueueBuffer>();
    if (const int result = queue->Init(m_dwABufferUnitCount, m_audioUnitSize))
        return result;
    // The member is set only after Init succeeded, so a failure leaves no half-made queue and a
    // later Start tries again.
    m_audioQueue = std::move(queue);
    std::uint32_t padding = m_audioUnitSize - m_audioUnitBytes;
    m_demuxer->SetConfig(Vosk_OPT_DEMUXER_AUDIO_UNIT_PADDING, &padding);
    return VERR_NONE;
}

void CVoskDemuxerMgr::SeekTracksToStart(std::uint32_t start)
{
    // A track that is already over at the start position is left out; this is no error.
    m_isVideoOn = m_isVideoOn && start < m_videoEnd;
    m_isAudioOn = m_isAudioOn && start < m_audioEnd;

    std::uint32_t time = start;
    if (const int result = m_isVideoOn ? m_demuxer->SeekVideo(&time) : VERR_NONE; result && result != VERR_ASYNC) {
        MODULE_TRACE("CVoskDemuxerMgr::Start: seek video error(code %d), turn video off", result);
        m_isVideoOn = false;
    }
    // SeekVideo has overwritten the time with the position it reached, so the audio needs the
    // requested start again. VERR_ASYNC counts as success for both tracks.
    time = start;
    if (const int result = m_isAudioOn ? m_demuxer->SeekAudio(&time) : VERR_NONE; result && result != VERR_ASYNC) {
        MODULE_TRACE("CVoskDemuxerMgr::Start: seek audio error(code %d), turn audio off", result);
        m_isAudioOn = false;
    }
}

int CVoskDemuxerMgr::Stop()
{
    // Falls first, so that GetAudioFrame and UpdateBuffer turn new calls away before the queue is
    // emptied.
    m_isStarted = false;
    DropQueuedAudio();
    m_lastAudioResult = m_lastVideoResult = VERR_NONE;
    m_audioPosition = 0;
    m_dwCurVideoPosInBuffer = UnknownTime;
    m_dwNextKeyFramePos = 0;
    // Track-off bits and speed last for one playback only; set them again after Stop if the next
    // one needs them.
    m_trackOffBits = 0;
    m_fForwardFactor = 1.0f;
    return VERR_NONE;
}

void CVoskDemuxerMgr::Uninit()
{
    // Clears m_heldUnit too, which points to a unit of the queue that is about to go.
    DropQueuedAudio();
    m_audioQueue.reset();
}

// Prefers the front of the audio queue, then the video position, then the end of the last queued
// audio.
int CVoskDemuxerMgr::GetPosition(std::uint32_t *position)
{
    if (!m_isStarted)
        return VERR_NOT_READY;

    std::uint32_t found = UnknownTime;
    if (m_isAudioOn && IsAudioRate() && m_audioQueue) {
        // Keeps GetAudioFrame from consuming the front unit while it is being looked at.
        std::lock_guard lock(m_consumerMutex);
        if (AudioUnit *unit = m_audioQueue->PeekFilled()) {
            // The held unit is already with the output and counts as played. A unit at 1000 ms
            // lasting 80 ms gives 1080 when held, and 1000 while it still waits.
            const bool hasBeenPlayed = unit == m_heldUnit;
            *position = unit->time + (hasBeenPlayed ? unit->duration : 0);
            // With false the unit stays in the queue; GetAudioFrame passes true to consume it.
            m_audioQueue->ReleaseFilled(unit, false);
            return VERR_NONE;
        }
        found = m_audioPosition;
    }
    // Video also counts while no audio is queued: a camera may announce audio and send none.
    if (m_isVideoOn) {
        // After an asynchronous seek the position is unknown, so the decoder is asked first and
        // the source second. The answer is stored for later calls.
        if (m_dwCurVideoPosInBuffer == UnknownTime)
            m_dwCurVideoPosInBuffer =
                DemuxerValue(Vosk_OPT_MEIDACODEC_VIDEO_POSITION, DemuxerValue(Vosk_OPT_SOURCE_POSITION, UnknownTime));
        if (m_dwCurVideoPosInBuffer != UnknownTime)
            found = m_dwCurVideoPosInBuffer;
    }
    if (found == UnknownTime)
        return VERR_NO_POSITION;
    *position = found;
    return VERR_NONE;
}

int CVoskDemuxerMgr::Seek(std::uint32_t *time, bool keepTime, bool seekAudio, bool seekVideo)
{
    m_isPrepared = false;
    if (!m_isStarted)
        return VERR_NOT_READY;
    // A live source that can't seek answers VERR_ASYNC without moving. Others accept only a seek
    // to 0.
    if (!m_demuxer->IsSeekable()) {
        if (DemuxerValue<std::int32_t>(Vosk_OPT_SOURCE_IS_LIVE))
            return VERR_ASYNC;
        if (*time != 0)
            return VERR_UNSUPPORTED;
    }

    _tag_clip_info clip;
    m_demuxer->GetClipInfo(&clip);
    // Works the flags out anew, so a track that had run to its end can come back after a seek
    // backwards. At exactly the audio's end, say 5000 of 5000, audio stays on only if it is sought
    // itself.
    m_isVideoOn = clip.bHasVideo && !(m_trackOffBits & TRACK_OFF_VIDEO) && (seekVideo || *time != m_videoEnd);
    m_isAudioOn =
        clip.bHasAudio && !(m_trackOffBits & TRACK_OFF_AUDIO) && (seekAudio ? *time <= m_audioEnd : *time < m_audioEnd);

    // Changes the time to the position that video reached, and audio then seeks there. If 5000 was
    // asked for and video lands on 4000, audio is sought to 4000 as well.
    int result = m_isVideoOn && seekVideo ? SeekVideoTrack(*time) : VERR_NONE;
    if (m_isAudioOn && seekAudio && (result == VERR_NONE || result == VERR_ASYNC)) {
        std::uint32_t audioTime = *time;
        // Only a nonzero audio result replaces the video's, so a pending VERR_ASYNC is not lost.
        if (const int audioResult = SeekAudioTrack(audioTime))
            result = audioResult;
        if (!keepTime)
            *time = audioTime;
    }

    // While an asynchronous seek is pending, both tracks count as starved, which IsAudioUnderflow
    // relies on.
    m_lastAudioResult = m_lastVideoResult = result == VERR_ASYNC ? VERR_NOT_READY : VERR_NONE;
    DropQueuedAudio();
    return result;
}

int CVoskDemuxerMgr::SeekVideoTrack(std::uint32_t &time)
{
    const bool resetsDecoder = DemuxerValue<std::int32_t>(Vosk_OPT_MEIDACODEC_RESET_AFTER_SEEK, 1);
    int result = m_demuxer->SeekVideo(&time);
    m_isSkippingToKeyFrame = false;

    if (result == VERR_NONE || result == VERR_ASYNC) {
        m_dwCurVideoPosInBuffer = result == VERR_NONE ? time : UnknownTime;
        if (resetsDecoder)
            ResetDecoder();
        if (result == VERR_ASYNC)
            MODULE_TRACE("CVoskDemuxerMgr::Seek remote seek to %u ms", time);
    } else if (result == VERR_SPLITER_BEYOND_END) {
        // Video is over at this position, but audio may still have sound there, so the seek goes
        // on.
        m_isVideoOn = false;
        result = VERR_NONE;
    } else if (result == VERR_UNSUPPORTED) {
        // Video that can't be sought stays on, unlike audio in SeekAudioTrack.
        result = VERR_NONE;
    }
    m_dwNextKeyFramePos = DemuxerValue<std::uint32_t>(Vosk_OPT_SOURCE_NEXT_KEYFRAME, 0);
    return result;
}

int CVoskDemuxerMgr::SeekAudioTrack(std::uint32_t &time)
{
    const int result = m_demuxer->SeekAudio(&time);
    if (result == VERR_SPLITER_BEYOND_END || result == VERR_UNSUPPORTED) {
        m_isAudioOn = false;
        return VERR_NONE;
    }
    // ReadAudio compares this position with the end time; a stale one from near the end would stop
    // it from reading after a seek backwards.
    if (result == VERR_NONE || result == VERR_ASYNC)
        m_audioPosition = time;
    return result;
}

// Moves the video alone; the queued audio is left untouched.
int CVoskDemuxerMgr::SeekToKeyFrame(std::uint32_t time)
{
    const int result = m_demuxer->SeekVideo(&time);
    if (result != VERR_NONE && result != VERR_ASYNC)
        return result;
    m_dwCurVideoPosInBuffer = m_dwNextKeyFramePos = time;
    if (result == VERR_ASYNC) {
        m_isVideoOn = true;
        m_lastVideoResult = VERR_NOT_READY;
    }
    return result;
}

} // namespace vosk
