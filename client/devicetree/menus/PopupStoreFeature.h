#pragma once

#include "core/models/TreeNodes.h"
#include "devicetree/menus/PanelMenu.h"
#include "restmgr/RequestGuard.h"

#include <QFuture>
#include <QVector>

#include <memory>
#include <optional>

class ModelStore;

// The context menu of a branch in the organisation trees.
class PopupStoreFeature : public PanelMenu
{
    Q_OBJECT

public:
    enum Entry { Reload, Coordinates, Sort, Labels, OneKeyPoll, WifiProvisioning };

    explicit PopupStoreFeature(QWidget *parent = nullptr);

    // The level of `copy` decides the entries. An owner whose `model` is no ModelStore must hide OneKeyPoll afterwards.
    void setData(const store_node &copy, void *model);

signals:
    void signalShowDeviceSortFeature(bool bShow);

public slots:
    void SwitchOrgMenu() { showTreeEntries(true); }
    void SwitchMapMenu() { showTreeEntries(false); }

private:
    struct PollingTask
    {
        QString id;
        int interval = 0; // seconds
        int cameraCount = 0;
    };

    void buildMenu();
    void showTreeEntries(bool show);
    void reload();

    // Polling the branch's own cameras, in PopupStoreFeature_polling.cpp. The plan starts with the cameras that are
    // known; meanwhile a worker loads the others and keeps all of them as a task. What runs goes on until then.
    class BranchPlan;
    void onOneKeyPoll();
    void checkBranch(const STORE_ITEM_INFO &branch, ModelStore *model); // loads it before anything ends for its plan
    void pollBranch(const STORE_ITEM_INFO &branch, ModelStore *model);
    void finishPlan(const std::shared_ptr<BranchPlan> &plan, const std::optional<PollingTask> &task);

    // On the worker. The first is false when the tasks could not be listed. Without a task of that name, `task` becomes
    // empty.
    static bool getPollingTaskByName(const QString &name, std::optional<PollingTask> &task);
    static QVector<QString> getPollingTaskMacs(const QString &taskId); // empty when they could not all be read
    static bool addPollingTask(const QStringList &deviceIds, const QString &name, const QString &replacedTaskId,
                               const RequestGuard &guard);

    static void startStorePolling(const QVector<QString> &deviceIds);

    STORE_ITEM_INFO m_branch;
    void *m_model = nullptr;
    bool m_isStartingPoll = false;
    RequestSeries m_checks, m_polls;
    QFuture<void> m_saving; // of the last plan
};
