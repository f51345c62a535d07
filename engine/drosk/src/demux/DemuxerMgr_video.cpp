/*
 * Finds the video frame that fits a given clock value and keeps the decoder from falling too far
 * behind. GetSyncVideoFrame first decides from m_dwCurVideoPosInBuffer whether a new frame is due,
 * reads through ReadUntilOnTime, and lets FinishVideoFrame store the result and move the position.
 * When video lags, the frame drop limit, the playback rate and a jump to the next key frame are
 * the three remedies, chosen in ShouldJumpToKeyFrame. m_isSkippingToKeyFrame stays set from that
 * choice until frames from the key frame on arrive, so the steps have to run in this order.
 */
#include "demux/DemuxerMgr.h"

#include "Support.h"

#include <Thessow/VoskAVReader.h>

#include <algorithm>

namespace vosk {
namespace {

constexpr char Module[] = "DemuxerMgr";

// All in milliseconds.
constexpr std::int64_t EarlyTolerance = 50;
constexpr std::int64_t LateTolerance = 100;
// Serves twice: as the lag from which a jump is considered, and as the distance past the clock
// within which the key frame must lie.
constexpr std::int64_t JumpDistance = 500;
constexpr std::int64_t SlowDownAfter = 5000;
constexpr std::int64_t SlowDownLargeAfter = 1000; // dropping more frames may be enough, but shows only after a while
constexpr std::int64_t SpeedUpAfter = 10000;

// Upper bound to which ShouldJumpToKeyFrame raises m_dwMaxSkipCnt, the number of late frames
// dropped in one read.
constexpr std::uint32_t MostDroppedFrames = 10;
constexpr std::uint32_t LargeVideoWidth = 2500;

} // namespace

int CVoskDemuxerMgr::GetSharedMem(SharedFrame **frame)
{
    return m_demuxer->GetConfig(Vosk_OPT_UTILITY_SHAREDMEM, frame);
}

// The height is ignored because a video counts as large by its width alone, from 2500 on.
void CVoskDemuxerMgr::UpdateVideoWH(std::uint32_t width, std::uint32_t)
{
    m_videoWidth = width;
}

void CVoskDemuxerMgr::ResetDecoder()
{
    std::int32_t everything = -1;
    m_demuxer->SetConfig(Vosk_OPT_MEDIADATA_RESETVDECODE, &everything);
}

// The position is the edge of the frame at which the next one is due. A frame at 1000 lasting 40
// gives 1040 forward and 960 otherwise.
std::uint32_t CVoskDemuxerMgr::EndOf(const VideoFrame &frame) const
{
    const bool isForward = m_syncSeekType == 1 && m_fForwardFactor > 0;
    return isForward ? frame.dwTimeStamp + frame.dwTimeSpan : frame.dwTimeStamp - frame.dwTimeSpan;
}

int CVoskDemuxerMgr::PrepareVideoFrame(const std::shared_ptr<VideoFrame> &frame)
{
    // At least one read takes place even when playback has not started. Clearing m_isStarted is
    // what ends the wait for data or a key frame.
    int result = VERR_NONE;
    do {
        frame->dwBufferSize = m_dwVBufSize;
        result = m_demuxer->ReadVideoFrame(frame);
    } while ((result == VERR_SPLITER_NEED_MORE || result == VERR_PLAYER_WAIT_KEYFRAME) && m_isStarted);

    // After a failure the position stays: the clock would begin at 0, and the picture stand still for as long as the
    // view has been open.
    if (result == VERR_NONE)
        m_dwCurVideoPosInBuffer = EndOf(*frame);
    else
        m_isPrepared = true;
    return result;
}

int CVoskDemuxerMgr::GetSyncVideoFrame(std::uint32_t clock, const std::shared_ptr<VideoFrame> &frame, bool keep)
{
    const std::int64_t time = clock;
    if (!m_isStarted) {
        MODULE_TRACE("CVoskDemuxerMgr::GetSyncVideoFrame  VERR_NOT_READY");
        return VERR_NOT_READY;
    }
    if (!m_isVideoOn)
        return VERR_PLAYER_VIDEO_UNDERFLOW;
    // After a seek or at the start the position may be unknown, and every comparison below needs
    // one, so the source is asked first.
    if (m_dwCurVideoPosInBuffer == UnknownTime)
        m_dwCurVideoPosInBuffer = DemuxerValue(Vosk_OPT_SOURCE_POSITION, UnknownTime);
    if (m_dwCurVideoPosInBuffer == UnknownTime)
        return VERR_NOT_READY;
    if (m_lastVideoResult == VERR_VIDEO_END)
        return VERR_NONE;

    // The size stays 0 while a stream has not told it; the reader does not depend on it.
    if (m_dwVBufSize == 0 && m_demuxer->GetConfig(Vosk_OPT_DEMUXER_VIDEO_BUFFER_SIZE, &m_dwVBufSize) != VERR_NONE)
        return VERR_UNKNOWN;
    RefreshNextKeyFrame();

    // An end of 0 switches this check off, so the end is declared by time only when both tracks
    // have an end and the clock is past both.
    if (m_audioEnd != 0 && m_videoEnd != 0 && m_audioEnd < time && m_videoEnd < time)
        return FinishVideoFrame(VERR_VIDEO_END, time, *frame);

    // With the position at 1000, a clock of 949 is early and 950 is not. GetNextVideoTime relies
    // on the same tolerance.
    const bool isEarly = m_syncSeekType == 1 && time + EarlyTolerance < m_dwCurVideoPosInBuffer;
    if (isEarly && !(m_isFirstEarlyFrame && m_isPrepared))
        return VERR_PLAYER_SAME_VIDEO_FRAME;
    m_isFirstEarlyFrame = m_isPrepared = false;
    if (isEarly)
        return VERR_NONE;

    // Too much time has passed since the last fetch, so a frame is read at once, without
    // considering a jump or a change of rate. Waiting for a key frame is not repeated here: it
    // ends in the default case, and the caller keeps the picture it has.
    if (IsLate(time)) {
        switch (const int result = ReadUntilOnTime(time, frame, keep, false)) {
        case VERR_SPLITER_DATA_END:
        case VERR_SOURCE_READ_END:
            m_isVideoOn = false;
            return result;
        case VERR_NONE:
        case VERR_NOT_READY:
        case VERR_VIDEO_END:
        case VERR_SPLITER_FISHEYE_PARAM_CHANGED:
        case VERR_SPLITER_SOURCE_CHANGED:
        case VERR_MEDIACODEC_RESTART:
        case VERR_MEDIACODEC_RESTART_EXCEPTION:
        case VERR_MEDIACODEC_RESTART_FAILED:
        case VERR_MEDIACODEC_HW2SW_DIRECT:
            return FinishVideoFrame(result, time, *frame);
        default:
            return VERR_PLAYER_SAME_VIDEO_FRAME;
        }
    }

    // Both slowing down and speeding up measure from this moment. Each change sets it back to 0,
    // so the next call that gets here starts the wait afresh.
    if (m_speedTimerStart == 0)
        m_speedTimerStart = monotonicMs();
    // This comes before SpeedUpAgain because a slowdown clears the timer, and SpeedUpAgain does
    // nothing while it is 0. One call therefore cannot ask for a lower rate and then a higher one.
    const bool jumps = ShouldJumpToKeyFrame(time);
    SpeedUpAgain();
    int result = jumps ? JumpToKeyFrame() : VERR_NONE;
    if (result == VERR_NONE)
        result = ReadUntilOnTime(time, frame, keep, true);
    return FinishVideoFrame(result, time, *frame);
}

// Gives the earliest clock value that GetSyncVideoFrame no longer treats as early, such as 950 for
// a position of 1000. The result is 0 when no such time can be told.
std::int64_t CVoskDemuxerMgr::GetNextVideoTime() const
{
    const bool isKnown = m_isVideoOn && m_syncSeekType == 1 && m_dwCurVideoPosInBuffer != UnknownTime;
    return isKnown ? m_dwCurVideoPosInBuffer - EarlyTolerance : 0;
}

void CVoskDemuxerMgr::RefreshNextKeyFrame()
{
    // The source is asked again only once the position has reached the remembered key frame or
    // none is known. VERR_UNSUPPORTED is remembered and ends the asking, while other failures are
    // tried again on the next call.
    const bool isOutdated = m_dwCurVideoPosInBuffer >= m_dwNextKeyFramePos || m_dwNextKeyFramePos == UnknownTime;
    if (m_syncSeekType == 1 && isOutdated && !m_hasNoNextKeyFrame)
        m_hasNoNextKeyFrame =
            m_demuxer->GetConfig(Vosk_OPT_SOURCE_NEXT_KEYFRAME, &m_dwNextKeyFramePos) == VERR_UNSUPPORTED;
}

bool CVoskDemuxerMgr::IsLive()
{
    return DemuxerValue<std::int32_t>(Vosk_OPT_SOURCE_IS_LIVE);
}

bool CVoskDemuxerMgr::IsLiveVideoBehind(std::uint32_t time)
{
    // IsLive comes last because it has to ask the demuxer, which the cheaper checks often make
    // unnecessary.
    return m_isVideoOn && m_lastVideoResult == VERR_NONE && m_dwCurVideoPosInBuffer != UnknownTime &&
           time > m_dwCurVideoPosInBuffer + LateTolerance && IsLive();
}

bool CVoskDemuxerMgr::IsLate(std::int64_t time) const
{
    // Slightly ahead of the position, one and a half frame lengths since the last fetch are
    // enough: 60 ms for frames of 40. Behind it, the allowance from FinishVideoFrame applies. A
    // clock equal to the position is not late.
    if (time < m_dwCurVideoPosInBuffer)
        return m_fForwardFactor > 0 && time > m_lastFetchTime + m_lastFrameDuration * 3 / 2;
    return time > m_dwCurVideoPosInBuffer && time > m_lastFetchTime + m_lateAllowance;
}

int CVoskDemuxerMgr::ReadUntilOnTime(std::int64_t time, const std::shared_ptr<VideoFrame> &frame, bool keep,
                                     bool waitForKeyFrame)
{
    // Late frames are decoded and dropped until one is close enough or the limit is reached. With
    // a limit of 2 and lags of 300, 260 and 220, the first two are dropped and the third is
    // returned although it is late. Reads that brought no frame do not count.
    for (std::uint32_t dropped = 0;;) {
        frame->dwBufferSize = m_dwVBufSize;
        const int result = m_demuxer->ReadVideoFrame(frame);
        if (result == VERR_SPLITER_NEED_MORE || (waitForKeyFrame && result == VERR_PLAYER_WAIT_KEYFRAME))
            continue;
        if (result != VERR_NONE)
            return result;

        // In a live view a decoded frame is always shown, since showing it is the smaller part of the work. What lags
        // behind jumps to the next key frame.
        const std::int64_t lag = m_fForwardFactor > 0 ? time - frame->dwTimeStamp : frame->dwTimeStamp - time;
        if (lag <= LateTolerance || dropped >= m_dwMaxSkipCnt || keep || IsLive())
            return VERR_NONE;
        ++dropped;
    }
}

// Near normal speed, lagging video jumps to the next key frame. At higher rates it first drops more frames, and then
// asks for a lower rate.
bool CVoskDemuxerMgr::ShouldJumpToKeyFrame(std::int64_t time)
{
    const float rate = m_fForwardFactor;
    const bool usesHardware = m_config && m_config->GetConfigBaseData().bUseHWCodec;
    const bool isLagging = rate > 0 && m_dwCurVideoPosInBuffer + JumpDistance <= time;
    // With the position at 4000 and the clock at 4600, a key frame at 5000 is near enough, since
    // it lies before 5100. One at 5100 is not.
    const bool isKeyFrameNear = m_dwNextKeyFramePos != UnknownTime && m_dwCurVideoPosInBuffer < m_dwNextKeyFramePos &&
                                m_dwNextKeyFramePos < time + JumpDistance;
    if (!isLagging || !isKeyFrameNear || m_isSkippingToKeyFrame || (usesHardware && rate < 2.0f) ||
        !(m_demuxer->IsSeekable() || IsLive()))
        return false;

    bool hasSlowedDown = false;
    const bool isLarge = !usesHardware && m_videoWidth >= LargeVideoWidth;
    const std::int64_t allowedLag = isLarge ? SlowDownLargeAfter : SlowDownAfter;
    const bool hasLaggedLong =
        m_speedCallback && m_speedTimerStart != 0 && monotonicMs() - m_speedTimerStart > allowedLag;
    // A large video decoded in software raises the limit on each such call without waiting. Other
    // videos raise it by one for each long wait.
    const bool dropsMore = isLarge && m_dwMaxSkipCnt < MostDroppedFrames;
    if (rate >= 1.3f && (hasLaggedLong || dropsMore)) {
        if (m_dwMaxSkipCnt < MostDroppedFrames) {
            ++m_dwMaxSkipCnt;
            MODULE_TRACE("CVoskDemuxerMgr::GetSyncVideoFrame decrease Forward Factor m_dwMaxSkipCnt:%u",
                         m_dwMaxSkipCnt);
        } else {
            // This branch is reached only through hasLaggedLong, which includes the test that
            // m_speedCallback is set. A rate of 2.0 becomes 1.6, and for a high-speed source the
            // request does not rise above the previous _minPlaySpeed.
            _minPlaySpeed = m_isHighSpeedSource ? std::min(rate - 0.4f, _minPlaySpeed) : rate - 0.4f;
            MODULE_TRACE("CVoskDemuxerMgr::GetSyncVideoFrame decrease Forward Factor current:%f, _minPlaySpeed:%f",
                         rate, _minPlaySpeed);
            m_speedCallback(_minPlaySpeed, m_speedUser);
            hasSlowedDown = true;
        }
        m_speedTimerStart = 0;
    }

    // Between 1.3 and 4.0 the answer is no, so dropping frames and the lower rate have to do
    // there.
    m_isSkippingToKeyFrame =
        rate < 1.3f || (!usesHardware && m_dwMaxSkipCnt == MostDroppedFrames && rate > 4.0f && m_isHighSpeedSource);
    // The limit must be cleared after the line above, which still tests it. Large videos keep
    // theirs, since they would soon need it again.
    if (hasSlowedDown && m_videoWidth < LargeVideoWidth)
        m_dwMaxSkipCnt = 0;
    return m_isSkippingToKeyFrame;
}

void CVoskDemuxerMgr::SpeedUpAgain()
{
    const bool mayBeFaster =
        m_dwLastPlaybackSpeed != 1 ? m_fForwardFactor < m_dwLastPlaybackSpeed : m_fForwardFactor >= 1.1f;
    if (!mayBeFaster || !m_speedCallback || m_speedTimerStart == 0 || monotonicMs() - m_speedTimerStart <= SpeedUpAfter)
        return;
    _minPlaySpeed = m_isHighSpeedSource ? m_dwLastPlaybackSpeed : m_fForwardFactor + 0.2f;
    m_speedCallback(_minPlaySpeed, m_speedUser);
    m_speedTimerStart = 0;
}

int CVoskDemuxerMgr::JumpToKeyFrame()
{
    if (const int result = m_demuxer->GetConfig(Vosk_OPT_SOURCE_NEXT_KEYFRAME, &m_dwNextKeyFramePos)) {
        m_isSkippingToKeyFrame = false;
        return result;
    }
    // Goes in as the request for the next key frame and comes back as the position that the seek
    // reached.
    std::uint32_t reached = SeekNextKeyFrame;
    const int result = m_demuxer->SeekVideo(&reached);
    const bool isLive = IsLive();
    if (isLive && result != VERR_NONE) {
        m_isSkippingToKeyFrame = false; // there is none yet, so it goes on where it is
        return VERR_NONE;
    }
    // Frames from before the jump would otherwise still come out of the decoder. The few that do
    // are held back in FinishVideoFrame by comparing them with m_dwLastKeyFramePos.
    ResetDecoder();
    m_dwLastKeyFramePos = isLive ? reached : m_dwNextKeyFramePos; // a live source may have cut its queue meanwhile
    if (result == VERR_NONE && (isLive || reached >= m_dwCurVideoPosInBuffer))
        return VERR_NONE;
    // Either result makes FinishVideoFrame turn the video off. A recorded source also ends here
    // when the seek succeeded but landed before the current position.
    return result == VERR_SPLITER_BEYOND_END ? VERR_VIDEO_END : VERR_SOURCE_SEEK_FAILED;
}

int CVoskDemuxerMgr::FinishVideoFrame(int result, std::int64_t time, const VideoFrame &frame)
{
    // The end of the range outranks what the read returned, even a good frame. The position tested
    // here is still that of the previous frame.
    if (m_endTime < frame.dwTimeStamp || m_endTime < m_dwCurVideoPosInBuffer)
        result = VERR_VIDEO_END;
    m_lastVideoResult = result;

    switch (result) {
    case VERR_NONE: {
        m_lastFetchTime = time;
        m_lastFrameDuration = frame.dwTimeSpan;
        m_dwCurVideoPosInBuffer = EndOf(frame);
        const std::int64_t lag = m_syncSeekType == 1 ? time - m_dwCurVideoPosInBuffer : m_dwCurVideoPosInBuffer - time;
        // The further behind, the longer IsLate waits between fetches: a lag of 3000 allows 300
        // ms, while up to 1500 it is 150.
        m_lateAllowance = lag > 1500 ? lag / 10 : 150;
        // A frame from before the jump was still in the decoder.
        if (m_isSkippingToKeyFrame && frame.dwTimeStamp < m_dwLastKeyFramePos)
            return VERR_PLAYER_SAME_VIDEO_FRAME;
        m_isSkippingToKeyFrame = false;
        break;
    }
    case VERR_VIDEO_END:
        VOSK_TRACE("CVoskDemuxerMgr::GetSyncVideoFrame Video end, turn off video\r\n");
        [[fallthrough]];
    case VERR_SOURCE_SEEK_FAILED:
    case VERR_SOURCE_TRACK_INVALID:
        m_isVideoOn = false;
        break;
    case VERR_SPLITER_SOURCE_CHANGED:
        m_dwCurVideoPosInBuffer = 0;
        break;
    // No picture came out, but the position has to move on, or the same stretch would seem due
    // again. Passing the key frame also ends the skipping.
    case VERR_PLAYER_FRAME_SKIPPED:
    case VERR_PLAYER_WAIT_KEYFRAME:
        m_dwCurVideoPosInBuffer = EndOf(frame);
        if (m_dwCurVideoPosInBuffer > m_dwLastKeyFramePos)
            m_isSkippingToKeyFrame = false;
        return VERR_PLAYER_SAME_VIDEO_FRAME;
    }
    return result;
}

} // namespace vosk
