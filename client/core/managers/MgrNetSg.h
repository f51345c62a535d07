#pragma once

#include "globals/ValueTypes.h"

#include <QObject>

namespace iot::bms {
class GetStarCameraListResp;
}

// The requests of the user's follow group (favourite cameras). Any thread may call; a call blocks until the response is
// there and returns the REST status, 0 for success.
class MgrNetSg : public QObject
{
    Q_OBJECT

public:
    using QObject::QObject;

    // Lists the followed cameras and copies them into the device registry. With `notify` it also queues a refresh of
    // each camera's state and thumbnail. The service knows one group per user, so `groupId` is not sent.
    int GetSgDeviceList(iot::bms::GetStarCameraListResp &resp, const QString &groupId, bool notify);

public slots:
    QvStatus slotSgAddDevice(QString aDeviceId, QString aGroupId, QString aStoreId);
    QvStatus slotSgDelDevice(QString aDeviceId, QString aGroupId);
};
