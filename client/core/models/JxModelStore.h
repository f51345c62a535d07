#pragma once

#include "core/models/StoreTreeModel.h"

// The organisation's branches without their cameras, for the pop-up that selects a branch.
class JxModelStore : public StoreTreeModel
{
    Q_OBJECT

public:
    using StoreTreeModel::StoreTreeModel;

    // Replaces the whole tree by this root.
    void AppendBmsRootItems(const QString &storeId);

    // Replaces the child branches of a branch.
    void AppendBmsItems(const QString &parentStoreId, const QVector<QString> &childStoreIds);

    void ResetModel();

    QModelIndex GetModeIndexByStoreId(store_node *&node, const QString &storeId, int type) const;

signals:
    void signalExpandStoreNode(QModelIndex aIndex);
};
