/*
 * Answers and spreads the numbered options of the demuxer. GetConfig and SetConfig pick by id
 * whether the splitter, the video reader, the audio reader or a member of this class is concerned,
 * and the small helpers pass the call on or return VERR_UNSUPPORTED when that part does not exist.
 * The type behind the void pointer depends on the id alone, so caller and case must agree on it.
 * Where an option goes to several parts, the splitter's result is mostly the one returned.
 */
#include "demux/Demuxer.h"

#include <Quillan/QuillanSplitter.h>
#include <Tessary/TessaryReader.h>
#include <Thessow/VoskAVReader.h>

#include <algorithm>
#include <cmath>

namespace vosk {

int CVoskDemuxer::GetSplitterConfig(unsigned id, void *value)
{
    // The lock is held during the call as well, so that code which takes the same mutex cannot
    // exchange the splitter in the middle of it.
    std::lock_guard lock(m_splitterMutex);
    return m_splitter ? m_splitter->GetConfig(id, value) : VERR_UNSUPPORTED;
}

int CVoskDemuxer::SetSplitterConfig(unsigned id, void *value)
{
    std::lock_guard lock(m_splitterMutex);
    return m_splitter ? m_splitter->SetConfig(id, value) : VERR_UNSUPPORTED;
}

int CVoskDemuxer::GetVideoConfig(unsigned id, void *value)
{
    // Loaded once, so that the test and the call see the same reader even if m_videoReader is
    // exchanged in between.
    const VideoReader reader = m_videoReader.load();
    return reader ? reader->GetConfig(id, value) : VERR_UNSUPPORTED;
}

int CVoskDemuxer::SetVideoConfig(unsigned id, void *value)
{
    const VideoReader reader = m_videoReader.load();
    return reader ? reader->SetConfig(id, value) : VERR_UNSUPPORTED;
}

int CVoskDemuxer::SetAudioConfig(unsigned id, void *value)
{
    ITessaryReader *reader = m_audioReader;
    return reader ? reader->SetConfig(id, value) : VERR_UNSUPPORTED;
}

int CVoskDemuxer::GetConfig(unsigned id, void *value)
{
    // The options below write through this pointer, so null is refused here for all of them.
    if (!value)
        return VERR_INVALID_PARAM;

    switch (id) {
    case Vosk_OPT_UTILITY_SHAREDMEM:
        // The reader has to be loaded before it can be asked. Its result is not passed on, so
        // VERR_NONE does not tell whether a frame was stored.
        LoadReader();
        GetVideoConfig(id, value);
        return VERR_NONE;
    case Vosk_OPT_UTILITY_DECODE_STATISTICS:
    case Vosk_OPT_ENGINE_DECODER_STATE:
    case Vosk_OPT_DEMUXER_FRAMEINFO:
    case Vosk_OPT_DEMUXER_READER_STATE:
    case Vosk_OPT_MEIDACODEC_VIDEOINFO:
    case Vosk_OPT_MEIDACODEC_WINTHESSOW_DRAWCALLBACK:
    case Vosk_OPT_MEIDACODEC_VIDEO_POSITION:
    case Vosk_OPT_MEIDACODEC_RESET_AFTER_SEEK:
        return GetVideoConfig(id, value);
    case Vosk_OPT_UTILITY_AUDIOSPECDATA:
    case Vosk_OPT_UTILITY_VIDEOSPECDATA:
    case Vosk_OPT_UTILITY_FISHEYE_PARAM:
    case Vosk_OPT_SOURCE_NEXT_KEYFRAME:
    case Vosk_OPT_SOURCE_ERROR_CODE:
    case Vosk_OPT_SOURCE_IS_LIVE:
    case Vosk_OPT_SOURCE_IS_HIGH_SPEED:
    case Vosk_OPT_STATISTICS_BITRATE:
        return GetSplitterConfig(id, value);
    case Vosk_OPT_SOURCE_POSITION:
        return GetPosition(optionValue<std::uint32_t>(value));
    case Vosk_OPT_DEMUXER_AUDIO_BUFFER_SIZE:
        return GetAudioBufferSize(optionValue<std::int32_t>(value));
    case Vosk_OPT_DEMUXER_VIDEO_BUFFER_SIZE:
        return GetVideoBufferSize(optionValue<std::uint32_t>(value));
    case Vosk_OPT_DEMUXER_IS_OPENED:
        optionValue<std::int32_t>(value) = m_isOpened;
        return VERR_NONE;
    case Vosk_OPT_DEMUXER_CODECERRSET:
        optionValue<std::uint32_t>(value) = m_dwCodecErrSet;
        return VERR_NONE;
    case Vosk_OPT_SOURCE_SOURCE_TYPE:
        optionValue<std::int32_t>(value) = m_SourceType;
        return VERR_NONE;
    default:
        return VERR_UNSUPPORTED;
    }
}

int CVoskDemuxer::GetPosition(std::uint32_t &position)
{
    // The splitter alone decides the result, and a decoder that cannot answer leaves its position
    // in place. With the splitter at 5000 and the decoder at 4800, the position is 4800 up to
    // normal speed and 5000 at higher rates.
    const int result = GetSplitterConfig(Vosk_OPT_SOURCE_POSITION, &position);
    // A decoder that holds frames back is behind the splitter.
    std::uint32_t decoded = 0;
    if (m_playerMode.load().fParam <= 1.0f && GetVideoConfig(Vosk_OPT_SOURCE_POSITION, &decoded) == VERR_NONE)
        position = std::min(position, decoded);
    return result;
}

// Without a reader the size stays untouched, whereas a reader that fails to answer sets it to -1.
int CVoskDemuxer::GetAudioBufferSize(std::int32_t &size)
{
    if (m_ClipInfo.load().bHasAudio)
        LoadReader();
    ITessaryReader *reader = m_audioReader;
    if (!reader)
        return VERR_UNSUPPORTED;
    const int result = reader->GetConfig(Vosk_OPT_MEIDACODEC_AUDIO_FRAME_SIZE, &size);
    if (result != VERR_NONE)
        size = -1;
    return result;
}

int CVoskDemuxer::GetVideoBufferSize(std::uint32_t &size)
{
    FrameInfo frame;
    if (const int result = GetVideoConfig(Vosk_OPT_DEMUXER_FRAMEINFO, &frame))
        return result;
    // RGB565 takes two bytes for a pixel, other formats are counted as one and a half. 1920 by
    // 1080 thus gives 4147200 or 3110400 bytes. If the dimensions are still 0, the size that the
    // frame itself states is used.
    const std::uint32_t pixels = frame.dwWidth * frame.dwHeight;
    size = frame.dwCSType == WJ2_COLOR_SPACE_RGB565 ? pixels * 2 : pixels * 3 / 2;
    if (size == 0)
        size = frame.dwFrameSize;
    return VERR_NONE;
}

// Null is not refused in general, because some options hand over the pointer itself. Cases that
// read the value through the pointer test it first.
int CVoskDemuxer::SetConfig(unsigned id, void *value)
{
    switch (id) {
    case Vosk_OPT_DISPLAY_CONFIG:
        m_displayConfig = static_cast<DisplayConfig *>(value);
        return VERR_UNSUPPORTED;
    case Vosk_OPT_ENGINE_CONFIGER_OBJECT:
        // The pointer is kept, not a copy, so the object must outlive its use here. Parts that do
        // not exist yet are passed over, and the call still succeeds.
        m_hGlobalConfig = static_cast<GlobalConfiger *>(value);
        SetSplitterConfig(id, value);
        SetVideoConfig(id, value);
        SetAudioConfig(id, value);
        return VERR_NONE;
    case Vosk_OPT_UTILITY_TIME_MANAGER:
        m_timeManager = value;
        SetSplitterConfig(id, value);
        SetVideoConfig(id, value);
        return VERR_NONE;
    case Vosk_OPT_SOURCE_LIVE_NEED_BUFFER_DECODE:
        return value ? SetSplitterConfig(id, value) : VERR_INVALID_PARAM;
    case Vosk_OPT_MEDIADATA_RESETVDECODE:
        // The decoder is flushed directly instead of being sent the option. The splitter then gets
        // the value, and its answer is returned.
        if (const VideoReader reader = m_videoReader.load())
            reader->Flush();
        return SetSplitterConfig(id, value);
    case Vosk_OPT_SOURCE_SKIP_TO_KEYFRAME:
        SetVideoConfig(id, value);
        return SetSplitterConfig(id, value);
    case Vosk_OPT_ENGINE_TRACK_OFF:
        return SetSplitterConfig(id, value);
    case Vosk_OPT_MEIDACODEC_VIDEO_HINT:
    case Vosk_OPT_MEIDACODEC_STARTED:
    case Vosk_OPT_DEMUXER_VIDEO_STATE:
        return SetVideoConfig(id, value);
    case Vosk_OPT_DEMUXER_AUDIO_UNIT_PADDING:
        return value ? SetAudioConfig(id, value) : VERR_INVALID_PARAM;
    case Vosk_OPT_UTILITY_SEEK_MODE:
        if (!value)
            return VERR_INVALID_PARAM;
        // Leaving before the reader is told keeps the reader and the splitter from working in
        // different seek modes.
        if (!m_splitter)
            return VERR_NOT_READY;
        SetVideoConfig(id, value);
        return SetSplitterConfig(id, value);
    case Vosk_OPT_ENGINE_MODE:
        if (!value)
            return VERR_INVALID_PARAM;
        // Stored before it is passed on, and kept even if there is no splitter. GetPosition takes
        // the rate from it.
        m_playerMode = optionValue<PlayerMode>(value);
        SetAudioConfig(id, value);
        SetVideoConfig(id, value);
        return SetSplitterConfig(id, value);
    case Vosk_OPT_RENDERER_DISPLAY_PARAM:
        if (!value)
            return VERR_INVALID_PARAM;
        m_displayParam = optionValue<DisplayParam>(value);
        return SetVideoConfig(id, value);
    case Vosk_OPT_UTILITY_FORWARD_FACTOR:
        if (!value)
            return VERR_INVALID_PARAM;
        // The direction is dropped only from the copy kept here. For -2.0 this class stores 2.0,
        // while the reader receives -2.0.
        m_forwardFactor = std::fabs(optionValue<float>(value));
        return SetVideoConfig(id, value);
    default:
        // Ids in this range, both ends included, go to the splitter unseen, with a null value too.
        return id >= 0x5000000 && id <= 0x6ffffff ? SetSplitterConfig(id, value) : VERR_UNSUPPORTED;
    }
}

} // namespace vosk
