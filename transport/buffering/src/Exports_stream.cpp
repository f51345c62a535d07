// The exported functions that pass a call on to the stream behind a handle.

#include <Corvane/Corvane.h>

#include "Registry.h"
#include "common/Strings.h"
#include "manager/AudioVideoManager.h"

#include <cstdlib>

namespace KESH {

namespace {

int refuseMessage()
{
    CORVANE_LOG("instance check valid failed.\n");
    return 1;
}

} // namespace

int KQ_player_start_playback(void *handle, bool start, std::int64_t deviceTime, EuChannelMode mode,
                             const char *requestId, const char *logParam)
{
    const StreamPtr stream = GetInstance(handle);
    if (!stream)
        return -1;
    if (start)
        MoveInstanceToEnd(handle);
    return stream->StartPlayback(start, deviceTime, mode, requestId, logParam);
}

long KQ_player_read_data(void *handle, unsigned char *buffer, int capacity)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->ReadData(buffer, capacity) : -1;
}

std::int64_t KQ_player_get_ipcamtime(void *handle)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->GetIpcamTime() : -1;
}

int KQ_player_set_config(void *handle, TSRUNNINGCONFIGCMD command, void *data)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->SetRunningConfig(command, static_cast<const char *>(data)) : ERR_BAD_HANDLE;
}

int KQ_player_update_apmode_param(void *handle, _APModeUpdateParam *param)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->relay().UpdateAPModeParam(param) : ERR_BAD_HANDLE;
}

int KQ_player_pre_setup_p2p_channel(void *handle, const char *requestId)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->PreSetupP2PChannel(requestId) : ERR_BAD_HANDLE;
}

int KQ_player_tryreconnect(void *handle)
{
    const StreamPtr stream = GetInstance(handle);
    if (!stream)
        return ERR_BAD_HANDLE;
    stream->relay().locator().TryReconnect();
    return 0;
}

int KQ_player_update_relay_address(void *handle, const char *text, int port)
{
    const StreamPtr stream = GetInstance(handle);
    if (!stream)
        return ERR_BAD_HANDLE;
    stream->relay().locator().UpdateRelayAddress(OrEmpty(text), port);
    return 0;
}

int KQ_player_set_flow_info(void *handle, const char *text, int length)
{
    const StreamPtr stream = GetInstance(handle);
    if (!stream)
        return ERR_BAD_HANDLE;
    stream->relay().SetFlowInfo(text, length);
    return 0;
}

void KQ_player_set_cbuser(void *handle, void *user)
{
    if (const StreamPtr stream = GetInstance(handle))
        stream->SetCbUserData(user);
}

void KQ_player_set_callback(void *handle, PlayerCallback callback)
{
    if (const StreamPtr stream = GetInstance(handle))
        stream->callbacks().SetCallback(callback);
}

void KQ_player_set_common_callback(void *handle, PlayerCommonCallback callback, int messageType)
{
    if (const StreamPtr stream = GetInstance(handle); stream && callback)
        stream->callbacks().SetCommonCallback(callback, messageType);
}

void KQ_player_set_extra_websocket_common_callback(void *handle, PlayerCommonCallback callback)
{
    if (const StreamPtr stream = GetInstance(handle); stream && callback)
        stream->callbacks().SetWebSocketCommonCallback(callback);
}

void KQ_player_set_internal_callback(void *handle, PlayerInternalCallback callback)
{
    if (const StreamPtr stream = GetInstance(handle); stream && callback)
        stream->SetInternalCallback(callback);
}

void KQ_player_set_type_callback(void *handle, PlayerTypeCallback callback)
{
    if (const StreamPtr stream = GetInstance(handle))
        stream->SetTypeCallback(callback);
}

int KQ_player_set_stream_callback(void *handle, PlayerStreamCallback callback, void *user)
{
    const StreamPtr stream = GetInstance(handle);
    if (!stream)
        return ERR_BAD_HANDLE;
    stream->callbacks().SetStreamCallback(callback, user);
    return 0;
}

void KQ_player_set_gethostbynamejava(void *handle, PlayerHostResolver resolver)
{
    if (const StreamPtr stream = GetInstance(handle))
        stream->callbacks().SetHostResolver(resolver);
}

int KQ_player_send_app_message(void *handle, const char *json, int timeout, const char *)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->relay().messages().SendAppMessage(json, timeout) : ERR_BAD_HANDLE;
}

int KQ_player_send_buffermsg(void *handle, const char *data, int timeout, int length, const char *)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->relay().messages().SendBufferMessage(data, timeout, length) : refuseMessage();
}

int KQ_player_send_servermsg(void *handle, const char *text, int timeout, int messageType)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->relay().messages().SendServerMessage(text, timeout, messageType) : refuseMessage();
}

int KQ_player_send_xmpprelaymsg(void *handle, const char *deviceId, const char *message, bool request, int timeout,
                                bool hasCommandId, unsigned commandId, int channelNo, bool push, int messageType,
                                const char *unifiedId, const char *requestId, int)
{
    OutgoingMessage relayed;
    relayed.dstid = OrEmpty(deviceId);
    relayed.data = OrEmpty(message);
    relayed.isRequest = request;
    relayed.hasCommandId = hasCommandId;
    relayed.commandId = commandId;
    relayed.channelno = channelNo;
    relayed.isPush = push;
    relayed.type = messageType;
    relayed.unifiedid = OrEmpty(unifiedId);
    relayed.requestId = OrEmpty(requestId);
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->relay().messages().SendXMPPMessage(std::move(relayed), timeout) : refuseMessage();
}

int KQ_player_send_message_cmd(void *handle, int command, int infoType, char *properties, char *data, int length, int)
{
    const StreamPtr stream = GetInstance(handle);
    if (!stream)
        return ERR_BAD_HANDLE;
    std::string bytes = data && length > 0 ? std::string(data, length) : std::string();
    return stream->relay().messages().sendMessageCmd(command, infoType, OrEmpty(properties), std::move(bytes));
}

int KQ_player_send_log_file(void *handle, const char *path)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->relay().logUpload().SendLogFile(path) : ERR_BAD_HANDLE;
}

int KQ_player_remote_suspend(void *handle)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->relay().queries().RemoteSuspend() : ERR_BAD_HANDLE;
}

int KQ_player_get_sdcard_data(void *handle, std::int64_t startTime, int span)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->GetSDCardData(startTime, span) : ERR_BAD_HANDLE;
}

int KQ_player_query_sdcard_info(void *handle, SDCardInfo_t *info, const char *requestId)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->relay().queries().GetSDCardStatus(info, requestId) : ERR_BAD_HANDLE;
}

int KQ_player_get_timeline_event_list(void *handle, _TCP_INTIMELINEPARAM *in, _TCP_OUTTIMELINEPARAM *out,
                                      const char *requestId, int timeout)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->relay().queries().GetTimelineEventList(in, out, requestId, timeout) : ERR_BAD_HANDLE;
}

int KQ_player_get_timeline_section_list(void *handle, _TCP_INTIMELINEPARAM *in, _TCP_OUTTIMELINEPARAM *out,
                                        const char *requestId, int timeout)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->relay().queries().GetTimelineSectionList(in, out, requestId, timeout) : ERR_BAD_HANDLE;
}

int KQ_player_stop_sdcard_query(void *handle)
{
    const StreamPtr stream = GetInstance(handle);
    if (!stream)
        return ERR_BAD_HANDLE;
    stream->relay().queries().StopQuery();
    return 0;
}

long KQ_player_ts_get_thumbnail(void *handle, unsigned char **buffer, int *length, _Aspect_Ratio_ size, const char *,
                                const char *requestId, int timeout)
{
    if (!buffer || !length) {
        CORVANE_LOG("len is null\n");
        return -1;
    }
    *length = 0;
    const StreamPtr stream = GetInstance(handle);
    const std::string image = stream ? stream->GetLiveThumbnail(size.width, size.height, requestId, timeout) : "";
    void *copy = image.empty() ? nullptr : std::malloc(image.size());
    if (!copy)
        return -1;
    *buffer = static_cast<unsigned char *>(std::memcpy(copy, image.data(), image.size()));
    *length = static_cast<int>(image.size());
    return 0;
}

int KQ_player_add_audiobuffer(void *handle, void *audioBuffer)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->AddAudioBuffer(audioBuffer) : -1;
}

void KQ_player_remove_audiobuffer(void *handle)
{
    if (const StreamPtr stream = GetInstance(handle))
        stream->RemoveAudioBuffer();
}

void KQ_player_add_audiofile(void *handle, const char *path)
{
    if (const StreamPtr stream = GetInstance(handle))
        stream->relay().talk().AddAudioFile(path);
}

void KQ_player_remove_audiofile(void *handle)
{
    if (const StreamPtr stream = GetInstance(handle))
        stream->relay().talk().RemoveAudioFile();
}

int KQ_player_start_send_audio(void *handle, int sampleRate, int encodeFormat, int channels)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->relay().talk().StartSendAudio({sampleRate, encodeFormat, channels}) : -1;
}

int KQ_player_set_audio(void *handle, unsigned char *data, int length, unsigned timestamp, unsigned duration)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->relay().talk().SetAudio(data, length, timestamp, duration) : -1;
}

int KQ_player_stop_send_audio(void *handle)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->relay().talk().StopSendAudio() : -1;
}

int KQ_player_get_face_image(void *handle, int count, int span)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->relay().queries().getFaceImage(count, span) : ERR_BAD_HANDLE;
}

int KQ_player_report_face_infomation(void *handle, char *json, char *image, int length, int)
{
    const StreamPtr stream = GetInstance(handle);
    return stream ? stream->relay().faceInfoReport(json, image, length) : ERR_BAD_HANDLE;
}

} // namespace KESH
