#pragma once

#include "records/StoreInfo.h"

#include <Tervain/Singleton.h>

#include <QMap>
#include <QObject>
#include <QSharedPointer>

#include <mutex>

// The record of every branch that the client has heard of, by branch id. Any thread may ask.
class StoreMgr : public QObject, public Base::CSingleton<StoreMgr>
{
    Q_OBJECT

public:
    // Never null: an unknown branch gets an empty record.
    QSharedPointer<StoreInfo> GetStore(const QString &storeId);

private:
    std::mutex m_storesLock; // guards m_stores
    QMap<QString, QSharedPointer<StoreInfo>> m_stores;
};
