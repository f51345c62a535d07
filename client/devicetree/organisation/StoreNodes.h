#pragma once

#include "core/models/TreeNodes.h"

#include <QStringList>

#include <functional>

class QAbstractItemView;
class QHelpEvent;
class QRect;
class StoreTreeModel;

// A copy without parent and children, which stays valid whatever happens to the model.
store_node detachedCopy(const store_node &node);

// Root first.
QStringList ancestorIds(const store_node &node);

// Blocks for a request when the branch has not been loaded yet.
QString fetchBranchName(const QString &storeId);

// The tool tip of a camera in a list that doesn't show its branch, since cameras of different branches may have the
// same name. `row` is in viewport coordinates. A branch that has not been loaded yet is requested first.
void showBranchTip(const QHelpEvent &event, const QAbstractItemView &view, const QRect &row, const QString &storeId);

// Tells the operator that a request has failed.
void noticeMissingResponse();

// Requests a branch's child branches, and its cameras and online counts if wanted, in the background.
void loadBranch(const QString &storeId, void *model, bool withCameras = true);
void reloadCameras(const QString &storeId, void *model); // of a branch that is loaded
void loadRootBranch(StoreTreeModel *model);              // repeated until it succeeds

// The service still lists a camera for a moment after it has accepted the removal. This calls `reload` afterwards,
// unless `context` is gone or the user has signed out.
void reloadAfterRemoval(const QObject *context, std::function<void()> reload);

// Updates the tree when the staff page renames or deletes a branch.
void followStaffPage(StoreTreeModel *model);
