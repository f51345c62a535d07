/*
 * Finds rows of the device trees by id, turns them into spots to click and toggles branches that
 * way. The index is looked up anew at each step rather than kept, because a model that loads or
 * moves rows can make an old one invalid.
 */
#include "support/DeviceTree.h"

#include <core/models/ModelPollingTask.h>
#include <core/models/ModelStore.h>

#include <QTreeView>

namespace tour {

QModelIndex findRow(const QAbstractItemModel *model, const QString &id)
{
    if (const auto *polling = qobject_cast<const ModelPollingTask *>(model)) {
        polling_node *task = nullptr;
        return polling->GetModeIndexById(task, id);
    }
    // Unchecked: any model other than ModelPollingTask must be a ModelStore.
    const auto *stores = static_cast<const ModelStore *>(model);
    store_node *node = nullptr;
    // The id decides the kind of search: WW12 is looked up as a device, 12 as a store.
    return id.startsWith("WW") || id.contains("xxS_") ? stores->GetModeIndexByDeviceId(node, id)
                                                      : stores->GetModeIndexByStoreId(node, id, NODE_BRANCH);
}

Spot row(User &user, const char *name, const QString &id, int x)
{
    const QTreeView *view = user.withWidget<QTreeView>(name, [](QTreeView &found) { return &found; });
    // The rectangle is invalid for a missing row and for one inside a closed branch, so the wait
    // covers both.
    const auto place = [=] { return view->visualRect(findRow(view->model(), id)); };
    user.waitUntil(id + " has a row", [=] { return place().isValid(); });
    const QRect rect = inGui(place);
    // In a row 300 wide, an x of -20 gives 280.
    return {name, QPoint(x < 0 ? rect.width() + x : x, rect.center().y() + 2)};
}

void openBranches(User &user, const char *name, const QStringList &ids)
{
    const QTreeView *view = user.withWidget<QTreeView>(name, [](QTreeView &found) { return &found; });
    for (const QString &id : ids) {
        const auto isOpen = [=] { return view->isExpanded(findRow(view->model(), id)); };
        // The click toggles, so a branch that is open gets closed. A parent has to come before its
        // children in ids, since row() waits until each one is shown.
        const bool wasOpen = inGui(isOpen);
        user.click(row(user, name, id));
        // Its rows move those below, which may be clicked next.
        user.waitUntil(id + (wasOpen ? " is closed" : " is open"), [=] { return isOpen() != wasOpen; });
    }
}

} // namespace tour
