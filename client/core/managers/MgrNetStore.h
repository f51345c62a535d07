#pragma once

#include "core/managers/OnlineStateQuery.h"

#include <QObject>
#include <QVector>

#include <memory>

class ModelDeviceInfo;

// Loads the branches of the organisation and their cameras into the store and device registries. Any thread may call;
// a call blocks until its requests have ended, except where noted.
class MgrNetStore : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    // The organisation's key, which requests for cameras need. Asks for it once in a session.
    void requestDataKey();

    // These return 0, or -1 when a request failed or the user has signed out meanwhile; nothing is written then.
    int RequestBmsRootBranch(QString &rootId);
    int RequestBmsBranchInfo(const QString &branchId);
    int RequestBmsBranchChildren(const QString &branchId, QVector<QString> &childIds);

    // Loads in pages, up to the device display limit, and sets `more` when the branch may have more cameras than that.
    // After each page but the last it calls `onPage`, and goes on if that returns true. The pages before a failure
    // stay. It blocks, despite its name.
    int RequestBmsBranchCameraListAsync(const QString &branchId, QVector<QString> *deviceIds, bool *more,
                                        const std::function<bool()> &onPage = {});

    // Whether the branch itself has more cameras than the user may load. The answer is exact once it has been listed.
    static bool mayHaveMoreCameras(const QString &branchId, int loadedCount);

    // Removes a device from a store, or cancels the share through which the store has it. Returns the REST status.
    int RemoveStoreDevice(const QString &storeId, const QString &deviceId);

    // Copies the items into the registry, asks the service of each device's family whether it is online, and notes that
    // in its record.
    void UpdateCameraStatusInfo(QVector<std::shared_ptr<ModelDeviceInfo>> cameras, const QString &branchId,
                                const QString &cameraKey);

    // The same for devices in the registry, but these return at once. `onStates` is called each time that a service has
    // answered, usually on another thread.
    void StartOnlineStateQuery(const QVector<QString> &deviceIds, const std::function<void()> &onStates);
    void UpdateCameraStatusInfo(std::shared_ptr<ModelDeviceInfo> camera, const std::function<void()> &onState);
    void waitForOnlineStates();

private:
    ServiceThreads m_serviceThreads;
};
