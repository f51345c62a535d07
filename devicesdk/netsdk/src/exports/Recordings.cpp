#include <Lobrey/Recordings.h>

#include "exports/DeviceTable.h"
#include "exports/ResultText.h"

#include <cstring>

using namespace netsdk;

int COM_AVD_DEV_RecordStatus_Query(void *handle)
{
    return withDevice(handle, [](CVCamera &device) { return unlessFailed(device.query_recordstatus()); });
}

const char *COM_AVD_DEV_Get_RecordStatus(void *handle)
{
    thread_local ResultText text(1024);
    char *const destination = text.clear();
    const int result =
        withDevice(handle, [=](CVCamera &device) { return device.get_recordstatus(destination, text.size); });
    return result != 0 && *destination ? destination : nullptr;
}

int COM_AVD_DEV_Search(void *handle, int number1, const char *text1, const char *text2, int number2, int number3)
{
    return withDevice(handle, [=](CVCamera &device) {
        return ifZero(
            device.search_video(std::uint16_t(number1), text1, text2, std::uint16_t(number2), std::uint16_t(number3)));
    });
}

const char *COM_AVD_DEV_Get_Search_Data(void *handle, int *count)
{
    thread_local ResultText text(131072);
    char *const destination = text.clear();
    const int result =
        withDevice(handle, [=](CVCamera &device) { return device.get_search_data(destination, text.size); });
    if (count)
        *count = result;
    return *destination ? destination : nullptr;
}

int COM_AVD_DEV_Get_Search_DataV2(void *handle, char *destination, int size)
{
    if (!destination || size <= 0)
        return 0;
    return withDevice(handle, [=](CVCamera &device) {
        *destination = '\0';
        return device.get_search_data(destination, size) < 0 ? 0 : int(std::strlen(destination));
    });
}

int COM_AVD_DEV_Start_Download(void *handle, const char *recordPath, int value, int *context)
{
    return withDevice(
        handle, [=](CVCamera &device) { return ifZero(device.start_download_video(recordPath, value, context)); });
}

int COM_AVD_DEV_Get_Download_Data(void *handle, int context, void *destination)
{
    return withDevice(handle, [=](CVCamera &device) { return device.get_download_data(context, destination); });
}

int COM_AVD_DEV_Stop_Download(void *handle, int context)
{
    return withDevice(handle, [=](CVCamera &device) { return ifZero(device.stop_download_video(context)); });
}

int COM_AVD_DEV_Start_Play_RecordEnc(void *handle, const char *recordPath, int mode, const void *keyBlock,
                                     int keyBlockLength, const void *key, int keyLength, const void *iv, int ivLength)
{
    return withDevice(handle, [=](CVCamera &device) {
        return ifZero(
            device.start_play_record(mode, keyBlock, keyBlockLength, key, keyLength, iv, ivLength, recordPath));
    });
}

int COM_AVD_DEV_Stop_Play_Record(void *handle)
{
    return withDevice(handle, [](CVCamera &device) { return ifZero(device.stop_play_record()); });
}

int COM_AVD_DEV_Get_Record_Len(void *handle)
{
    return withDevice(handle, [](CVCamera &device) { return device.get_record_len(); });
}

int COM_AVD_DEV_Seek_Play_Record(void *handle, int percent)
{
    if (percent < 0 || percent > 100)
        return 0;
    return withDevice(handle, [=](CVCamera &device) { return ifZero(device.seek_play_record(percent)); });
}

int COM_AVD_DEV_Seek_Play_RecordV2(void *handle, double percent)
{
    if (!(percent >= 0 && percent <= 100))
        return 0;
    return withDevice(handle, [=](CVCamera &device) { return ifZero(device.seek_play_recordV2(percent)); });
}

int COM_AVD_Pause_Resume_Play_Record(void *handle, int flag)
{
    if (flag != 0 && flag != 1)
        return 0;
    return withDevice(handle, [=](CVCamera &device) { return unlessFailed(device.pause_resume_play_record(flag)); });
}

int COM_AVD_Speed_Play_Record(void *handle, int speed)
{
    if (speed != 2 && speed != 4 && speed != 8 && speed != 16 && speed != 32)
        return 0;
    return withDevice(handle, [=](CVCamera &device) { return unlessFailed(device.speed_play_record(speed)); });
}

int COM_AVD_DEV_Start_RS_Record(void *handle, const char *filePath, int value)
{
    if (!filePath || !*filePath)
        return 0;
    return withDevice(handle, [=](CVCamera &device) { return unlessFailed(device.rs_record(1, filePath, value)); });
}

int COM_AVD_DEV_Stop_RS_Record(void *handle)
{
    return withDevice(handle, [](CVCamera &device) { return unlessFailed(device.rs_record(0, nullptr, 0)); });
}
