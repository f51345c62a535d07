#pragma once

#include "streams/messages/QvAppMessage.h"

struct Qv_DEVICE_INFO;
class ZdrPlayerController;
class ZdrPlayerUse;

namespace KESH {
struct _TCP_OUTTIMELINEPARAM;
}

struct QvPtzParam
{
    const Qv_DEVICE_INFO *device = nullptr;
    QvPtzKind kind = QV_PTZ_STEP;
    std::int32_t direction = -1; // 1 to 8, or -1 for none
    std::string text;
};

// Commands for a camera of the own device families, and the view options of its player. They block for a request to the
// cloud or the device. The record's `sessionTag` chooses the session through which they go.
namespace qv {

// 0 when the command was handed over.
int setPtzPostion(QvPtzParam param);
// Changes the playback speed. 0, or the REST status for a national-standard device.
int SendScaleMessageWithDevice(ZdrPlayerController *controller, const Qv_DEVICE_INFO *device, float speed);
// `quality` is a VIDEO_QUALITY. Returns whether the camera has accepted it.
bool setDeviceVideoClarity(const Qv_DEVICE_INFO *device, int quality);

bool IsAudioTalkInitialized(const Qv_DEVICE_INFO *device);
// These return 0 on success, else -1.
int InitAudioTalk(const Qv_DEVICE_INFO *device, ZdrPlayerController *controller);
int StartAudioTalk(const Qv_DEVICE_INFO *device, ZdrPlayerUse *player);
int EndAudioTalk(const Qv_DEVICE_INFO *device);
// Whether the talk has lost its microphone, or the camera talks with another client.
bool IsMicrophoneUnplugged(const Qv_DEVICE_INFO *device);
bool IsCameraBusy(const Qv_DEVICE_INFO *device);

// The recordings on the memory card between two times in milliseconds since the epoch. 0 on success.
int GetSdCardSectionList(const Qv_DEVICE_INFO *device, const std::string &requestId, std::int64_t start,
                         std::int64_t end, KESH::_TCP_OUTTIMELINEPARAM *sections);
int ReleaseSdCardSectionList(KESH::_TCP_OUTTIMELINEPARAM *sections);

// Through the cloud. The camera's response, which is 0 when the alarm was cancelled; -1 when there is none.
int CancelEbikeDetectAlarm(const Qv_DEVICE_INFO *device);

bool EnableDisplayOptimize(ZdrPlayerController *controller, int value);
bool UpdateFishEyeTouchPinch(ZdrPlayerController *controller, float zoomRate, float midX, float midY);
bool UpdateFishEyeTouchEvent(ZdrPlayerController *controller, unsigned type, float startX, float startY, float endX,
                             float endY);

} // namespace qv
