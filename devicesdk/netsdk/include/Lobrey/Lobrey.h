#pragma once

#include <Lobrey/Export.h>

// Network SDK for cameras, for C and C++: live video, sound in both directions, movement, settings and recordings.
//
//     COM_AVD_DEV_Init();
//     void *camera = NULL;
//     if (COM_AVD_DEV_OpenCamera(&camera, "", 0, "", 0, 0, 0, "admin", password, "192.168.1.20", 8000,
//                                0, COM_AVD_CONNECT_DIRECT, 0)) {
//         while (isWanted) {
//             int length = COM_AVD_DEV_GetVideoData(camera, frame);
//             ...
//         }
//         COM_AVD_DEV_CloseCamera(camera);
//     }
//     COM_AVD_DEV_DeInit();
//
// The library calls nothing back. An application polls for video, sound, results and events, and learns from the events
// whether what it has asked for took place.
//
// Any thread may call any function, also for the same camera. A camera may be closed while other calls for it are under
// way: these end soon, and the handle is refused from then on. Everything that is passed in stays the caller's and is
// copied. Texts are UTF-8 and end with a zero.
//
// Unless it says otherwise, a function returns 1 for success and 0 for failure, also for a handle that is not open. An
// operation that this kind of camera does not have returns 1 and does nothing.
//
// The library writes a log to standard output.

// How to reach a camera. 3 and 4 are reserved.
enum COM_AVD_Connect {
    COM_AVD_CONNECT_PEER = 0,        // peer-to-peer, found by its name through a server
    COM_AVD_CONNECT_DIRECT = 1,      // its IPv4 address and port
    COM_AVD_CONNECT_HTTP = 2,        // the same for cameras that are controlled over HTTP; video and movement only
    COM_AVD_CONNECT_DISTRIBUTE = 10, // video and sound through a distribution server
    COM_AVD_CONNECT_RELAY = 11       // everything through a relay server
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
    COM_AVD_EVENT_PLAYBACK_STARTED = 23, // COM_AVD_DEV_Get_Record_Len() knows the length now
    COM_AVD_EVENT_CONNECT_FAILED = 26,   // or live video has failed, or the connection is lost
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
