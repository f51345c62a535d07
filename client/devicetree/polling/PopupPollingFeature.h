#pragma once

#include "core/models/TreeNodes.h"
#include "devicetree/menus/PanelMenu.h"

#include <QPointer>

class ModelPollingTask;

// The context menu of a polling task: start it, with all or only its online cameras; edit it; delete it.
class PopupPollingFeature : public PanelMenu
{
    Q_OBJECT

public:
    enum PollingFeatureMenuType { PollAll, Modify, Delete, PollOnline };

    explicit PopupPollingFeature(QWidget *parent = nullptr);

    // A task of a ModelPollingTask.
    void setModelIndex(const QModelIndex &index);

signals:
    void closeParentWidget();

public slots:
    void slotPolling(PollingFeatureMenuType type);
    void slotPollingInGroup() { slotPolling(PollAll); }
    void slotOnlinePolling() { slotPolling(PollOnline); }
    void slotDeletePolling();
    void slotModifyPoll();
    void slotUpdatePollState(bool bEnable) { m_isWallSettled = bEnable; }

private:
    // Null when a refresh of the list has removed it.
    const polling_node *findTask(const QString &taskId) const;

    QPointer<const ModelPollingTask> m_model;
    polling_node m_task;         // a copy, as a refresh of the list drops the cameras
    bool m_isWallSettled = true; // false while a plan switches its cameras
};
