#pragma once

#include <Hesketh/Export.h>

#include <cstdint>
#include <vector>

// The talk-audio buffer: captures the default microphone and encodes it for a camera, in mono. Any thread may call
// these functions, except the record callback. A buffer that has been freed is ignored.
namespace KESH {

// One encoded frame, on the buffer's own thread. Time stamp and duration are in milliseconds. AAC frames have an ADTS
// header.
using AudioRecordCallback = void (*)(unsigned char *data, int length, unsigned timestamp, unsigned duration, int,
                                     void *user);

// What the loudspeaker plays, so that its echo can be removed from the microphone's signal.
class AudioOutput
{
public:
    virtual int sampleRate() const = 0;
    // The mono samples played since the previous call. Called on the buffer's thread.
    virtual std::vector<std::int16_t> takePlayed() = 0;

protected:
    ~AudioOutput() = default;
};

// `codec` is one of the four-character codes "aac ", "726 ", "711a" and "711u". Null when it cannot be encoded.
HESKETH_API void *KQ_audio_buffer_init(int sampleRate, long codec, char *unused = nullptr);
HESKETH_API void KQ_audio_buffer_uninit(void *buffer);

// This implementation has no options: it returns 0 for every one.
HESKETH_API int KQ_audio_buffer_set_recorder_config(void *buffer, unsigned option, void *value);

// 0 when the capture runs, -1 without a microphone. `output` may be null; else it must live until the capture stops.
HESKETH_API int KQ_audio_buffer_start(void *buffer, char *unused, AudioOutput *output);
HESKETH_API int KQ_audio_buffer_stop(void *buffer);

// 1 when a capture that has been started delivers nothing any more, since its microphone has been unplugged.
HESKETH_API int KQ_audio_buffer_is_unplugged(void *buffer);

// From 0 for silence to 90 for a full-scale signal.
HESKETH_API long KQ_audio_buffer_get_recorder_audio_decibel(void *buffer);

// Once a call with a null callback has returned, the previous callback no longer runs.
HESKETH_API void KQ_audio_buffer_set_record_cb(void *buffer, AudioRecordCallback callback, void *user);

} // namespace KESH
