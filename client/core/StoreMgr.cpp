#include "core/StoreMgr.h"

QSharedPointer<StoreInfo> StoreMgr::GetStore(const QString &storeId)
{
    const QMutexLocker lock(&m_storesLock);
    QSharedPointer<StoreInfo> &store = m_stores[storeId];
    if (!store)
        store.reset(new StoreInfo, &QObject::deleteLater);
    return store;
}
