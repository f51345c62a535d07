/*
 * Records the played stream to MP4 through a recorder that is created on first use and kept.
 * StartRecord gives its sink to the source, and StopRecord removes the sink before stopping the
 * recorder. Both lock m_recordMutex, which must be recursive because ContinueRecordInNextFile
 * calls them while holding it.
 */
#include "player/PlayerMain.h"

#include "player/MP4Recorder.h"
#include "player/PlayerTrace.h"

namespace vosk {

int CVoskPlayerMain::RegisterMp4MuxCallBack(RecordCallback callback, std::int64_t user)
{
    m_recordCallback = std::pair(callback, user);
    return VERR_NONE;
}

int CVoskPlayerMain::StartRecord(bool progressContinue, bool keepPath)
{
    PLAYER_TRACE("CVoskPlayerMain::StartRecord in bProgressContinue:%d. ", progressContinue);
    std::lock_guard lock(m_recordMutex);
    if (m_isRecording)
        return VERR_NONE;
    if (!m_recorder)
        m_recorder = std::make_unique<CVoskMP4Recorder>();

    const SharedString font = m_pConfiger->GetFontPath();
    m_recorder->SetEnableWaterMarker(m_options.bWithWaterMarker);
    m_recorder->SetFontPath(font ? *font : std::string());
    // An initialized recorder keeps its path, so a changed m_recordPath does not reach it here.
    if (!m_recorder->IsInitialized())
        InitMP4Mux(keepPath);

    const int result = m_recorder->StartRecord(progressContinue);
    m_isRecording = true;
    WJ2SPLITTERRECORDCALLBACK sink = m_recorder->GetSink();
    m_pConfiger->SetConfig(Vosk_OPT_SOURCE_RECORD_CALLBACK, &sink);
    return result;
}

void CVoskPlayerMain::InitMP4Mux(bool keepPath)
{
    if (!keepPath)
        m_recorder->SetFilePath(m_recordPath);
    m_recorder->SetFormatSource([this] { return m_pVoskDemuxer->GetRecordingFormat(); });
    m_recorder->SetCallback(&MP4MUXRecordCallBack, reinterpret_cast<std::int64_t>(this));
    m_recorder->Init();
}

int CVoskPlayerMain::StopRecord(bool shouldUninit)
{
    PLAYER_TRACE("CVoskPlayerMain::StopRecord in shouldUninit:%d", shouldUninit);
    std::lock_guard lock(m_recordMutex);
    // The flag is set only after the recorder exists, so past this point m_recorder is not null.
    if (!std::exchange(m_isRecording, false))
        return VERR_NONE;
    m_pConfiger->SetConfig(Vosk_OPT_SOURCE_RECORD_CALLBACK, nullptr);
    return m_recorder->StopRecord(shouldUninit);
}

void CVoskPlayerMain::ContinueRecordInNextFile()
{
    std::lock_guard lock(m_recordMutex);
    // Without this check the restart below would begin a recording that nobody asked for.
    if (!m_isRecording)
        return;
    StopRecord(true);
    StartRecord(true, true);
}

void CVoskPlayerMain::MP4MUXRecordCallBack(int type, void *data, std::int64_t user)
{
    auto *self = reinterpret_cast<CVoskPlayerMain *>(user);
    // A client callback replaces the player's own reports; it gets the raw event.
    if (const auto [callback, clientUser] = self->m_recordCallback.load(); callback) {
        callback(type, data, clientUser);
        return;
    }

    constexpr int completed = 101, progress = 103, failed = 104;
    // Only a completed event carries text; for the others the data is read as a number.
    if (type == RECORD_EVENT_COMPLETED)
        self->Report({ENGINE_STATUS_PLAY, completed, 0, 0, static_cast<const char *>(data)});
    else
        self->Report(
            {ENGINE_STATUS_PLAY, type == RECORD_EVENT_PROGRESS ? progress : failed, optionValue<std::uint32_t>(data)});
}

} // namespace vosk
