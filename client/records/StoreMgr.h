#pragma once

#include "records/Registry.h"
#include "records/StoreInfo.h"

#include <Tervain/Singleton.h>

#include <QObject>

// The record of every branch that the signed-in user has come across, by branch id. Any thread may call.
class StoreMgr : public QObject, public Base::CSingleton<StoreMgr>
{
    Q_OBJECT

public:
    // Never null: an unknown branch gets an empty record.
    QSharedPointer<StoreInfo> GetStore(const QString &storeId);

    int GetCount() const;

    // At sign-out. The order of the labels by which devices are sorted stays, as does the choice to sort by them.
    void Clear();

    // When another user signs in.
    void ClearAll() { m_stores.clear(); }

private:
    Registry<StoreInfo> m_stores;
};
