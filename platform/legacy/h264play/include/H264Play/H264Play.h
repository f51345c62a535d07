#pragma once

#include <H264Play/Export.h>

#include <cstdint>

// Shows decoded pictures in windows, with a text on top. A port serves one window.
//
//     int port = 0;
//     H264Play_GetPort(&port);
//     H264Play_SetStreamMode(port, 0);
//     H264Play_OpenStream(port, nullptr, 0, 0);
//     H264Play_Play(port, window);
//     H264Play_ShowPicture(port, picture, 640, 360);
//     H264Play_FreePort(port);
//
// Any thread may call any function. Everything that is passed in is copied. A function returns 1, or 0 after a failure
// and for a port that is not in use.
extern "C" {

struct H264Play_Text
{
    int left = 0; // in window pixels
    int top = 0;
    char text[260] = ""; // UTF-8
    int size = 12;       // in points
    int colour = 0;      // 0xRRGGBB
};

// Ports are numbers from 1.
H264PLAY_API int H264Play_GetPort(int *port);
H264PLAY_API int H264Play_FreePort(int port);

// 0, the only mode, shows each picture as soon as it comes.
H264PLAY_API int H264Play_SetStreamMode(int port, int mode);

// Due before the first picture. The header and the size of the buffer are for coded streams and not used.
H264PLAY_API int H264Play_OpenStream(int port, const void *header, int headerLength, int bufferSize);

// Replaces the text from the next picture on.
H264PLAY_API int H264Play_SetText(int port, const H264Play_Text *text);

// `window` is an X11 window id.
H264PLAY_API int H264Play_Play(int port, uintptr_t window);

// Planar YUV 4:2:0 without padding. The picture fills the window.
H264PLAY_API int H264Play_ShowPicture(int port, const void *picture, int width, int height);
}
