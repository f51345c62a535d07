/*
 * Maps an engine report, with its status, result and data fields, to the one status value and
 * parameter that the client understands. translateStatus() chooses by the engine's status and
 * leaves message reports to translateMessage(), which looks at the code and the kind. The
 * functions keep no state, so repeated reports have to be filtered by the caller.
 */
#include "StatusTranslation.h"

#include <Ardley/Options.h>
#include <Ardley/Results.h>

namespace vosk {
namespace {

PlayerStatusData makeStatus(PlayerStatus status, std::int32_t value = 0)
{
    PlayerStatusData data;
    data.wParam = status;
    data.lParam = value;
    return data;
}

// The order of the tests matters, since a message may satisfy several of them and the first match
// decides.
PlayerStatusData translateMessage(int code, std::uint32_t kind)
{
    // Relies on the codec messages being numbered consecutively between these two. Being first, it
    // turns such a message into a stop whatever its kind.
    if (code >= Vosk_PLAYER_MESSAGE_VIDEO_UNSUPPORTED_NO_AUDIO && code <= Vosk_PLAYER_MESSAGE_CODECS_UNSUPPORTED)
        return makeStatus(PLAYER_STATUS_STOPPED, CLIENT_ERROR_CODEC_UNSUPPORTED);
    if (kind == Vosk_OPT_RENDERER_MESSAGE)
        return makeStatus(PLAYER_STATUS_RENDERER_MESSAGE, code);
    if (kind == Vosk_OPT_RENDERER_EDGE_REACHED)
        return makeStatus(PLAYER_STATUS_EDGE_REACHED, code);
    if (code == Vosk_PLAYER_MESSAGE_BUFFERING_START)
        return makeStatus(PLAYER_STATUS_BUFFERING, BufferingStart);
    if (code == Vosk_PLAYER_MESSAGE_BUFFERING_END)
        return makeStatus(PLAYER_STATUS_BUFFERING, BufferingEnd);
    // Comes after the buffering codes, so those remain buffering statuses even when they are
    // marked as fatal.
    if (kind == MESSAGE_KIND_FATAL)
        return makeStatus(PLAYER_STATUS_STOPPED, code);
    return makeStatus(PLAYER_STATUS_MESSAGE, toClientCode(code));
}

} // namespace

PlayerStatusData translateStatus(const _tag_player_callback_data &report)
{
    switch (report.dwStatus) {
    case ENGINE_STATUS_NONE:
    case WJ2_STATE_PLAYER_MESSAGE:
        return translateMessage(report.resStatus, report.dwStatusData2);
    case ENGINE_STATUS_READY:
        return makeStatus(PLAYER_STATUS_READY, report.dwStatusData2);
    case ENGINE_STATUS_PLAY:
        return makeStatus(PLAYER_STATUS_PLAYING, report.dwStatusData1);
    case ENGINE_STATUS_PAUSE:
        return makeStatus(PLAYER_STATUS_PAUSED, report.dwStatusData1);
    case ENGINE_STATUS_BUFFERING:
        // Only the two ends of the progress matter to the client: reports of 0, 40 and 100 give a
        // start, nothing, and an end.
        if (report.dwStatusData1 != 0 && report.dwStatusData1 != 100)
            return {};
        return makeStatus(PLAYER_STATUS_BUFFERING, report.dwStatusData1 == 0 ? BufferingStart : BufferingEnd);
    case ENGINE_STATUS_STOP:
        // A stop counts as completed only without an error and with a first data value of 1. A
        // stop without an error but with 0 there becomes an ordinary "stopped".
        if (report.resStatus == VERR_NONE && report.dwStatusData1 == 1)
            return makeStatus(PLAYER_STATUS_COMPLETED);
        return makeStatus(PLAYER_STATUS_STOPPED, toClientCode(report.resStatus));
    case ENGINE_STATUS_OPENING:
        return makeStatus(PLAYER_STATUS_OPENING);
    case ENGINE_STATUS_STOPPING:
        return makeStatus(PLAYER_STATUS_STOPPING);
    case ENGINE_STATUS_RENDERING_START: {
        // The picture size travels only with this status, so it is filled in here and not by
        // makeStatus().
        PlayerStatusData status = makeStatus(PLAYER_STATUS_RENDERING_START, report.resStatus);
        status.dwWidth = report.dwWidth;
        status.dwHeight = report.dwHeight;
        return status;
    }
    case ENGINE_STATUS_EDGE: {
        if (report.dwStatusData2 != MESSAGE_KIND_STREAM)
            return {};
        PlayerStatusData status = makeStatus(PLAYER_STATUS_EDGE_MESSAGE, report.resStatus);
        // The report may come without text, and a null pointer must not reach the string.
        status.strData = report.pData ? report.pData : "";
        return status;
    }
    default:
        return {};
    }
}

const char *engineStatusName(std::uint32_t status)
{
    switch (status) {
    case ENGINE_STATUS_READY:
        return "ENGINE_STATUS_READY";
    case ENGINE_STATUS_PLAY:
        return "ENGINE_STATUS_PLAY";
    case ENGINE_STATUS_PAUSE:
        return "ENGINE_STATUS_PAUSE";
    case ENGINE_STATUS_BUFFERING:
        return "ENGINE_STATUS_BUFFERING";
    case ENGINE_STATUS_STOP:
        return "ENGINE_STATUS_STOP";
    case ENGINE_STATUS_OPENING:
        return "ENGINE_STATUS_OPENING";
    case ENGINE_STATUS_STOPPING:
        return "ENGINE_STATUS_STOPPING";
    case ENGINE_STATUS_RENDERING_START:
        return "ENGINE_STATUS_RENDERING_START";
    case ENGINE_STATUS_EDGE:
        return "ENGINE_STATUS_EDGE";
    // Unlisted values share the message name, including ENGINE_STATUS_NONE, which
    // translateStatus() also treats as a message.
    default:
        return "WJ2_STATE_PLAYER_MESSAGE";
    }
}

} // namespace vosk
