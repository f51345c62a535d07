#pragma once

#include <Holvane/Export.h>

#include <cstdint>

// Records a camera's stream into MP4 files, and converts raw stream files into MP4.
//
//     void *recorder = KQ_mp4mux_proxy_init();
//     KQ_mp4mux_proxy_set_av_type(recorder, MP4MUX_AUDIO_AAC, MP4MUX_VIDEO_H264);
//     KQ_mp4mux_proxy_setlibrary(recorder, "/home/me/recordings");
//     StreamDataCallback stream = *KQ_mp4mux_proxy_getcb(recorder);
//     // for each packet of the camera, from any thread:
//     stream.function(&packet, stream.user);
//     // whenever wanted:
//     KQ_mp4mux_proxy_startrecord(recorder);
//     std::string file = KQ_mp4mux_proxy_stoprecord(recorder);
//     // at the end:
//     KQ_mp4mux_proxy_uninit(recorder);
//
// Handles are independent of each other. Any thread may call any function at any time: a handle that has been closed
// counts as null, and closing it waits for the calls that are running.
namespace kesh {

enum Mp4MuxAudioType { MP4MUX_AUDIO_AAC = 0, MP4MUX_AUDIO_G711A = 2 };
enum Mp4MuxVideoType { MP4MUX_VIDEO_H264 = 1, MP4MUX_VIDEO_H265 = 2 };

// A packet of the stream. The library only reads it, and keeps nothing of it after the call.
//
// The first packet holds the video's parameter sets, with start codes and at most 2048 bytes long. The second one holds
// the sound's AudioSpecificConfig; for G.711 it describes the AAC that the files get. Then the media follow. When the
// second packet is a picture, the files have no sound.
struct RecorderCBData
{
    int32_t bVideo; // 0: sound
    // A picture with start codes, an AAC frame with or without ADTS header, or a block of G.711.
    const uint8_t *pFrameBuf;
    uint32_t dwFrameBufSize;
    int32_t bSync;        // a key frame
    uint32_t dwTimeStamp; // ms from any moment on; the same clock for pictures and sound
    uint32_t dwDuration;  // ms; 0 when it is not known
};

// Takes the stream. `function` returns
//   0   taken, also when nothing is recorded
//   1   the sound cannot be encoded, or the recorder is closed
//   2   the stream cannot be recorded: no intact parameter sets or audio configuration, or
//       KQ_mp4mux_proxy_set_av_type has not been called
//   17  the first packet holds no parameter sets
//   -1  the key frame has no start code and was left out
struct StreamDataCallback
{
    void *user;
    int (*function)(RecorderCBData *packet, void *user);
};

// Progress. While recording: the length of the current file in ms, after each picture but the first, on the thread that
// delivers the stream. During a conversion: the percentage that is done, on the converting thread. It may call the
// library.
using MP4MUXCBPROC = void (*)(int value, void *user);

extern "C" {
HOLVANE_API void *KQ_mp4mux_proxy_init();

// Finishes the current file and stops a conversion. No callback comes after it has returned. Always 0.
HOLVANE_API int KQ_mp4mux_proxy_uninit(void *handle);

// Comes before the stream. The video's type is found out from the stream, whatever is given here. 1, or 0 for a null
// handle.
HOLVANE_API int KQ_mp4mux_proxy_set_av_type(void *handle, int audioType, int videoType);

// A null function leaves the earlier one in place.
HOLVANE_API void KQ_mp4mux_proxy_set_callback(void *handle, MP4MUXCBPROC function, void *user);

// Where to record: a folder, which gets a new file for each recording, or a file, which is overwritten. When the
// picture size changes during a recording, a further file follows; beside a file "a.mp4" it is called "a_2.mp4". 0 for
// a text that is empty or longer than 259 bytes; the earlier location stays then.
HOLVANE_API int KQ_mp4mux_proxy_setlibrary(void *handle, const char *location);

// The record belongs to the library. Copy it: it is gone after KQ_mp4mux_proxy_uninit, while calls of its function with
// its user value are refused then.
HOLVANE_API const StreamDataCallback *KQ_mp4mux_proxy_getcb(void *handle);

// Recording begins with the next key frame.
HOLVANE_API void KQ_mp4mux_proxy_startrecord(void *handle);

// Returns the finished file, or "" when there is none or it could not be completed. The text is valid until the next
// stop on this handle.
HOLVANE_API const char *KQ_mp4mux_proxy_stoprecord(void *handle);

// Converts a raw stream file with H.264 and AAC, and returns when that is done. 1 when the whole source was converted;
// 0 after a failure, which keeps what there is so far, and after KQ_mp4mux_proxy_cancelgildry, which does not, unless
// it has replaced a file. Pauses are left out, as when recording.
HOLVANE_API int KQ_mp4mux_proxy_startgildry(void *handle, const char *sourcePath, const char *destinationPath);
HOLVANE_API void KQ_mp4mux_proxy_cancelgildry(void *handle);

// These strings stay valid.
HOLVANE_API const char *KQ_mp4mux_proxy_get_version();
HOLVANE_API const char *KQ_mp4mux_get_version();
}

} // namespace kesh
