#pragma once

#include <Gildry/Export.h>

// Converts a recording to MP4 files on a thread of its own: set the options and callbacks, then Open.
//
// Any thread may call it. Strings and lists are copied. The callbacks come on threads of the converter, the last ones
// also within Close; `user` is the value that was registered with them. Within a callback Close only asks the
// conversion to end, and the converter must not be released.
//
// Results: 0 success, 2 bad argument, 3 out of memory, 5 not available yet.
class IWJ2Gildry
{
public:
    // `value` points to the type named here; a text is passed as the text itself.
    enum Option : unsigned {
        // to set
        WJ2_CFG_COMMON_OPTIONS = 0x100000F,               // 1292 bytes, of which the source gets the text at byte 268
        WJ2_CFG_COMMON_CONTEXT = 0x1000015,               // a pointer that is handed to the source as it is
        WJ2_CFG_SPLITTER_IPCAMERA_TIMELINE = 0x5000073,   // int64_t: number of spans; for each, its start and end as
                                                          // int64_t, in ms since 1970
        WJ2_CFG_SPLITTER_HTTPS_CERT_FILE = 0x500007F,     // text: the file of certificate authorities
        WJ2_CFG_SPLITTER_UPDATE_TIMELINE_URL = 0x500008F, // text: the address to go on with
        WJ2_CFG_MP4MUXER_START_TIME = 0x50000AA,          // int64_t: ms since 1970, for the watermark when the source
                                                          // does not know its own start
        WJ2_CFG_HTTPHEADERS = 0x50000CF,                  // text: a "name: value" line for each header
        WJ2_CFG_SPLITER_LOG_OUTPUT_LEVEL = 0x50000ED,     // int
        WJ2_CFG_SPLITER_CONN_TIMEOUT = 0x50000F2,         // int: ms, 15000 unless it is above 0
        WJ2_CFG_SPLITER_RECV_TIMEOUT = 0x50000F3,         // int: ms, 30000 unless it is above 0
        WJ2_CFG_SPLITTER_RECONNECT_COUNT = 0x50000F4,     // int: how often a lost connection is made again, 3 at first
        WJ2_CFG_MP4MUXER_BASE_FILENAME = 0x50000FF,       // text
        WJ2_CFG_DISPLAY_FONT_PATH = 0x9000050,            // text: the font of the watermark
        WJ2_CFG_CODEC_ENABLE_WATER_MARKER = 0x11000049,   // int: 1 draws the local time into the pictures

        // to read
        WJ2_CFG_SPLITTER_DURATION = 0x5000101 // unsigned: ms, once the source is open
    };

    using ProgressCallback = void (*)(int milliseconds, int completed, unsigned long user);
    using FilePathCallback = void (*)(char *path, unsigned long user);
    using CodeCallback = void (*)(int code, unsigned long user);

    virtual ~IWJ2Gildry() = default;

    // A path or URL as the source parser takes it. Returns at once; a source that cannot be opened is reported through
    // the error callback. A conversion that runs already is closed first.
    virtual int Open(char *address) = 0;

    // 0 also for an unknown option.
    virtual int SetConfig(unsigned option, void *value) = 0;
    virtual int GetConfig(unsigned option, void *result) = 0;

    // A file ends before the first key frame that comes after this time. Whole seconds count.
    virtual int SetMp4FileLength(float seconds) = 0;

    // An existing folder. Files are called <time>.mp4 or <base name>_<number>_<time>.mp4.
    virtual int SetMp4Path(char *folder) = 0;

    // Ends the conversion, completes the file and waits for both.
    virtual int Close() = 0;

    // The media time that is converted. `completed` is 1 in the last call for a source that was converted to its end.
    virtual int RegisterProgressCallback(ProgressCallback callback, unsigned long user) = 0;

    // A file is complete. The text is valid during the call, and empty when nothing was written or the disk was full.
    virtual int RegisterFilePathCallback(FilePathCallback callback, unsigned long user) = 0;

    // 2: no folder is set, 5: the source has no video, 4104: it cannot be opened, 110001 and above: a MuxerError of
    // <Gildry/VoskMuxer.h>; others come from the source.
    virtual int RegisterErrorCallback(CodeCallback callback, unsigned long user) = 0;

    // 32793: the last recording of the address begins. Set the next address, then its timeline.
    virtual int RegisterInfoCallback(CodeCallback callback, unsigned long user) = 0;
};

enum : unsigned { WJ2_GILDRY_ID = 0x72326D34 }; // "r2m4"

extern "C" {
// `id` is WJ2_GILDRY_ID. The caller owns the converter until ReleaseGildryInstance.
GILDRY_API int CreateGildryInstance(unsigned id, IWJ2Gildry **converter);
GILDRY_API int ReleaseGildryInstance(unsigned id, IWJ2Gildry *converter);
}
