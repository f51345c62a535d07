#pragma once

#include <Lobrey/Export.h>

// Live video, and sound in both directions: 16-bit samples, 8000 a second, one channel.
//
// The functions whose names end in "Enc" are for peer-to-peer cameras with encrypted media. mode is 0 for clear, 1 for
// AES-128 and 2 for AES-256. The camera gets the key block; key and initialisation vector, up to 32 bytes each, are for
// its stream.

// Room for the largest frame of any camera.
#define COM_AVD_MAX_FRAME 2097152

#ifdef __cplusplus
extern "C" {
#endif

// stream: 0 main, 1 sub. The response is COM_AVD_EVENT_CONNECTED or _CONNECT_FAILED. An HTTP camera checks the login
// only now: _LOGIN_REFUSED may follow.
LOBREY_API int COM_AVD_DEV_Start_Real_Play(void *handle, int stream);
LOBREY_API int COM_AVD_DEV_Start_Real_PlayEnc(void *handle, int stream, int mode, const void *keyBlock,
                                              int keyBlockLength, const void *key, int keyLength, const void *iv,
                                              int ivLength);

// Returns 0 for success.
LOBREY_API int COM_AVD_DEV_Stop_Real_Play(void *handle);

// Copies the next frame, H.264 or H.265 with start codes, to `destination`. Returns its length, or 0 when there is none
// yet. Peer-to-peer and relayed cameras put 9 bytes in front: the time in milliseconds, 64 bits, little-endian, and 1
// for a key frame, else 0.
//
// `destination` has room for 524288 bytes; with a peer-to-peer camera for 1048576 + 9, and with a relayed one for
// COM_AVD_MAX_FRAME. Longer frames are dropped. An application that reads too slowly loses whole frames, too.
LOBREY_API int COM_AVD_DEV_GetVideoData(void *handle, void *destination);

// The camera's time of the newest frame. Only peer-to-peer cameras have it.
LOBREY_API int COM_AVD_DEV_Get_Timestamp(void *handle);

// The response is COM_AVD_EVENT_LISTENING or _LISTEN_FAILED.
LOBREY_API int COM_AVD_DEV_StartListen(void *handle);
LOBREY_API int COM_AVD_DEV_StartListenEnc(void *handle, int mode, const void *keyBlock, int keyBlockLength,
                                          const void *key, int keyLength, const void *iv, int ivLength);
LOBREY_API int COM_AVD_DEV_StopListen(void *handle);

// Returns the number of bytes copied, or 0. Direct and distributed cameras give exactly `length` bytes or none.
// Peer-to-peer and relayed ones give a block of samples behind its time of 64 bits; 8200 bytes are enough for each.
// What a distributed camera gives is coded as its server sends it.
LOBREY_API int COM_AVD_DEV_GetAudioData(void *handle, int length, void *destination);

// The response is COM_AVD_EVENT_TALKING or _TALK_FAILED; a relayed camera that refuses sends none. What is said before
// is lost.
LOBREY_API int COM_AVD_DEV_StartVoice(void *handle);
LOBREY_API int COM_AVD_DEV_StartVoiceEnc(void *handle, int mode, const void *keyBlock, int keyBlockLength,
                                         const void *key, int keyLength, const void *iv, int ivLength);
LOBREY_API int COM_AVD_DEV_StopVoice(void *handle);

// `length` counts bytes.
LOBREY_API int COM_AVD_DEV_SendVoiceData(void *handle, const void *samples, int length);

#ifdef __cplusplus
}
#endif
