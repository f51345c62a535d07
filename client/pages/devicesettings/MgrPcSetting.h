#pragma once

#include "cloudapi/settings/DeviceSettings.h"
#include "globals/ValueTypes.h"
#include "pages/devicesettings/CameraDetail.h"
#include "restmgr/ManagerBase.h"

#include <Tervain/Singleton.h>

#include <QDeadlineTimer>

#include <chrono>
#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string>

// Reads and changes the settings of the camera that the settings window shows. Pages emit a request signal; the manager
// runs the requests on its own thread, one after another, and emits a result signal. A request goes to the camera that
// was current when it was emitted. Without a camera or its token it is dropped, and has no result.
class MgrPcSetting : public ManagerBase, public Base::CSingleton<MgrPcSetting>
{
    Q_OBJECT

public:
    MgrPcSetting();
    ~MgrPcSetting() override;

    static constexpr std::chrono::seconds longestFormat{120}; // of a memory card

    // Any thread may call these.
    void setDevice(const std::string &deviceId, const std::string &channelNo, const std::string &deviceToken);
    std::string getDeviceId() const;
    int utcOffsetSeconds() const { return m_utcOffsetSeconds; } // of this computer, when the manager was created
    int utcOffsetHours() const { return m_utcOffsetSeconds / 3600; }

    // These block the calling thread. They emit nothing when another camera has become current meanwhile.
    void _GetSdCardInfo();

    // Also renews the token in the record of an own camera, and then calls `useToken` on a worker thread.
    void GetCameraDetail(const std::function<void()> &useToken = {});

    // Starts a query of the card, too, but doesn't wait for the camera.
    bool GetCurrentSetting(std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED> &settings);

signals:
    // Requests whose result is signalFinishChangeSetting.
    void signalModifyCameraTitle(QString aTitle);
    void signalModifyCameraStatus(QvBoolean aStatus);
    void signalModifyTurnoffSchedule(qv::TURNOFF_SCHEDULE_SETTING aScheduleSetting);
    void signalModifyHDStatus(QvBoolean aOpen);
    void signalModifyCameraSound(QvBoolean aOpen);
    void signalModifyStatusLight(QvBoolean aOpen);
    void signalModifyNightVision(qv::NIGHT_VISION_STATUS aStatus);
    void signalModifyCameraImageRotate(QvBoolean aOpen);
    void signalModifySoundSensitivity(QvUInt32 aSensitivity);
    void signalModifyMotionSensitivity(QvUInt32 aSensitivity);
    void signalChangeRecordModel(int nModel);
    void signalModifyTimeZone(std::string strTimeZone);
    void signalFinishChangeSetting(QvStatus aStatus);

    // A refused format ends with signalFinishChangeSetting instead of the other two.
    void signalFormatSDCard();
    void signalStartWaitting();
    void signalFormatSdCardEnd(int result);

    void signalRestartDevice();
    void signalFinishReboot(QvStatus aStatus);

    void signalRemoveDevice();
    void signalFinishDelete(QvStatus aStatus);
    void signalDeviceDelete(); // the camera that is being shown was removed

    // Emit the region last: its result is the first failure of the three. It is in thousandths of the image.
    void signalSetPassengerFlowStatus(bool bOn);
    void signalSetPassengerFlowSchedules(QvInt64 startTime, QvInt64 endTime);
    void signalSetPassengerFlowRegion(int x, int y, int width, int heigth);
    void signalPassengerFlowSettingResult(QvStatus aStatus);

    // Requests without a result.
    void signalGetThumbnail();
    void signalGetWifiList();
    void signalConnectWifi(std::string aBssid, std::string aEncryption, std::string aSsid, std::string aKey);
    void signalFinishConnectWiFi(QString aDeviceId, QString wifiName, QvStatus aStatus); // nothing emits it

    // The results of the blocking calls.
    void signalFinishGetCameraDetail(QvStatus aStatus, std::shared_ptr<CAMERA_DETAIL> aResp);
    void signalJxFinishGetCameraDetail(QvStatus status, QJsonObject deviceFullInfo);
    void signalStartGetSdCardInfo();
    void signalGetSdCardInfo(QvStatus aStatus, QvInt64 aFreeSize, QvInt64 aTotalSize, QvBoolean aWritable);

private:
    struct Device
    {
        std::string id;
        std::string channelNo;
        std::string token;
        quint64 selection = 0; // counts the calls of setDevice
    };
    enum TokenUse { TokenRequired, TokenUnused };

    void initConnect();
    template <typename... Args>
    void queueRequests(void (MgrPcSetting::*signal)(Args...), void (MgrPcSetting::*slot)(const Device &, Args...),
                       TokenUse tokenUse = TokenRequired);
    Device currentDevice() const;
    bool isCurrent(const Device &device) const;
    bool wasRemoved(const Device &device) const;
    void keepOnlineState(const std::string &deviceId, bool isOnline);

    void slotModifyCameraTitle(const Device &device, QString aTitle);
    void slotModifyCameraStatus(const Device &device, QvBoolean aStatus);
    void slotModifyTurnoffSchedule(const Device &device, qv::TURNOFF_SCHEDULE_SETTING aScheduleSetting);
    void slotModifyHDStatus(const Device &device, QvBoolean aOpen);
    void slotModifyCameraSound(const Device &device, QvBoolean aOpen);
    void slotModifyStatusLight(const Device &device, QvBoolean aOpen);
    void slotModifyNightVision(const Device &device, qv::NIGHT_VISION_STATUS aStatus);
    void slotModifyCameraImageRotate(const Device &device, QvBoolean aOpen);
    void slotModifySoundSensitivity(const Device &device, QvUInt32 aSensitivity);
    void slotModifyMotionSensitivity(const Device &device, QvUInt32 aSensitivity);
    void slotChangeRecordModel(const Device &device, int nModel);
    void slotModifyTimeZone(const Device &device, std::string strTimeZone);
    void slotFormatSDCard(const Device &device);
    void slotRestartDevice(const Device &device);
    void slotDeleteDevice(const Device &device);
    void slotSetPassengerFlowStatus(const Device &device, bool bOn);
    void slotSetPassengerFlowSchedules(const Device &device, QvInt64 startTime, QvInt64 endTime);
    void slotSetPassengerFlowRegion(const Device &device, int x, int y, int width, int height);
    void slotGetThumbnail(const Device &device);
    void slotGetWifiList(const Device &device);
    void slotConnectWifi(const Device &device, std::string aBssid, std::string aEncryption, std::string aSsid,
                         std::string aKey);

    void notePassengerFlowStatus(QvStatus status);

    enum class FormatReply { None, Accepted, Refused };
    void listenForFormatReplies();
    FormatReply formatReplyOf(const std::string &deviceId) const;
    void awaitEndOfFormat(const std::string &deviceId, QDeadlineTimer deadline);
    void endFormat(const std::string &deviceId, int result);

    const int m_utcOffsetSeconds;

    mutable std::mutex m_mutex; // guards the next three
    Device m_device;
    bool m_isOnline = false;                            // as the last GetCameraDetail found it
    std::map<std::string, FormatReply> m_formatReplies; // by device id

    // Used on the manager's thread only.
    std::map<std::string, quint64> m_removals; // by device id: the selection during which it was removed
    QvStatus m_passengerFlowStatus = 0;
    std::set<std::string> m_formatting; // the ids of the devices whose card is being formatted
    bool m_isListening = false;
};
