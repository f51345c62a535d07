/*
 * Decides which actions a camera's context menu offers, asks the service for the details that some
 * entries show, and carries the actions out. setDeviceNode stores the camera and its tree context,
 * chooses the entries and only then sends the requests, because hidden entries ask nothing. The
 * answers change the texts and check icons on the GUI thread. Actions that wait work on copies of
 * the members, since the menu may be opened for another camera meanwhile, and several of them test
 * a RequestGuard after the wait before they go on.
 */
#include "PopupDeviceFeature.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/SmbApi.pb.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/devices/DeviceStatusHelper.h"
#include "core/queue/UsageRecording.h"
#include "devicetree/organisation/StoreNodes.h"
#include "devicetree/upcalls/MainWindow.h"
#include "globals/UsageEvents.h"
#include "records/DeviceMgr.h"
#include "records/StoreMgr.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/tools/Background.h"
#include "video/ProxyCheckDownloadStatus.h"
#include "video/VideoManager.h"
#include "video/VideoPollManager.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <Brannock/RequestTimeLimit.h>
#include <Tervain/Logger.h>

namespace {

QString icon(const char *file)
{
    return QStringLiteral(":/Orvane/Assets/Image/HomeMenu/") + file;
}

QSharedPointer<DeviceInfo> record(const QString &deviceId)
{
    return DeviceMgr::Instance()->GetDevice(deviceId);
}

// Blocks. Nothing after a failure.
std::optional<bool> isFollowed(const QString &deviceId)
{
    iot::api::GetDeviceStarReq request;
    iot::api::GetDeviceStarResp reply;
    request.set_cameraid(deviceId.toStdString());
    // A non-zero result is a failure. It must stay distinct from "not followed", as showFollowed
    // disables the entry for it.
    if (CRestApiInterface::Instance()->GetCameraStar(request, reply) != 0)
        return {};
    return reply.data() == "1";
}

// These two block, and report a failure as false.
bool hasOfflineAlarm(const QString &deviceId)
{
    QJsonObject reply;
    BmsNetClient::alarmDetail(deviceId, reply);
    return !reply.value("data").toObject().isEmpty();
}

bool hasSubscription(int cameraId)
{
    QJsonObject reply;
    BmsNetClient::getDeviceSubscribeInfo({{"cameraId", cameraId}}, reply);
    return !reply.value("data").toArray().isEmpty();
}

} // namespace

PopupDeviceFeature::PopupDeviceFeature(QWidget *parent) : PanelMenu(parent)
{
    initMenu();
}

void PopupDeviceFeature::initMenu()
{
    addEntry(
        Playback, "pBtn_ViewPlayback", tr("View Playback"), icon("icon_ckhf.svg"), [this] { startPlayback(); },
        Position::First);
    addEntry(Follow, "pBtn_Follow", tr("Follow Device"), icon("icon_gzsb.svg"), [this] { toggleFollow(); });
    addEntry(Remove, "pBtn_Remove", tr("Remove device"), icon("icon_ycsb.svg"), [this] { removeDevice(); });
    addEntry(Coordinates, "pBtn_Coordinates", tr("Configure coordinates"), icon("icon_pzzb.svg"),
             [this] { configureCoordinates(); });
    addEntry(OfflineAlarm, "pBtn_OfflineAlarm", tr("Offline alarm"), icon("icon_gjdy.svg"),
             [this] { emit QvCore::Instance()->signalAlarmOfflineSet(m_deviceId, tr("Add alarm")); });
    addEntry(Settings, "pBtn_DeviceSetting", tr("Device Setting"), icon("icon_sz.svg"), [this] { onDeviceSetting(); });
    addEntry(Subscribe, "pBtn_Subscribe", tr("Alarm Subscribe"), icon("icon_gjdy.svg"),
             [this] { subscribeToAlarms(); });
    addEntry(
        Labels, "pBtn_DeviceLabel", tr("Device Label"), icon("icon_sbbq.svg"), [this] { showLabels(); },
        Position::Last);

    entry(Follow)->initPropertyStyle(icon("icon_gzsb.svg"), icon("icon_gzsb_press.png"));
    entry(OfflineAlarm)->initPropertyStyle(icon("icon_gjdy.svg"), icon("icon_gjdy_press.svg"));
    entry(Subscribe)->initPropertyStyle(icon("icon_gjdy.svg"), icon("icon_gjdy_press.svg"));
    entry(Settings)->setText(tr("Setting"));
}

bool PopupDeviceFeature::setDeviceNode(const store_node &node, void *pObj)
{
    const RequestGuard guard(this, m_requests);
    m_deviceId = node.info.device.deviceId;
    m_treeContext = pObj;
    chooseEntries();
    if (guard.isWanted()) // the authorisation notice may have been shown
        sendMenuRequests(guard, requests());
    // Tested again, because sendMenuRequests handles events and the guard may have ended during
    // them.
    return guard.isWanted();
}

std::vector<MenuRequest> PopupDeviceFeature::requests()
{
    // The questions run on workers, so they use these copies and not the members, which the next
    // setDeviceNode overwrites.
    const QString deviceId = m_deviceId;
    const auto device = record(deviceId);
    std::vector<MenuRequest> requests;
    // Wraps a question in two stages: question() blocks on the worker, and the closure that it
    // returns runs on the GUI thread, where it updates the entry. An entry that chooseEntries has
    // hidden adds no request.
    const auto ask = [&](Entry id, auto question, auto show) {
        if (!entry(id)->isHidden())
            requests.emplace_back([=] {
                return [=, answer = question()] {
                    (this->*show)(answer);
                    // The new text may be wider or narrower than the one the frame was sized for.
                    fitFrame();
                };
            });
    };
    // Clears what the previous camera left behind, so that a slow or failed response can't show
    // its state for this one. Follow stays disabled until its answer comes.
    showFollowed({});
    entry(OfflineAlarm)->setCheckIcon(false);
    entry(OfflineAlarm)->setText(tr("Offline alarm"));
    showSubscribed(false);
    ask(
        Follow, [=] { return isFollowed(deviceId); }, &PopupDeviceFeature::showFollowed);
    ask(
        OfflineAlarm, [=] { return hasOfflineAlarm(deviceId); }, &PopupDeviceFeature::showOfflineAlarm);
    ask(
        Subscribe, [=] { return hasSubscription(device->getCameraId()); }, &PopupDeviceFeature::showSubscribed);
    // Sent for every camera, even when the three entries above are hidden. It shows nothing
    // itself, but it counts as a response that sendMenuRequests waits for.
    requests.emplace_back([branchId = device->getBranchId()] {
        fetchBranchName(branchId); // a search result's branch may not be loaded
        return [] {};
    });
    return requests;
}

// Without a response the entry would follow a camera or drop it, whatever its text says.
void PopupDeviceFeature::showFollowed(std::optional<bool> isFollowed)
{
    // toggleFollow and removeDevice read this later; an unknown state counts as not followed
    // there.
    m_isFollowed = isFollowed.value_or(false);
    entry(Follow)->setEnabled(isFollowed.has_value() && !entry(Follow)->isHidden());
    entry(Follow)->setCheckIcon(m_isFollowed);
    entry(Follow)->setText(m_isFollowed ? tr("Unfollow device") : tr("Follow device"));
}

void PopupDeviceFeature::showOfflineAlarm(bool exists)
{
    entry(OfflineAlarm)->setCheckIcon(!exists);
    entry(OfflineAlarm)->setText(exists ? tr("Modify offline alarm") : tr("Add offline alarm"));
}

void PopupDeviceFeature::showSubscribed(bool isSubscribed)
{
    const bool isOwnBranch = record(m_deviceId)->getBranchId() == QvDataCore::Instance()->GetManagerOrgId();
    // A camera in the manager's own branch gets the check icon whatever the service answers, and
    // gets it at once, since requests() calls this with false before asking.
    entry(Subscribe)->setCheckIcon(isSubscribed || isOwnBranch);
}

void PopupDeviceFeature::chooseEntries()
{
    // Must run before requests(), which looks at the visibility set here.
    const auto device = record(m_deviceId);
    const int family = device->getType();
    const bool isLimited = device->isSouth;
    const bool inTree = !m_isMapMode;
    // Needs both a suitable family and the user's right: a DEVICE_FACTORY_JX camera offers no
    // offline alarm to a user whose hasOfflineAlarms is false.
    const bool hasOfflineAlarms =
        (isOwnFamily(family) || family == DEVICE_FACTORY_JX) && QvDataCore::Instance()->user.hasOfflineAlarms;
    const bool isTrial = VideoManager::Instance()->isTryViewMode();
    const bool mayView = VideoManager::Instance()->checkViewPermission();
    const bool isPolling = VideoPollManager::Instance()->isPolling();

    entry(Playback)->setEnableVisible(inTree && !isSensor(family) && !isTrial && mayView && !isPolling);
    entry(Follow)->setEnableVisible(inTree && isOwnFamily(family));
    entry(Remove)->setEnableVisible(inTree && family != DEVICE_FACTORY_GB && !isLimited);
    entry(Coordinates)->setEnableVisible(inTree && !isLimited);
    entry(OfflineAlarm)->setEnableVisible(inTree && hasOfflineAlarms);
    // The one entry that doesn't depend on inTree, so it is all that a menu in map mode can offer.
    entry(Settings)->setEnableVisible(hasSettings(family));
    entry(Subscribe)->setEnableVisible(inTree && !isLimited);
    entry(Labels)->setEnableVisible(inTree);
}

void PopupDeviceFeature::startPlayback()
{
    // Belongs to the playback series of VideoManager, not to m_requests, which serves the
    // questions of the menu.
    const RequestGuard guard(this, VideoManager::Instance()->playbackRequests());
    const QString deviceId = m_deviceId;
    closeFrame();
    // The guard is tested second, so that it also covers what happens during the download check.
    if (ProxyCheckDownloadStatus::checkDownloadStatus() && guard.isWanted()) {
        // Nobody waits for the abilities, whereas the missing details below must be there before
        // playback starts.
        runInBackground([deviceId] { QvCore::Instance()->getDeviceAbilities(deviceId); });
        waitForBackground([deviceId] {
            const RequestTimeLimit limit;                     // the operator waits for the page
            DeviceStatusHelper::readMissingDetails(deviceId); // for its time zone
        });
        if (!guard.isWanted())
            return;
        VideoManager::Instance()->setVideoMode(VIDEO_MODE_PLAYBACK);
        // Computed only after the wait, because the camera's clock time depends on the time zone
        // that readMissingDetails fetches.
        const QDateTime now = record(deviceId)->clockTime(QDateTime::currentMSecsSinceEpoch());
        VideoManager::Instance()->startPlayback(deviceId, now, false);
        emit QvCore::Instance()->signalSwitchHomeMenu(1);
    }
    UsageEventAspect::After(g_usageEvents.pc_replay, 0, deviceId);
}

void PopupDeviceFeature::toggleFollow()
{
    closeFrame();
    // The known state only picks the usage event; the request below is the same for following and
    // unfollowing.
    RecordEventAspect::Before(m_isFollowed ? g_usageEvents.pc_monitor_organization_device_unfollow
                                           : g_usageEvents.pc_monitor_organization_device_follow);
    bool isDone = true;
    // isDone is captured by reference, so RunTaskInside must not return before the task has ended.
    RunTaskInside(tr("Device Following..."), panel(), [&isDone, deviceId = m_deviceId] {
        isDone = QvDataCore::Instance()->RequestSgFollowDevice({}, deviceId);
    });
    if (!isDone)
        ShowToast(ToastError, tr("The change could not be saved, please try again"), mainwindow::widget());
}

void PopupDeviceFeature::removeDevice()
{
    const RequestGuard guard(this);
    // Copied before the question is asked: while the message box is open, the menu may be given
    // another camera, and the removal must still concern the one that the user was asked about.
    const QString deviceId = m_deviceId;
    const bool wasFollowed = m_isFollowed;
    void *const tree = m_treeContext;
    RecordEventAspect::Before(g_usageEvents.pc_monitor_organization_device_remove);
    const auto device = record(deviceId);
    const QString branch = StoreMgr::Instance()->GetStore(device->getBranchId())->name;
    // A camera "Gate" in the branch "North" appears as "Gate – North" on the second line, and as
    // "Gate" alone when the branch has no name.
    const QString question = tr("Are You Sure To Remove Device?") + '\n' + device->getDeviceName() +
                             (branch.isEmpty() ? "" : " – " + branch);
    const int choice = ShowMessageBox(MessageWarning, tr("Tips"), question, mainwindow::widget());
    // The guard may have ended while the message box was open, so consent alone isn't enough.
    if (choice != MessageConfirmed || !guard.isWanted())
        return;

    closeFrame();
    // Stays true when the guard ends before the removal is sent, so that neither the toast nor the
    // reload follows.
    bool isDone = true;
    RunTaskInside(tr("Removing..."), panel(), [&isDone, guard, deviceId, tree, wasFollowed] {
        QvDataCore *const core = QvDataCore::Instance();
        // A failure here doesn't stop the removal. The result only tells whether there is
        // something to restore afterwards.
        const bool isUnfollowed = core->RequestSgUnFollowDevice({}, deviceId);
        if (guard.isWanted())
            isDone = core->RequestSgRemoveDevice(deviceId, tree);
        // Undoes the unfollowing when the removal failed. A camera that was followed and got
        // unfollowed above is followed again; one that wasn't followed, or whose unfollowing
        // failed, is left alone.
        if (!isDone && wasFollowed && isUnfollowed && guard.isWanted())
            core->RequestSgFollowDevice({}, deviceId);
    });
    if (isDone)
        return;
    ShowToast(ToastError, tr("The device could not be removed, please try again"), mainwindow::widget());
    // Somebody may have removed or moved it already.
    runInBackground([branchId = device->getBranchId(), tree] {
        QvDataCore::Instance()->RequestBmsStoreList(branchId, tree, true);
    });
}

void PopupDeviceFeature::configureCoordinates()
{
    // Tells the receiver that the id is a camera's; configureBranchCoordinates sends 0 with a
    // branch id through the same signal.
    constexpr int cameraKind = 1;
    closeFrame();
    const auto device = record(m_deviceId);
    // The fixed format keeps six decimals. Qt's default of six significant digits would turn
    // 121.473701 into 121.474.
    emit QvCore::Instance()->signalConfigureCoordinates(QString::number(device->getCameraId()), device->getDeviceName(),
                                                        cameraKind, QString::number(device->longitude, 'f', 6),
                                                        QString::number(device->latitude, 'f', 6));
}

void PopupDeviceFeature::onDeviceSetting()
{
    RecordEventAspect::Before(g_usageEvents.pc_live_right_click_set);
    const QString token = record(m_deviceId)->getToken();
    // An empty token is only logged; the settings are requested all the same.
    if (token.isEmpty())
        Log::info("PopupDeviceFeature::onDeviceSetting", "token is empty");
    emit QvCore::Instance()->signalShowSettings(m_deviceId.toStdString(), {}, token.toStdString());
}

void PopupDeviceFeature::subscribeToAlarms()
{
    const auto device = record(m_deviceId);
    emit QvCore::Instance()->signalAlarmSubscribeSet(m_deviceId, QString::number(device->getCameraId()),
                                                     device->getBranchId());
}

void PopupDeviceFeature::showLabels()
{
    // A slot connected directly may run for long, and the menu may be destroyed before emit
    // returns. The pointer is null then.
    const QPointer<QWidget> button = entry(Labels);
    // Keeps a second click from starting the label feature again while the first is being handled.
    button->setEnabled(false);
    emit signalShowDeviceLabelFeature(QString(m_deviceId), {});
    // The menu may have been set up anew meanwhile. If that hid the entry, as in map mode, it
    // stays disabled.
    if (button)
        button->setEnabled(!button->isHidden());
}
