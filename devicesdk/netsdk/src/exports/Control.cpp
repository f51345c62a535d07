#include <Lobrey/Control.h>

#include "exports/DeviceTable.h"
#include "exports/ResultText.h"

#include <cstring>

using namespace netsdk;

namespace {

constexpr std::size_t longestPassword = 13;

} // namespace

int COM_AVD_DEV_PTZ_Ctrl_Standard(void *handle, int command, int parameter)
{
    return withDevice(handle, [=](CVCamera &device) { return unlessFailed(device.ptz_control(command, parameter)); });
}

int COM_AVD_DEV_PTZ_Ctrl_Preset(void *handle, int preset, int mode)
{
    return withDevice(handle, [=](CVCamera &device) { return ifZero(device.ptz_preset_control(preset, mode)); });
}

int COM_AVD_DEV_PTZ_Ctrl_Zoom(void *handle, int direction)
{
    if (direction != 0 && direction != 1)
        return 0;
    constexpr int zoomIn = 41, zoomOut = 42;
    return withDevice(
        handle, [=](CVCamera &device) { return ifZero(device.ptz_control(direction == 0 ? zoomIn : zoomOut, 0)); });
}

int COM_AVD_DEV_SetImgFlip(void *handle, int flip)
{
    return withDevice(handle, [=](CVCamera &device) { return ifZero(device.set_img_flip(flip)); });
}

int COM_AVD_DEV_Set_CameraOSD(void *handle, const char *text)
{
    return text ? withDevice(handle, [=](CVCamera &device) { return unlessFailed(device.set_camera_osd(text)); }) : 0;
}

int COM_AVD_DEV_SetWifi(void *handle, const char *networkName, const char *password, int number1, int number2,
                        int number3, int number4)
{
    if (!networkName || !password)
        return 0;
    return withDevice(handle, [=](CVCamera &device) {
        return ifZero(device.set_wifi(networkName, password, number1, number2, number3, number4));
    });
}

int COM_AVD_DEV_GetWifis(void *handle)
{
    return withDevice(handle, [](CVCamera &device) { return unlessFailed(device.get_wifis()); });
}

const char *COM_AVD_DEV_GetWifiData(void *handle, int *count)
{
    thread_local ResultText text(131072);
    char *const destination = text.clear();
    const int result =
        withDevice(handle, [=](CVCamera &device) { return device.get_wifidata(destination, text.size); });
    if (count)
        *count = result;
    return result > 0 ? destination : nullptr;
}

int COM_AVD_DEV_SetRecordState(void *handle, int state)
{
    return withDevice(handle, [=](CVCamera &device) { return ifZero(device.set_rec_state(state != 0)); });
}

int COM_AVD_DEV_Set_Alarm_Status(void *handle, int status)
{
    if (status != 0 && status != 1)
        return 0;
    return withDevice(handle, [=](CVCamera &device) { return ifZero(device.set_alarm_status(status)); });
}

int COM_AVD_DEV_Set_Alarm_Sensitivity(void *handle, int value, int level)
{
    if (value < 0 || level < 1 || level > 6)
        return 0;
    return withDevice(handle,
                      [=](CVCamera &device) { return unlessFailed(device.set_alarm_sensitivity(value, level)); });
}

int COM_AVD_DEV_Set_AlarmNoticeEmail(void *handle, const char *address)
{
    if (!address || !*address)
        return 0;
    return withDevice(handle, [=](CVCamera &device) { return unlessFailed(device.set_alarm_notice_email(address)); });
}

int COM_AVD_DEV_Modify_Password(void *handle, const char *newPassword)
{
    if (!newPassword || std::strlen(newPassword) > longestPassword)
        return 0;
    return withDevice(handle, [=](CVCamera &device) { return ifZero(device.modify_password(newPassword)); });
}

int COM_AVD_DEV_Get_ModifyPwd_Result(void *handle)
{
    return withDevice(handle, [](CVCamera &device) { return device.get_modify_pwd_result(); });
}
