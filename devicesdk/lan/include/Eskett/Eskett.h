#pragma once

#include <Eskett/Export.h>

#include <stdint.h>

// Finds cameras on the local network, for C and C++, checks their login and changes their password. No server takes
// part.
//
//     void *finder = createUdpSendHanle();
//     setGetDeviceListCallBack(finder, onCamera, window);
//     if (startUdpSendProcess(finder) == 0)
//         getDeviceListByBroadcast(finder); // onCamera() runs for each camera that answers
//     ...
//     stopUdpSendProcess(finder);
//     destoryUdpSocket(finder);
//
// Any thread may call any function, also for the same handle. A null or destroyed handle is refused. Everything that is
// passed in stays the caller's and is copied, but for the buffers that take a result. Strings are UTF-8 and
// null-terminated. Addresses are dotted IPv4 addresses.
//
// Callbacks run on a thread of the library, or within checkingUserInfo() and changePassWord() when such a message
// arrives there. Their strings are valid only during the call. A callback may call every function, also those that stop
// and destroy. From other threads, these return after the last callback of the library's thread has ended, unless the
// callback itself has destroyed the handle: hold no lock that a callback takes.

#ifdef __cplusplus
extern "C" {
#endif

// A camera has answered a search. `text` is its answer, a JSON object.
typedef void (*GetDeviceListCallBack)(const char *text, const char *senderAddress, void *user);

// A camera has sent a notice about itself. What it leaves out is empty or 0. The texts have at most 64, 32 and 32
// characters.
typedef void (*GetDeviceInfoNotifyCallBack)(const char *mac, const char *senderAddress, const char *key2,
                                            const char *iv2, int status, int passwd, int netstatus, void *user);

// What a camera's key is made of, and how to reach it.
struct LanDeviceParam
{
    char baseText[100];
    int32_t zoneHours; // the camera's time zone: hours ahead of UTC
    char ivText[50];
    char keyText[50];
    char sessionId[50];
    char tagText[50];
    int32_t port; // UDP
};

// The results of checkingUserInfo() and changePassWord().
enum EskettResult {
    ESKETT_OK = 0,
    ESKETT_REFUSED = -1,   // a password change; also an unknown handle, or a reply that makes no sense
    ESKETT_NO_MEMORY = -2, // for a user check
    ESKETT_NO_SOCKET = 769,
    ESKETT_NOT_SENT = 770,
    ESKETT_NO_REPLY = 771,    // within 300 ms
    ESKETT_WRONG_LOGIN = 772, // a user check
    ESKETT_BAD_REPLY = 773    // not a JSON object
};

// The caller releases the handle with destoryUdpSocket().
ESKETT_API void *createUdpSendHanle(void);

// Stops, and releases the handle.
ESKETT_API void destoryUdpSocket(void *handle);

// Begins to listen for answers and notices, on the UDP ports 37010 and 37000. When it already does, it begins anew, for
// example after a change of the network. Returns 0, or -1 when a port is in use.
ESKETT_API int startUdpSendProcess(void *handle);
ESKETT_API void stopUdpSendProcess(void *handle);

// Both replace an earlier callback; null switches it off.
ESKETT_API void setGetDeviceListCallBack(void *handle, GetDeviceListCallBack callback, void *user);
ESKETT_API void setGetDeviceInfoNotifyCallBack(void *handle, GetDeviceInfoNotifyCallBack callback, void *user);

// Asks the cameras of all networks that this machine is connected to. The handle has to be started.
ESKETT_API void getDeviceListByBroadcast(void *handle);

// The functions below wait for one camera, and work without a start.

// Stores the camera's answer, as the callback would get it, in `out`. Nothing changes there when the camera does not
// answer, which takes 1.2 to 3 seconds, or when the text with its zero is longer than `outSize`.
ESKETT_API void getDeviceInfoByUnicast(void *handle, const char *address, char *out, int outSize);

// Checks a login. `out` receives the camera's key text when it fits.
ESKETT_API int checkingUserInfo(void *handle, const char *address, const char *userName, const char *password,
                                const struct LanDeviceParam *camera, char *out, int outSize);

// `out` receives the key text of the handle's last successful check when it fits.
ESKETT_API int changePassWord(void *handle, const char *address, const char *oldPassword, const char *newPassword,
                              const struct LanDeviceParam *camera, char *out, int outSize);

#ifdef __cplusplus
}
#endif
