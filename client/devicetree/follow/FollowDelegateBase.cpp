#include "FollowDelegateBase.h"

#include "cloudapi/schema/BmsStarApi.pb.h"
#include "core/QvDataCore.h"
#include "core/models/ModelFollow.h"
#include "devicetree/follow/DelegateFollow.h"
#include "devicetree/rows/RowViews.h"
#include "devicetree/upcalls/MainWindow.h"
#include "restmgr/tools/Background.h"

FollowDelegateBase::FollowDelegateBase(QWidget *parent)
    : QTreeView(parent), m_pDelegate(new DelegateFollow(this)), m_pModel(new ModelFollow(this))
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
    connect(m_pDelegate, &DelegateFollow::signalChangeViewMode, m_pModel, &ModelFollow::RefreshNode);
    connect(m_pDelegate, &DelegateFollow::signalPlayDevice, this,
            [](const QModelIndex &index) { mainwindow::playDevice(follow_node::of(index)->info.deviceId); });
}

void FollowDelegateBase::load(bool refreshDevices)
{
    m_refreshesDevices |= refreshDevices;
    loadUntilDone(RequestGuard(this, m_loads), [refreshDevices = m_refreshesDevices, model = m_pModel] {
        return QvDataCore::Instance()->RequestSgDevList(refreshDevices, {}, model);
    });
}

void FollowDelegateBase::slotExpand(QModelIndex aIndex)
{
    toggleExpanded(this, aIndex);
}

void FollowDelegateBase::slotGetChildren(QModelIndex aIndex)
{
    if (isExpanded(aIndex))
        collapse(aIndex);
    else
        load(false);
}

void FollowDelegateBase::slotResetModel(void *pObj)
{
    if (!pObj || pObj == m_pModel)
        m_pModel->ResetModel();
}

void FollowDelegateBase::slotGetGroupDeviceList(QString aGroupId, const iot::bms::GetStarCameraListResp &aResp,
                                                void *pObj)
{
    if (pObj != m_pModel)
        return;
    m_refreshesDevices = false;
    m_pModel->GetGroupDeviceList(aGroupId, aResp);
}

void FollowDelegateBase::slotUpdateThumbnail(QString strDeviceId)
{
    m_pModel->UpdateThumbnail(strDeviceId);
}
