#pragma once

#include <Ardley/MediaTypes.h>

#include <cstdint>

// The output layer under the audio renderer: the sound device or, without one, a null output that pulls at the pace of
// the sample rate. One thread at a time plays, pauses and stops, without a lock that the callback takes. The volume and
// the queries may also be used inside the callback.
namespace vosk {

struct VoskAudioOutput;

enum AudioOutputEvent {
    AUDIO_EVENT_OPENED = 1,
    AUDIO_EVENT_FILL = 2, // `length` is the capacity, and becomes the number of bytes
    AUDIO_EVENT_PAUSED = 4,
    AUDIO_EVENT_STOPPED = 5,
    AUDIO_EVENT_CLOSED = 6,
};

enum class AudioOutputKind { Device, Null };
constexpr std::uint32_t AudioOutputStereo = 2;

using AudioOutputFunction = int (*)(std::uint8_t *buffer, std::int32_t *length, int event, void *user);

// Null when the output cannot be opened. A device that fails later is replaced by a null output at the next play, and a
// null output by a device that is there later.
VoskAudioOutput *VoskAudioOutputInitialize(AudioOutputKind kind, const _tag_audio_info &info, std::int32_t bufferLength,
                                           AudioOutputFunction callback, void *user);
int VoskAudioOutputUninitialize(VoskAudioOutput *output);
int VoskAudioOutputPlay(VoskAudioOutput *output);
int VoskAudioOutputPause(VoskAudioOutput *output);
int VoskAudioOutputStop(VoskAudioOutput *output);

// Volumes are 0 to 100. Both channels take the left one.
int VoskAudioOutputSetVolume(VoskAudioOutput *output, int volume);
int VoskAudioOutputSetStereoVolume(VoskAudioOutput *output, int left, int right);
int VoskAudioOutputGetVolume(VoskAudioOutput *output, int *volume);

// The channel counts that outputs support, one bit each.
int VoskAudioOutputQueryInfo(std::uint32_t *channelBits);
// The bytes pulled since the last stop.
std::uint64_t VoskAudioOutputGetPlayedBytes(const VoskAudioOutput *output);
// The milliseconds until the block that is being filled will be heard.
std::int64_t VoskAudioOutputGetDelay(const VoskAudioOutput *output);

} // namespace vosk
