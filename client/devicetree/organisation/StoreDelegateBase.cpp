/*
 * Ties an organisation tree together: the delegate turns clicks into signals, the slots here ask
 * for data in the background, and the answers come back as signals of the data core that fill the
 * model. Answers meant for one tree are picked by comparing pObj with m_model, while renames,
 * removals and repaints act on every tree. Branches under way are kept in m_waiting, so that a
 * second click doesn't request the same one again. A branch without rows is opened when the model
 * reports it through signalExpandStoreNode.
 */
#include "StoreDelegateBase.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/models/ModelStore.h"
#include "core/requests/OrganisationTree.h"
#include "devicetree/organisation/DelegateStore.h"
#include "devicetree/organisation/StoreNodes.h"
#include "devicetree/rows/DeviceDrag.h"
#include "devicetree/rows/RowViews.h"
#include "devicetree/rows/WaitingRows.h"
#include "records/DeviceMgr.h"
#include "restmgr/tools/Background.h"

#include <Tervain/Logger.h>

#include <QCoreApplication>
#include <QHoverEvent>
#include <QScrollBar>

StoreDelegateBase::StoreDelegateBase(QWidget *parent)
    : QTreeView(parent)
    , m_delegate(new DelegateStore(this, true))
    , m_model(new ModelStore(this))
    , m_waiting(new WaitingRows(this))
{
    prepareRowTree(this);
    repaintOnPlayChange(this);
    // addRows() turns pixels into rows by dividing by one row's height, which needs all rows to be
    // equally high.
    setUniformRowHeights(true);
    setItemDelegate(m_delegate);
    setModel(m_model);
    // Only cameras can be dragged; for other rows the empty DraggedDevice is returned. The index
    // must belong to a row, since its node is dereferenced at once.
    enableDeviceDrag(this, [this](const QModelIndex &index, const QRect &row, QPoint) {
        const store_node &node = *store_node::of(index);
        const DEVICE_ITEM_INFO &device = node.info.device;
        return node.info.type == NODE_CAMERA
                   ? DraggedDevice{device.deviceId, device.name, grabRow(this, row, node.level)}
                   : DraggedDevice();
    });

    using Self = StoreDelegateBase;
    QvDataCore *const core = QvDataCore::Instance();
    connect(m_delegate, &DelegateStore::signalExpand, this, &Self::slotExpand);
    connect(m_delegate, &DelegateStore::signalGetDeviceList, this, &Self::slotGetDeviceList);
    connect(m_delegate, &DelegateStore::signalDeviceNodeDoubleCllick, this, &Self::signalDeviceNodeDoubleCllick);
    connect(m_delegate, &DelegateStore::signalStoreNodeDoubleClick, this, &Self::signalStoreNodeDoubleClick);
    connect(m_delegate, &DelegateStore::signalDevLabel, this, &Self::signalDevLabel);
    connect(m_delegate, &DelegateStore::signalStoreLabel, this, &Self::signalStoreLabel);
    connect(m_delegate, &DelegateStore::signalGetChildren, this, &Self::slotGetChildren);
    // The model is added because one receiver may serve several trees and must know whose index
    // this is.
    connect(m_delegate, &DelegateStore::signalMore, this,
            [this](const QModelIndex &index, QPoint point) { emit signalMore(index, point, m_model); });
    connect(m_delegate, &DelegateStore::signalSelectThis, core, &QvDataCore::slotStoreIdChange);
    connect(m_model, &ModelStore::signalExpandStoreNode, this, &Self::slotExpandTree);
    connect(core, &QvDataCore::signalGetBmsStoreRootItems, this, &Self::slotGetBmsStoreRootItems);
    connect(core, &QvDataCore::signalGetBmsStoreItems, this, &Self::slotGetBmsStoreItems);
    connect(core, &QvDataCore::signalGetBranchPage, this, &Self::slotGetBranchPage);
    connect(core, &QvDataCore::signalBranchLoading, this, &Self::slotBranchLoading);
    connect(core, &QvDataCore::signalGetDeviceOnlineCount, this, &Self::slotGetDeviceOnlineCount);
    connect(core, &QvDataCore::signalGetBranchCameraList, this, &Self::slotGetBranchCameraList);
    connect(core, &QvDataCore::signalUpdateStoreStatus, this, &Self::slotUpdateStoreStatus);
    connect(core, &QvDataCore::signalUpdateStoreTotals, this, &Self::slotUpdateStoreTotals);
    connect(core, &QvDataCore::signalSgRemoveDevice, this, &Self::slotSgRemoveDevice);
    connect(core, &QvDataCore::signalResetModel, this, &Self::slotResetModel);
    connect(core, &QvDataCore::signalUpdateDeviceName, this, &Self::slotUpdateDeviceName);
    connect(core, &QvDataCore::signalNotifySortRoleChange, this, &Self::slotNotifySortRoleChange);
    connect(core, &QvDataCore::signalNotifyStoreTreeLayoutChange, this, &Self::slotNotifyStoreTreeLayoutChange);
    connect(core, &QvDataCore::signalUpdateDeviceStatus, this, &Self::slotNotifyStoreTreeLayoutChange);
}

void StoreDelegateBase::selectForMenu(const QModelIndex &index)
{
    // A row that is partly visible must not move below the cursor.
    setAutoScroll(false);
    setCurrentIndex(index);
    setAutoScroll(true);
    QvDataCore::Instance()->slotStoreIdChange(detachedCopy(*store_node::of(index)));

    // The row below the cursor, which may be another one, would stay highlighted as long as the menu is open.
    QHoverEvent leave(QEvent::HoverLeave, {-1, -1}, {-1, -1});
    QCoreApplication::sendEvent(viewport(), &leave);
}

void StoreDelegateBase::slotExpandTree(QModelIndex aIndex)
{
    const store_node *node = store_node::of(aIndex);
    if (!node)
        return;
    Log::info("StoreDelegateBase::slotExpandTree", "{}, {}", node->info.storeId.toStdString(),
              node->info.name.toStdString());
    // Search results may show the branch twice. The current row is the one that was clicked.
    const store_node *current = store_node::of(currentIndex());
    // Type and id must both match, and without a current row the index passed in is used. If a
    // branch is shown in rows 2 and 5 and row 5 was clicked, row 5 opens even when aIndex names
    // row 2.
    const bool isSameBranch =
        current && current->info.type == node->info.type && current->info.storeId == node->info.storeId;
    expand(isSameBranch ? currentIndex() : aIndex);
}

void StoreDelegateBase::slotExpand(QModelIndex aIndex)
{
    toggleExpanded(this, aIndex);
}

void StoreDelegateBase::slotGetDeviceList(QString strStroeId)
{
    if (QvCore::Instance()->CheckNetworkConnected())
        reloadCameras(strStroeId, m_model);
}

// A click on an open branch only closes it. On a closed one, rows from an earlier load are shown
// at once and the branch is still requested again, which refreshes them; without rows, opening is
// left to slotExpandTree() when the model signals it.
void StoreDelegateBase::slotGetChildren(QModelIndex aIndex)
{
    if (isExpanded(aIndex))
        return collapse(aIndex);

    const store_node *branch = store_node::of(aIndex);
    if (!branch || branch->info.storeId.isEmpty()) // the heading of search results is no branch
        return;
    if (!branch->children.empty()) // what it has already
        expand(aIndex);
    // The entry is put in and taken out by slotBranchLoading(), so clicking again while a request
    // runs sends no second one.
    if (!m_waiting->contains(branch->info.storeId))
        loadBranch(branch->info.storeId, m_model);
}

void StoreDelegateBase::slotGetBmsStoreRootItems(QString strRootStoreId, void *pObj)
{
    if (pObj != m_model)
        return;
    // The root's row must exist before its id can be read from row 0; if the model is still empty,
    // nothing is loaded.
    m_model->AppendBmsRootItems(strRootStoreId);
    if (const store_node *root = store_node::of(m_model->index(0, 0)))
        loadBranch(root->info.storeId, m_model);
}

void StoreDelegateBase::slotGetBmsStoreItems(QString strStroeId, QVector<QString> vtStoreIds,
                                             QVector<QString> vtDeviceIds, bool bMore, void *pObj)
{
    if (pObj != m_model)
        return;
    // The number named is that of the cameras delivered: with 500 ids in vtDeviceIds the notice
    // says 500.
    if (bMore) {
        emit signalToastNotice(tr("too many devices in the organization, only %1 devices can be displayed at this "
                                  "level,If you need to view devices, please search for them.Thank you for your "
                                  "understanding")
                                   .arg(vtDeviceIds.size()));
    }
    addRows([&] { m_model->AppendBmsItems(strStroeId, vtStoreIds, vtDeviceIds, bMore); });
}

void StoreDelegateBase::slotGetBranchPage(QString strStroeId, QVector<QString> vtStoreIds, QVector<QString> vtDeviceIds,
                                          void *pObj)
{
    if (pObj == m_model)
        addRows([&] { m_model->appendPage(strStroeId, vtStoreIds, vtDeviceIds); });
}

// Branches above may still be loading: the row that the operator has clicked, or the topmost one, stays where it is.
void StoreDelegateBase::addRows(const std::function<void()> &add)
{
    // Without a current row its rectangle is empty, so the topmost row is taken. The index has to
    // be persistent because add() may insert rows above it and shift its row number.
    const bool isCurrentInView = viewport()->rect().intersects(visualRect(currentIndex()));
    const QPersistentModelIndex fixed = isCurrentInView ? currentIndex() : indexAt({0, 0});
    const int top = visualRect(fixed).top();
    add();
    // The scroll bar is moved in rows, hence the division: a row 30 pixels high that went from 60
    // to 150 raises the value by (150 - 60) / 30 = 3. If the row is gone, its rectangle is invalid
    // and nothing is scrolled.
    if (const QRect moved = visualRect(fixed); moved.isValid())
        verticalScrollBar()->setValue(verticalScrollBar()->value() + (moved.top() - top) / moved.height());
}

void StoreDelegateBase::slotBranchLoading(QString strStroeId, bool isLoading, void *pObj)
{
    if (pObj == m_model)
        isLoading ? m_waiting->add(strStroeId) : m_waiting->remove(strStroeId);
}

void StoreDelegateBase::paintEvent(QPaintEvent *event)
{
    QTreeView::paintEvent(event);
    m_waiting->paintEmptyView();
}

void StoreDelegateBase::slotGetDeviceOnlineCount(QString strStoreId, QString strMsg, void *pObj)
{
    // Null is accepted too: counts without an asking model are for every tree.
    if (!pObj || pObj == m_model)
        m_model->UpdateDeviceOnlineCount(strStoreId, strMsg);
}

void StoreDelegateBase::slotGetBranchCameraList(QString strStroeId, QVector<QString> vtDeviceIds, void *pObj,
                                                bool bMore)
{
    if (pObj == m_model)
        m_model->AppendBmsBranchCameraList(strStroeId, vtDeviceIds, bMore);
}

void StoreDelegateBase::slotUpdateStoreStatus(QString strStroeId, void *pObj)
{
    if (pObj == m_model)
        m_model->UpdateStoreStatus(strStroeId);
}

void StoreDelegateBase::slotSgRemoveDevice(QString strDeviceId, void *pObj)
{
    // The row goes at once in every tree, whoever asked. The branch id is read now and captured,
    // so the delayed step doesn't depend on the camera's record.
    m_model->removeDevice(strDeviceId);
    const QString branchId = DeviceMgr::Instance()->GetDevice(strDeviceId)->getBranchId();
    reloadAfterRemoval(this, [this, branchId, pObj] {
        // Only the tree that asked reloads the branch's rows, while the totals below are refreshed
        // in each plain tree that has a root.
        if (pObj == m_model)
            loadBranch(branchId, m_model);
        // The trees of editors load anew when they open, and a search is repeated.
        const store_node *const root = store_node::of(m_model->index(0, 0));
        if (m_model->modelType() != ModelStore::PlainTree || !root || root->info.storeId.isEmpty())
            return;
        // The ids are collected while the lambda is built, on this thread, so the worker has its
        // own list and needn't walk nodes that may change meanwhile.
        runInBackground(
            [ids = m_model->branchesCounting(branchId), model = m_model] { organisationtree::loadTotals(ids, model); });
    });
}

void StoreDelegateBase::slotUpdateStoreTotals(QString strStoreId, void *pObj)
{
    if (pObj == m_model)
        m_model->updateTotals(strStoreId);
}

void StoreDelegateBase::slotResetModel(void *pObj)
{
    // Null means every tree; a model means only its own.
    if (pObj && pObj != m_model)
        return;
    m_model->clearModel();
    m_waiting->clear(); // nobody tells the end of a request that a sign-out has ended
}

void StoreDelegateBase::slotUpdateDeviceName(QString strDeviceId, QString strDeviceName)
{
    m_model->updateDeviceName(strDeviceId, strDeviceName);
}

void StoreDelegateBase::slotNotifySortRoleChange()
{
    m_model->notifySortRoleChange();
    viewport()->update();
}

void StoreDelegateBase::slotNotifyStoreTreeLayoutChange()
{
    viewport()->update();
}
