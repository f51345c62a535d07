/*
 * Shows the polling tasks as a tree and loads the cameras of a task when its row is opened or its
 * menu is asked for. Requests run in the background and return little more than success or
 * failure; the data itself arrives through signals of the data core, whose slots fill the model.
 * The last list received is kept, so that a refresh can tell whether a reload is needed. A reload
 * may invalidate indexes, so the menu remembers its task by id and looks it up again.
 */
#include "WgtPollingTask.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/managers/PollTaskCameras.h"
#include "core/models/ModelPollingTask.h"
#include "core/queue/UsageRecording.h"
#include "devicetree/organisation/StoreNodes.h"
#include "devicetree/polling/DelegatePollingTask.h"
#include "devicetree/polling/FmNoItems.h"
#include "devicetree/polling/PopupPollingFeature.h"
#include "devicetree/polling/RunningPlan.h"
#include "devicetree/rows/DeviceDrag.h"
#include "devicetree/rows/RowViews.h"
#include "devicetree/rows/WaitingRows.h"
#include "devicetree/upcalls/MainWindow.h"
#include "globals/UsageEvents.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
#include "widgets/FormParts.h"

#include <QLabel>
#include <QTreeView>

namespace {

const char noticeStyle[] = R"(
#widget { background: #FFF8EE; border: 1px solid #FFCC96; border-radius: 2px; }
#label { border-image: url(:/VideoPolling/Assets/Image/VideoPolling/icon_jg.svg); }
#noticeLabel { font-size: 12px; color: #3D5266; }
)";

// Until the first list has come, nobody knows whether there are tasks.
class TaskTree : public QTreeView
{
public:
    using QTreeView::QTreeView;

protected:
    // The rows are painted first and the empty view over them. The page's constructor creates the
    // WaitingRows with the tree as its parent, which is how it is found here, and it has to exist
    // before the first paint.
    void paintEvent(QPaintEvent *event) override
    {
        QTreeView::paintEvent(event);
        findChild<WaitingRows *>()->paintEmptyView();
    }
};

} // namespace

// The members are initialised in the order of their declaration, so the tree exists when the
// waiting rows are attached to it.
WgtPollingTask::WgtPollingTask(QWidget *parent)
    : QWidget(parent)
    , m_tree(form::named<TaskTree>("treeView_PollingTask", this))
    , m_model(new ModelPollingTask(this))
    , m_waiting(new WaitingRows(m_tree))
    , m_menu(form::named<WgtPopup<PopupPollingFeature>>("pollingMenu", this, 5))
    , m_placeholder(new FmNoItems(this))
{
    prepareRowTree(m_tree);
    repaintOnPlayChange(m_tree);
    // Lets the view measure one row instead of all, which holds as long as the delegate gives them
    // the same height.
    m_tree->setUniformRowHeights(true);
    m_tree->setItemDelegate(new DelegatePollingTask(this));
    m_tree->setModel(m_model);
    // A row that is not a device yields an empty DraggedDevice, so tasks cannot be dragged.
    enableDeviceDrag(m_tree, [this](const QModelIndex &index, const QRect &row, QPoint) {
        const polling_node &node = *polling_node::of(index);
        if (node.info.kind != ROW_DEVICE)
            return DraggedDevice();
        const QString name = DeviceMgr::Instance()->GetDevice(node.info.deviceId)->getDeviceName();
        return DraggedDevice{node.info.deviceId, name, grabRow(m_tree, row, node.level)};
    });

    auto *noticeRow = form::row(nullptr, 0, {16, 0, 16, 0});
    noticeRow->addWidget(makeNotice());
    auto *column = form::column(this, 0, {0, 9, 0, 12});
    column->addWidget(m_tree, 1);
    column->addLayout(noticeRow);

    m_placeholder->setTexts(tr("You haven't configured a Loop plan yet!"), tr("Add polling"));
    // The placeholder is in no layout and covers the tree, so it needs to be on top, and
    // resizeEvent has to size it.
    m_placeholder->raise();
    m_placeholder->hide();
    // Comes last, since it needs the delegate that has been set on the tree.
    connectSignals();
}

QWidget *WgtPollingTask::makeNotice()
{
    auto *notice = form::named<QFrame>("widget", this);
    notice->setStyleSheet(noticeStyle);
    notice->setMinimumHeight(40);
    auto *icon = form::named<QLabel>("label", notice);
    icon->setFixedSize(20, 20);
    auto *text = form::named<QLabel>("noticeLabel",
                                     tr("Sensor and non mobile channel equipment rounds are not supported."), notice);
    text->setWordWrap(true);

    auto *row = form::row(notice, 8, {10, 2, 5, 2});
    row->addWidget(icon);
    row->addWidget(text, 1);
    return notice;
}

void WgtPollingTask::connectSignals()
{
    using Self = WgtPollingTask;
    // The cast holds because the constructor has installed this very type.
    const auto *delegate = static_cast<DelegatePollingTask *>(m_tree->itemDelegate());
    connect(m_model, &ModelPollingTask::signalExpandPollingNode, m_tree, &QTreeView::expand);
    connect(delegate, &DelegatePollingTask::signalExpand, m_tree,
            [this](const QModelIndex &index) { toggleExpanded(m_tree, index); });
    connect(delegate, &DelegatePollingTask::signalGetChildren, this, &Self::slotGetPoll);
    connect(delegate, &DelegatePollingTask::signalMore, this, &Self::slotShowFeature);
    connect(delegate, &DelegatePollingTask::signalAddPoll, this, &Self::slotAddPoll);
    connect(delegate, &DelegatePollingTask::signalDeviceNodeDoubleCllick, this, &Self::signalDeviceNodeDoubleCllick);
    connect(m_placeholder, &FmNoItems::signalAddAction, this, &Self::slotAddPoll);
    connect(QvCore::Instance(), &QvCore::signalLogout, m_menu, &QWidget::close);

    const QvDataCore *core = QvDataCore::Instance();
    connect(core, &QvDataCore::signalLoginFinish, this, [this] {
        // The empty id stands for the list itself, as opposed to the id of a task whose cameras
        // are awaited.
        m_waiting->add({});
        reloadPollTasks();
    });
    // The flag that the signal carries shows or hides the placeholder directly.
    connect(core, &QvDataCore::signalGetPollTask, m_placeholder, &QWidget::setVisible);
    connect(core, &QvDataCore::signalResetPollModel, this, &Self::slotResetPollModel);
    connect(core, &QvDataCore::signalGetPollSetting, this, &Self::slotGetPollSetting);
    connect(core, &QvDataCore::signalGetPollSettingInfo, this, &Self::slotGetPollSettingInfo);
    connect(core, &QvDataCore::signalDelPollSetting, this, &Self::slotDelPollSetting);
    connect(core, &QvDataCore::signalUpdateDeviceStatus, this, &Self::slotUpdateDeviceStatus);
    connect(core, &QvDataCore::signalUpdateDeviceName, m_model, &ModelPollingTask::updateDeviceName);
}

void WgtPollingTask::resizeEvent(QResizeEvent *)
{
    m_placeholder->resize(size());
}

void WgtPollingTask::refresh()
{
    // The guard is made here, before the work moves to the background, and is asked again when the
    // answer is delivered.
    runInBackground([this, guard = RequestGuard(this)] {
        const QJsonObject list = BmsNetClient::fetchPollingList();
        // Without an answer the page keeps the list it has.
        if (list.isEmpty())
            return;
        // The comparison with m_tasks is part of the delivered function, so the background work
        // does not touch the page's members. Equal lists cause no reload, which would close the
        // open tasks.
        QvDataCore::Instance()->Deliver(guard, [this, tasks = GetJsonArray(list, "resultList")] {
            if (tasks != m_tasks)
                reloadPollTasks();
        });
    });
}

void WgtPollingTask::slotGetPoll(QModelIndex aIndex)
{
    if (m_tree->isExpanded(aIndex))
        return m_tree->collapse(aIndex);

    // The row opens when its children arrive.
    const polling_node *node = polling_node::of(aIndex);
    // The top row stands for the list as a whole, so opening it loads the tasks again.
    if (node->level == 0)
        return reloadPollTasks();
    const QString taskId = node->info.id;
    // A further click on a row that is still loading sends no second request.
    if (m_waiting->contains(taskId))
        return;
    m_waiting->add(taskId);
    runInBackground([this, taskId, guard = RequestGuard(this)] {
        // Zero means success. The cameras are not returned here but reach the model through
        // slotGetPollSettingInfo.
        const bool isLoaded = QvDataCore::Instance()->RequestPollGetPollSettingInfo(taskId) == 0;
        // The mark is removed after a failure too, otherwise the check above would ignore further
        // clicks on this row.
        QvDataCore::Instance()->Deliver(guard, [=] {
            m_waiting->remove(taskId);
            if (!isLoaded)
                noticeMissingResponse();
        });
    });
}

void WgtPollingTask::slotShowFeature(QModelIndex aIndex, QPoint point)
{
    const polling_node *task = polling_node::of(aIndex);
    if (!task)
        return;

    // Each time: the plan may have been changed elsewhere since, and other cameras may be online.
    const RequestGuard guard(this, m_menuRequests);
    // The index may not outlive a reload of the list, the id does.
    const QString taskId = m_menuTaskId = task->info.id;
    m_menu->content()->setModelIndex(aIndex);
    // By the time this returns, another menu may have been asked for or the task removed from the
    // list. The menu opens if neither has happened.
    sendMenuRequests(guard, {menuTaskRequest(guard)});
    if (guard.isWanted() && menuTask().isValid())
        m_menu->content()->popUp(mapToGlobal(point) + QPoint(5, 0));
}

QModelIndex WgtPollingTask::menuTask() const
{
    polling_node *task = nullptr;
    // The node is of no interest here, the lookup just requires a place for it.
    return m_model->GetModeIndexById(task, m_menuTaskId);
}

// A request has two steps: the outer function asks the service and may run in the background, and
// the function it returns updates the page and is left to the caller to run. The id is copied now,
// so a later menu cannot change which task is asked for.
MenuRequest WgtPollingTask::menuTaskRequest(const RequestGuard &guard)
{
    return [this, guard, taskId = m_menuTaskId] {
        const bool isLoaded = QvDataCore::Instance()->RequestPollGetPollSettingInfo(taskId) == 0;
        return [=] { isLoaded ? showMenuTask(guard) : reportMissingCameras(); };
    };
}

void WgtPollingTask::showMenuTask(const RequestGuard &guard)
{
    const QModelIndex index = menuTask();
    if (!index.isValid())
        return;
    // Set again, because a reload during the request may have replaced the node behind the former
    // index.
    m_menu->content()->setModelIndex(index);
    const polling_node *task = polling_node::of(index);
    // A task that claims four cameras but has no children is asked for once more. One with a count
    // of 0 is complete as it stands, so this does not repeat for it.
    if (task->children.empty() && task->info.cameraCount > 0) { // the list was loaded again meanwhile, without cameras
        // The request is created here, while m_menuTaskId can be read, and its first step then
        // runs in the background. The step it returns is what gets delivered.
        runInBackground(
            [guard, request = menuTaskRequest(guard)] { QvDataCore::Instance()->Deliver(guard, request()); });
    }
}

void WgtPollingTask::reportMissingCameras()
{
    // Works in the background, so the check below still sees the rows as they are now.
    refresh(); // somebody else may have deleted the task
    const polling_node *task = polling_node::of(menuTask());
    if (task && task->children.empty()) // otherwise the plan starts with the cameras that it had before
        noticeMissingResponse();
}

void WgtPollingTask::slotAddPoll()
{
    // Recorded before the question, so it counts even if the user decides to keep the running
    // plan.
    RecordEventAspect::Before(g_usageEvents.pc_inspect_add);
    if (stopRunningPlan(tr("Warn"), tr("Whether to stop the current Loop plan and configure a new one?")))
        mainwindow::addPollingTask();
}

void WgtPollingTask::slotResetPollModel()
{
    // Forgetting the list makes the next refresh load again as soon as the service reports a task.
    m_tasks = {};
    m_waiting->clear();
    m_model->resetModel();
    m_placeholder->hide();
}

void WgtPollingTask::slotDelPollSetting(QString strId, void *)
{
    m_model->delPollSetting(strId);
    // Appears when the last task has been deleted.
    m_placeholder->setVisible(m_model->isEmpty());
}

void WgtPollingTask::slotGetPollSetting(QJsonArray resultList, void *pObj)
{
    // An answer without a receiver is for everyone, one that names another model is not for this
    // page.
    if (pObj && pObj != m_model)
        return;
    // Kept just as received, since refresh compares it with the next answer as a whole.
    m_tasks = resultList;
    m_model->setPollSettings(resultList);
    // An open menu must not go on offering actions for a task that has left the list.
    if (!menuTask().isValid())
        m_menu->close();
}

void WgtPollingTask::slotGetPollSettingInfo(QString strId, QStringList devIdList, void *)
{
    m_model->setPollSettingInfo(strId, devIdList);
}

void WgtPollingTask::slotUpdateDeviceStatus()
{
    // No rows come or go with a status, so painting the visible ones again is enough.
    m_tree->viewport()->update();
}
