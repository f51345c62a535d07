/*
 * Records incoming frames into an MP4 file through a vosk::TavMp4Muxer that lives from StartRecord
 * to StopRecord. SetConfig gathers the settings, and StartRecord reads them once to build the
 * muxer, so a later change applies to the next recording. Frames enter through OnStreambufRecvCb;
 * the muxer answers through onProgressUpdate, onError and onCompleted, and the first two go on to
 * the registered callback. m_controlMutex keeps starts and stops apart, while m_mutex guards the
 * settings and the muxer pointer and is released before the muxer is started, fed or stopped.
 */
#include <Gildry/MatMP4Recorder.h>

#include "Codecs.h"

#include <Onnery/Trace.h>

namespace {

constexpr char Module[] = "MP4MUX";

} // namespace

void MatMP4Recorder::SpecificData::set(const WJ2SpecificData &record)
{
    m_record = record;
    // The size is ignored when data is null, so such a record ends up with no bytes.
    m_bytes.assign(record.data, record.data + (record.data ? record.size : 0));
}

WJ2SpecificData MatMP4Recorder::SpecificData::get() const
{
    // The copied data pointer may be stale by now, so it is replaced by one into m_bytes, which
    // lasts until the next set().
    WJ2SpecificData record = m_record;
    record.data = m_bytes.data();
    record.size = uint32_t(m_bytes.size());
    return record;
}

MatMP4Recorder::~MatMP4Recorder()
{
    // The muxer holds this object as its callback, so it is stopped while the members it reports
    // into still exist.
    StopRecord(nullptr, 1);
}

int MatMP4Recorder::SetConfig(unsigned option, void *value)
{
    if (!value)
        return WJ2_ERR_INVALID_PARAM;
    const std::lock_guard lock(m_mutex);
    // The option decides which type value is cast to, so the caller must pass exactly that type.
    // An option without a case changes nothing and still gives WJ2_ERR_NONE.
    switch (option) {
    case WJ2_CFG_AUDIO_SPECIFIC_DATA:
        m_audioData.set(*static_cast<const WJ2SpecificData *>(value));
        break;
    case WJ2_CFG_VIDEO_SPECIFIC_DATA:
        m_videoData.set(*static_cast<const WJ2SpecificData *>(value));
        break;
    case WJ2_CFG_RECORD_FILE_PATH:
        m_path = static_cast<const char *>(value);
        WJ2Trace("[%s] MatMP4Recorder::SetConfig FILE_PATH %s 1\n", Module, m_path.c_str());
        break;
    case WJ2_CFG_SPLITER_LOG_OUTPUT_LEVEL:
        m_logLevel = *static_cast<const int *>(value);
        break;
    case WJ2_CFG_VIDEO_INFO:
        m_videoCodec = static_cast<const WJ2VideoInfo *>(value)->codec;
        break;
    case WJ2_CFG_AUDIO_INFO:
        m_audioCodec = static_cast<const WJ2AudioInfo *>(value)->codec;
        break;
    case WJ2_CFG_DISPLAY_FONT_PATH:
        m_fontPath = static_cast<const char *>(value);
        WJ2Trace("[%s] MatMP4Recorder::SetConfig FONT_PATH %s 1\n", Module, m_fontPath.c_str());
        break;
    case WJ2_CFG_CODEC_ENABLE_WATER_MARKER:
        m_withWaterMark = *static_cast<const int *>(value);
        break;
    }
    return WJ2_ERR_NONE;
}

int MatMP4Recorder::GetConfig(unsigned option, void *result)
{
    if (!result)
        return WJ2_ERR_INVALID_PARAM;
    const std::lock_guard lock(m_mutex);
    // Pointers handed out here refer to the recorder's own storage. They last until the same
    // option is set again or the recorder is destroyed.
    switch (option) {
    case WJ2_CFG_AUDIO_SPECIFIC_DATA:
        *static_cast<WJ2SpecificData *>(result) = m_audioData.get();
        break;
    case WJ2_CFG_VIDEO_SPECIFIC_DATA:
        *static_cast<WJ2SpecificData *>(result) = m_videoData.get();
        break;
    case WJ2_CFG_RECORD_FILE_PATH:
        *static_cast<const char **>(result) = m_path.c_str();
        break;
    // The caller gets a null callback until Init or StartRecord has run, and again after a
    // StopRecord that uninitializes.
    case WJ2_CFG_SPLITTER_RECORD_CALLBACK_2:
        *static_cast<WJ2SPLITTERRECORDCALLBACK **>(result) = m_isInitialized ? &m_pSplitterRecorderCallback : nullptr;
        break;
    case WJ2_CFG_RECORD_IS_INITIALIZED:
        *static_cast<int *>(result) = m_isInitialized;
        break;
    }
    return WJ2_ERR_NONE;
}

void MatMP4Recorder::SetMP4RecordCallBack(RecordCallback callback, unsigned long user)
{
    const std::lock_guard lock(m_mutex);
    m_callback = callback;
    m_user = user;
}

void MatMP4Recorder::SetWaterMarkerStartTime(int64_t time)
{
    const std::lock_guard lock(m_mutex);
    m_startTime = time;
}

void MatMP4Recorder::Init()
{
    const std::lock_guard lock(m_mutex);
    m_isInitialized = true;
}

int MatMP4Recorder::StartRecord(int continueProgress)
{
    // Held to the end, so that a StopRecord on another thread waits until the muxer is either
    // stored or given up.
    const std::lock_guard controlLock(m_controlMutex);
    std::unique_lock lock(m_mutex);
    if (m_muxer)
        return WJ2_ERR_NONE;
    if (m_path.empty())
        return WJ2_ERR_NOT_INIT;
    m_isInitialized = true;
    // Otherwise the base left by the last onCompleted stays, and progress counts on from there.
    if (!continueProgress)
        m_progressBase = 0;
    m_uiTotalProgress = m_progressBase.load();

    const auto muxer =
        std::make_shared<vosk::TavMp4Muxer>(m_path.c_str(), toVideoCodec(m_videoCodec), toAudioCodec(m_audioCodec),
                                            m_logLevel, m_withWaterMark, m_startTime, m_fontPath.c_str());
    // These copies let the configuration be sent without the lock, even if SetConfig replaces the
    // originals meanwhile.
    const SpecificData video = m_videoData, audio = m_audioData;
    // The muxer may call back into report(), which locks m_mutex itself.
    lock.unlock();

    muxer->set_callback(this);
    const auto sendConfig = [&](vosk::TavPacketType type, const SpecificData &config) {
        if (const WJ2SpecificData data = config.get(); data.size > 0)
            muxer->send_packet(type, 0, 0, data.data, data.size);
    };
    sendConfig(vosk::TAV_PACKET_VIDEO_CONFIG, video);
    sendConfig(vosk::TAV_PACKET_AUDIO_CONFIG, audio);
    if (muxer->start() != 0)
        return WJ2_ERR_NOT_INIT;
    lock.lock();
    // Frames that arrive before this are dropped. After a failed start the pointer stays null, so
    // StartRecord can be tried again.
    m_muxer = muxer;
    return WJ2_ERR_NONE;
}

int MatMP4Recorder::StopRecord(char **file, int uninitialize)
{
    const std::lock_guard controlLock(m_controlMutex);
    std::unique_lock lock(m_mutex);
    // From here on new frames find no muxer, while a frame already on its way keeps the muxer
    // alive through its own shared pointer.
    const std::shared_ptr<vosk::TavMp4Muxer> muxer = std::move(m_muxer);
    m_muxer = nullptr;
    if (uninitialize)
        m_isInitialized = false;
    lock.unlock();
    if (muxer) {
        muxer->stop(); // sets m_finishedFile
        // The caller gets a pointer into m_finishedFile, not a copy; the next onCompleted
        // overwrites it. Without a running muxer *file stays untouched.
        if (file)
            *file = m_finishedFile.data();
    }
    return WJ2_ERR_NONE;
}

int MatMP4Recorder::OnStreambufRecvCb(const WJ2SPLITTERRECORDCBDATA *frame, void *recorder)
{
    if (frame && recorder)
        static_cast<MatMP4Recorder *>(recorder)->OnStreambufRecv(*frame);
    return WJ2_ERR_NONE;
}

void MatMP4Recorder::OnStreambufRecv(const WJ2SPLITTERRECORDCBDATA &frame)
{
    WJ2Trace("[%s] onStreamBufRecv bSync:%d, bVideo:%d, size:%u, timestamp:%u\n", Module, frame.isKeyFrame,
             frame.isVideo, frame.size, frame.time);
    std::unique_lock lock(m_mutex);
    const std::shared_ptr<vosk::TavMp4Muxer> muxer = m_muxer;
    lock.unlock();
    if (muxer)
        muxer->send_packet(frame.isVideo ? vosk::TAV_PACKET_VIDEO : vosk::TAV_PACKET_AUDIO, frame.time,
                           frame.isKeyFrame, frame.data, frame.size);
}

void MatMP4Recorder::report(Event event, int value)
{
    std::unique_lock lock(m_mutex);
    const RecordCallback callback = m_callback;
    const auto user = reinterpret_cast<void *>(m_user);
    lock.unlock();
    if (callback)
        callback(event, value, user);
}

void MatMP4Recorder::onError(int code, const char *)
{
    WJ2Trace("[%s] MatMP4Recorder::onError code:%d \n", Module, code);
    report(RECORD_EVENT_ERROR, code);
}

void MatMP4Recorder::onCompleted(int code, const char *file)
{
    m_finishedFile = code == 0 ? file : "";
    m_progressBase = m_uiTotalProgress.load();
    WJ2Trace("Info: record file path is %s, m_uiTotalProgress: %d\n", file, int(m_uiTotalProgress));
}

void MatMP4Recorder::onProgressUpdate(std::uint64_t milliseconds)
{
    // If an earlier recording ended at 5000 and this one continues it, 1000 milliseconds here are
    // reported as 6000.
    m_uiTotalProgress = m_progressBase + uint32_t(milliseconds);
    report(RECORD_EVENT_PROGRESS, int(m_uiTotalProgress));
}
