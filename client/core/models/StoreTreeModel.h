#pragma once

#include "core/models/ModelTree.h"
#include "restmgr/RequestGuard.h"

// What the two organisation trees share: the root, the look-up of branches and the tool tips.
class StoreTreeModel : public ModelTree<store_node>
{
public:
    using ModelTree::ModelTree;

    QVariant data(const QModelIndex &index, int role = Qt::DisplayRole) const override;

    // The branch among whose rows this one is: its parent, or the root itself. Empty when the tree does not have it.
    QString branchListing(const QString &storeId) const;

    RequestSeries rootRequests; // each empties the tree when it succeeds

protected:
    Key keyOf(const store_node &node) const override;

    // A branch row with the name and device counts that the store registry has for it.
    static STORE_ITEM_INFO branchInfo(const QString &storeId);
    static STORE_ITEM_INFO rootInfo(const QString &storeId);

    // For a branch that has been loaded again, and may have been renamed. The registry may lack the name of a search
    // result.
    static void takePresentName(STORE_ITEM_INFO &branch);

    // `id` is the device id for a camera, else the store id. `function` names the caller in the log.
    QModelIndex lookUp(store_node *&node, int type, const QString &id, const char *function) const;
};
