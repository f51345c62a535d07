/*
 * Takes in settings and answers queries by option id. SetConfig stores values that the reading and
 * drawing methods pick up later, and GetConfig hands out state, counters and the callback that
 * leads to DrawFrame. A change of the fish-eye mode is only marked here; a later read then
 * rebuilds the decoder. The void pointers are cast by id alone, so a caller must pass the exact
 * type that belongs to the id.
 */
#include "KeyFrames.h"
#include "VoskWinThessow.h"

#include <Ardley/VoskLog.h>

namespace vosk {

void CVoskWinThessow::GlobalConfigObserverUpdate(unsigned id, void *value)
{
    VOSK_TRACE("CVoskWinThessow::GlobalConfigObserverUpdate id:0x%x\r\n", id);
    if (id != Vosk_OPT_RENDERER_FISHEYE_MODE || !value)
        return;
    const bool isOn = *static_cast<const int32_t *>(value) > 0;
    // Repeating the present mode must not restart the decoder, so only a real change goes on.
    if (m_isFishEye.exchange(isOn) == isOn)
        return;
    if (isOn && m_config) {
        m_config->GetConfigBaseData().bUseHWCodec = 0;
        m_config->GetConfigBaseData().bOpenGLESSupport = 1;
    }
    // Set after the options, so that a read that sees the mark finds them changed. While it is
    // set, DrawFrame draws nothing.
    m_isChangePending = true;
}

int CVoskWinThessow::GetVideoInfo(_tag_video_info *info)
{
    if (!info)
        return VERR_INVALID_PARAM;
    *info = m_videoInfo.load();
    return VERR_NONE;
}

int CVoskWinThessow::SetConfig(uint32_t id, void *value)
{
    if (!value)
        return VERR_INVALID_PARAM;
    switch (id) {
    case Vosk_OPT_UTILITY_SEEK_MODE:
        m_isKeyFrameSeek = *static_cast<const int32_t *>(value) == 1;
        break;
    case Vosk_OPT_ENGINE_CONFIGER_OBJECT:
        // Kept as a pointer, so the object must outlive its use here.
        m_config = static_cast<GlobalConfiger *>(value);
        break;
    case Vosk_OPT_SOURCE_SKIP_TO_KEYFRAME:
        VOSK_TRACE("CVoskWinThessow::SetConfig, skip to next I frame\r\n");
        break;
    case Vosk_OPT_RENDERER_DISPLAY_PARAM:
        // attachWindow compares the handle when a frame is drawn, so a new window takes effect
        // only then.
        m_displayParam = *static_cast<const DisplayParam *>(value);
        break;
    case Vosk_OPT_RENDERER_STATUS: {
        const std::lock_guard lock(m_drawMutex);
        m_isDisplayShown = *static_cast<const int32_t *>(value) != 0;
        VOSK_TRACE("CVoskWinThessow::SetConfig, %s\r\n", m_isDisplayShown ? "Show display" : "Hide display");
        if (!m_isDisplayShown && m_window)
            m_window->forget();
        break;
    }
    case Vosk_OPT_MEIDACODEC_VIDEOINFO:
        m_videoInfo = *static_cast<const _tag_video_info *>(value);
        break;
    case Vosk_OPT_MEIDACODEC_SPLITTER_MUTEX:
        m_splitterMutex = static_cast<std::mutex *>(value);
        break;
    case Vosk_OPT_MEIDACODEC_KEYFRAME_TEST:
        if (!hasKeyFrameTest(m_videoInfo.load().dwVideoType))
            return VERR_UNSUPPORTED;
        testKeyFrame(*static_cast<KeyFrameTest *>(value));
        break;
    }
    return VERR_NONE;
}

int CVoskWinThessow::GetConfig(uint32_t id, void *value)
{
    if (!value)
        return VERR_INVALID_PARAM;
    const _tag_video_info video = m_videoInfo.load();
    switch (id) {
    case Vosk_OPT_UTILITY_SHAREDMEM:
        // Outside fish-eye mode the value stays untouched although the result is success, so a
        // caller has to initialise it. The planes in the struct belong to m_frame and hold until
        // the next frame is delivered.
        if (m_isFishEye)
            *static_cast<SharedFrame **>(value) = &m_sharedFrame;
        break;
    case Vosk_OPT_UTILITY_DECODE_STATISTICS:
        *static_cast<DecodeCounters *>(value) = m_statistics.load();
        break;
    case Vosk_OPT_ENGINE_DECODER_STATE:
    case Vosk_OPT_DEMUXER_READER_STATE:
    case Vosk_OPT_MEIDACODEC_RESET_AFTER_SEEK: // Seek resets the decoder itself; a flush would forget the exact target
        *static_cast<int32_t *>(value) = 0;
        break;
    case Vosk_OPT_DEMUXER_FRAMEINFO:
        *static_cast<FrameInfo *>(value) = {video.dwPicWidth, video.dwPicHeight,
                                            video.dwPicWidth * video.dwPicHeight * 3 / 2, WJ2_COLOR_SPACE_YUV420PL,
                                            video.dwRotationDegree};
        break;
    case Vosk_OPT_MEIDACODEC_VIDEOINFO:
        if (video.dwPicWidth && video.dwPicHeight)
            *static_cast<_tag_video_info *>(value) = video;
        break;
    case Vosk_OPT_MEIDACODEC_WINTHESSOW_DRAWCALLBACK: {
        // A lambda without captures converts to a plain function pointer; the reader travels
        // beside it as the second argument and must outlive the callback.
        const auto draw = [](void *frame, void *reader) -> int {
            if (!frame || !reader)
                return VERR_INVALID_PARAM;
            static_cast<CVoskWinThessow *>(reader)->DrawFrame(*static_cast<const AVFrame *>(frame));
            return VERR_NONE;
        };
        *static_cast<DrawCallback *>(value) = {draw, this};
        break;
    }
    default:
        return VERR_UNSUPPORTED;
    }
    return VERR_NONE;
}

} // namespace vosk
