/*
 * Receives the engine's callbacks and passes them on to the client. A status report is translated,
 * compared with the last one, logged, used for statistics if these are enabled, and then posted to
 * the dispatcher. Statistics and recording events take a shorter path: they call the client
 * directly on the thread that brought them. dwLastStatus is shared with Stop, which both reads it
 * and feeds its own reports in through HandleReport.
 */
#include "WinDrosk.h"

#include "StatusTranslation.h"

#include <Ardley/Results.h>
#include <Ardley/VoskLog.h>

namespace vosk {
namespace {

bool isSourceSwitch(const PlayerStatusData &status)
{
    return status.wParam == PLAYER_STATUS_MESSAGE && status.lParam == Vosk_PLAYER_MESSAGE_SOURCE_SWITCHED;
}

} // namespace

// Reduces the last status to a state of the player: a finished clip counts as stopped, and the
// messages listed here count as playing, as they tell of an event and not of a new state.
unsigned CVoskWinDrosk::GetPlayerStatus() const
{
    switch (const std::int32_t status = dwLastStatus) {
    case PLAYER_STATUS_COMPLETED:
        return PLAYER_STATUS_STOPPED;
    case PLAYER_STATUS_MESSAGE:
    case PLAYER_STATUS_RENDERER_MESSAGE:
    case PLAYER_STATUS_EDGE_REACHED:
        return PLAYER_STATUS_PLAYING;
    default:
        return status;
    }
}

// The user value is the object pointer that Open registered, so the object must outlive the
// engine's callbacks.
void CVoskWinDrosk::PlayerStatusCallback(_tag_player_callback_data *report, std::int64_t user)
{
    reinterpret_cast<CVoskWinDrosk *>(user)->HandleReport(*report);
}

void CVoskWinDrosk::HandleReport(const _tag_player_callback_data &report)
{
    PlayerStatusData status = translateStatus(report);
    if (status.wParam == PLAYER_STATUS_NONE)
        return;
    // The exchange stores the new status and fetches the old one in one step, so reports from two
    // threads cannot both see the same predecessor. For PLAYING, PLAYING, MESSAGE, PLAYING the
    // client gets all but the second.
    const std::int32_t previous = dwLastStatus.exchange(status.wParam);
    // The engine reports the position with every turn of its thread.
    if (status.wParam == PLAYER_STATUS_PLAYING && previous == PLAYER_STATUS_PLAYING)
        return;

    const bool isStart = status.lParam == BufferingStart;
    // Keeps repeated buffering reports out of the log only; they still go on to the dispatcher.
    // The exchange is reached for buffering statuses alone, so others leave bBuffering as it is.
    if (status.wParam != PLAYER_STATUS_BUFFERING || bBuffering.exchange(isStart) != isStart) {
        const bool isCode = status.wParam == PLAYER_STATUS_STOPPED || status.wParam == PLAYER_STATUS_MESSAGE ||
                            status.wParam == PLAYER_STATUS_EDGE_REACHED;
        VOSK_TRACE(
            "COssory CVoskWinDrosk(%p)[index:%d]::PlayerStatusCallback player handle(%p) %s %s: %d, errormsg:%s.\r\n",
            this, index(), pMediaPlayer, engineStatusName(report.dwStatus), isCode ? "error" : "value", status.lParam,
            isCode ? pConfiger->GetErrorText(status.lParam) : "");
    }
    // Done before posting, because delivery of a "stopped" status closes the engine that the
    // statistics are read from.
    if (pConfiger->GetConfigBaseData().bLogCollect)
        SendStatistics(status, report.dwStatusData2, previous);
    // A switch of source ends a set of statistics, but the client is not told of it as a status.
    if (isSourceSwitch(status))
        return;
    status.pMediaPlayer = pMediaPlayer;
    // The dispatcher keeps only a weak pointer, so a queued status does not prolong the life of a
    // released engine.
    m_dispatcher.post(std::move(status), engine());
}

void CVoskWinDrosk::SendStatistics(const PlayerStatusData &status, unsigned kind, std::int32_t previousStatus)
{
    const bool isStart = status.wParam == PLAYER_STATUS_RENDERING_START;
    // A playback that ends is counted once: "completed" followed by "stopped" yields one closing
    // document, not two.
    const bool hadEnded = previousStatus == PLAYER_STATUS_STOPPED || previousStatus == PLAYER_STATUS_COMPLETED;
    const bool isEnd = (status.wParam == PLAYER_STATUS_STOPPED && !hadEnded) ||
                       status.wParam == PLAYER_STATUS_COMPLETED || isSourceSwitch(status);
    const auto player = engine();
    if (!player || !(isStart || isEnd))
        return;

    // Zeroed, so the text is empty if the engine writes nothing.
    char buffer[StatisticsBufferSize] = {};
    if (isStart)
        player->GetLogCollectionRenderingStart(buffer, kind);
    else
        player->GetLogCollectionStopped(buffer, isSourceSwitch(status));
    const std::string document = buffer;
    (isStart ? szStartJson : szStopJson) = document;

    if (IOssoryCallback *callback = m_dispatcher.callback()) {
        DataCollectionData data;
        data.dwLogLevel = pConfiger->GetConfigBaseData().dwLogCollectLevel;
        // string::copy adds no terminator and is kept off the last byte; a longer document is cut
        // there.
        document.copy(data.szJson, sizeof data.szJson - 1);
        callback->onDataCollection(&data);
    }
}

// The type decides what value points to: a number for progress and errors, a text with the file
// path for completion.
void CVoskWinDrosk::VoskMP4RecordCBEX(int type, void *value, std::int64_t user)
{
    auto *self = reinterpret_cast<CVoskWinDrosk *>(user);
    Mp4RecordCallbackData data;
    switch (type) {
    case RECORD_EVENT_PROGRESS:
        self->m_dwMp4RecordProgress = data.dwProgress = optionValue<std::int32_t>(value);
        break;
    case RECORD_EVENT_COMPLETED:
        std::string_view(static_cast<const char *>(value)).copy(data.szFilePath, sizeof data.szFilePath - 1);
        // Completion brings no progress of its own, so the last one is reported and reset for the
        // next recording. After progress 40 and 100, the client gets 100 here and 0 is kept.
        data.dwProgress = self->m_dwMp4RecordProgress.exchange(0);
        break;
    case RECORD_EVENT_ERROR:
        data.dwErrorCode = optionValue<std::int32_t>(value);
        self->m_dwMp4RecordProgress = 0;
        VOSK_TRACE("CVoskWinDrosk(%p)::VoskMP4RecordCBEX, errorcode:%d, errormsg:%s\r\n", self, data.dwErrorCode,
                   self->pConfiger->GetErrorText(data.dwErrorCode));
        break;
    }
    if (IOssoryCallback *callback = self->m_dispatcher.callback())
        callback->onMp4Record(&data);
    VOSK_TRACE("CVoskWinDrosk(%p)::VoskMP4RecordCBEX back m_dwMp4RecordProgress:%d\r\n", self,
               self->m_dwMp4RecordProgress.load());
}

} // namespace vosk
