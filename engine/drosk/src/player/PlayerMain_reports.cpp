/*
 * Turns states, source messages, codec errors and video results into reports for a single client
 * callback. The paths meet in Report, which makes the call under m_callbackMutex. On the way they
 * update the playback statistics and the stop error in the collected log data. DoPlaybackCallback
 * also remembers the last state and position it reported, to spot changes of state and to keep the
 * reported time from slipping back during playback.
 */
#include "player/PlayerMain.h"

#include "player/PlayerTrace.h"

#include <json/json.h>

#include <cstdlib>

namespace vosk {
namespace {

// Decides whether NotifyClientErrorOccurs reports a code as fatal or as a notice. Both ranges
// include their ends, so 60023 and 60028 are fatal and 60029 is not. A new message code placed
// between the two named limits becomes fatal as well.
bool isFatal(int code)
{
    return code == VERR_UNSUPPORTED || code == VERR_NETWORK_CONNECT || code == VERR_DISPLAY_INIT ||
           (code >= Vosk_PLAYER_MESSAGE_VIDEO_UNSUPPORTED_NO_AUDIO && code <= Vosk_PLAYER_MESSAGE_CODECS_UNSUPPORTED) ||
           (code >= 60023 && code <= 60028);
}

// Builds the text that goes with a stream message. A code not listed here gives an empty JSON
// object, not an empty string.
std::string streamMessageJson(const SourceMessage &message)
{
    Json::Value object(Json::objectValue);
    switch (message.dwCode) {
    case Vosk_PLAYER_MESSAGE_STREAMSDK_ERROR:
        VOSK_TRACE("CVoskPlayerMain::player_callbackEX(Vosk_PLAYER_MESSAGE_STREAMSDK_ERROR)\r\n");
        object["errorCode"] = message.lValue;
        break;
    case Vosk_PLAYER_MESSAGE_EDGE_CHANGED:
        // Text that does not start with a number gives 0. The case then falls through, because an
        // edge change carries a time too.
        object["edgeId"] = Json::Int64(std::strtoll(message.strText.c_str(), nullptr, 10));
        [[fallthrough]];
    case Vosk_PLAYER_MESSAGE_GOP_LIST_NEAR_END:
    case Vosk_PLAYER_MESSAGE_EDGE_GOP_LIST_NEAR_END:
    case Vosk_PLAYER_MESSAGE_STREAM_TIME:
        object["time"] = Json::Int64(message.llTime);
        break;
    case Vosk_PLAYER_MESSAGE_AUDIO_TALK_STATUS:
        object["audioTalkStatus"] = message.lValue;
        break;
    case Vosk_PLAYER_MESSAGE_P2P_STATUS:
        object["deviceId"] = message.strText;
        object["p2pStatus"] = message.lValue;
        break;
    case Vosk_PLAYER_MESSAGE_STREAM_TEXT:
        // Passed on as received, without a JSON wrapper. It may be empty, and
        // SourceSpliterCallback then reports a null pointer.
        return message.strText;
    }
    return Json::FastWriter().write(object);
}

} // namespace

int CVoskPlayerMain::RegisterPlayerCallback(PlayerCallback callback, std::int64_t user)
{
    // Function and user value are stored as one pair, so Report cannot combine a new function with
    // an old user value.
    m_callback = std::pair(callback, user);
    return VERR_NONE;
}

// The lock lets one report at a time reach the client. The data is a local copy whose address is
// handed out, so the client may use that pointer only during the call.
void CVoskPlayerMain::Report(_tag_player_callback_data data)
{
    const auto [callback, user] = m_callback.load();
    std::lock_guard lock(m_callbackMutex);
    if (callback)
        callback(&data, user);
}

// Goes straight to Report, past the check in DoPlaybackCallback that holds back smaller positions,
// and leaves the highest reported position as it is.
void CVoskPlayerMain::ReportPosition(std::uint32_t position)
{
    Report({ENGINE_STATUS_PLAY, m_resLastErr, position, m_duration});
}

// Reports a state together with the values that belong to it; their meaning depends on the state.
// Statistics are updated before the report, even when the report itself is then held back.
void CVoskPlayerMain::DoPlaybackCallback(PlayerState status)
{
    LogCollectionData &collected = m_pConfiger->GetLogCollection().GetLCData();
    const int lastError = m_resLastErr;
    // A collected error wins over m_resLastErr. Without one, VERR_NOT_READY is reported as
    // VERR_NONE, since waiting for data is no failure to the client.
    _tag_player_callback_data data{status, collected.dwLastError         ? collected.dwLastError.load()
                                           : lastError == VERR_NOT_READY ? VERR_NONE
                                                                         : lastError};
    const bool isLogged = status != WJ2_STATE_PLAYER_PLAYING && status != WJ2_STATE_PLAYER_BUFFERING;
    if (isLogged)
        PLAYER_TRACE("CVoskPlayerMain::DoPlaybackCallback, m_dwPlayerState = %d, dwStatus = %d, m_resLastErr = %d",
                     m_dwPlayerState.load(), status, lastError);

    // Acts only when the state changes, so repeated buffering reports with a new percentage count
    // as one interruption.
    if (const PlayerState previous = std::exchange(m_lastReportedState, status); previous != status) {
        if (status == WJ2_STATE_PLAYER_BUFFERING)
            m_statistics.NoteBufferingStarted();
        // A negative duration means there is nothing to log, which also covers every change that
        // does not come from buffering.
        if (const int duration = previous == WJ2_STATE_PLAYER_BUFFERING ? m_statistics.NoteBufferingEnded() : -1;
            duration >= 0)
            PLAYER_TRACE("CVoskPlayerMain::DoPlaybackCallback,  dwTime = %d", duration);
    }

    const std::uint32_t position = m_timeMgr.GetCurrentTime();
    switch (status) {
    case WJ2_STATE_PLAYER_OPENED:
        PLAYER_TRACE("CVoskPlayerMain::DoPlaybackCallback, WJ2_STATE_PLAYER_OPENED ");
        data.dwStatusData2 = m_duration;
        break;
    case WJ2_STATE_PLAYER_PLAYING:
    case WJ2_STATE_PLAYER_PAUSE:
        // The audio output sets the clock back a little now and then.
        if (status == WJ2_STATE_PLAYER_PLAYING && position < m_highestReportedPosition)
            return;
        // A pause is reported even when it lies further back, and it lowers the mark. With 10000
        // reported, playing at 9950 is held back, but a pause at 9950 is sent, and playing then
        // goes on from 9950.
        data.dwStatusData1 = m_highestReportedPosition = position;
        data.dwStatusData2 = m_duration;
        break;
    case WJ2_STATE_PLAYER_BUFFERING:
        // The percentage takes the first field here, so the position moves to the second.
        data.dwStatusData1 = m_bufferingPercent;
        data.dwStatusData2 = position;
        break;
    case WJ2_STATE_PLAYER_STOPPED:
        PLAYER_TRACE("CVoskPlayerMain::DoPlaybackCallback, WJ2_STATE_PLAYER_STOPPED ");
        // Lets the client tell a clip that reached its end from one that was stopped.
        data.dwStatusData1 = m_hasClipEnded;
        // An earlier stop error, such as one from NotifyClientErrorOccurs, is kept, because it is
        // closer to the cause.
        if (collected.dwStopError == 0)
            collected.dwStopError = toClientCode(data.resStatus);
        LogCollectionStopped();
        break;
    default:
        break;
    }
    Report(data);
    if (isLogged)
        PLAYER_TRACE("CVoskPlayerMain::DoPlaybackCallback out, dwStatus = %d", status);
}

// Completes the statistics with the demuxer's decode counters. Does nothing unless log collection
// is switched on.
void CVoskPlayerMain::LogCollectionStopped()
{
    if (!m_options.bLogCollect)
        return;
    DecodeCounters decoding;
    m_pVoskDemuxer->GetConfig(Vosk_OPT_UTILITY_DECODE_STATISTICS, &decoding);
    m_statistics.LogCollectionStopped(decoding);
}

void CVoskPlayerMain::NotifyClientErrorOccurs(int code)
{
    const MessageKind kind = isFatal(code) ? MESSAGE_KIND_FATAL : MESSAGE_KIND_NOTICE;
    if (kind == MESSAGE_KIND_FATAL) {
        PLAYER_TRACE("CVoskPlayerMain::NotifyClientErrorOccurs resStatus:%d, dwStatusData2:%d ", code, kind);
        // A fatal error replaces an earlier stop error, whereas the stopped state only fills in a
        // missing one.
        m_pConfiger->GetLogCollection().GetLCData().dwStopError = toClientCode(code);
    }
    Report({WJ2_STATE_PLAYER_MESSAGE, code, std::uint32_t(code), kind});
    PLAYER_TRACE("CVoskPlayerMain::NotifyClientErrorOccurs m_callbackData.resStatus = %d", code);
}

// Compares the whole set of errors, not single bits, so one call gives one notice at most. Video
// and audio errors together give the notice for both codecs and not the two single ones as well; a
// combination missing from the table gives none.
void CVoskPlayerMain::NotifyCodecErrors(std::uint32_t errors)
{
    static constexpr std::pair<std::uint32_t, int> notices[] = {
        {CODEC_ERROR_SOURCE, VERR_UNSUPPORTED},
        {CODEC_ERROR_VIDEO | CODEC_ERROR_NO_AUDIO, Vosk_PLAYER_MESSAGE_VIDEO_UNSUPPORTED_NO_AUDIO},
        {CODEC_ERROR_AUDIO | CODEC_ERROR_NO_VIDEO, Vosk_PLAYER_MESSAGE_AUDIO_UNSUPPORTED_NO_VIDEO},
        {CODEC_ERROR_VIDEO | CODEC_ERROR_AUDIO, Vosk_PLAYER_MESSAGE_CODECS_UNSUPPORTED},
        {CODEC_ERROR_AUDIO, VERR_AUDIOCODEC_UNSUPPORT},
        {CODEC_ERROR_VIDEO, VERR_VIDEOCODEC_UNSUPPORT},
    };
    for (const auto &[set, notice] : notices) {
        if (set == errors)
            NotifyClientErrorOccurs(notice);
    }
}

// Translates a frame result into the code that the client knows. Results missing from the table,
// such as VERR_NOT_READY, pass silently.
void CVoskPlayerMain::NotifyVideoResult(int result)
{
    static constexpr std::pair<int, int> notices[] = {
        {VERR_VIDEO_END, VERR_VIDEO_END},
        {VERR_MEDIACODEC_DECODE, Vosk_PLAYER_MESSAGE_DECODE_ERROR},
        {VERR_MEDIACODEC_READ, VERR_VIDEO_READ_NOTICE},
        {VERR_MEDIACODEC_RESTART_FAILED, Vosk_PLAYER_MESSAGE_CODECS_UNSUPPORTED},
        {VERR_MEDIACODEC_RENDERER_INIT, Vosk_PLAYER_MESSAGE_VIDEO_UNSUPPORTED},
        {VERR_MEDIACODEC_NO_MEMORY, Vosk_PLAYER_MESSAGE_DECODER_NO_MEMORY},
    };
    for (const auto &[cause, notice] : notices) {
        if (cause == result)
            NotifyClientErrorOccurs(notice);
    }
}

void CVoskPlayerMain::SendVideoSizeChange(std::uint32_t width, std::uint32_t height, std::uint32_t kind)
{
    constexpr std::uint32_t sizeChanged = 900;
    // The demuxer manager learns the new size before the client hears of it.
    m_pDemuxerMgr->UpdateVideoWH(width, height);
    m_statistics.NoteFirstVideo();
    Report({ENGINE_STATUS_RENDERING_START, VERR_NONE, sizeChanged, kind, nullptr, width, height});
}

// Entry point for the source, with the player passed as the user value. Messages of other types
// are only logged and still return VERR_NONE.
int CVoskPlayerMain::SourceSpliterCallback(const SourceMessage *message, std::int64_t user)
{
    auto *self = reinterpret_cast<CVoskPlayerMain *>(user);
    if (!message || !self)
        return VERR_INVALID_PARAM;
    const std::uint32_t code = message->dwCode;
    if (message->dwType == MESSAGE_KIND_SOURCE) {
        self->HandleSourceMessage(code);
    } else if (message->dwType == MESSAGE_KIND_STREAM) {
        // Kept in a named variable because the report holds a pointer into it until the client
        // returns.
        const std::string json = streamMessageJson(*message);
        self->Report({ENGINE_STATUS_EDGE, int(code), code, MESSAGE_KIND_STREAM, json.empty() ? nullptr : json.c_str()});
    }
    PLAYER_TRACE("CVoskPlayerMain::SourceSpliterCallback m_callbackData.resStatus = %u", code);
    return VERR_NONE;
}

// Speed changes and the switch to the next recording file are handled here and not reported.
// Everything else, buffering included, also goes to the client.
void CVoskPlayerMain::HandleSourceMessage(std::uint32_t code)
{
    const bool endsStatistics = code == Vosk_PLAYER_MESSAGE_SOURCE_SWITCHED && m_options.bLogCollect;
    switch (code) {
    case Vosk_PLAYER_MESSAGE_AUDIO_SPEED_UP:
    case Vosk_PLAYER_MESSAGE_AUDIO_SPEED_NORMAL:
        if (const auto output = m_pAudioOutput.load()) {
            // One option serves both messages: 1 for the higher speed, 0 for the return to normal.
            std::int32_t isChanged = code == Vosk_PLAYER_MESSAGE_AUDIO_SPEED_UP;
            output->SetConfig(Vosk_OPT_UTILITY_AUDIO_SPEED_CHANGE, &isChanged);
        }
        return;
    case Vosk_PLAYER_MESSAGE_RECORD_NEXT_FILE:
        ContinueRecordInNextFile();
        return;
    case Vosk_PLAYER_MESSAGE_BUFFERING_START:
        m_statistics.NoteBufferingStarted();
        break;
    case Vosk_PLAYER_MESSAGE_BUFFERING_END:
        if (const int duration = m_statistics.NoteBufferingEnded(); duration >= 0)
            VOSK_TRACE("CVoskPlayerMain::player_callbackEX(WJ2_STATE_PLAYER_PLAYING), dwTime = %d\r\n", duration);
        break;
    }

    if (endsStatistics) {
        LogCollectionStopped();
        VOSK_TRACE("CVoskPlayerMain::player_callbackEX(WJ2_STATE_PLAYER_PLAYING), LogCollectionStopped\r\n");
    }
    Report({WJ2_STATE_PLAYER_MESSAGE, int(code), code, MESSAGE_KIND_SOURCE});
    // Cleared only after the report, so the collected statistics are still there while the client
    // handles the switch.
    if (endsStatistics)
        m_statistics.ClearLastLogCollection();
}

} // namespace vosk
