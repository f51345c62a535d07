/*
 * Helpers shared by the trees and lists of an organisation: they copy nodes out of a model, find
 * branch names and start requests. The loading ones run in the background with a guard taken
 * beforehand, and pass the model pointer along so that the answer can be matched to the tree that
 * asked. When loading a branch or its cameras fails, a notice is sent through Deliver().
 */
#include "StoreNodes.h"

#include "core/QvDataCore.h"
#include "core/managers/MgrNetStore.h"
#include "core/models/StoreTreeModel.h"
#include "devicetree/upcalls/MainWindow.h"
#include "records/StoreMgr.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
#include "widgets/notices/CommonUi.h"

#include <Quenby/Quenby.h>

#include <QAbstractItemView>
#include <QCoreApplication>
#include <QHelpEvent>
#include <QTimer>
#include <QToolTip>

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
    // The node itself is left out: for C below B below A the list is A, B, and it is empty for a
    // node without a parent.
    QStringList ids;
    for (const store_node *ancestor = node.parent; ancestor; ancestor = ancestor->parent)
        ids.prepend(ancestor->info.storeId);
    return ids;
}

QString fetchBranchName(const QString &storeId)
{
    const auto store = StoreMgr::Instance()->GetStore(storeId);
    if (store->name.isEmpty() && !storeId.isEmpty())
        QvDataCore::Instance()->GetMgrNetStore()->RequestBmsBranchInfo(storeId);
    // Read from the record obtained before the request, so it is the new name if the request
    // filled that record in, and empty otherwise.
    return store->name;
}

void showBranchTip(const QHelpEvent &event, const QAbstractItemView &view, const QRect &row, const QString &storeId)
{
    static RequestSeries tips;
    const RequestGuard guard(&view, tips);
    // The name is looked up anew on each call, so the second one finds what the request brought.
    // An empty text hides the tip; escaping keeps a name like A<B from being read as markup.
    const auto show = [=, viewport = view.viewport(), point = event.globalPos()] {
        const QString name = StoreMgr::Instance()->GetStore(storeId)->name;
        QToolTip::showText(point, name.isEmpty() ? name : "<nobr>" + name.toHtmlEscaped() + "</nobr>", viewport, row);
    };
    show();
    if (storeId.isEmpty() || !StoreMgr::Instance()->GetStore(storeId)->name.isEmpty())
        return;
    runInBackground([=, viewport = view.viewport()] {
        fetchBranchName(storeId);
        QvDataCore::Instance()->Deliver(guard, [=] {
            // The request may take a while, and the tip would be out of place once the cursor has
            // left the row.
            if (row.contains(viewport->mapFromGlobal(QCursor::pos())))
                show();
        });
    });
}

void noticeMissingResponse()
{
    ShowToast(ToastWarning,
              QCoreApplication::translate("StoreNodes", "The service does not respond. Please try again later."),
              mainwindow::widget(), 3);
}

void loadBranch(const QString &storeId, void *model, bool withCameras)
{
    runInBackground([=, guard = RequestGuard()] {
        QvDataCore *const core = QvDataCore::Instance();
        if (!core->RequestBmsStoreList(storeId, model, withCameras))
            core->Deliver(guard, noticeMissingResponse);
    });
}

void reloadCameras(const QString &storeId, void *model)
{
    runInBackground([=, guard = RequestGuard()] {
        QvDataCore *const core = QvDataCore::Instance();
        if (!core->loadStorageDeviceList(storeId, model))
            core->Deliver(guard, noticeMissingResponse);
    });
}

void loadRootBranch(StoreTreeModel *model)
{
    const RequestGuard guard(model, model->rootRequests);
    loadUntilDone(guard, [model] { return QvDataCore::Instance()->RequestStoreListRoot(model); });
}

void reloadAfterRemoval(const QObject *context, std::function<void()> reload)
{
    constexpr int delayMs = 200;
    QTimer::singleShot(delayMs, context, [reload = std::move(reload), guard = RequestGuard()] {
        if (guard.isWanted())
            reload();
    });
}

void followStaffPage(StoreTreeModel *model)
{
    const auto reload = [model](const QString &storeId) {
        // The branch to reload is the one the model names, which needn't be the one that changed;
        // an empty id means that nothing is reloaded.
        if (const QString listingId = model->branchListing(storeId); !listingId.isEmpty())
            loadBranch(listingId, model);
    };
    QObject::connect(JsBridgeInst(), &Quenby::signalChangeOrgName, model, reload);
    QObject::connect(JsBridgeInst(), &Quenby::signalDeleteOrg, model, reload);
}
