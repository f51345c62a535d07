#include "ApplicationTest.h"

#include "cloudapi/facade/TokenStore.h"
#include "pages/preferences/UserFolders.h"
#include "pages/preferences/WgtPathConfig.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/layouts/ScreenSplitMgr.h"

#include <Brannock/QvLocalConfig.h>
#include <Pennock/Pennock.h>

#include <QDir>

#include <map>

namespace {

const char *const changedChoices[] = {"pBtn_Stay", "pBtn_hide", "pBtn_AlarmPopUnable"};

const WgtPathConfig &openPreferencesOf(ClientRun &run, const char *phone)
{
    if (g_pMainWindow)
        emit QvCore::Instance()->signalShowLoginWiget({});
    run.signIn(phone);
    g_pMainWindow->slotShowPathSettingWnd();
    return *g_pMainWindow->findChild<WgtPathConfig *>();
}

[[noreturn]] void changeEverything()
{
    ClientRun run;
    const WgtPathConfig &dialog = openPreferencesOf(run, "13800000001");
    for (const char *choice : changedChoices)
        dialog.findChild<QAbstractButton *>(choice)->click();
    dialog.findChild<QAbstractButton *>("checkBoxOnOverloadProtect")->click();
    dialog.findChild<QLineEdit *>("editDevTotal")->setText("64");
    dialog.findChild<QAbstractButton *>("pBtnChgShowTotal")->click();
    UserFolders{QDir::home().filePath("mine"), QDir::home().filePath("mine")}.save();
    std::_Exit(g_pMainWindow->overloadProtection() ? 0 : 1);
}

// The first run is a forked process, which shares only its files with the second.
TEST(StoredPreferences, SurviveARestartAndBelongToTheirUser)
{
    ASSERT_EXIT(changeEverything(), testing::ExitedWithCode(0), "");

    ClientRun run;
    for (const bool isOwner : {true, false, true}) {
        SCOPED_TRACE(isOwner ? "the same user" : "another user");
        const WgtPathConfig &dialog = openPreferencesOf(run, isOwner ? "13800000001" : "13800000002");
        for (const char *choice : changedChoices)
            EXPECT_EQ(dialog.findChild<QAbstractButton *>(choice)->isChecked(), isOwner) << choice;
        EXPECT_EQ(QvDataCore::Instance()->GetPollDeviceLimit(), isOwner ? 64 : 500);

        const QString recordFolder = QString::fromStdString(localConfigInstance()->GetRecordPath());
        EXPECT_EQ(QDir(recordFolder).dirName(), isOwner ? "mine" : "Record");
        EXPECT_EQ(dialog.findChild<QLineEdit *>("editRecordPath")->text(), recordFolder);
        EXPECT_FALSE(g_pMainWindow->overloadProtection());
    }
}

const std::map<int, std::string> wallCameras{{1, "WW24011102"}, {7, "WW24011101"}};

std::map<int, std::string> runningCameras()
{
    std::map<int, std::string> cameras;
    for (int index = 0; index < g_wallWindowCount; ++index) {
        const auto window = VideoManager::Instance()->getVideoCtrlAdapter(index);
        if (window->isPlaying(VIDEO_MODE_LIVE))
            cameras[index] = window->getDeviceId(VIDEO_MODE_LIVE).toStdString();
    }
    return cameras;
}

[[noreturn]] void fillTheWall()
{
    ClientRun run;
    QvDataCore::Instance()->Initialize(); // starts the command queue, which saves the wall
    run.signIn();
    VideoManager::Instance()->getScreenSplitMgr()->chooseSplitMode(SPLIT_SCREEN_9);
    for (const auto &[index, id] : wallCameras)
        VideoManager::Instance()->requestPreview(QString::fromStdString(id), index);
    const auto isSaved = [] {
        std::vector<StruPlayDeviceInfo> saved;
        Pennock::Instance()->QueryAllPlayDeviceInfos(qv::GetCurUserId(), saved);
        StruUserInfo user;
        Pennock::Instance()->QueryUserInfo(user);
        return saved.size() == wallCameras.size() && user.auto_login == SPLIT_SCREEN_9; // that column holds the layout
    };
    std::_Exit(QTest::qWaitFor(isSaved, 20000) ? 0 : 1);
}

TEST(StoredWall, StartsTheSameCamerasInTheSameWindowsAfterARestart)
{
    ASSERT_EXIT(fillTheWall(), testing::ExitedWithCode(0), "");

    ClientRun run;
    run.signIn();
    std::map<int, std::string> cameras;
    EXPECT_TRUE(QTest::qWaitFor([&] { return (cameras = runningCameras()).size() >= wallCameras.size(); }, 20000));
    EXPECT_EQ(cameras, wallCameras);
    EXPECT_EQ(VideoManager::Instance()->splitScreenMode(), SPLIT_SCREEN_9);
}

} // namespace
