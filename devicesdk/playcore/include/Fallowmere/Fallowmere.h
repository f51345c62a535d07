#pragma once

#include <Fallowmere/Export.h>

#include <stdint.h>

// Shows the live video of cameras in windows, for C and C++, records it to MP4 files and saves single pictures.
//
//     int decoder = CreateDecoder(window);
//     while (isWanted) {
//         int length = COM_AVD_DEV_GetVideoData(camera, record);
//         if (length > 0)
//             InputData(decoder, record, length);
//     }
//     ReleaseDecoder(decoder);
//
// Any thread may call any function, also for the same decoder. A decoder may be released while other calls for it are
// under way. The library calls nothing back. Everything that is passed in stays the caller's and is copied. Strings are
// UTF-8 and null-terminated.
//
// A decoder is named by a number from 1. For any other number, and after its release, the functions return -1.

#ifdef __cplusplus
extern "C" {
#endif

// `window` is the id of an X11 window, such as QWidget::winId(). It stays the caller's and may be destroyed at any
// time. Without a window (0), recordings and snapshots work all the same. Returns 0 when memory is short.
FALLOWMERE_API int CreateDecoder(uintptr_t window);

// Decodes a record: the picture's time in milliseconds (64 bits, little-endian), a byte, and a coded picture of H.264
// or H.265 with start codes. Peer-to-peer and relayed cameras of the network SDK deliver such records.
//
// The stream's parameter sets tell its codec. The byte counts until they arrive: 0 stands for H.265, all else for
// H.264. Returns 0, also for a record that cannot be decoded.
//
// The call returns once the picture is decoded, and recorded if wanted. The window shows each for at least 50 ms,
// unless several wait. Those that wait are dropped when they fill 80 MB.
FALLOWMERE_API int InputData(int decoder, const void *record, int length);

// Records what InputData() decodes from now on as H.264. Returns 1, or 0 while a recording is under way or not
// finished, and for an empty path. The file begins with the next picture, and replaces an existing one. As long as it
// cannot be created, each picture is another attempt.
FALLOWMERE_API int StartRecord(int decoder, const char *path);

// Returns 1, or 0 when no recording is under way. The next InputData() or ReleaseDecoder() finishes the file.
FALLOWMERE_API int StopRecord(int decoder);

// Saves the next picture that InputData() decodes as a JPEG file. Returns 1, or 0 for an empty path.
FALLOWMERE_API int CatchJpg(int decoder, const char *path);

// Finishes a recording and stops drawing into the window. Returns 0.
FALLOWMERE_API int ReleaseDecoder(int decoder);

#ifdef __cplusplus
}
#endif
