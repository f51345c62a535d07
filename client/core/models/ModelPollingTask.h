#pragma once

#include "core/models/ModelTree.h"

#include <QJsonArray>
#include <QStringList>

// The polling tasks: the user's organisation at the top, its tasks below it, and a task's cameras once they are loaded.
class ModelPollingTask : public ModelTree<polling_node>
{
    Q_OBJECT

public:
    using ModelTree::ModelTree;

    void resetModel();

    // Replaces the tasks by the service's task objects.
    void setPollSettings(const QJsonArray &tasks);

    // Replaces the cameras of a task, up to the device display limit.
    void setPollSettingInfo(const QString &taskId, const QStringList &deviceIds);

    void delPollSetting(const QString &taskId);
    void updateDeviceName(const QString &deviceId, const QString &name);

    // True when there is no task.
    bool isEmpty() const;

    // The top-level node, and a task. `node` is only written when the index is valid.
    QModelIndex GetModeIndexByStoreId(polling_node *&node, const QString &storeId) const;
    QModelIndex GetModeIndexById(polling_node *&node, const QString &taskId) const;

signals:
    void signalExpandPollingNode(QModelIndex aIndex);

private:
    Key keyOf(const polling_node &node) const override;
};
