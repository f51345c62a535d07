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

void rememberOpenBranch(const store_node &branch)
{
    QStringList ancestors;
    for (const store_node *node = branch.parent; node; node = node->parent)
        ancestors.prepend(node->info.storeId);

    QvDataCore *const core = QvDataCore::GetInstance();
    if (!ancestors.contains(QString()) && ancestors.value(0) == core->GetManagerOrgId())
        core->AddStoreExpandPath(branch.info.storeId, ancestors);
}

void loadBranch(const QString &storeId, void *model, bool withCameras)
{
    runInBackground([=] { QvDataCore::GetInstance()->RequestBmsStoreList(storeId, model, withCameras); });
}

void loadRootBranch(void *model)
{
    runInBackground([model] { QvDataCore::GetInstance()->RequestStoreListRoot(model); });
}
