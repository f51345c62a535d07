/*
 * Fetches video frames from the demuxer, reacts to the result codes that come with them, and
 * draws. PlayVideoFrame picks frames by the clock, while PlayVideoFrameAfterAsyncSeek fetches the
 * still frame a paused player owes after a delayed seek. Both draw through DrawFrame, which
 * publishes a shared frame to the display configuration or else calls the reader's own draw
 * callback. After a format change the reader is bound again, and a size report that is due goes
 * out with the next good frame, before it is drawn.
 */
#include "player/PlayerMain.h"

#include "player/PlayerTrace.h"

#include <Ardley/DisplayConfig.h>
#include <Quillan/QuillanSplitter.h>

namespace vosk {

int CVoskPlayerMain::PlayVideoFrame(bool first)
{
    m_frame->dwTimeStamp = m_frame->dwTimeSpan = 0;
    // Set by an asynchronous seek. The flag is used up even if the player is not playing, and the
    // clock is then left as it is.
    if (std::exchange(m_resumesClockAtNextFrame, false) && m_dwPlayerState == WJ2_STATE_PLAYER_PLAYING)
        m_timeMgr.Resume();

    int result = VERR_NONE;
    if (first) {
        result = m_pDemuxerMgr->PrepareVideoFrame(m_frame);
        m_bFirstVideoDisplay |= result != VERR_NONE;
        PLAYER_TRACE("CVoskPlayerMain::PlayVideoFrame bFirstVideo %d, m_bFirstVideoDisplay %d, res %d ", first,
                     m_bFirstVideoDisplay, result);
    } else {
        const std::uint32_t time = m_timeMgr.GetCurrentTime();
        result = m_pDemuxerMgr->GetSyncVideoFrame(time, m_frame, m_bFirstVideoDisplay);
        // Once set, m_bFirstVideoDisplay is passed to the demuxer until a frame succeeds at a
        // clock time above 4000 ms. The exchange comes last in the condition, so earlier frames do
        // not clear it.
        if (result == VERR_NONE && time > 4000 && std::exchange(m_bFirstVideoDisplay, false))
            PLAYER_TRACE("CVoskPlayerMain::PlayVideoFrame m_bFirstVideoDisplay %d, res %d, dwCurrentTime %u ",
                         m_bFirstVideoDisplay, result, time);
    }

    switch (result) {
    case VERR_NONE: {
        // The size may also change without a new codec configuration.
        if (m_frame->dwWidth &&
            (m_frame->dwWidth != m_frameInfo.dwWidth || m_frame->dwHeight != m_frameInfo.dwHeight) &&
            !std::exchange(m_isSizeReportDue, true))
            m_sizeReportKind = 1;
        // The exchange above spares the kind of a report that is already due: a 2 from a changed
        // source is not replaced with 1.
        if (m_isSizeReportDue)
            ReportVideoSize();
        if (!m_pDisplayConfig) {
            PLAYER_TRACE("m_bDisplayInit is flase");
            return VERR_NONE;
        }
        const int drawResult = DrawFrame();
        m_isFrameDrawnSinceSeek = true;
        // A display that is not ready is no error. Other failures are kept in m_resLastErr, yet
        // the method returns VERR_NONE, so a failed drawing does not look like a failed read.
        if (drawResult == VERR_NONE) {
            m_statistics.NoteFrameRendered();
        } else if (drawResult != VERR_DISPLAY_NOT_READY) {
            m_resLastErr = drawResult;
            PLAYER_TRACE("CVoskPlayerMain::PlayVideoFrame DrawFrame Error code %d", drawResult);
        }
        std::uint32_t bitrate = 0;
        if (m_statistics.ComputeRealtimeFPS(m_dwPlayerState == WJ2_STATE_PLAYER_PLAYING, drawResult == VERR_NONE) &&
            m_pVoskDemuxer->GetConfig(Vosk_OPT_STATISTICS_BITRATE, &bitrate) == VERR_NONE)
            m_options.dwBitrate = bitrate;
        return VERR_NONE;
    }
    case VERR_MEDIACODEC_RESTART:
    case VERR_SPLITER_SOURCE_CHANGED:
    case VERR_MEDIACODEC_RESTART_EXCEPTION:
    case VERR_MEDIACODEC_HW2SW_DIRECT:
        HandleFormatChange(result);
        // Only this code is passed on; ContinueAfterSeek answers it with RestartDecoder.
        return result == VERR_MEDIACODEC_RESTART_EXCEPTION ? result : VERR_NONE;
    case VERR_SPLITER_FISHEYE_PARAM_CHANGED:
        PLAYER_TRACE("CVoskPlayerMain::PlayVideoFrame VERR_SPLITER_FISHEYE_PARAM_CHANGED.");
        m_pVoskDemuxer->GetConfig(Vosk_OPT_UTILITY_FISHEYE_PARAM, &m_fishEyeParam);
        return VERR_NONE;
    case VERR_NOT_READY:
        // Until something has been drawn after a seek, the frame at hand may still be the one from
        // the old position.
        if (m_isFrameDrawnSinceSeek)
            KeepFishEyeViewMoving();
        return result;
    case VERR_PLAYER_SAME_VIDEO_FRAME:
        return VERR_NONE;
    // The end of the video is no error for the caller; m_hasClipEnded records it.
    case VERR_VIDEO_END:
        m_hasClipEnded = true;
        NotifyVideoResult(result);
        return VERR_NONE;
    default:
        PLAYER_TRACE("[=WARN=]PlayVideoFrame: Error code %d", result);
        NotifyVideoResult(result);
        return result;
    }
}

// Asks the video reader how its frames are drawn: by itself or, in fish-eye mode, through the display configuration.
void CVoskPlayerMain::BindReader()
{
    SharedFrame *shared = nullptr;
    m_pDemuxerMgr->GetSharedMem(&shared);
    SetConfig(Vosk_OPT_UTILITY_SHAREDMEM, shared);
    // Cleared first, so that the callback of a former reader does not stay in use when the new one
    // supplies none.
    m_drawCallback = {};
    m_pVoskDemuxer->GetConfig(Vosk_OPT_MEIDACODEC_WINTHESSOW_DRAWCALLBACK, &m_drawCallback);
}

// Binds the reader again before anything else, as a new decoder may draw in another way. A restart
// or a changed source only marks the size report as due; the other two codes have a frame prepared
// right away.
void CVoskPlayerMain::HandleFormatChange(int result)
{
    BindReader();
    if (result == VERR_MEDIACODEC_RESTART || result == VERR_SPLITER_SOURCE_CHANGED) {
        PLAYER_TRACE("CVoskPlayerMain::PlayVideoFrame res == VERR_MEDIACODEC_RESTART || res == "
                     "VERR_SPLITER_SOURCE_CHANGED SharedMemory %p, res %d ",
                     m_sharedFrame.load(), result);
        m_sizeReportKind = result == VERR_SPLITER_SOURCE_CHANGED ? 2 : 1;
        m_isSizeReportDue = true;
    } else {
        PLAYER_TRACE("CVoskPlayerMain::PlayVideoFrame res == VERR_MEDIACODEC_RESTART_EXCEPTION || res == "
                     "VERR_MEDIACODEC_HW2SW_DIRECT SharedMemory %p ",
                     m_sharedFrame.load());
        m_pDemuxerMgr->PrepareVideoFrame(m_frame);
    }
}

void CVoskPlayerMain::ReportVideoSize()
{
    BindReader();
    PLAYER_TRACE("CVoskPlayerMain::PlayVideoFrame res == VERR_NONE SharedMemory %p ", m_sharedFrame.load());
    _tag_video_info video;
    m_pDemuxerMgr->GetConfig(Vosk_OPT_MEIDACODEC_VIDEOINFO, &video);
    PLAYER_TRACE("CVoskPlayerMain::PlayVideoFrame() VideoInfo.dwRotationDegree  %u, VideoInfo.dwPicWidth %u, "
                 "VideoInfo.dwPicHeight %u",
                 video.dwRotationDegree, video.dwPicWidth, video.dwPicHeight);
    if (video.dwPicWidth && video.dwPicHeight) {
        // YUV 4:2:0 has a full luma plane and two chroma planes of a quarter each: 1920 by 1080
        // gives 3110400 bytes.
        m_frameInfo = {video.dwPicWidth, video.dwPicHeight, video.dwPicWidth * video.dwPicHeight * 3 / 2,
                       WJ2_COLOR_SPACE_YUV420PL, video.dwRotationDegree};
        m_pConfiger->GetLogCollection().GetLCData().dwVideoCodecType = video.dwVideoType;
    }

    std::uint32_t width = m_frame->dwShownWidth ? m_frame->dwShownWidth : m_frameInfo.dwWidth;
    std::uint32_t height = m_frameInfo.dwHeight;
    // A quarter turn swaps the sides, so 1920 by 1080 at 90 degrees is reported as 1080 by 1920. A
    // nonzero dwShownWidth has replaced the unrotated width by then.
    if (m_frameInfo.dwRotationDegree == 90 || m_frameInfo.dwRotationDegree == 270)
        std::swap(width, height);
    if (width && height) {
        PLAYER_TRACE("CVoskPlayerMain::PlayVideoFrame() SendVideoSizeChange, w=%u, h=%u", width, height);
        SendVideoSizeChange(width, height, m_sizeReportKind);
    }
    m_pVoskDemuxer->GetConfig(Vosk_OPT_UTILITY_FISHEYE_PARAM, &m_fishEyeParam);
    m_isSizeReportDue = false;
}

// Called from WhilePaused in each turn while the seek is pending. A failing or stopped source ends
// the waiting; other statuses except DATA_READY leave the flag set, so a later turn asks again.
void CVoskPlayerMain::PlayVideoFrameAfterAsyncSeek()
{
    const SourceStatus source = GetSourceStatus();
    if (source.result != VERR_NONE || source.status == Vosk_SOURCE_PLAY_STATUS_STOPPED)
        m_isAsyncSeekPending = false;
    if (source.result != VERR_NONE || source.status != Vosk_SOURCE_PLAY_STATUS_DATA_READY)
        return;
    m_isAsyncSeekPending = false;
    if (!m_isPlayStarted || !m_pDemuxerMgr->HasVideo())
        return;

    // The source may have begun at another time than was asked for.
    if (std::uint32_t position = 0; m_pDemuxerMgr->GetPosition(&position) == VERR_NONE)
        StartTimeMgr(position, true);
    int result = m_pDemuxerMgr->PrepareVideoFrame(m_frame);
    // A format change comes back in place of a frame, and more than one may follow, so each is
    // handled before the next attempt.
    for (; result == VERR_SPLITER_SOURCE_CHANGED || result == VERR_MEDIACODEC_RESTART;
         result = m_pDemuxerMgr->PrepareVideoFrame(m_frame))
        HandleFormatChange(result);
    if (result != VERR_NONE) {
        PLAYER_TRACE("CVoskPlayerMain::PlayVideoFrameAfterAsyncSeek Video prepare video frame error(code %d)", result);
        return;
    }
    if (m_isSizeReportDue)
        ReportVideoSize();
    DoRefreshDisplay();
}

int CVoskPlayerMain::DrawFrame()
{
    // Cleared first: a request that arrives during the drawing may be for a newer view.
    m_options.bDisplayPending = 0;
    int result = VERR_DISPLAY_NOT_READY;
    // The pointer is read once, so that the test and the use see the same frame.
    if (const SharedFrame *shared = m_sharedFrame; shared && m_pDisplayConfig)
        result = PublishSharedFrame(*shared);
    else if (m_drawCallback.draw && m_frame->pPicture)
        result = m_drawCallback.draw(m_frame->pPicture, m_drawCallback.reader);
    // Noted even when nothing was drawn, so RedrawWait also spaces out attempts that fail.
    m_options.llLastDisplayTime = monotonicMs();
    return result;
}

int CVoskPlayerMain::PublishSharedFrame(const SharedFrame &frame)
{
    if (frame.dwBufferIndex != 0)
        return -1;
    if (!frame.pPlanes[0])
        return VERR_DISPLAY_NOT_READY;
    const FrameDescriptor descriptor{{frame.pPlanes[0], frame.pPlanes[1], frame.pPlanes[2]},
                                     {frame.dwLumaStride, frame.dwChromaStride, frame.dwChromaStride},
                                     frame.dwWidth,
                                     frame.dwHeight,
                                     &m_fishEyeParam};
    // Goes before the frame, so that the display has the current parameters when the frame
    // arrives.
    m_pDisplayConfig->setConfig(DISPLAY_CONFIG_FISHEYE_PARAM, {&m_fishEyeParam, sizeof m_fishEyeParam});
    const int result = m_pDisplayConfig->setPlain(DISPLAY_CONFIG_FRAME, &descriptor);
    // The descriptor is a local variable, so its address is withdrawn before the method returns.
    // The display may use it only until then.
    m_pDisplayConfig->setPlain(DISPLAY_CONFIG_FRAME, static_cast<void *>(nullptr));
    return result;
}

// The plain view repaints itself when it must. The fish-eye view may be animated, and needs its frame again and again.
void CVoskPlayerMain::KeepFishEyeViewMoving()
{
    // With a size report due, m_frameInfo no longer fits the stream, so the redraw waits for the
    // next good frame.
    if (m_sharedFrame && !m_isSizeReportDue)
        DrawFrame();
}

// Draws the frame at hand again without decoding a new one. A clip without video has nothing to
// draw, which counts as success.
int CVoskPlayerMain::DoRefreshDisplay()
{
    if (!m_pDisplayConfig)
        return VERR_NOT_INIT;
    PLAYER_TRACE("CVoskPlayerMain::DoRefreshDisplay\t[State = %d] ", m_dwPlayerState.load());
    if (!m_pDemuxerMgr->HasVideo())
        return VERR_NONE;
    const int result = DrawFrame();
    PLAYER_TRACE("CVoskPlayerMain::DoRefreshDisplay in,res:%d!", result);
    return result;
}

} // namespace vosk
