#pragma once

#include <Lobrey/Export.h>

// Recordings that lie on the camera. Only peer-to-peer cameras have them.

#ifdef __cplusplus
extern "C" {
#endif

// Asks for the state of recording and storage, which comes later as a JSON text, until then as NULL.
LOBREY_API int COM_AVD_DEV_RecordStatus_Query(void *handle);
LOBREY_API const char *COM_AVD_DEV_Get_RecordStatus(void *handle);

// Searches for recordings. The camera gets the texts, up to 15 characters, and the low 16 bits of the numbers as they
// are; number3 must not be 0.
LOBREY_API int COM_AVD_DEV_Search(void *handle, int number1, const char *text1, const char *text2, int number2,
                                  int number3);

// What was found, as a JSON text, or NULL when there is nothing yet. `count` receives the number of recordings, or less
// than 0.
LOBREY_API const char *COM_AVD_DEV_Get_Search_Data(void *handle, int *count);

// Copies the text in place of returning it. Returns its length, or 0.
LOBREY_API int COM_AVD_DEV_Get_Search_DataV2(void *handle, char *destination, int size);

// Downloads a recording. `context` receives a number that names the download in the other calls. The response is
// COM_AVD_EVENT_DOWNLOAD_STARTED or _DOWNLOAD_REFUSED, which also comes when the camera breaks off later or leaves a
// part out.
LOBREY_API int COM_AVD_DEV_Start_Download(void *handle, const char *recordPath, int value, int *context);

// Copies up to 1400 bytes and returns how many: 0 when there are none yet, -1 at the end.
LOBREY_API int COM_AVD_DEV_Get_Download_Data(void *handle, int context, void *destination);

// Due after each download, also after a complete one.
LOBREY_API int COM_AVD_DEV_Stop_Download(void *handle, int context);

// Plays a recording, whose video and sound come as live ones do. For the keys see <Lobrey/Media.h>. The response is
// COM_AVD_EVENT_PLAYBACK_STARTED.
LOBREY_API int COM_AVD_DEV_Start_Play_RecordEnc(void *handle, const char *recordPath, int mode, const void *keyBlock,
                                                int keyBlockLength, const void *key, int keyLength, const void *iv,
                                                int ivLength);
LOBREY_API int COM_AVD_DEV_Stop_Play_Record(void *handle);

// The length of what plays, as the camera counts it.
LOBREY_API int COM_AVD_DEV_Get_Record_Len(void *handle);

// 0 to 100 percent.
LOBREY_API int COM_AVD_DEV_Seek_Play_Record(void *handle, int percent);
LOBREY_API int COM_AVD_DEV_Seek_Play_RecordV2(void *handle, double percent);

// flag: 0 or 1, as the camera takes it. speed: 2, 4, 8, 16 or 32.
LOBREY_API int COM_AVD_Pause_Resume_Play_Record(void *handle, int flag);
LOBREY_API int COM_AVD_Speed_Play_Record(void *handle, int speed);

// Reserved for recording to a file, which no camera has.
LOBREY_API int COM_AVD_DEV_Start_RS_Record(void *handle, const char *filePath, int value);
LOBREY_API int COM_AVD_DEV_Stop_RS_Record(void *handle);

#ifdef __cplusplus
}
#endif
