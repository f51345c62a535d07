/*
 * Sets up a software decoder for the video of a splitter, takes it down and repositions it.
 * Initialize reads the stream's data; LoadDecoder then opens the decoder, gives it the parameter
 * sets and sizes the packet buffer, and rebuildDecoder repeats both after a change. The splitter
 * is called under its optional mutex, while m_drawMutex guards the window and the frames shown.
 * Flush clears the read state and keeps the decoder's reference frames unless the stream was
 * ending; Reset discards them and needs an open decoder.
 */
#include "VoskWinThessow.h"

#include <Ardley/VoskLog.h>
#include <PlatformMedia/FrameMemory.h>
#include <PlatformMedia/Sample.h>
#include <Quillan/QuillanSplitter.h>

#include <algorithm>
#include <utility>

namespace vosk {
namespace {

constexpr char Module[] = "Thessow";

// The buffer is never empty: a read without a buffer only asks for the size.
constexpr int32_t smallestBuffer = 4096;

// One processor core decodes larger frames hardly faster than they are recorded. More threads delay the frames.
constexpr int64_t largestFrameOfOneThread = 1920 * 1088;
constexpr int threadsForLargeFrames = 4;

} // namespace

CVoskWinThessow::~CVoskWinThessow()
{
    // Comes first, so that the reader is no longer registered for updates while it is taken apart.
    if (m_config)
        m_config->RemoveObserver(this);
    Close();
}

int CVoskWinThessow::Open(IQuillanSplitter *splitter)
{
    VOSK_TRACE("[%s] CVoskWinThessow(%p)::Open player handle(%p) Enter\r\n", Module, static_cast<void *>(this),
               m_config ? m_config->GetConfigBaseData().hPlayerHandle.load() : nullptr);
    return Initialize(splitter);
}

int CVoskWinThessow::Close()
{
    Uninitialize();
    m_sharedFrame = {};
    return VERR_NONE;
}

int CVoskWinThessow::Initialize(IQuillanSplitter *splitter)
{
    // A second call keeps the running decoder and ignores the splitter passed in.
    if (m_decoder) {
        VOSK_TRACE("[%s] CVoskWinThessow::Initialize has been inited\r\n", Module);
        return VERR_NONE;
    }
    if (!splitter || !m_config)
        return VERR_INVALID_PARAM;
    m_splitter = splitter;
    // LoadDecoder overwrites the option, so the user's wish is kept apart for later rebuilds, such
    // as after fish-eye mode.
    m_userWantsHardware = m_config->GetConfigBaseData().bUseHWCodec;
    int result = readStreamInfo();
    if (result == VERR_NONE)
        result = LoadDecoder();
    // Undoes a half-finished setup; m_decoder is null again, so Initialize can be called once
    // more.
    if (result != VERR_NONE)
        Close();
    return result;
}

int CVoskWinThessow::Uninitialize()
{
    Flush();
    m_isChangePending = false;
    UninitHSWDecoder();
    m_buffer = {};
    m_videoInfo = _tag_video_info();
    m_clipInfo = {};

    const std::lock_guard lock(m_drawMutex);
    // A visible window is handed to the configuration rather than closed. The reset below closes
    // one that was not handed over.
    if (m_window && m_isDisplayShown && !m_isFishEye)
        m_config->KeepPicture(std::move(m_window));
    m_window.reset();
    m_shownFrame.reset();
    // Only the content is released, since the player keeps the address of m_frame.
    av_frame_unref(m_frame.get());
    return VERR_NONE;
}

int CVoskWinThessow::Flush()
{
    m_seekRemainder = 0;
    m_ignoredErrors = 0;
    m_isAtEnd = m_hasSeenKeyFrame = m_hasSourceChanged = false;
    // UninitHSWDecoder clears m_ending together with the decoder, so a Flush without a decoder
    // does not get to Reset.
    if (m_ending) // the decoder takes no packets any more
        Reset();
    m_aiData.clear();
    return VERR_NONE;
}

int CVoskWinThessow::Seek(uint32_t *time)
{
    if (!time || !m_splitter)
        return VERR_INVALID_PARAM;
    if (!m_decoder)
        return VERR_READER_NOT_INIT;

    const uint32_t duration = m_videoInfo.load().dwDuration;
    // The two special values ask for a neighbouring key frame and must not be compared with the
    // duration.
    const bool isTime = *time != SeekNextKeyFrame && *time != SeekPreviousKeyFrame;
    uint32_t reached = *time;
    int result = VERR_NONE;
    {
        const auto lock = lockSplitter();
        // With a duration of 60000, a seek to 60000 is refused before the splitter moves. A
        // duration of 0 skips this test.
        if (isTime && duration != 0 && *time >= duration && m_splitter->IsSeekable()) {
            m_isAtEnd = true;
            m_seekRemainder = 0;
            return VERR_SPLITER_BEYOND_END;
        }
        result = m_splitter->Seek(1, &reached);
    }
    if (result == VERR_SPLITER_BEYOND_END || result == VERR_SPLITER_DATA_END)
        return VERR_SPLITER_BEYOND_END;
    // VERR_ASYNC counts as success and is passed on to the caller at the end.
    if (result != VERR_NONE && result != VERR_ASYNC)
        return VERR_SOURCE_SEEK_FAILED;

    // Only now: after a refused seek the stream goes on, and needs the decoder's reference frames.
    Reset();
    m_isAtEnd = m_hasSeenKeyFrame = false;
    m_lastFrameTime = m_ignoredErrors = 0;
    // A key frame seek reports the time reached, which leaves no remainder. An exact seek to 5000
    // that reaches 4200 leaves 800 ms to be decoded but not shown; one that lands later, at 5200,
    // leaves 0. The signed type keeps that difference from wrapping.
    if (!isTime || m_isKeyFrameSeek)
        *time = reached;
    m_seekRemainder = std::max<int64_t>(0, int64_t(*time) - reached);
    return result;
}

std::unique_lock<std::mutex> CVoskWinThessow::lockSplitter() const
{
    // Without a mutex the lock is empty and owns nothing, so callers need not tell the cases
    // apart. The mutex is not recursive: a method that calls isLive or readStreamInfo must not
    // hold it.
    return m_splitterMutex ? std::unique_lock(*m_splitterMutex) : std::unique_lock<std::mutex>();
}

bool CVoskWinThessow::isLive() const
{
    // A splitter that leaves the value alone counts as live, which keeps the decoder on one
    // thread.
    int32_t isLive = 1;
    const auto lock = lockSplitter();
    m_splitter->GetConfig(Vosk_OPT_SOURCE_IS_LIVE, &isLive);
    return isLive;
}

int CVoskWinThessow::readStreamInfo()
{
    const auto lock = lockSplitter();
    _tag_video_info video;
    if (const int result = m_splitter->GetVideoInfo(&video))
        return result;
    m_videoInfo = video;
    const int result = m_splitter->GetClipInfo(&m_clipInfo);
    VOSK_TRACE("[%s] CVoskWinThessow::Initialize CLIPINFO:bHasAudio:0x%x,bHasvideo0x%x;duration:%d\r\n", Module,
               m_clipInfo.bHasAudio, m_clipInfo.bHasVideo, m_clipInfo.dwDuration);
    return result;
}

int CVoskWinThessow::LoadDecoder()
{
    WJConfigerBaseData &options = m_config->GetConfigBaseData();
    m_isFishEye = options.dwFishEyeMode != 0;
    // Fish-eye mode excludes hardware decoding. These options must be set before Init, which reads
    // and clears the first.
    options.bUseHWCodec = !m_isFishEye && m_userWantsHardware;
    options.bOpenGLESSupport = m_isFishEye;
    if (const int result = Init(m_videoInfo.load().dwVideoType))
        return result;
    AnalyzeVideoSpecData();

    Packet next;
    // Locked only now, as Init and AnalyzeVideoSpecData lock the same mutex themselves.
    const auto lock = lockSplitter();
    const int result = m_splitter->ReadVideoFrame(nullptr, 0, &next.size, &next.time, &next.span, &next.isKey);
    // A next frame of 10000 bytes gives a buffer of 10100; if the size is not known yet, it starts
    // at 4096.
    m_buffer.assign(std::max(smallestBuffer, result == VERR_NONE ? next.size + 100 : 0), 0);
    return VERR_NONE;
}

int CVoskWinThessow::Init(uint32_t codec)
{
    if (codec != media::H264 && codec != media::Hevc) {
        VOSK_TRACE("CVoskWinThessow(%p)::Init codec_id:%d VERR_VIDEOCODEC_UNSUPPORT.\n", static_cast<void *>(this),
                   codec);
        return VERR_VIDEOCODEC_UNSUPPORT;
    }
    const AVCodec *decoder = avcodec_find_decoder(media::toCodecId(codec));
    if (!decoder)
        return VERR_MEDIACODEC_NO_DECODER;
    return m_frame && m_decoded ? InitHSWDecoder(*decoder) : VERR_MEDIACODEC_NO_FRAME;
}

int CVoskWinThessow::InitHSWDecoder(const AVCodec &codec)
{
    // Held locally until it is open, so that a failure leaves m_decoder null.
    media::Owned<AVCodecContext> context = media::makeContext(&codec);
    if (!context)
        return VERR_MEDIACODEC_NO_CONTEXT;
    media::shareFrameMemory(*context);
    const _tag_video_info video = m_videoInfo.load();
    context->width = context->coded_width = int(video.dwPicWidth);
    context->height = context->coded_height = int(video.dwPicHeight);
    // A recording of 3840 x 2160 has 8294400 pixels, above the limit of 2088960, and gets four
    // threads. Live video stays on one, whatever its size, to avoid the delay.
    if (!isLive() && int64_t(context->width) * context->height > largestFrameOfOneThread)
        context->thread_count = threadsForLargeFrames;

    // There is no hardware decoder. The cleared option tells the player so.
    if (m_config->GetConfigBaseData().bUseHWCodec.exchange(0))
        VOSK_TRACE("CVoskWinThessow(%p)::InitHSWDecoder m_HWDecoder.dxva2_init failed\n", static_cast<void *>(this));

    // The lock lasts through the else branch too, so attachWindow runs under m_drawMutex.
    if (const std::lock_guard lock(m_drawMutex); m_isFishEye) {
        m_window.reset();
    } else if (!attachWindow()) {
        VOSK_TRACE("CVoskWinThessow(%p)::InitHSWDecoder  m_sdlBrakka.Init_SDL failed \n", static_cast<void *>(this));
        return VERR_VIDEOCODEC_UNSUPPORT;
    }
    if (avcodec_open2(context.get(), &codec, nullptr) < 0)
        return VERR_UNKNOWN;
    m_decoder = std::move(context);
    return VERR_NONE;
}

// The window and the last frame stay, so that a change of the stream does not flash black.
void CVoskWinThessow::UninitHSWDecoder()
{
    m_decoder.reset();
    // The frames of these packets were lost with the decoder and will not come.
    m_decoding.clear();
    m_ending = 0;
    m_hasSeenKeyFrame = false;
}

// Gives the decoder the parameter sets, which key frames need not repeat.
int CVoskWinThessow::AnalyzeVideoSpecData()
{
    SpecData data;
    auto lock = lockSplitter();
    const int result = m_splitter->GetConfig(Vosk_OPT_UTILITY_VIDEOSPECDATA, &data);
    // Decoding does not need the splitter, so its lock is given up first.
    lock = {};
    const bool hasParameterSets = data.pInfo && data.dwInfoSize > 0, hasImage = data.pPicture && data.dwFlag == 1;
    if (!hasParameterSets && !hasImage)
        return VERR_INVALID_PARAM;
    if (hasParameterSets) {
        VOSK_TRACE("[%s] CVoskWinThessow::AnalyzeVideoSpecData sps&pps\r\n", Module);
        if (const auto packet = media::makePacket(data.pInfo, data.dwInfoSize))
            avcodec_send_packet(m_decoder.get(), packet.get());
        // Parameter sets alone give no picture, so the result does not matter.
        avcodec_receive_frame(m_decoder.get(), m_decoded.get());
    }
    if (hasImage && data.dwPictureSize != 1)
        DecodeFrame(data.pPicture, data.dwPictureSize);
    return result;
}

int CVoskWinThessow::rebuildDecoder()
{
    // Cleared before the options are read again, so a change that arrives during the rebuild stays
    // pending.
    m_isChangePending = false;
    UninitHSWDecoder();
    int result = readStreamInfo();
    if (result == VERR_NONE)
        result = LoadDecoder();
    // The exchange reports a new source once. A successful rebuild for another reason answers
    // VERR_MEDIACODEC_RESTART.
    if (std::exchange(m_hasSourceChanged, false)) {
        VOSK_TRACE("[%s] CVoskWinThessow::ReadVideoFrame:return 1 VERR_SPLITER_SOURCE_CHANGED\r\n", Module);
        return VERR_SPLITER_SOURCE_CHANGED;
    }
    return result == VERR_NONE ? VERR_MEDIACODEC_RESTART : result;
}

void CVoskWinThessow::Reset()
{
    // This also lets a decoder that was drained at the end take packets again. The list of packets
    // must be emptied with it, as their frames are discarded.
    avcodec_flush_buffers(m_decoder.get());
    m_decoding.clear();
    m_ending = 0;
    m_aiData.clear();
}

} // namespace vosk
