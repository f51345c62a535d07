#pragma once

#include <QObject>
#include <QVector>

// The branches of the organisation and their cameras.
class MgrNetStore : public QObject
{
    Q_OBJECT

public:
    // Asks the services whether these cameras are online, and notes it in their records.
    virtual void UpdateBranchCameraOnlineInfo(QVector<QString> &deviceIds) = 0;
};
