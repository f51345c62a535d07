#pragma once

#include <Cathold/Export.h>

#include <cstdint>

// Records the default microphone, suppresses noise and hands out the sound as encoded frames.
//
//     WJ_GetPlugin(&plugin);
//     plugin->CreateInstance(WJ2_RECORDER_ID, 0, &recorder);
//     recorder->SetClipInfo(...);  recorder->SetAudioInfo(...);  recorder->SetCallback(...);
//     recorder->Create("");
//     recorder->Record();                               // frames arrive; Pause or Stop, and Record again
//     recorder->Close();
//     plugin->ReleaseInstance(WJ2_RECORDER_ID, 0, recorder);
//     WJ_ReleasePlugin(plugin);
//
// Results: 0 success, 1 cannot record such a clip, 2 bad argument, 4 unknown type or option, 5 not created yet, 8 the
// codec cannot encode such sound, 8449 no microphone.

struct ClipInfo
{
    uint32_t containerType;
    uint32_t reserved1[5];
    uint32_t hasAudio; // 1
    uint32_t hasVideo; // 0: video cannot be recorded
    uint32_t reserved2[2];
};

struct AudioInfo
{
    uint32_t codec; // a four-character code: "aac ", "pcm ", "711a", "711u", "726 " or "opus"
    uint32_t reserved1;
    uint32_t channels;
    uint32_t bitsPerSample; // always recorded with 16
    uint32_t blockSize;
    uint32_t sampleRate;
    uint32_t reserved2[2];
};

struct VideoInfo
{
    uint32_t codec;
    uint32_t reserved[7];
};

struct EncodedFrameInfo
{
    uint32_t reserved1[2]; // 0, as reserved2
    uint32_t duration;     // ms
    uint32_t reserved2;
    uint32_t size;
    const uint8_t *data; // valid during the call; AAC has an ADTS header
};

// Behind each option, the type that `value` points to. They may be set at any time, and stay set.
enum WJ2RecorderOption : uint32_t {
    // Of each block that is captured, and of each frame of PCM and G.711: uint32_t, from 50 to 500 ms, 120 at first.
    // Counts from the next Create on. Other values are ignored.
    WJ2_CFG_RECORDER_AUDIO_FRAME_TIMESPAN = 0x2000007,
    // The value itself is the audio output of a player (GetAudioOutputHandle), or null. While there is one, the boost
    // applies. It counts until Stop, Close or until the player releases it, and must not be released while Create, Stop
    // or Close runs.
    WJ2_CFG_RECORDER_AUDIO_OUTPUT_ECHO = 0x2000009,
    WJ2_CFG_RECORDER_AUDIO_BOOST_MULTIPLE = 0x200000C, // float, 1 at first
    WJ2_CFG_RECORDER_LOG_OUTPUT_LEVEL = 0x50000ED,     // int: of the trace, for the whole process

    // Accepted without effect.
    WJ2_CFG_COMMON_IOS_AUDIO_INTERRUPT = 0x44,
    WJ2_CFG_COMMON_CONTEXT = 0x1000015,
    WJ2_CFG_RECORDER_RESERVED_3 = 0x2000003,
    WJ2_CFG_RECORDER_RESERVED_4 = 0x2000004,
    WJ2_CFG_RECORDER_ECHO_FRAME_DATA = 0x2000008,

    // to read
    WJ2_CFG_GET_AUDIO_RECORD_SESSION_ID = 0x800011, // uint32_t, always 0
    // uint32_t: the level of the last frame, from 0 for silence to 90 for full scale. Not written before Create.
    WJ2_CFG_GET_AUDIO_LEVEL = 0x2000006
};

// Any thread may call it. Frames come on a thread of the recorder, on which SetConfig and GetConfig are allowed, and
// nothing else: the other functions wait for the callback. None comes after Pause, Stop or Close has returned.
class IWJ2Recorder
{
public:
    using FrameCallback = void (*)(EncodedFrameInfo *frame, void *user);

    virtual ~IWJ2Recorder() = default;

    // Gets ready to record with what has been set, after closing what there was. No file is written, whatever the path.
    virtual int Create(const char *path) = 0;
    // Also forgets the three records, but not the options and the callback.
    virtual int Close() = 0;

    // These count from the next Create on. The last two keep the record also when they return 5 before Create.
    virtual int SetClipInfo(const ClipInfo *info) = 0;
    virtual int SetAudioInfo(AudioInfo *info) = 0;
    virtual int SetVideoInfo(const VideoInfo *info) = 0;
    // Neither may be null.
    virtual int SetCallback(FrameCallback callback, void *user) = 0;

    // The microphone is in use from Record to Pause or Stop. After it was unplugged, Record takes the new default one.
    virtual int Record() = 0;
    virtual int Pause() = 0;
    virtual int Stop() = 0;
    virtual int Reserved(int value) = 0;

    virtual int SetConfig(uint32_t option, void *value) = 0;
    virtual int GetConfig(uint32_t option, void *value) = 0;
};

class IWJ2Plugin
{
public:
    virtual ~IWJ2Plugin() = default;

    // 0 for WJ2_RECORDER_ID.
    virtual int IsTypeSupported(uint32_t type) = 0;
    virtual int Reserved(int value) = 0;
    // The caller owns the recorder until ReleaseInstance, which also closes it.
    virtual int CreateInstance(uint32_t type, uint32_t reserved, IWJ2Recorder **recorder) = 0;
    virtual int ReleaseInstance(uint32_t type, uint32_t reserved, IWJ2Recorder *recorder) = 0;
};

enum : uint32_t { WJ2_RECORDER_ID = 0x72656364 }; // "recd"

extern "C" {
// The caller owns the plug-in until WJ_ReleasePlugin. Recorders may outlive it.
CATHOLD_API int WJ_GetPlugin(IWJ2Plugin **plugin);
CATHOLD_API int WJ_ReleasePlugin(IWJ2Plugin *plugin);
}
