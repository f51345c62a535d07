/*
 * Writes received stream packets to MP4 files through a VoskMuxer and reports progress, completion
 * and errors to a callback. StartRecord settles the file name and the progress, but the muxer is
 * created by the first packet in onStreamBufRecv. The muxer then reports back through
 * onProgressUpdate, onCompleted and onError. m_splitIndex, m_pRecordedPath and m_progressBase
 * outlast UnInit, so that a following recording can go on with the next name and the time reached
 * so far.
 */
#include "player/MP4Recorder.h"

#include "Support.h"

namespace vosk {
namespace {

constexpr char Module[] = "MP4Recorder";

TavCodecID audioCodecOf(std::uint32_t type)
{
    // A type that is not in this list is recorded as G711A.
    for (TavCodecID codec : {TAV_CODEC_AAC, TAV_CODEC_G726, TAV_CODEC_G711U, TAV_CODEC_OPUS}) {
        if (type == codec)
            return codec;
    }
    return TAV_CODEC_G711A;
}

} // namespace

CVoskMP4Recorder::~CVoskMP4Recorder()
{
    // The muxer holds this object as its callback, so it is stopped and destroyed while the
    // members it reports to still exist.
    if (m_isInitialized)
        StopRecord(true);
}

void CVoskMP4Recorder::SetFilePath(const std::string &path)
{
    m_filePath = path;
    // A new path starts a new series: its first file takes the path as it is, and numbering begins
    // again after it.
    m_splitIndex = 0;
    m_pRecordedPath.clear();
    m_baseName.clear();
    MODULE_TRACE("CVoskMP4Recorder::SetConfig FILE_PATH %s ", path.c_str());
}

void CVoskMP4Recorder::SetStreamFormat(const QuillanRecordingFormat &format)
{
    m_format = format;
    MODULE_TRACE("CVoskMP4Recorder::SetConfig Vosk_OPT_UTILITY_VIDEOSPECDATA m_VideoSpecData.dwInfoSize:%u",
                 format.videoConfig.dwInfoSize);
    MODULE_TRACE("CVoskMP4Recorder::SetConfig Vosk_OPT_UTILITY_AUDIOSPECDATA m_AudioSpecData.dwInfoSize:%u ",
                 format.audioConfig.dwInfoSize);
}

void CVoskMP4Recorder::SetFontPath(const std::string &path)
{
    m_fontPath = path;
    MODULE_TRACE("CVoskMP4Recorder::SetConfig FONT_PATH %s 1", path.c_str());
}

void CVoskMP4Recorder::SetEnableWaterMarker(bool enable)
{
    m_bWithWaterMarker = enable;
    MODULE_TRACE("CVoskMP4Recorder::SetEnableWaterMarker m_bWithWaterMarker:%d ", enable);
}

void CVoskMP4Recorder::SetWaterMarkerStartTime(std::int64_t time)
{
    m_llWaterMarkerStartTime = time;
    MODULE_TRACE("CVoskMP4Recorder::SetWaterMarkerStartTime m_llWaterMarkerStartTime:%lld ",
                 static_cast<long long>(time));
}

void CVoskMP4Recorder::SetCallback(RecordCallback callback, std::int64_t user)
{
    m_callback = callback;
    m_user = user;
}

void CVoskMP4Recorder::ChooseNextFile()
{
    constexpr std::size_t extensionLength = 4;
    // The base is taken once, without the four characters of the extension, so that suffixes do
    // not pile up. After a.mp4 come a_1.mp4 and a_2.mp4. With no recorded path yet, m_filePath
    // stays as it is.
    if (m_baseName.empty() && m_pRecordedPath.size() > extensionLength)
        m_baseName = m_pRecordedPath.substr(0, m_pRecordedPath.size() - extensionLength);
    if (!m_baseName.empty())
        m_filePath = m_baseName + '_' + std::to_string(m_splitIndex) + ".mp4";
}

void CVoskMP4Recorder::Init()
{
    m_isInitialized = true;
    if (m_filePath.empty()) {
        onError(MUXER_ERROR_INVALID_PARAM, {});
        return;
    }
    // The first file has index 0 and keeps the given path. The index is raised afterwards, so the
    // next Init finds 1 and adds a suffix.
    if (m_splitIndex > 0)
        ChooseNextFile();
    ++m_splitIndex;
}

// A recording may start before the source has told its format, or the new one after a switch.
void CVoskMP4Recorder::OpenMuxer()
{
    const QuillanRecordingFormat format = m_getFormat();
    SetStreamFormat(format);
    SetWaterMarkerStartTime(format.startTime);

    const TavCodecID videoCodec = m_format.videoCodec == TAV_CODEC_HEVC ? TAV_CODEC_HEVC : TAV_CODEC_H264;
    m_muxer = std::make_unique<VoskMuxer>(m_filePath, videoCodec, audioCodecOf(m_format.audioCodec), m_bWithWaterMarker,
                                          m_llWaterMarkerStartTime, m_fontPath);
    m_muxer->write_fragments();
    m_muxer->keep_gaps();
    m_muxer->set_callback(this);

    // The codec configurations go in before start() and so before the first media packet. One that
    // is missing or empty is left out.
    if (const SpecData &video = m_format.videoConfig; video.pInfo && video.dwInfoSize) {
        MODULE_TRACE("CVoskMP4Recorder::Init m_VideoSpecData.dwInfoSize:%u ", video.dwInfoSize);
        m_muxer->send_packet(TAV_PACKET_VIDEO_CONFIG, 0, 0, video.pInfo, video.dwInfoSize);
    }
    if (const SpecData &audio = m_format.audioConfig; audio.pInfo && audio.dwInfoSize) {
        MODULE_TRACE("CVoskMP4Recorder::Init m_AudioSpecData.dwInfoSize:%u ", audio.dwInfoSize);
        m_muxer->send_packet(TAV_PACKET_AUDIO_CONFIG, 0, 0, audio.pInfo, audio.dwInfoSize);
    }
    m_muxer->start();
}

int CVoskMP4Recorder::StartRecord(bool progressContinue)
{
    if (m_isRecording)
        return VERR_NONE;
    if (!m_isInitialized)
        Init();
    if (!progressContinue) {
        m_progressBase = 0;
        MODULE_TRACE("CVoskMP4Recorder::StartRecord bProgressContinue:%d ", progressContinue);
    }
    // Continuing after 5000 ms, the total starts at 5000 instead of 0.
    m_uiTotalProgress = m_progressBase.load();
    m_isRecording = true;
    return VERR_NONE;
}

int CVoskMP4Recorder::StopRecord(bool shouldUninit)
{
    MODULE_TRACE("CVoskMP4Recorder::StopRecord shouldUninit:%d ", shouldUninit);
    // Without a muxer no packet has come, so the end is reported here as a failure with no file.
    // If the path is empty, Init has already reported that and has not raised the index, so
    // nothing is to be undone.
    if (m_isRecording && m_muxer)
        m_muxer->stop();
    else if (m_isRecording && !m_filePath.empty())
        onCompleted(MUXER_ERROR_INIT, {});
    m_isRecording = false;
    if (shouldUninit)
        UnInit();
    return VERR_NONE;
}

void CVoskMP4Recorder::UnInit()
{
    m_muxer.reset();
    m_isInitialized = false;
    m_uiTotalProgress = 0;
}

int CVoskMP4Recorder::onStreamBufRecv(const StreamPacket *packet, std::int64_t user)
{
    // The user value is the recorder's own address as an integer, which lets a plain function
    // pointer reach the object.
    auto *self = reinterpret_cast<CVoskMP4Recorder *>(user);
    if (!self || !packet || self->m_filePath.empty())
        return VERR_NONE;
    if (!self->m_muxer)
        self->OpenMuxer();
    VoskLog::instance().info("[%s] onStreamBufRecv bSync:%u, bVideo:%u, size:%u, timestart:%u, timespan:%u\n", Module,
                             packet->bSync, packet->bVideo, packet->dwSize, packet->timestart, packet->timespan);
    self->m_muxer->send_packet(packet->bVideo ? TAV_PACKET_VIDEO : TAV_PACKET_AUDIO, packet->timestart, packet->bSync,
                               packet->pData, packet->dwSize);
    return VERR_NONE;
}

void CVoskMP4Recorder::Report(RecordEvent event, void *data) const
{
    if (m_callback)
        m_callback(event, data, m_user);
}

void CVoskMP4Recorder::onError(int code, const std::string &)
{
    if (code != 0)
        MODULE_TRACE("CVoskMP4Recorder::onError code:%d ", code);
    // The callback gets the address of a local variable, which is valid only during the call.
    Report(RECORD_EVENT_ERROR, &code);
}

void CVoskMP4Recorder::onCompleted(int code, const std::string &file)
{
    // Saved before UnInit sets the total to 0, because the next recording may continue from it.
    m_progressBase = m_uiTotalProgress.load();
    if (file.empty()) {
        // No key frame arrived, so there is no file, and the next one takes its name.
        --m_splitIndex;
        onError(code, {});
        return;
    }
    // Kept even when a write has failed, since the file exists and the next name is derived from
    // it.
    m_pRecordedPath = file;
    if (code != 0) // a write has failed, which onError has reported
        return;
    VOSK_TRACE("CVoskMP4Recorder::onCompleted record file path is %s, m_uiTotalProgress: %u\n", file.c_str(),
               m_uiTotalProgress.load());
    VOSK_TRACE("CVoskMP4Recorder::onCompleted record file path is m_pRecordedPath:%s\n", m_pRecordedPath.c_str());
    Report(RECORD_EVENT_COMPLETED, m_pRecordedPath.data());
}

void CVoskMP4Recorder::onProgressUpdate(std::uint64_t milliseconds)
{
    // The muxer counts from the start of its own file. With a base of 5000 and 1200 ms written,
    // 6200 is reported.
    std::uint32_t total = m_progressBase + std::uint32_t(milliseconds);
    m_uiTotalProgress = total;
    Report(RECORD_EVENT_PROGRESS, &total);
}

} // namespace vosk
