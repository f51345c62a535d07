#include <Lobrey/Media.h>

#include "exports/DeviceTable.h"

using namespace netsdk;

int COM_AVD_DEV_Start_Real_Play(void *handle, int stream)
{
    return withDevice(handle, [=](CVCamera &device) { return unlessFailed(device.start_real_play(stream)); });
}

int COM_AVD_DEV_Start_Real_PlayEnc(void *handle, int stream, int mode, const void *keyBlock, int keyBlockLength,
                                   const void *key, int keyLength, const void *iv, int ivLength)
{
    return withDevice(handle, [=](CVCamera &device) {
        return unlessFailed(
            device.start_real_play(mode, keyBlock, keyBlockLength, key, keyLength, iv, ivLength, stream));
    });
}

int COM_AVD_DEV_Stop_Real_Play(void *handle)
{
    return withDevice(handle, [](CVCamera &device) { return device.stop_real_play(); });
}

int COM_AVD_DEV_GetVideoData(void *handle, void *destination)
{
    return withDevice(handle, [=](CVCamera &device) { return device.get_video_data(destination); });
}

int COM_AVD_DEV_Get_Timestamp(void *handle)
{
    return withDevice(handle, [](CVCamera &device) { return device.get_timestamp(); });
}

int COM_AVD_DEV_StartListen(void *handle)
{
    return withDevice(handle, [](CVCamera &device) { return unlessFailed(device.start_listen()); });
}

int COM_AVD_DEV_StartListenEnc(void *handle, int mode, const void *keyBlock, int keyBlockLength, const void *key,
                               int keyLength, const void *iv, int ivLength)
{
    return withDevice(handle, [=](CVCamera &device) {
        return unlessFailed(device.open_audio(mode, keyBlock, keyBlockLength, key, keyLength, iv, ivLength));
    });
}

int COM_AVD_DEV_StopListen(void *handle)
{
    return withDevice(handle, [](CVCamera &device) { return ifZero(device.stop_listen()); });
}

int COM_AVD_DEV_GetAudioData(void *handle, int length, void *destination)
{
    return withDevice(handle, [=](CVCamera &device) { return device.get_audio_data(destination, length); });
}

int COM_AVD_DEV_StartVoice(void *handle)
{
    return withDevice(handle, [](CVCamera &device) { return unlessFailed(device.start_talk()); });
}

int COM_AVD_DEV_StartVoiceEnc(void *handle, int mode, const void *keyBlock, int keyBlockLength, const void *key,
                              int keyLength, const void *iv, int ivLength)
{
    return withDevice(handle, [=](CVCamera &device) {
        return unlessFailed(device.start_talk(mode, keyBlock, keyBlockLength, key, keyLength, iv, ivLength));
    });
}

int COM_AVD_DEV_StopVoice(void *handle)
{
    return withDevice(handle, [](CVCamera &device) { return ifZero(device.stop_talk()); });
}

// Voice that the device drops counts as sent.
int COM_AVD_DEV_SendVoiceData(void *handle, const void *samples, int length)
{
    if (!samples || length == 0)
        return 0;
    return withDevice(handle, [=](CVCamera &device) {
        device.send_voice_data(samples, length);
        return 1;
    });
}
