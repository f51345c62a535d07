#include "core/models/StoreTreeModel.h"

#include "records/StoreMgr.h"

#include <Tervain/Logger.h>

#include <QTextDocument>

QVariant StoreTreeModel::data(const QModelIndex &index, int role) const
{
    if (!index.isValid() || role != Qt::ToolTipRole)
        return {};
    const STORE_ITEM_INFO &info = store_node::of(index)->info;
    const QString &name = info.type == NODE_CAMERA ? info.device.name : info.name;
    return Qt::mightBeRichText(name) ? Qt::convertFromPlainText(name) : name;
}

QString StoreTreeModel::branchListing(const QString &storeId) const
{
    const store_node *const branch = findNode({NODE_BRANCH, storeId});
    return !branch ? QString() : branch->parent ? branch->parent->info.storeId : storeId;
}

StoreTreeModel::Key StoreTreeModel::keyOf(const store_node &node) const
{
    return {node.info.type, node.info.type == NODE_CAMERA ? node.info.device.deviceId : node.info.storeId};
}

STORE_ITEM_INFO StoreTreeModel::branchInfo(const QString &storeId)
{
    const QSharedPointer<StoreInfo> store = StoreMgr::Instance()->GetStore(storeId);
    STORE_ITEM_INFO info;
    info.storeId = storeId;
    info.name = store->name;
    info.deviceCount = int(store->deviceCount);
    info.onlineCount = store->onlineCount;
    return info;
}

STORE_ITEM_INFO StoreTreeModel::rootInfo(const QString &storeId)
{
    STORE_ITEM_INFO info = branchInfo(storeId);
    info.hasChildren = StoreMgr::Instance()->GetStore(storeId)->childCount != 0;
    return info;
}

void StoreTreeModel::takePresentName(STORE_ITEM_INFO &branch)
{
    if (const QString name = StoreMgr::Instance()->GetStore(branch.storeId)->name; !name.isEmpty())
        branch.name = name;
}

QModelIndex StoreTreeModel::lookUp(store_node *&node, int type, const QString &id, const char *function) const
{
    if (rowCount() == 0)
        Log::error(function, "{} item is empty, StoreId is {}", __LINE__, id.toStdString());
    return findIndex(node, {type, id});
}
