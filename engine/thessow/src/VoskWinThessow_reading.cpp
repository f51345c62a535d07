#include "KeyFrames.h"
#include "VoskWinThessow.h"

#include <Ardley/VoskLog.h>
#include <Quillan/QuillanSplitter.h>

#include <chrono>

namespace vosk {
namespace {

constexpr char Module[] = "Thessow";
constexpr int toleratedDecodeErrors = 3;
constexpr int32_t largestFrame = 256 * 1024 * 1024;
constexpr size_t mostDecodingFrames = 32; // 16 of a codec's reordering, and one for each thread

} // namespace

int CVoskWinThessow::ReadVideoFrame(std::shared_ptr<VideoFrame> frame)
{
    if (!m_decoder) {
        VOSK_TRACE("[%s] CVoskWinThessow::ReadFrame decoder not inited\r\n", Module);
        return VERR_READER_NOT_INIT;
    }
    if (!frame)
        return VERR_INVALID_PARAM;
    if (m_isAtEnd)
        return VERR_VIDEO_END;
    if (m_isChangePending)
        return rebuildDecoder();

    // After an exact seek, the frames between the key frame and the target are decoded and dropped.
    Packet packet;
    do {
        const int result = decodeNext();
        if (result == VERR_MEDIACODEC_DECODE) {
            VOSK_TRACE("[%s] CVoskWinThessow::ReadVideoFrame Ignored. Count.%d \r\n", Module, m_ignoredErrors);
            return ++m_ignoredErrors <= toleratedDecodeErrors ? VERR_NOT_READY : result;
        }
        if (result != VERR_NONE)
            return result;
        packet = takePacketOf(*m_decoded);
    } while (packet.isBeforeTarget);

    m_ignoredErrors = 0;
    deliver(packet, *frame);
    return VERR_NONE;
}

// Reads a packet and decodes it. At the end of the stream, or before another one, this first returns the frames that
// the decoder still holds. On success the frame is in m_decoded.
int CVoskWinThessow::decodeNext()
{
    if (!m_ending) {
        Packet packet;
        const int result = readPacket(packet);
        if (result == VERR_NONE) {
            packet.isBeforeTarget = !m_isKeyFrameSeek && packet.span > 0 && m_seekRemainder >= packet.span;
            m_seekRemainder = std::max<int64_t>(0, m_seekRemainder - packet.span);
            return decodeAfterKeyFrame(packet);
        }
        if (result != VERR_SPLITER_DATA_END && result != VERR_SPLITER_CODEINFO_CHANGED &&
            result != VERR_SPLITER_SOURCE_CHANGED)
            return result;
        m_ending = result;
        avcodec_send_packet(m_decoder.get(), nullptr);
    }
    int result = VERR_NONE;
    do
        result = receiveFrame();
    while (result == VERR_MEDIACODEC_DECODE);
    if (result == VERR_NONE)
        return VERR_NONE;
    if (m_ending == VERR_SPLITER_DATA_END) {
        m_isAtEnd = true;
        return VERR_VIDEO_END;
    }
    m_hasSourceChanged = m_ending == VERR_SPLITER_SOURCE_CHANGED;
    return rebuildDecoder();
}

// Returns 0 when m_buffer holds a frame to decode.
int CVoskWinThessow::readPacket(Packet &packet)
{
    for (;;) {
        auto lock = lockSplitter();
        const int result = m_splitter->ReadVideoFrame(m_buffer.data(), int32_t(m_buffer.size()), &packet.size,
                                                      &packet.time, &packet.span, &packet.isKey);
        lock = {};

        switch (result) {
        case VERR_SPLITER_NEXT_FRAME_LOST:
        case VERR_SPLITER_FRAME_LOST: {
            const bool isDecodable = result == VERR_SPLITER_NEXT_FRAME_LOST && m_seekRemainder <= packet.span;
            consumeSeekRemainder(packet);
            return isDecodable ? VERR_NONE : VERR_NOT_READY;
        }
        case VERR_SPLITER_NEED_MORE:
        case VERR_SPLITER_BUFFER_TOO_SMALL:
            if (packet.size > largestFrame || size_t(std::max(packet.size, 0)) * 3 / 2 <= m_buffer.size())
                return VERR_READER_NO_MEMORY;
            m_buffer.assign(size_t(packet.size) * 3 / 2, 0);
            break;
        case VERR_SPLITER_AI_DATA: // the size is the number of items
            m_aiData.add(packet.time, m_buffer.data(), m_buffer.size(), uint32_t(packet.size));
            return VERR_NOT_READY;
        default:
            return result;
        }
    }
}

void CVoskWinThessow::consumeSeekRemainder(Packet &packet)
{
    VOSK_TRACE("[%s] Next frames lost,m_lVideoSeekTime:%ld,*pdwTimeSpan:%ld\r\n", Module, long(m_seekRemainder),
               long(packet.span));
    const auto skipped = uint32_t(std::min<int64_t>(m_seekRemainder, packet.span));
    packet.time += skipped;
    packet.span -= skipped;
    m_seekRemainder -= skipped;
}

int CVoskWinThessow::decodeAfterKeyFrame(Packet packet)
{
    if (packet.size <= 0 || size_t(packet.size) > m_buffer.size())
        return VERR_INVALID_PARAM;
    if (!m_hasSeenKeyFrame) {
        KeyFrameTest test{m_buffer.data(), uint32_t(packet.size), packet.isKey};
        if (hasKeyFrameTest(m_videoInfo.load().dwVideoType))
            testKeyFrame(test);
        m_hasSeenKeyFrame = test.dwKind == 1;
    }
    if (!m_hasSeenKeyFrame)
        return VERR_PLAYER_WAIT_KEYFRAME;
    packet.number = m_nextNumber++;
    m_decoding.push_back(packet);
    if (m_decoding.size() > mostDecodingFrames) // damaged packets give none
        m_decoding.pop_front();
    return DecodeFrame(m_buffer.data(), packet.size, packet.number);
}

// On success the frame is in m_decoded.
int CVoskWinThessow::DecodeFrame(const uint8_t *data, size_t size, int64_t number)
{
    using namespace std::chrono;
    const auto nowMs = [] { return duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count(); };
    const auto start = nowMs();

    const media::Owned<AVPacket> packet = media::makePacket(data, size);
    if (packet)
        packet->dts = number;
    if (const int error = packet ? avcodec_send_packet(m_decoder.get(), packet.get()) : AVERROR(ENOMEM)) {
        const int result = error == AVERROR(ENOMEM) ? VERR_MEDIACODEC_NO_MEMORY : VERR_NOT_READY;
        VOSK_TRACE("CVoskWinThessow(%p)::DecodeFrame ,Error sending a packet for decoding ret_avcodec: %d, res: %d\n",
                   static_cast<void *>(this), error, result);
        return result;
    }
    const int result = receiveFrame();
    const DecodeCounters before = m_statistics.load();
    m_statistics = DecodeCounters{before.dwCount + 1, before.dwTotalTime + uint32_t(nowMs() - start)};
    return result;
}

int CVoskWinThessow::receiveFrame()
{
    const int error = avcodec_receive_frame(m_decoder.get(), m_decoded.get());
    if (error == AVERROR(EAGAIN) || error == AVERROR_EOF)
        return VERR_SPLITER_NEED_MORE;
    return error ? VERR_MEDIACODEC_DECODE : VERR_NONE;
}

// The packet with the times of the frame that the decoder has just returned. Packets come in the order of decoding and
// have rising times, so the first frame that is shown has those of the first packet, and so on.
CVoskWinThessow::Packet CVoskWinThessow::takePacketOf(const AVFrame &frame)
{
    // The number is that of the packet that made the decoder return the frame, however many threads it has.
    if (frame.pkt_dts != AV_NOPTS_VALUE) {
        while (m_decoding.size() > 1 && m_decoding.front().number < frame.pkt_dts - m_decoder->has_b_frames)
            m_decoding.pop_front();
    }
    if (m_decoding.empty())
        return {0, m_lastFrameTime};
    const Packet packet = m_decoding.front();
    m_decoding.pop_front();
    return packet;
}

void CVoskWinThessow::deliver(const Packet &packet, VideoFrame &frame)
{
    // The fish-eye renderer takes I420 only.
    if (m_isFishEye && m_decoded->format != AV_PIX_FMT_YUV420P) {
        if (auto converted = media::convertFrame(*m_decoded, AV_PIX_FMT_YUV420P, m_decoded->width, m_decoded->height))
            m_decoded = std::move(converted);
    }
    {
        const std::lock_guard lock(m_drawMutex);
        av_frame_unref(m_frame.get());
        av_frame_move_ref(m_frame.get(), m_decoded.get());
    }
    m_lastFrameTime = packet.time;

    const _tag_video_info video = m_videoInfo.load();
    frame = {packet.time,      packet.span,       0, m_isFishEye ? nullptr : m_frame.get(),
             video.dwPicWidth, video.dwPicHeight, 1, uint32_t(media::shownWidthOf(*m_frame))};
    if (m_isFishEye) {
        m_sharedFrame = {uint32_t(m_frame->linesize[0]),
                         uint32_t(m_frame->linesize[1]),
                         uint32_t(m_frame->width),
                         uint32_t(m_frame->height),
                         0,
                         {m_frame->data[0], m_frame->data[1], m_frame->data[2]}};
    }
}

} // namespace vosk
