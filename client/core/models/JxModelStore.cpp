#include "core/models/JxModelStore.h"

#include "records/StoreMgr.h"

void JxModelStore::AppendBmsRootItems(const QString &storeId)
{
    resetTree({rootInfo(storeId)});
}

void JxModelStore::AppendBmsItems(const QString &parentStoreId, const QVector<QString> &childStoreIds)
{
    store_node *branch = nullptr;
    if (childStoreIds.isEmpty() || !GetModeIndexByStoreId(branch, parentStoreId, NODE_BRANCH).isValid())
        return;
    takePresentName(branch->info);
    std::vector<STORE_ITEM_INFO> children;
    for (const QString &storeId : childStoreIds) {
        STORE_ITEM_INFO child = branchInfo(storeId);
        child.onlineCount = child.deviceCount;
        child.hasChildren = qint16(StoreMgr::Instance()->GetStore(storeId)->childCount);
        children.push_back(child);
    }
    replaceChildren(branch, std::move(children));
    emit signalExpandStoreNode(indexOf(branch));
}

void JxModelStore::ResetModel()
{
    resetTree();
}

QModelIndex JxModelStore::GetModeIndexByStoreId(store_node *&node, const QString &storeId, int type) const
{
    return lookUp(node, type, storeId, "JxModelStore::GetModeIndexByStoreId");
}
