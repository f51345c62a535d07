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
    const QList<QSharedPointer<StoreInfo>> former = m_stores.all();
    m_stores.clear();
    for (const auto &store : former) {
        if (const QVariantList order = store->GetLabelList(); !order.isEmpty())
            GetStore(store->storeId)->setLabelList(order);
    }
}
