#include "core/models/JxModelStore.h"

#include "records/StoreMgr.h"

void JxModelStore::AppendBmsRootItems(const QString &storeId)
{
    resetTree({rootInfo(storeId)});
}

void JxModelStore::AppendBmsItems(const QString &parentStoreId, const QVector<QString> &childStoreIds)
{
    store_node *branch = nullptr;
    const QModelIndex index = GetModeIndexByStoreId(branch, parentStoreId, NODE_BRANCH);
    if (!index.isValid())
        return;
    takePresentName(branch->info);
    branch->info.hasChildren = !childStoreIds.isEmpty();
    std::vector<STORE_ITEM_INFO> children;
    for (const QString &storeId : childStoreIds) {
        STORE_ITEM_INFO child = branchInfo(storeId);
        child.onlineCount = child.deviceCount;
        child.hasChildren = qint16(StoreMgr::Instance()->GetStore(storeId)->childCount);
        children.push_back(child);
    }
    replaceChildren(branch, std::move(children));
    emit dataChanged(index, index);
    if (!childStoreIds.isEmpty())
        emit signalExpandStoreNode(index);
}

void JxModelStore::ResetModel()
{
    resetTree();
}

QModelIndex JxModelStore::GetModeIndexByStoreId(store_node *&node, const QString &storeId, int type) const
{
    return lookUp(node, type, storeId, "JxModelStore::GetModeIndexByStoreId");
}
