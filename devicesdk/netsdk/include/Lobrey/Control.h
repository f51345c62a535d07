#pragma once

#include <Lobrey/Export.h>

// Movement and settings. Only peer-to-peer cameras have settings.

// Some codes of COM_AVD_DEV_PTZ_Ctrl_Standard().
enum COM_AVD_Move {
    COM_AVD_MOVE_DOWN = 0,
    COM_AVD_MOVE_STOP = 1,
    COM_AVD_MOVE_UP = 2,
    COM_AVD_MOVE_RIGHT = 4,
    COM_AVD_MOVE_LEFT = 6
};

#ifdef __cplusplus
extern "C" {
#endif

// The parameter is not used.
LOBREY_API int COM_AVD_DEV_PTZ_Ctrl_Standard(void *handle, int command, int parameter);

// Peer-to-peer cameras have presets 1 to 10; mode 0 goes to one and 1 stores it.
LOBREY_API int COM_AVD_DEV_PTZ_Ctrl_Preset(void *handle, int preset, int mode);

// direction: 0 in, 1 out.
LOBREY_API int COM_AVD_DEV_PTZ_Ctrl_Zoom(void *handle, int direction);

LOBREY_API int COM_AVD_DEV_SetImgFlip(void *handle, int flip);

// The text that the camera writes into its picture.
LOBREY_API int COM_AVD_DEV_Set_CameraOSD(void *handle, const char *text);

// The meaning of the numbers is the camera's.
LOBREY_API int COM_AVD_DEV_SetWifi(void *handle, const char *networkName, const char *password, int number1,
                                   int number2, int number3, int number4);

// Asks for the wireless networks in reach. The list comes later as a JSON text, until then as NULL. `count` receives
// the number of networks.
LOBREY_API int COM_AVD_DEV_GetWifis(void *handle);
LOBREY_API const char *COM_AVD_DEV_GetWifiData(void *handle, int *count);

// Whether the camera records, and whether it reports alarms: 0 or 1.
LOBREY_API int COM_AVD_DEV_SetRecordState(void *handle, int state);
LOBREY_API int COM_AVD_DEV_Set_Alarm_Status(void *handle, int status);

// value: 0 or more; level: 1 to 6.
LOBREY_API int COM_AVD_DEV_Set_Alarm_Sensitivity(void *handle, int value, int level);

// Where the camera reports alarms. The response is COM_AVD_EVENT_EMAIL_SET or _EMAIL_REFUSED.
LOBREY_API int COM_AVD_DEV_Set_AlarmNoticeEmail(void *handle, const char *address);

// Up to 13 characters. The response is COM_AVD_EVENT_PASSWORD_CHANGED, after which the camera restarts, or
// _PASSWORD_REFUSED. The result is -1 until then, and 1 or 0 afterwards.
LOBREY_API int COM_AVD_DEV_Modify_Password(void *handle, const char *newPassword);
LOBREY_API int COM_AVD_DEV_Get_ModifyPwd_Result(void *handle);

#ifdef __cplusplus
}
#endif
