#pragma once

#include <Sulvane/Export.h>

#include <cstdint>

// Encodes 16-bit PCM, a frame at a time, for the recorder of the older engine. One thread at a time uses an encoder.
// Results: 0 success, 1 the codec has failed, 2 bad argument, 4 not supported, 8 no format set yet.

enum SulvaneParam : uint32_t {
    SULVANE_FRAME_TIMESPAN = 0x2000007,   // uint32_t: ms, for codecs without a frame length of their own; 40 at first
    SULVANE_AUDIO_INFO = 0x11000004,      // SulvaneAudioInfo: the format, to be set first
    SULVANE_MIN_INPUT_SIZE = 0x11000008,  // uint32_t, to read: bytes in a frame of PCM
    SULVANE_MIN_OUTPUT_SIZE = 0x11000009, // uint32_t, to read: bytes that every encoded frame fits into
};

struct SulvaneAudioInfo
{
    uint32_t channels;
    uint32_t bitsPerSample; // always 16
    uint32_t sampleRate;
};

class ISulvaneEncoder
{
public:
    virtual ~ISulvaneEncoder() = default;

    // Encodes one frame. AAC frames begin with an ADTS header. `outputSize` is 0 while the codec still gathers sound,
    // and above `capacity` when the frame did not fit and was dropped.
    virtual int EncodeFrame(const int16_t *input, uint32_t inputSize, uint8_t *output, uint32_t capacity,
                            uint32_t *outputSize) = 0;
    virtual int Reserved() { return 4; } // keeps the places of the next two in the table
    virtual int SetParam(uint32_t id, const void *value) = 0;
    virtual int GetParam(uint32_t id, void *value) = 0;
};

extern "C" {
// `codec` is one of the four-character codes "aac ", "pcm ", "711a", "711u", "726 " and "opus".
SULVANE_API int CreateSulvaneInstance(uint32_t codec, ISulvaneEncoder **encoder);
SULVANE_API int ReleaseSulvaneInstance(uint32_t codec, ISulvaneEncoder *encoder);
}
