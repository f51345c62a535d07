#pragma once

#include "globals/ValueTypes.h"
#include "restmgr/RequestGuard.h"

#include <QObject>

namespace iot::bms {
class GetStarCameraListResp;
}

// The user's follow group (favourite cameras). Any thread may call; a call blocks until the response is there.
class MgrNetSg : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    // These announce the result through the signals of QvDataCore, and do nothing when nobody is signed in: the cloud
    // facade keeps its token after a sign-out. Following a followed camera removes it. They return false when the
    // request has failed.
    bool announceCameras(bool notify, const QString &groupId, void *model);
    bool follow(const QString &groupId, const QString &deviceId);
    bool unfollow(const QString &groupId, const QString &deviceId);

    // The requests themselves return the REST status, 0 for success. The first lists the followed cameras and copies
    // them into the device registry. With `notify` it also queues a refresh of each camera's state and thumbnail. The
    // service knows one group per user, so `groupId` is not sent.
    int GetSgDeviceList(iot::bms::GetStarCameraListResp &resp, const QString &groupId, bool notify);

public slots:
    QvStatus slotSgAddDevice(QString aDeviceId, QString aGroupId, QString aStoreId);
    QvStatus slotSgDelDevice(QString aDeviceId, QString aGroupId);

private:
    RequestSeries m_lists;
};
