#pragma once

#include <Lobrey/Export.h>

// Opening and closing cameras, and what happens to them.

// How to reach a camera. 3 and 4 are reserved.
enum COM_AVD_Connect {
    COM_AVD_CONNECT_PEER = 0,        // peer-to-peer
    COM_AVD_CONNECT_DIRECT = 1,      // at its own address
    COM_AVD_CONNECT_HTTP = 2,        // the same, for cameras that are controlled over HTTP: video and movement
    COM_AVD_CONNECT_DISTRIBUTE = 10, // through a distribution server: video and sound
    COM_AVD_CONNECT_RELAY = 11       // through a relay server
};

// What COM_AVD_DEV_EventNotify() returns.
enum COM_AVD_Event {
    COM_AVD_EVENT_NONE = -1,
    COM_AVD_EVENT_SESSION_LOST = 0,
    COM_AVD_EVENT_SESSION_ENDED = 3,
    COM_AVD_EVENT_CONNECTED = 5, // or live video has started
    COM_AVD_EVENT_LISTENING = 9,
    COM_AVD_EVENT_TALKING = 12,
    COM_AVD_EVENT_DOWNLOAD_STARTED = 18,
    COM_AVD_EVENT_PLAYBACK_STARTED = 23,
    COM_AVD_EVENT_CONNECT_FAILED = 26, // or live video has failed, or the connection is lost
    COM_AVD_EVENT_LISTEN_FAILED = 27,
    COM_AVD_EVENT_TALK_FAILED = 28,
    COM_AVD_EVENT_DOWNLOAD_REFUSED = 29,
    COM_AVD_EVENT_PASSWORD_CHANGED = 36,
    COM_AVD_EVENT_PASSWORD_REFUSED = 37,
    COM_AVD_EVENT_PLAYBACK_STOPPED = 51,
    COM_AVD_EVENT_EMAIL_SET = 61,
    COM_AVD_EVENT_EMAIL_REFUSED = 62,
    COM_AVD_EVENT_LOGIN_REFUSED = 63 // wrong user name or password
};

#ifdef __cplusplus
extern "C" {
#endif

// Before everything else, and again after COM_AVD_DEV_DeInit().
LOBREY_API int COM_AVD_DEV_Init(void);

// Closes every camera that is still open.
LOBREY_API int COM_AVD_DEV_DeInit(void);

// The devices that the peer-to-peer library knows, as text, or NULL.
LOBREY_API const char *COM_AVD_DEV_Get_DevList(void);

// Opens a camera and stores its handle, or NULL after a failure. The call waits for the connection. The login follows,
// and ends with COM_AVD_EVENT_CONNECTED, _CONNECT_FAILED or _LOGIN_REFUSED.
//
//     connectType          serverAddress         deviceName     port
//     _PEER                peer-to-peer server   its name       -
//     _DIRECT, _HTTP       -                     IPv4 address   TCP port
//     _DISTRIBUTE          look-up server        its name       -
//     _RELAY               look-up server        its id         -
//
// loginMode 0 starts live video after the login of peer-to-peer and direct cameras; of the latter, the sub-stream. In
// mode 1, and for all other cameras, that is left to COM_AVD_DEV_Start_Real_Play(). streamIndex is 0 for the main
// stream and 1 for the sub-stream. The other arguments are not used.
LOBREY_API int COM_AVD_DEV_OpenCamera(void **handle, const char *serverAddress, int serverPort,
                                      const char *directAddress, int directPort, int reserved1, int reserved2,
                                      const char *userName, const char *password, const char *deviceName, int port,
                                      int loginMode, int connectType, int streamIndex);

// For peer-to-peer cameras with encrypted media; connectType is COM_AVD_CONNECT_PEER. The camera gets the credential
// blocks, up to 32 bytes each; userName and password may be NULL. With a directAddress it is tried there first. From
// loginMode 2 on, the login itself is encrypted, and live video does not start by itself.
LOBREY_API int COM_AVD_DEV_OpenCameraEnc(void **handle, const char *serverAddress, int serverPort,
                                         const char *directAddress, int directPort, int reserved1, int reserved2,
                                         const char *userName, const char *password, const void *credentialBlock1,
                                         int credentialLength1, const void *credentialBlock2, int credentialLength2,
                                         const char *deviceName, int fastPort, int loginMode, int connectType,
                                         int streamIndex);

// Short forms of both for peer-to-peer cameras.
LOBREY_API int COM_AVD_DEV_OpenCameraByDDNSV2(void **handle, const char *serverAddress, const char *deviceName,
                                              const char *userName, const char *password, int loginMode,
                                              int streamIndex);
LOBREY_API int COM_AVD_DEV_OpenCameraEncByDDNSV2(void **handle, const char *serverAddress, const char *deviceName,
                                                 const char *userName, const char *password,
                                                 const void *credentialBlock1, int credentialLength1,
                                                 const void *credentialBlock2, int credentialLength2, int loginMode,
                                                 int streamIndex);

// Through a relay. streamIndex comes before loginMode.
LOBREY_API int COM_AVD_DEV_OpenCameraByDistribute(void **handle, const char *serverAddress, const char *deviceName,
                                                  const char *userName, const char *password, int streamIndex,
                                                  int loginMode);

// Asks a look-up service for the camera's address, kind and login, which takes up to 10 seconds. An empty lookupHost
// stands for the one in the settings.
LOBREY_API int COM_AVD_DEV_OpenCameraByDDNS(void **handle, const char *lookupHost, const char *deviceName,
                                            int loginMode, int streamIndex);

// Ask the service at tokenHost for the camera's login, for which the token authorises them, which takes up to 10
// seconds. The first opens a peer-to-peer camera, the second goes through a relay and has streamIndex before loginMode.
LOBREY_API int COM_AVD_DEV_OpenCameraByDDNSWithToken(void **handle, const char *serverAddress, const char *deviceId,
                                                     const char *tokenHost, const char *token, int loginMode,
                                                     int streamIndex);
LOBREY_API int COM_AVD_DEV_OpenCameraByDistributeWithToken(void **handle, const char *serverAddress,
                                                           const char *deviceId, const char *tokenHost,
                                                           const char *token, int streamIndex, int loginMode);

// Ends the camera's threads and connections. The handle is of no use afterwards, whatever the result.
LOBREY_API int COM_AVD_DEV_CloseCamera(void *handle);

// The oldest event that waits: a COM_AVD_Event. It is also 0 for a handle that is not open. After _SESSION_LOST,
// _CONNECT_FAILED or _LOGIN_REFUSED, close the camera and open it again. A camera that says nothing for 15 seconds
// where the login or live video is due has failed, too.
LOBREY_API int COM_AVD_DEV_EventNotify(void *handle);

// -1 connection lost, 0 not connected, 1 connecting, 2 connected. Only peer-to-peer and distributed cameras know it,
// and the second form only peer-to-peer ones; the others return 0.
LOBREY_API int COM_AVD_DEV_Query_Camera_Status(void *handle);
LOBREY_API int COM_AVD_DEV_Query_RecordPlay_Status(void *handle);

#ifdef __cplusplus
}
#endif
