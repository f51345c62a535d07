#pragma once

#include <Hesketh/Export.h>

// The talk-audio buffer: captures the microphone and encodes it for a camera.
// PLACEHOLDER: only what the stream buffer calls is declared, and nothing is captured.
namespace KESH {

// One encoded frame, on the buffer's own thread. Time stamp and duration are in milliseconds.
using AudioRecordCallback = void (*)(unsigned char *data, int length, unsigned timestamp, unsigned duration, int,
                                     void *user);

// Once a call with a null callback has returned, the previous callback no longer runs. A buffer that was freed
// meanwhile is ignored.
HESKETH_API void KQ_audio_buffer_set_record_cb(void *buffer, AudioRecordCallback callback, void *user);

} // namespace KESH
