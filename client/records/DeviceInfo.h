#pragma once

#include "records/DeviceFactoryType.h"
#include "records/LockingPtr.h"
#include "records/Qv_DEVICE_INFO.h"
#include "records/SharedText.h"

#include <QDateTime>
#include <QJsonArray>
#include <QObject>
#include <QPixmap>
#include <QVariantList>

#include <atomic>
#include <cstdint>

struct KitchenAbility
{
    std::int16_t alarmZone = 0; // how many zones may be set
    QString clothesColorList;
    QString captureModeList;
    bool kitchenDetection = false;
};

struct ThrownObjectAbility
{
    int floorConfigurationNum = 0;
    int shieldZone = 0;
    int shieldZoneNum = 0;
    int detectZone = 0;
    int detectZoneNum = 0;
    bool parabolicAerialDetection = false;
};

// What the client knows of one camera or sensor; DeviceMgr hands these out. Any thread may read and write each member.
class DeviceInfo : public QObject
{
    Q_OBJECT

public:
    explicit DeviceInfo(const QString &deviceId, QObject *parent = nullptr);

    // The player's record of this device, to read or write single fields.
    LockingPtr<Qv_DEVICE_INFO> GetDeviceInfoPtr() const { return m_deviceRecord; }

    // A copy for the player layer, with `nationalStandard` set from `type`.
    Qv_DEVICE_INFO GetDeviceInfo() const;

    bool IsLanAuthorized() const;

    // A time, in milliseconds since the epoch, on the device's clock: what it records is counted by its own days. Other
    // dates that are set in the result have their own UTC offset, as before a change to summer time.
    // Only cameras of family 0 report their time zone. Those of 1 and 3 count as UTC+8, those of 2 as the computer's.
    QDateTime clockTime(qint64 time) const;

    void setDeviceName(const char *text) { name = QString::fromUtf8(text); }

    // These take UTF-8 and write both the member here and the player's record.
    void setCloudId(const char *text);
    void setShareId(const char *text);
    void setDeviceToken(const char *text); // a new token makes the details invalid
    void setTokenForShareId(const char *forShareId, const char *text);

    // Stores the result of a detail query.
    void setDetail(const QvDeviceDetailInfo &detail, const QvDeviceAbilities &abilities);

    QString getDeviceName() const { return name; }
    QString getBranchId() const { return branchId; }
    QString getSerialNo() const { return serialNo; }
    QString getCloudId() const { return cloudId; }
    QString getShareId() const { return shareId; }
    QString getToken() const { return token; }
    int getCameraId() const { return cameraId; }
    int getType() const { return type; }
    std::int16_t isOnline() const { return onlineStatus; }
    QPixmap getThumbnail() const { return thumbnail; }
    KitchenAbility getKitchenAbility() const { return kitchenAbility; }
    ThrownObjectAbility getThrownObjectAbility() const { return thrownObjectAbility; }
    QVariantList GetLabelList() const { return labelList; }
    QString GetLabelName() const { return labelName; }

    void setBranchId(const QString &id) { branchId = id; }
    void setType(int family) { type = family; }
    void setMacType(const QString &model) { macType = model; }
    void setLabels(const QJsonArray &objects) { labels = objects; }
    void setLabelList(const QVariantList &ids) { labelList = ids; }
    void setLabelName(const QString &text) { labelName = text; }

    // From the organisation service.
    SharedText name;
    SharedText serialNo;
    SharedText branchId;
    SharedText branchLocation;
    SharedText attachment;
    SharedText esdId;
    SharedText cloudId;
    SharedText shareId;
    SharedText upgradeTime;
    std::atomic<int> type{DEVICE_FACTORY_UNSET};
    std::atomic<int> starId{0};
    std::atomic<int> cameraId{0};
    std::atomic<int> shareStatus{0};
    std::atomic<int> orgId{0};
    std::atomic<int> virtualUserId{0};
    std::atomic<int> isFromUpgrade{0};
    std::atomic<bool> isSouth{false}; // a camera with fewer functions: no removal, coordinates or alarm subscription
    std::atomic<double> longitude{0};
    std::atomic<double> latitude{0};

    SharedValue<QJsonArray> labels;
    SharedValue<QVariantList> labelList; // the ids of the labels
    SharedText labelName;                // of the first label

    // From the service of the device's family.
    SharedText token;
    SharedText macType; // the model
    SharedText customOsdText;
    std::atomic<std::int16_t> onlineStatus{0}; // 0 is offline
    std::atomic<bool> isStateAwaited{false};   // a tree has just listed it, and its service is asked for the first time
    std::atomic<std::int16_t> sleepStatus{0};  // a sleeping device counts as online
    std::atomic<int> deviceStatus{0};          // 0 when not known, else a value of g_settingModeMap

    // Of the second device family only.
    SharedText dcsUrl;  // the device service of its region
    SharedText jwtoken; // the token for that service
    SharedText productId;
    SharedText boxNumber; // for the voice engine

    // Services that were bought for the device.
    std::atomic<bool> hasYuncunOrder{false}; // cloud recording
    std::atomic<bool> hasSceneIntelligenceOrder{false};
    std::atomic<std::int16_t> kitchenServiceEnabled{0}; // bought, or built into the camera

    // Abilities.
    std::atomic<bool> maskDetection{false};
    std::atomic<bool> vehicleDetection{false};
    std::atomic<bool> ebikeDetection{false};
    std::atomic<bool> bikeDetection{false};
    std::atomic<bool> osdTextSupported{false};
    std::atomic<bool> osdLogoSupported{false};
    std::atomic<bool> alertAreaSupported{false};
    std::atomic<bool> ptzSupported{false};
    std::atomic<bool> talkSupported{false};
    std::atomic<bool> srtReplay{false};
    SharedValue<KitchenAbility> kitchenAbility;
    SharedValue<ThrownObjectAbility> thrownObjectAbility;

    // The client's own state.
    SharedValue<QPixmap> thumbnail;
    std::atomic<std::int16_t> thumbnailState{0}; // attempts to fetch the thumbnail
    std::atomic<int> videoQuality{0};            // chosen for live view
    std::atomic<qint64> playStartTime{0};        // of live view
    std::atomic<qint64> detailTime{0};           // when setDetail was called, in milliseconds of the monotonic clock
    std::atomic<bool> fireAlarmShown{false};     // the fire-control dialog shows an alarm of this device

private:
    const LockingPtr<Qv_DEVICE_INFO> m_deviceRecord;
};
