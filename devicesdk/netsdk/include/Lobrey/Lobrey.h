#pragma once

#include <Lobrey/Camera.h>
#include <Lobrey/Control.h>
#include <Lobrey/Media.h>
#include <Lobrey/Recordings.h>

// Network SDK for cameras, for C and C++: live video, sound in both directions, movement, settings and recordings.
//
//     void *camera = NULL;
//     COM_AVD_DEV_Init();
//     if (COM_AVD_DEV_OpenCamera(&camera, "", 0, "", 0, 0, 0, "admin", password, "192.168.1.20", 8000, 0,
//                                COM_AVD_CONNECT_DIRECT, 0)) {
//         while (isWanted) {
//             int length = COM_AVD_DEV_GetVideoData(camera, frame);
//             if (length > 0)
//                 show(frame, length);
//         }
//         COM_AVD_DEV_CloseCamera(camera);
//     }
//     COM_AVD_DEV_DeInit();
//
// The library calls nothing back. An application polls for video, sound, results and events, and learns from the events
// whether what it has asked for took place.
//
// Any thread may call any function, also for the same camera. A camera may be closed while other calls for it are under
// way: they end soon, and the handle is refused from then on. Everything that is passed in stays the caller's and is
// copied. Strings are UTF-8 and null-terminated. Those that the library returns stay valid until the same thread
// calls the same function again.
//
// Unless it says otherwise, a function returns 1 for success and 0 for failure, also for a handle that is not open. An
// operation that this kind of camera does not have returns 1 and does nothing.
//
// The library writes a trace to standard error when the environment variable DORVIK_LEGACY_TRACE is set.
