#include "FFDecoder.h"

#include "Snapshot.h"

#include <Onnery/Trace.h>
#include <PlatformMedia/AnnexB.h>

#include <cstring>
#include <utility>

namespace playcore {
namespace {

// Of a record: the time, and a byte that hints at the codec.
constexpr size_t headerSize = 9;

// What the first SPS of H.264 or VPS of H.265 says; NoCodec without any. The first byte of an H.265 unit is even, and
// no unit of H.264 begins with that of a VPS.
uint32_t findCodec(const uint8_t *data, size_t size)
{
    for (const media::NalUnit &unit : media::splitNalUnits(data, size)) {
        if ((unit.data[0] & 0x9F) == media::H264Sps)
            return media::H264;
        if (unit.data[0] == media::HevcVps << 1)
            return media::Hevc;
    }
    return media::NoCodec;
}

} // namespace

bool FFDecoder::Init(uintptr_t window)
{
    m_window = window;
    return window != 0;
}

void FFDecoder::Decode(const uint8_t *record, size_t size)
{
    if (size <= headerSize)
        return;
    const std::lock_guard lock(m_decodingLock);
    if (m_isClosed)
        return;
    updateRecorder();

    const uint8_t *const data = record + headerSize;
    size -= headerSize;
    chooseCodec(data, size, record[8] != 0);

    int64_t time = 0;
    std::memcpy(&time, record, sizeof time);
    WJ2Trace("time stamp is %llu \r\n", static_cast<unsigned long long>(time));
    const media::Owned<AVPacket> packet = media::makePacket(data, size);
    if (!m_decoder || !packet)
        return;
    packet->pts = time;
    if (avcodec_send_packet(m_decoder.get(), packet.get()) < 0)
        return;
    for (;;) {
        media::Owned<AVFrame> picture(av_frame_alloc());
        if (!picture || avcodec_receive_frame(m_decoder.get(), picture.get()) < 0)
            return;
        processPicture(std::move(picture));
    }
}

// A stream that is joined between two key frames has no parameter sets at first, and then the hint may be wrong. Later
// ones may name another codec, as when the caller changes to another stream of the camera.
void FFDecoder::chooseCodec(const uint8_t *data, size_t size, bool isProbablyH264)
{
    const uint32_t found = findCodec(data, size);
    if (found != media::NoCodec)
        openDecoder(found);
    else if (m_codec == media::NoCodec)
        openDecoder(isProbablyH264 ? media::H264 : media::Hevc);
}

void FFDecoder::openDecoder(uint32_t codec)
{
    if (codec == m_codec)
        return;
    if (m_codec == media::NoCodec)
        m_display.open(m_window);
    m_display.showText(codec == media::H264 ? "解码库测试版20200412 H264码流" : "解码库测试版20200412 H265码流");

    m_codec = codec;
    const AVCodec *decoder = avcodec_find_decoder(media::toCodecId(codec));
    m_decoder = decoder ? media::makeContext(decoder) : nullptr;
    if (!m_decoder)
        return;
    m_decoder->max_pixels = RenderQueue::capacity / 3 * 2; // a damaged stream may announce pictures of any size
    if (avcodec_open2(m_decoder.get(), decoder, nullptr) < 0)
        m_decoder.reset();
}

// Starts or finishes the recording as requested.
void FFDecoder::updateRecorder()
{
    {
        const std::lock_guard lock(m_requestLock);
        if (m_recorderState == RecorderState::Recording && !m_recorder)
            m_recorder.emplace(m_recordingPath);
        if (m_recorderState != RecorderState::StopRequested)
            return;
    }
    m_recorder.reset(); // may take a moment
    const std::lock_guard lock(m_requestLock);
    m_recorderState = RecorderState::Idle;
}

void FFDecoder::processPicture(media::Owned<AVFrame> picture)
{
    std::string snapshotPath;
    {
        const std::lock_guard lock(m_requestLock);
        snapshotPath.swap(m_snapshotPath);
    }
    if (!snapshotPath.empty())
        SaveJpg(*picture, snapshotPath);

    if (picture->format != AV_PIX_FMT_YUV420P)
        picture = media::convertFrame(*picture, AV_PIX_FMT_YUV420P, picture->width, picture->height);
    if (!picture)
        return;
    if (m_recorder)
        m_recorder->add(*picture);
    m_display.push(*picture);
}

bool FFDecoder::StartRecord(const std::string &path)
{
    const std::lock_guard lock(m_requestLock);
    if (m_recorderState != RecorderState::Idle)
        return false;
    m_recordingPath = path;
    m_recorderState = RecorderState::Recording;
    return true;
}

bool FFDecoder::StopRecord()
{
    const std::lock_guard lock(m_requestLock);
    if (m_recorderState != RecorderState::Recording)
        return false;
    m_recorderState = RecorderState::StopRequested;
    return true;
}

void FFDecoder::CatchJpg(const std::string &path)
{
    const std::lock_guard lock(m_requestLock);
    m_snapshotPath = path;
}

void FFDecoder::Close()
{
    const std::lock_guard lock(m_decodingLock);
    m_isClosed = true;
    m_recorder.reset();
    m_decoder.reset();
    m_display.close();
}

} // namespace playcore
