#include "StoreNodes.h"

#include "core/QvDataCore.h"
#include "devicetree/Background.h"

store_node detachedCopy(const store_node &node)
{
    store_node copy(node.info);
    copy.row = node.row;
    copy.position = node.position;
    copy.level = node.level;
    return copy;
}

QStringList ancestorIds(const store_node &node)
{
    QStringList ids;
    for (const store_node *ancestor = node.parent; ancestor; ancestor = ancestor->parent)
        ids.prepend(ancestor->info.storeId);
    return ids;
}

void rememberOpenBranch(const QString &storeId, const QStringList &ancestors)
{
    QvDataCore *const core = QvDataCore::GetInstance();
    if (!ancestors.contains(QString()) && ancestors.value(0) == core->GetManagerOrgId())
        core->AddStoreExpandPath(storeId, ancestors);
}

void loadBranch(const QString &storeId, void *model, bool withCameras)
{
    runInBackground([=] { QvDataCore::GetInstance()->RequestBmsStoreList(storeId, model, withCameras); });
}

void loadRootBranch(void *model)
{
    runInBackground([model] { QvDataCore::GetInstance()->RequestStoreListRoot(model); });
}
