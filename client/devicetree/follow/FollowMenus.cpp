#include "FollowMenus.h"

#include "core/QvDataCore.h"
#include "devicetree/polling/RunningPlan.h"
#include "devicetree/upcalls/MainWindow.h"
#include "globals/VideoControls.h"
#include "restmgr/RequestGuard.h"
#include "video/ProxyCheckDownloadStatus.h"
#include "video/VideoManager.h"
#include "video/VideoPollManager.h"
#include "widgets/FormParts.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

namespace {

const char unfollowStyle[] = R"(
QPushButton {
    background: #FFFFFF; border: 1px solid #D0D3D6; border-radius: 5px;
    color: #3D5266; font-size: 14px; text-align: left; padding-left: 11px;
}
QPushButton:hover { background: #ecf4f8; color: #26A5FF; }
)";

} // namespace

WgtFollowMune::WgtFollowMune(QWidget *parent) : QWidget(parent)
{
    setObjectName("WgtFollowMune");
    setStyleSheet(unfollowStyle);
    auto *unfollow = form::named<QPushButton>("pBtn_FollowDevice", tr("Unfollow device"), this);
    unfollow->setIcon(QIcon(":/Orvane/Assets/Image/HomeMenu/icon_gzsb_press.png"));
    unfollow->setIconSize({24, 24});
    unfollow->setFixedHeight(30);
    unfollow->setFocusPolicy(Qt::NoFocus);
    form::column(this)->addWidget(unfollow);
    resize(163, 30);
    QMetaObject::connectSlotsByName(this);
}

void WgtFollowMune::SetIndex(const QModelIndex &index, const QAbstractItemModel *)
{
    m_deviceId = index.isValid() ? follow_node::of(index)->info.deviceId : QString();
}

void WgtFollowMune::on_pBtn_FollowDevice_clicked()
{
    if (parentWidget())
        parentWidget()->close();
    bool isDone = true;
    RunTaskInside(tr("Device UnFollowing..."), window()->parentWidget(), [&isDone, deviceId = m_deviceId] {
        isDone = QvDataCore::Instance()->RequestSgUnFollowDevice({}, deviceId);
    });
    if (!isDone)
        ShowToast(ToastError, tr("The change could not be saved, please try again"), mainwindow::widget());
}

PopupFollowFeature::PopupFollowFeature(QWidget *parent) : PanelMenu(parent)
{
    addEntry(AddGroup, "pBtn_AddGroup", tr("Add Group"), {}, [] {})->setEnableVisible(false);
    addEntry(PlayGroup, "pBtn_PlayGroup", tr("Play Group"), {}, [this] { slotPlayGroup(); })->setEnabled(false);
    addEntry(ManageDevices, "pBtn_ManageDevices", tr("Manage Device"), {}, [] {})->setEnableVisible(false);
}

void PopupFollowFeature::setModelIndex(const QModelIndex &index)
{
    m_deviceIds.clear();
    if (index.isValid()) {
        for (const auto &camera : follow_node::of(index)->children)
            m_deviceIds.append(camera->info.deviceId);
    }
    entry(PlayGroup)->setEnabled(!m_deviceIds.isEmpty() && !VideoPollManager::Instance()->isPolling());
}

void PopupFollowFeature::slotPlayGroup()
{
    const RequestGuard guard(this);
    const QVector<QString> deviceIds = m_deviceIds;
    closeFrame();
    if (!VideoManager::Instance()->checkViewPermission())
        return;
    VideoManager::Instance()->checkTryToView();
    if (!ProxyCheckDownloadStatus::checkDownloadStatus() || !guard.isWanted())
        return;
    returnToLiveView();
    startPlan(deviceIds, defaultPollSeconds, {});
}
