#pragma once

#include <Corvane/Export.h>
#include <Corvane/Types.h>

// The stream buffer: one handle per device stream. Behind a handle a thread keeps a connection to a relay server (or
// to the camera itself), buffers the media it receives and carries commands, queries and talk audio to the camera.
//
//     KQ_player_tcpbuffer_init(&init);                       // once
//     void *stream = KQ_player_ts_create(&param, flags);
//     KQ_player_set_internal_callback(stream, lookUpRelay);  // responds with KQ_player_update_relay_address
//     KQ_player_start_playback(stream, true, 0, CHANNEL_MODE_RELAY, nullptr, nullptr);
//     KQ_player_read_data(stream, buffer, MEDIA_BUFFER_SIZE); // again and again
//     KQ_player_ts_destroy(stream);
//
// Any thread may call these functions. A handle that is not live gives ERR_BAD_HANDLE (-30) unless a comment names
// another value. Request ids may be null. Time-outs are in milliseconds.
namespace KESH {

// The process

// 0, or -1 when the certificate file cannot be written or the library is initialised already.
CORVANE_API int KQ_player_tcpbuffer_init(_TCPBufferInitParam *param);
CORVANE_API int KQ_player_tcpbuffer_uninit();
CORVANE_API const char *KQ_player_get_version();
CORVANE_API void KQ_player_set_log_level(TCPBufferLogLevel level);
// Appends the log to "corvane.log" in that folder.
CORVANE_API void KQ_player_set_log_path(const char *folder);
// Down ends every relay connection, up ends every reconnect wait.
CORVANE_API int KQ_player_set_network_status(bool up);

// Streams and their media

// `flags` are CreationFlag bits. Null when the connection record is refused.
CORVANE_API void *KQ_player_ts_create(_tagtsParam *param, int flags);
// Bad handle: -1. No callback of the stream runs once it has returned.
CORVANE_API int KQ_player_ts_destroy(void *handle);
// Live view for `deviceTime` 0, else memory-card playback from that time. `logParam` is only logged. Bad handle: -1.
CORVANE_API int KQ_player_start_playback(void *handle, bool start, std::int64_t deviceTime, EuChannelMode mode,
                                         const char *requestId, const char *logParam);
// Takes all buffered records (see _TCPRelayHeader) without waiting and returns their length: 0 when there are none or
// they do not fit, a TcpBufferError while the link is down. Bad handle: -1.
CORVANE_API long KQ_player_read_data(void *handle, unsigned char *buffer, int capacity);
// The camera's UTC time in ms of the newest video frame. Bad handle: -1.
CORVANE_API std::int64_t KQ_player_get_ipcamtime(void *handle);

// The link

CORVANE_API int KQ_player_tryreconnect(void *handle);
// `data` is a string.
CORVANE_API int KQ_player_set_config(void *handle, TSRUNNINGCONFIGCMD command, void *data);
// With port -1, `text` is the response to a lookup: {"sdkCode": 0, "sdkData": "<the service's JSON>"}.
CORVANE_API int KQ_player_update_relay_address(void *handle, const char *text, int port);
CORVANE_API int KQ_player_update_apmode_param(void *handle, _APModeUpdateParam *param);
CORVANE_API int KQ_player_pre_setup_p2p_channel(void *handle, const char *requestId);
// Up to 520 characters for the next connect request.
CORVANE_API int KQ_player_set_flow_info(void *handle, const char *text, int length);

// Callbacks

CORVANE_API void KQ_player_set_cbuser(void *handle, void *user);
CORVANE_API void KQ_player_set_callback(void *handle, PlayerCallback callback);
// A `messageType` above 0 registers the callback for relayed messages of that type only.
CORVANE_API void KQ_player_set_common_callback(void *handle, PlayerCommonCallback callback, int messageType);
CORVANE_API void KQ_player_set_extra_websocket_common_callback(void *handle, PlayerCommonCallback callback);
CORVANE_API void KQ_player_set_internal_callback(void *handle, PlayerInternalCallback callback);
// The callback set last in the process also receives the statistics reports of all streams.
CORVANE_API void KQ_player_set_type_callback(void *handle, PlayerTypeCallback callback);
CORVANE_API int KQ_player_set_stream_callback(void *handle, PlayerStreamCallback callback, void *user);
CORVANE_API void KQ_player_set_gethostbynamejava(void *handle, PlayerHostResolver resolver);

// Messages: 0 when sent within the time-out (3000 for 0), else 1. Replies arrive through the callbacks.

CORVANE_API int KQ_player_send_app_message(void *handle, const char *json, int timeout, const char *unused);
// `data` is a complete serialised relay message. A negative time-out does not wait. Bad handle: 1.
CORVANE_API int KQ_player_send_buffermsg(void *handle, const char *data, int timeout, int length, const char *unused);
// Bad handle: 1.
CORVANE_API int KQ_player_send_servermsg(void *handle, const char *text, int timeout, int messageType);
// A message to a device. With a negative time-out it does not wait, and the message goes when the link is up. Bad
// handle: 1.
CORVANE_API int KQ_player_send_xmpprelaymsg(void *handle, const char *deviceId, const char *message, bool request,
                                            int timeout, bool hasCommandId, unsigned commandId, int channelNo,
                                            bool push, int messageType, const char *unifiedId, const char *requestId,
                                            int unused);
// `properties` is "key:value|key:value". Does not wait: 0 when queued.
CORVANE_API int KQ_player_send_message_cmd(void *handle, int command, int infoType, char *properties, char *data,
                                           int length, int unused);
// 0 when the upload starts; NOTIFY_LOG_PROGRESS and NOTIFY_LOG_END follow.
CORVANE_API int KQ_player_send_log_file(void *handle, const char *path);

// Queries: they block until the camera responds.

CORVANE_API int KQ_player_remote_suspend(void *handle);
CORVANE_API int KQ_player_get_sdcard_data(void *handle, std::int64_t startTime, int span);
CORVANE_API int KQ_player_query_sdcard_info(void *handle, SDCardInfo_t *info, const char *requestId);
CORVANE_API int KQ_player_get_timeline_event_list(void *handle, _TCP_INTIMELINEPARAM *in, _TCP_OUTTIMELINEPARAM *out,
                                                  const char *requestId, int timeout);
CORVANE_API int KQ_player_get_timeline_section_list(void *handle, _TCP_INTIMELINEPARAM *in, _TCP_OUTTIMELINEPARAM *out,
                                                    const char *requestId, int timeout);
// 1, or 0 for null.
CORVANE_API int KQ_player_release_timeline_list(_TCP_OUTTIMELINEPARAM *list);
// Ends the memory-card and timeline queries that other threads wait for.
CORVANE_API int KQ_player_stop_sdcard_query(void *handle);
// 0 with a JPEG that the caller frees with KQ_player_ts_release_thumbnail; else -1, also for a bad handle.
CORVANE_API long KQ_player_ts_get_thumbnail(void *handle, unsigned char **buffer, int *length, _Aspect_Ratio_ size,
                                            const char *unused, const char *requestId, int timeout);
CORVANE_API void KQ_player_ts_release_thumbnail(void *handle, unsigned char **buffer);

// Talk audio, from one of three sources at a time. Bad handle: -1.

// Attaches a capture buffer of the talk-audio library and returns the TalkStatus.
CORVANE_API int KQ_player_add_audiobuffer(void *handle, void *audioBuffer);
CORVANE_API void KQ_player_remove_audiobuffer(void *handle);
CORVANE_API void KQ_player_add_audiofile(void *handle, const char *path);
CORVANE_API void KQ_player_remove_audiofile(void *handle);
// `encodeFormat`: 0 AAC, 1 G.726, 2 G.711 A-law, 3 G.711 mu-law.
CORVANE_API int KQ_player_start_send_audio(void *handle, int sampleRate, int encodeFormat, int channels);
CORVANE_API int KQ_player_set_audio(void *handle, unsigned char *data, int length, unsigned timestamp,
                                    unsigned duration);
CORVANE_API int KQ_player_stop_send_audio(void *handle);

// Faces

// The images arrive as NOTIFY_FACE_DETECTION.
CORVANE_API int KQ_player_get_face_image(void *handle, int count, int span);
CORVANE_API int KQ_player_report_face_infomation(void *handle, char *json, char *image, int length, int unused);

} // namespace KESH
