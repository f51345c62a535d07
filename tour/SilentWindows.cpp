/*
 * Opens the client's dialogs, menus and modules while a group of services is silent, and checks
 * that no waiting box keeps the operator out. openEverything() first signs in, plays a camera and
 * follows it with the services responding, since the later steps need that state, and silences the
 * given paths after that. The helpers open one thing, wait until it shows, check for a lock and
 * mostly close it again. A StallWatch measures the whole silent part. The table at the end pairs
 * the groups of paths with the languages.
 */
#include "support/DeviceTree.h"
#include "support/Silences.h"
#include "support/StallWatch.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvCore.h>
#include <core/QvDataCore.h>
#include <devicetree/labels/WgtDeviceLabel.h>
#include <devicetree/polling/WgtPollTask.h>
#include <devicetree/provisioning/DlgDistributionNetwork.h>
#include <pages/alarms/list/WgtAlarmList.h>
#include <pages/alarms/offline/WgtOfflineAlarmSet.h>
#include <pages/alarms/subscription/WgtAlarmSubscribe.h>
#include <pages/devicesettings/WgtSettingsMain.h>
#include <pages/preferences/WgtAbout.h>
#include <pages/preferences/WgtChangeLanguage.h>
#include <pages/preferences/WgtPathConfig.h>
#include <pages/web/WgtEventListMiniBlink.h>
#include <records/DeviceMgr.h>
#include <restmgr/tools/Background.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>
#include <video/wall/WgtVideoDownload.h>
#include <widgets/frames/DlgModalBase.h>

#include <Fennick/WgtLoading.h>

#include <QDateTime>
#include <QTreeView>

// One service is silent. Every menu, dialog and module opens all the same, and none locks the others.
namespace {

using tour::expectSoon;
using tour::User;

const char tree[] = "treeView_SelectOrg", tasks[] = "treeView_PollingTask";
const char ownCamera[] = "WW24011102", otherCamera[] = "WW24011301";

// By a box that the operator cannot close.
bool isLocked()
{
    // activeModalWidget() is null when nothing is modal. Other modal dialogs don't count as a
    // lock, because the operator can close them. dynamic_cast also works for a class without
    // Q_OBJECT, which qobject_cast needs.
    const QWidget *const modal = QApplication::activeModalWidget();
    return modal && (modal->objectName() == "QvDlgWaiting" || qobject_cast<const Fennick::WgtLoading *>(modal) ||
                     dynamic_cast<const DimmedDialog *>(modal));
}

// The only one, below its group.
tour::Spot followedCamera()
{
    // A fixed point in the list, so it holds while the group is expanded and the camera is the
    // first one in it.
    return {"treeView_Follow", QPoint(140, 90)};
}

// Settles first, so that a box which appears a little late is still noticed. A short lock is
// accepted if it goes away within the limit of expectSoon().
void expectUnlocked(User &user, const QString &opened)
{
    user.settle();
    expectSoon(user, opened + " locks nothing", [] { return !isLocked(); });
}

// Finds a shown page by its class, so pages need no object name. The result is null if there is
// none, and it may be gone after the next event, so it is looked up again for each use.
template <class Page>
Page *findPage()
{
    for (QWidget *widget : QApplication::allWidgets()) {
        // Hidden pages are passed over, as a closed one may still exist.
        if (auto *page = qobject_cast<Page *>(widget); page && page->isVisible())
            return page;
    }
    return nullptr;
}

// Opens a dialog, checks that it locks nothing and closes it. The call is posted and not waited
// for, because a dialog with its own event loop would return only once it is closed. As the page
// is closed before this returns, the same class can be opened twice in a row.
template <class Page>
void openDialog(User &user, const std::function<void()> &open)
{
    const QString name = Page::staticMetaObject.className();
    tour::postToGui(open);
    expectSoon(user, name + " opens", [] { return findPage<Page>() != nullptr; });
    expectUnlocked(user, name);
    tour::inGui([] {
        // The page may be the content of a dialog, so the window around it is closed. By now it
        // may also have gone by itself.
        if (Page *page = findPage<Page>())
            page->window()->close();
    });
}

void openMenu(User &user, const tour::Spot &spot, const char *menu)
{
    user.click(spot, Qt::RightButton);
    // One second for each ten of the timeout: 60 seconds allow 6 for the menu.
    expectSoon(
        user, QString("%1 opens").arg(menu), [=] { return tour::isShown(menu); },
        std::chrono::seconds(1) * (tour::timeout / std::chrono::seconds(10)));
    expectUnlocked(user, menu);
}

void openWebPopup(User &user, const QString &name, const std::function<void()> &open)
{
    tour::postToGui(open);
    // Being shown isn't enough here: the Escape below goes to the active window, so the popup has
    // to be that one.
    expectSoon(user, name + " opens", [] {
        const QWidget *const active = QApplication::activeWindow();
        return active && active->objectName() == "m_pWebPopup";
    });
    user.press(Qt::Key_Escape);
    // The popups share one object name, so the next call could take this one for its own if it
    // were still open.
    expectSoon(user, name + " closes", [] { return !tour::isShown("m_pWebPopup"); });
}

void openMenus(User &user)
{
    openMenu(user, "wgt_Video0", "videoMenu");
    user.press(Qt::Key_Escape);
    user.click("m_pBtnFollow");
    // This ends the following that openEverything() has set up, so the menus can be gone through
    // once per sign-in.
    user.click(followedCamera(), Qt::RightButton);
    user.click("pBtn_FollowDevice");
    expectUnlocked(user, "the end of following a camera");
    user.click("m_pBtnOriganization");
    for (const char *camera : {ownCamera, otherCamera}) {
        openMenu(user, row(user, tree, camera), "deviceMenu");
        user.click("pBtn_DeviceLabel");
        expectSoon(user, "the labels open", [] { return tour::isShown("labelMenu"); });
        user.click("m_pBtnOriganization"); // closes both

        openMenu(user, row(user, tree, camera), "deviceMenu");
        user.click("pBtn_ViewPlayback");
        expectSoon(user, "the playback opens",
                   [] { return VideoManager::Instance()->videoMode() == VIDEO_MODE_PLAYBACK; });
        expectUnlocked(user, "a playback");
        // Back to live video before the next camera. Otherwise the mode would still be playback,
        // and the wait above would pass before anything had opened.
        tour::inGui([] {
            VideoManager::Instance()->stopPlayback(0);
            VideoManager::Instance()->setVideoMode(VIDEO_MODE_LIVE);
        });
    }
    openMenu(user, row(user, tree, "110"), "storeMenu");
    user.press(Qt::Key_Escape);
    user.click("m_pBtnPolling");
    openMenu(user, row(user, tasks, "1"), "pollingMenu");
    user.press(Qt::Key_Escape);
    // The first entry spells out std::pair, which gives the braces of the second one their type.
    for (const auto &[button, entry] : {std::pair("pBtn_LogOut", "ChgLanguage"), {"lab_Avatar", "AccountLogout"}}) {
        user.moveTo(button);
        // A structured binding can't be captured by [=] in C++17, so entry is copied into a
        // variable of its own.
        expectSoon(user, "the title bar's menu opens", [=, entry = entry] {
            const auto *found = g_pMainWindow->findChild<QWidget *>(entry);
            return found && found->isVisible();
        });
    }
}

void openDialogs(User &user)
{
    Orvane *const window = g_pMainWindow;
    const auto device = DeviceMgr::Instance()->GetDevice(ownCamera);
    openDialog<WgtAbout>(user, [=] { window->slotShowAboutWnd(); });
    openDialog<WgtPathConfig>(user, [=] { window->slotShowPathSettingWnd(); });
    openDialog<WgtChangeLanguage>(user, [=] { window->slotShowChangeLanguageWnd(); });
    openDialog<DlgDistributionNetwork>(user, [] { DlgDistributionNetwork::showOverMainWindow(); });
    openWebPopup(user, "the feedback", [=] { window->slotShowFeedback(); });
    openWebPopup(user, "the map", [=] { window->slotShowConfCoordinates("1", "Till", 1, "120.5", "31.2"); });
    // Adding and changing a task show the same class, so the first dialog must be closed before
    // the second is looked for.
    openDialog<WgtPollTask>(user, [=] { window->slotShowAddDevicePool(); });
    openDialog<WgtPollTask>(user, [=] { window->showModifyPollTask("1", "Entrances"); });
    openDialog<WgtDeviceLabel>(user, [=] { window->onShowDeviceLabelWgt(); });
    openDialog<WgtAlarmList>(user, [=] { window->slotShowEventList(0); });
    openDialog<WgtEventListMiniBlink>(user, [=] { window->slotShowEventList(1); });
    openDialog<WgtOfflineAlarmSet>(user, [=] { window->slotAlarmOfflineSet(ownCamera, "alarm"); });
    openDialog<WgtAlarmSubscribe>(user, [=] {
        window->slotAlarmSubscribeSet(ownCamera, QString::number(device->getCameraId()), device->getBranchId());
    });
    openDialog<WgtSettingsMain>(user,
                                [=] { window->slotShowSettings(ownCamera, {}, device->getToken().toStdString()); });
    // The download starts at a time one minute back, as 60'000 ms are 60 s.
    openDialog<WgtVideoDownload>(user,
                                 [=] { window->slotShowDownloadVideo(QDateTime::currentMSecsSinceEpoch() - 60'000); });
}

// Goes through the modules without waiting for their content, which may never arrive. What counts
// is that the next button can still be clicked.
void openModules(User &user)
{
    for (const char *module :
         {"m_pBtnQuorvale", "m_pBtnBigScreen", "m_pBtnPersonMgr", "m_pBtnOfflineAlarm", "m_pBtnFaceLib",
          "m_pBtnAlarmCenter", "m_pBtnHalvesk", "m_pBtnAppStore", "m_pBtnEMergencyPropagation", "m_pBtnMonitor"}) {
        user.click(module);
        expectUnlocked(user, module);
    }
    tour::postToGui([] { g_pMainWindow->slotRecordDown(); });
    expectUnlocked(user, "the list of downloads");
    user.click("m_pBtnMonitor");
}

void openEverything(User &user, const std::vector<std::string> &silentPaths)
{
    user.step("signed in");
    tour::signIn(user);
    tour::openBranches(user, tree, {"110", "113", "111"});
    user.doubleClick(row(user, tree, ownCamera));
    tour::waitLong(user, "the camera is played", [] {
        return VideoManager::Instance()->getVideoCtrlAdapter(0)->playState(VIDEO_MODE_LIVE).controls.playStatus ==
               PLAY_STATUS_PLAYING;
    });

    // Runs in the background, so that the request doesn't hold up the GUI thread. Its effect is
    // awaited below.
    tour::inGui([] { runInBackground([] { QvDataCore::Instance()->RequestSgFollowDevice({}, ownCamera); }); });
    user.click("m_pBtnFollow");
    // Exactly one camera below the first group is what followedCamera() relies on.
    user.waitUntil("the camera is followed", [] {
        const auto *followed = g_pMainWindow->findChild<QTreeView *>("treeView_Follow");
        return followed->model()->rowCount(followed->model()->index(0, 0)) == 1;
    });
    user.click("m_pBtnOriganization");

    tour::service().silence(silentPaths);
    // Starts after the preparations, so their delays don't count.
    const tour::StallWatch stalls;
    user.step("dialogs");
    openDialogs(user);
    user.step("menus");
    openMenus(user);
    user.step("modules");
    openModules(user);
    EXPECT_LT(stalls.longest(), tour::limit.count());
    // The step ends while the services are still silent, so their late answers can't change it.
    user.finishStep();
    tour::service().silence({});
}

using Paths = std::vector<std::string>;

const Paths partners{"vantry/", "api/ssoLogin", "app/appregionconfig", "community-health-user/"};
const Paths pages{"pc/", "promoteEdit/", "smartSecurityWeb/", "pages/"};

// Each service gets one run, in one of the languages.
std::function<void(User &)> without(const Paths &inEnglish, const Paths &inChinese)
{
    // The language is looked up when the test runs, not when the table below is built. The paths
    // are captured by value and outlive the arguments.
    return
        [=](User &user) { openEverything(user, tour::language() == tour::Language::English ? inEnglish : inChinese); };
}

} // namespace

// A run covers four of the eight groups, so it takes both languages to cover them all. The first
// entry silences the group 0 in English and 1 in Chinese.
static const tour::TestCase windows[] = {
    {"SilentVideoServices", without(tour::silences[0].paths, tour::silences[1].paths)},
    {"SilentRecordingsAndPages", without(tour::silences[2].paths, pages)},
    {"SilentCameraServices", without(tour::silences[3].paths, tour::silences[4].paths)},
    {"SilentOrganisationAndPartners", without(tour::silences[5].paths, partners)},
};
