#pragma once

#include "records/SharedText.h"

#include <QObject>

#include <atomic>
#include <cstdint>

// What the client knows of a camera. Any thread may read and write it.
class DeviceInfo : public QObject
{
    Q_OBJECT

public:
    void setShareId(const char *id) { shareId = QString::fromUtf8(id); }

    std::atomic<int> cameraId{0};
    std::atomic<int> orgId{0};
    SharedText attachment;
    SharedText shareId;
    std::atomic<double> longitude{0};
    std::atomic<double> latitude{0};
    SharedText name;
    std::atomic<std::int16_t> onlineStatus{0}; // 0 is offline
    std::atomic<int> type{-1};                 // the family of devices that it belongs to; -1 when not known
    SharedText branchId;
    SharedText serialNo;
    SharedText branchLocation;

    // Of the device service in the camera's region: its address, and the token for it.
    SharedText dcsUrl;
    SharedText jwtoken;

    SharedText productId; // of the second device family

    // Services that were bought for the camera, or that it has in itself.
    std::atomic<bool> hasYuncunOrder{false}; // recordings in the cloud
    std::atomic<bool> hasSceneIntelligenceOrder{false};
    std::atomic<std::int16_t> kitchenServiceEnabled{0};
    struct
    {
        std::atomic<bool> kitchenDetection{false};
    } kitchenAbility;
};
