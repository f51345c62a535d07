/*
 * A tree view that ties the followed cameras' model and delegate to the requests of QvDataCore.
 * Login, a reset of the device list and a click on an empty group all lead to load(), which
 * requests the list with the model as a tag. The answer comes back as a signal, and the slot
 * passes it to the model only if the tag matches. The delegate's signals then expand groups,
 * switch the view mode or play a camera.
 */
#include "FollowDelegateBase.h"

#include "cloudapi/schema/BmsStarApi.pb.h"
#include "core/QvDataCore.h"
#include "core/models/ModelFollow.h"
#include "devicetree/follow/DelegateFollow.h"
#include "devicetree/rows/RowViews.h"
#include "devicetree/rows/WaitingRows.h"
#include "devicetree/upcalls/MainWindow.h"
#include "restmgr/tools/Background.h"

FollowDelegateBase::FollowDelegateBase(QWidget *parent)
    : QTreeView(parent)
    , m_pDelegate(new DelegateFollow(this))
    , m_pModel(new ModelFollow(this))
    , m_waiting(new WaitingRows(this))
{
    prepareRowTree(this);
    repaintOnPlayChange(this);
    setVerticalScrollMode(ScrollPerPixel);
    setItemDelegate(m_pDelegate);
    setModel(m_pModel);
    enableDeviceDrag(this, [this](const QModelIndex &index, const QRect &row, QPoint) {
        return DelegateFollow::deviceToDrag(this, index, row);
    });
    _initConnects();
}

void FollowDelegateBase::_initConnects()
{
    using Self = FollowDelegateBase;
    const QvDataCore *core = QvDataCore::Instance();
    connect(core, &QvDataCore::signalLoginFinish, this, [this] { load(true); });
    connect(core, &QvDataCore::signalResetSgDevList, this, [this] { load(false); });
    connect(core, &QvDataCore::signalGetGroupDeviceList, this, &Self::slotGetGroupDeviceList);
    connect(core, &QvDataCore::signalUpdateThumbnail, this, &Self::slotUpdateThumbnail);
    connect(core, &QvDataCore::signalUpdateDeviceName, m_pModel, &ModelFollow::updateDeviceName);
    connect(core, &QvDataCore::signalResetModel, this, &Self::slotResetModel);

    connect(m_pModel, &ModelFollow::signalExpandFollowNode, this, &QTreeView::expand);
    connect(m_pDelegate, &DelegateFollow::signalExpand, this, &Self::slotExpand);
    connect(m_pDelegate, &DelegateFollow::signalGetChildren, this, &Self::slotGetChildren);
    // The delegate has already flipped the mode in the node, so the model only has to refresh it.
    connect(m_pDelegate, &DelegateFollow::signalChangeViewMode, m_pModel, &ModelFollow::RefreshNode);
    connect(m_pDelegate, &DelegateFollow::signalPlayDevice, this,
            [](const QModelIndex &index) { mainwindow::playDevice(follow_node::of(index)->info.deviceId); });
}

void FollowDelegateBase::load(bool refreshDevices)
{
    // Stays set until an answer arrives: if load(false) follows load(true) before that, the new
    // request still refreshes the devices.
    m_refreshesDevices |= refreshDevices;
    // The empty id marks the whole list as waiting; DelegateFollow looks for the same id when it
    // paints a group.
    m_waiting->add({});
    const RequestGuard guard(this, m_loads);
    // The flag is copied into the lambda, so a later change to the member doesn't alter a load
    // that is under way.
    loadUntilDone(guard, [=, refreshDevices = m_refreshesDevices] {
        QvDataCore *const core = QvDataCore::Instance();
        // The model passed here comes back as pObj in the answer. The wait is ended below whether
        // or not the request succeeded.
        const bool isLoaded = core->RequestSgDevList(refreshDevices, {}, m_pModel);
        core->Deliver(guard, [this] { m_waiting->clear(); }); // also ends the wait for the requests before this one
        return isLoaded;
    });
}

void FollowDelegateBase::paintEvent(QPaintEvent *event)
{
    // The rows come first, so that the waiting display is drawn over the finished view.
    QTreeView::paintEvent(event);
    m_waiting->paintEmptyView();
}

void FollowDelegateBase::slotExpand(QModelIndex aIndex)
{
    toggleExpanded(this, aIndex);
}

// Loads the whole list, not just the children of this group, and without asking for a refresh of
// the devices.
void FollowDelegateBase::slotGetChildren(QModelIndex aIndex)
{
    if (isExpanded(aIndex))
        collapse(aIndex);
    else
        load(false);
}

void FollowDelegateBase::slotResetModel(void *pObj)
{
    // Null means a reset for every model, so only another model's tag is turned away.
    if (pObj && pObj != m_pModel)
        return;
    m_pModel->ResetModel();
    m_waiting->clear();
}

void FollowDelegateBase::slotGetGroupDeviceList(QString aGroupId, const iot::bms::GetStarCameraListResp &aResp,
                                                void *pObj)
{
    if (pObj != m_pModel)
        return;
    // Cleared only by an answer for this model, as others say nothing about the refresh requested
    // here.
    m_refreshesDevices = false;
    m_pModel->GetGroupDeviceList(aGroupId, aResp);
}

// This signal carries no tag, so the model gets every device id, including those of cameras that
// may not be in the list.
void FollowDelegateBase::slotUpdateThumbnail(QString strDeviceId)
{
    m_pModel->UpdateThumbnail(strDeviceId);
}
