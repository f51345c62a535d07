#include "Session.h"

namespace {

struct Call
{
    const char *name;
    // What it returns for a direct camera, which has few of these operations; pointers count as 0 or 1.
    int expected;
    std::function<long(void *handle)> call;
};

#define CALL(expected, function, ...)                                                                                  \
    {                                                                                                                  \
#function, expected, [](void *handle) { return long(function(handle, ##__VA_ARGS__)); }                        \
    }

char buffer[COM_AVD_MAX_FRAME];
int number;
constexpr char block[32] = "key";

const Call calls[] = {
    CALL(1, COM_AVD_DEV_Start_Real_Play, 1),
    CALL(1, COM_AVD_DEV_Start_Real_PlayEnc, 1, 1, block, 32, block, 16, block, 16),
    CALL(0, COM_AVD_DEV_Stop_Real_Play),
    CALL(0, COM_AVD_DEV_GetVideoData, buffer),
    CALL(0, COM_AVD_DEV_Get_Timestamp),
    CALL(1, COM_AVD_DEV_StartListen),
    CALL(1, COM_AVD_DEV_StartListenEnc, 1, block, 32, block, 16, block, 16),
    CALL(1, COM_AVD_DEV_StopListen),
    CALL(0, COM_AVD_DEV_GetAudioData, 640, buffer),
    CALL(1, COM_AVD_DEV_StartVoice),
    CALL(1, COM_AVD_DEV_StartVoiceEnc, 1, block, 32, block, 16, block, 16),
    CALL(1, COM_AVD_DEV_StopVoice),
    CALL(1, COM_AVD_DEV_SendVoiceData, buffer, 640),
    CALL(0, COM_AVD_DEV_SendVoiceData, nullptr, 640),
    CALL(1, COM_AVD_DEV_PTZ_Ctrl_Standard, COM_AVD_MOVE_UP, 0),
    CALL(1, COM_AVD_DEV_PTZ_Ctrl_Preset, 1, 0),
    CALL(1, COM_AVD_DEV_PTZ_Ctrl_Zoom, 0),
    CALL(0, COM_AVD_DEV_PTZ_Ctrl_Zoom, 2),
    CALL(1, COM_AVD_DEV_SetImgFlip, 1),
    CALL(1, COM_AVD_DEV_SetWifi, "network", "password", 1, 2, 3, 4),
    CALL(1, COM_AVD_DEV_GetWifis),
    CALL(0, COM_AVD_DEV_GetWifiData, &number),
    CALL(1, COM_AVD_DEV_SetRecordState, 7),
    CALL(1, COM_AVD_DEV_Modify_Password, "13 characters"),
    CALL(0, COM_AVD_DEV_Modify_Password, "14 characters!"),
    CALL(0, COM_AVD_DEV_Get_ModifyPwd_Result),
    CALL(1, COM_AVD_DEV_Set_Alarm_Status, 1),
    CALL(0, COM_AVD_DEV_Set_Alarm_Status, 2),
    CALL(1, COM_AVD_DEV_Set_CameraOSD, "yard"),
    CALL(1, COM_AVD_DEV_Set_AlarmNoticeEmail, "guard@example.com"),
    CALL(0, COM_AVD_DEV_Set_AlarmNoticeEmail, ""),
    CALL(1, COM_AVD_DEV_Set_Alarm_Sensitivity, 0, 6),
    CALL(0, COM_AVD_DEV_Set_Alarm_Sensitivity, 0, 7),
    CALL(0, COM_AVD_DEV_Set_Alarm_Sensitivity, -1, 1),
    CALL(1, COM_AVD_DEV_Start_RS_Record, "file", 0),
    CALL(0, COM_AVD_DEV_Start_RS_Record, "", 0),
    CALL(1, COM_AVD_DEV_Stop_RS_Record),
    CALL(1, COM_AVD_DEV_Search, 1, "from", "to", 1, 1),
    CALL(0, COM_AVD_DEV_Get_Search_Data, &number),
    CALL(0, COM_AVD_DEV_Get_Search_DataV2, buffer, 100),
    CALL(1, COM_AVD_DEV_Start_Download, "record", 0, &number),
    CALL(1, COM_AVD_DEV_Stop_Download, 1),
    CALL(0, COM_AVD_DEV_Get_Download_Data, 1, buffer),
    CALL(1, COM_AVD_DEV_Start_Play_RecordEnc, "record", 1, block, 32, block, 16, block, 16),
    CALL(1, COM_AVD_DEV_Seek_Play_Record, 100),
    CALL(0, COM_AVD_DEV_Seek_Play_Record, 101),
    CALL(0, COM_AVD_DEV_Seek_Play_RecordV2, 50.5),
    CALL(0, COM_AVD_DEV_Get_Record_Len),
    CALL(1, COM_AVD_DEV_Stop_Play_Record),
    CALL(1, COM_AVD_DEV_RecordStatus_Query),
    CALL(0, COM_AVD_DEV_Get_RecordStatus),
    CALL(1, COM_AVD_Pause_Resume_Play_Record, 1),
    CALL(0, COM_AVD_Pause_Resume_Play_Record, 2),
    CALL(0, COM_AVD_Speed_Play_Record, 4),
    CALL(0, COM_AVD_DEV_Query_Camera_Status),
    CALL(0, COM_AVD_DEV_Query_RecordPlay_Status),
};

} // namespace

TEST_F(SessionTest, AnswersEveryCall)
{
    void *const handle = open(COM_AVD_CONNECT_DIRECT, 1);
    eventsUntil(handle, COM_AVD_EVENT_CONNECTED);
    for (const Call &one : calls)
        EXPECT_EQ(one.call(handle), one.expected) << one.name;
    EXPECT_EQ(COM_AVD_DEV_CloseCamera(handle), 1);
    for (void *const closed : {handle, static_cast<void *>(nullptr)}) {
        for (const Call &one : calls)
            EXPECT_EQ(one.call(closed), 0) << one.name << " after the close";
        EXPECT_EQ(COM_AVD_DEV_EventNotify(closed), 0);
    }
}

TEST_F(SessionTest, OpensNothingThatItDoesNotKnow)
{
    for (const int type : {COM_AVD_CONNECT_PEER + 0, 3, 4, 5, 12, -1}) {
        void *handle = &handle;
        EXPECT_EQ(COM_AVD_DEV_OpenCamera(&handle, "", 0, nullptr, 0, 0, 0, nullptr, nullptr, nullptr, camera.port(), 0,
                                         type, 0),
                  0);
        EXPECT_EQ(handle, nullptr) << type;
    }
    void *handle = &handle;
    EXPECT_EQ(COM_AVD_DEV_OpenCameraEnc(&handle, "127.0.0.1", 0, "", 0, 0, 0, "", "", block, 32, block, 32, "yard", 0,
                                        0, COM_AVD_CONNECT_DISTRIBUTE, 0),
              0);
    EXPECT_EQ(handle, nullptr);
    EXPECT_EQ(COM_AVD_DEV_OpenCamera(nullptr, "", 0, "", 0, 0, 0, "", "", "", 0, 0, COM_AVD_CONNECT_DIRECT, 0), 0);
}

TEST_F(SessionTest, ClosesEverythingAtTheEnd)
{
    void *const handle = open(COM_AVD_CONNECT_DIRECT, 0);
    eventsUntil(handle, COM_AVD_EVENT_CONNECTED);
    EXPECT_EQ(COM_AVD_DEV_DeInit(), 1);
    EXPECT_TRUE(waitUntil([&] { return camera.connectionCount() == 0; }));
    EXPECT_EQ(COM_AVD_DEV_CloseCamera(handle), 0);
    EXPECT_EQ(COM_AVD_DEV_Init(), 1);
}
