#include "records/StoreMgr.h"

QSharedPointer<StoreInfo> StoreMgr::GetStore(const QString &storeId)
{
    return m_stores.findOrCreate(storeId);
}

int StoreMgr::GetCount() const
{
    return m_stores.count();
}

void StoreMgr::Clear()
{
    m_stores.clear();
}
