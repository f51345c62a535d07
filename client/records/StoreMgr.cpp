#include "records/StoreMgr.h"

QSharedPointer<StoreInfo> StoreMgr::GetStore(const QString &storeId)
{
    const std::lock_guard<std::mutex> lock(m_storesLock);
    QSharedPointer<StoreInfo> &store = m_stores[storeId];
    if (!store)
        store.reset(new StoreInfo); // may outlive the thread it was made on, so nothing may wait for its events
    return store;
}
