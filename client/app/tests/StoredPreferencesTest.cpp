/*
 * Checks what the client keeps for each user over a restart or a change of users: preferences, the
 * order of the tree, and the layout and cameras of the video wall. For a restart, a forked process
 * changes the settings and reports success by its exit code, then the test opens a ClientRun of
 * its own on the same files. Users change within one run through signalShowLoginWiget and another
 * signIn. Cameras start and the wall is saved in the background, so the tests poll for both with a
 * limit of 20 seconds.
 */
#include "ApplicationTest.h"

#include "cloudapi/facade/TokenStore.h"
#include "pages/preferences/UserFolders.h"
#include "pages/preferences/WgtPathConfig.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/layouts/ScreenSplitMgr.h"

#include <Brannock/QvLocalConfig.h>
#include <Pennock/Pennock.h>
#include <Pennock/TextField.h>

#include <QDir>

#include <map>

namespace {

// The first run clicks each of these once. The test then expects them checked for that user and
// unchecked for another, so only choices that are off by default belong here.
const char *const changedChoices[] = {"pBtn_Stay", "pBtn_hide", "pBtn_AlarmPopUnable"};

// The dialog is a child of the main window, so the reference is good only as long as that window
// exists. Ask again after each change of users.
const WgtPathConfig &openPreferencesOf(ClientRun &run, const char *phone)
{
    // Before the first sign-in there is no main window, and nobody to sign out.
    if (g_pMainWindow)
        emit QvCore::Instance()->signalShowLoginWiget({});
    run.signIn(phone);
    g_pMainWindow->slotShowPathSettingWnd();
    return *g_pMainWindow->findChild<WgtPathConfig *>();
}

// Runs in the child process of ASSERT_EXIT and has to end it itself, with 0 for success.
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
    // No destructors run here, so the next run finds only what was written at once. The exit code
    // proves that the overload protection was on, which the test needs to show that it isn't kept.
    std::_Exit(g_pMainWindow->overloadProtection() ? 0 : 1);
}

// The first run is a forked process, which shares only its files with the second.
TEST(StoredPreferences, SurviveARestartAndBelongToTheirUser)
{
    ASSERT_EXIT(changeEverything(), testing::ExitedWithCode(0), "");

    ClientRun run;
    // The third pass shows that the other user's sign-in has overwritten nothing of the first
    // one's.
    for (const bool isOwner : {true, false, true}) {
        SCOPED_TRACE(isOwner ? "the same user" : "another user");
        const WgtPathConfig &dialog = openPreferencesOf(run, isOwner ? "13800000001" : "13800000002");
        for (const char *choice : changedChoices)
            EXPECT_EQ(dialog.findChild<QAbstractButton *>(choice)->isChecked(), isOwner) << choice;
        // 500 is the limit of a user who has never set one.
        EXPECT_EQ(QvDataCore::Instance()->GetPollDeviceLimit(), isOwner ? 64 : 500);

        const QString recordFolder = QString::fromStdString(localConfigInstance()->GetRecordPath());
        EXPECT_EQ(QDir(recordFolder).dirName(), isOwner ? "mine" : "Record");
        EXPECT_EQ(dialog.findChild<QLineEdit *>("editRecordPath")->text(), recordFolder);
        // Off even for the user who switched it on: this choice ends with the process.
        EXPECT_FALSE(g_pMainWindow->overloadProtection());
    }
}

// It isn't stored, but outlasts a sign-out.
TEST(TheOrderOfTheTree, BelongsToTheUserWhoHasChosenIt)
{
    ClientRun run;
    run.signIn("13800000001");
    QvDataCore::Instance()->SetDevSortRole(DEV_SORT_ONLINE);
    // The first user signs out and in again and keeps the order. The second has chosen none and
    // gets the default, though the process is the same.
    for (const auto &[phone, order] : {std::pair("13800000001", DEV_SORT_ONLINE), {"13800000002", DEV_SORT_DEFAULT}}) {
        emit QvCore::Instance()->signalShowLoginWiget({});
        run.signIn(phone);
        EXPECT_EQ(QvDataCore::Instance()->GetDevSortRole(), order) << phone;
    }
}

// From window to camera. The gaps and the falling ids matter: a wall that was simply filled from
// the first window on would not pass.
const std::map<int, std::string> wallCameras{{1, "WW24011102"}, {7, "WW24011101"}};

// A window counts only once it plays live. A camera that is still connecting is missing, so
// callers poll.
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

// The child process of the restart test. It may not end before the wall is in the database,
// because nothing is saved after _Exit.
[[noreturn]] void fillTheWall()
{
    ClientRun run;
    QvDataCore::Instance()->Initialize(); // starts the command queue, which saves the wall
    run.signIn();
    VideoManager::Instance()->getScreenSplitMgr()->chooseSplitMode(SPLIT_SCREEN_9);
    for (const auto &[index, id] : wallCameras)
        VideoManager::Instance()->requestPreview(QString::fromStdString(id), index);
    // The cameras and the layout are stored in different tables, so both must have arrived.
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
    // Each poll keeps its result, so the comparison below shows the last state even after a
    // timeout. With too many cameras the wait ends as well, and the comparison fails.
    EXPECT_TRUE(QTest::qWaitFor([&] { return (cameras = runningCameras()).size() >= wallCameras.size(); }, 20000));
    EXPECT_EQ(cameras, wallCameras);
    EXPECT_EQ(VideoManager::Instance()->splitScreenMode(), SPLIT_SCREEN_9);
}

TEST(StoredWall, ComesBackToEachUserAtEveryShiftChange)
{
    struct Shift
    {
        const char *phone;
        SPLIT_SCREEN_MODE layout;
        std::map<int, std::string> cameras;
    };
    // The two walls share the camera of window 1, differ in window 0, and only the first uses
    // window 11. A change of users thus has to keep, replace and close.
    const Shift shifts[] = {
        {"13800000001", SPLIT_SCREEN_16, {{0, "WW24011101"}, {1, "WW24011102"}, {11, "WW24011103"}}},
        {"13800000002", SPLIT_SCREEN_9, {{0, "WW24011104"}, {1, "WW24011102"}}}};
    ClientRun run;
    QvDataCore::Instance()->Initialize();
    VideoManager *const wall = VideoManager::Instance();
    const auto showsWallOf = [](const Shift &shift) {
        return QTest::qWaitFor([&] { return runningCameras() == shift.cameras; }, 20000);
    };
    const auto changeTo = [&](const Shift &shift) {
        if (g_pMainWindow)
            emit QvCore::Instance()->signalShowLoginWiget({});
        run.signIn(shift.phone);
    };
    for (const Shift &shift : shifts) {
        changeTo(shift);
        EXPECT_EQ(wall->splitScreenMode(), SPLIT_SCREEN_4) << "nobody has chosen another";
        // For the second user this also shows that the first one's cameras have stopped.
        EXPECT_TRUE(runningCameras().empty());
        wall->getScreenSplitMgr()->chooseSplitMode(shift.layout);
        for (const auto &[index, id] : shift.cameras)
            wall->requestPreview(QString::fromStdString(id), index);
        ASSERT_TRUE(showsWallOf(shift));
        ASSERT_TRUE(QTest::qWaitFor([] { return QvDataCore::Instance()->GetCount() == 0; }, 20000));
    }
    // The users alternate, so each comes back twice. The first change takes over from the second
    // user, who is still signed in from the loop above.
    for (int change = 0; change < 4; ++change) {
        const Shift &shift = shifts[change % 2];
        SCOPED_TRACE(testing::Message() << "change " << change << " to " << shift.phone);
        changeTo(shift);
        // The layout must be there as soon as the sign-in returns, while the cameras may take
        // their time.
        EXPECT_EQ(wall->splitScreenMode(), shift.layout);
        EXPECT_TRUE(showsWallOf(shift));
    }
}

// A database of the version before it kept one layout and one camera for each window, whoever's they were.
TEST(StoredWall, OfAnEarlierVersionComesBackAsFarAsItIsKnown)
{
    ClientRun run;
    run.signIn("13800000002");
    // Counted from 0, windows 4 and 10 exist in a layout of 16 but not in one of 4. The layout
    // must therefore come from splitMode and not from currentSplitMode.
    for (const int index : {4, 10}) {
        StruPlayDeviceInfo saved;
        saved.windowIndex = index;
        setText(saved.deviceId, index == 4 ? "WW24011101" : "WW24011102");
        setText(saved.brandId, "111");
        setText(saved.userId, "501");
        saved.splitMode = SPLIT_SCREEN_16;
        saved.currentSplitMode = SPLIT_SCREEN_4; // of the other user
        ASSERT_TRUE(Pennock::Instance()->InsertPlayDeviceInfo(saved));
    }
    emit QvCore::Instance()->signalShowLoginWiget({});
    run.signIn("13800000001");
    EXPECT_EQ(VideoManager::Instance()->splitScreenMode(), SPLIT_SCREEN_16);
    EXPECT_TRUE(QTest::qWaitFor([] { return runningCameras().size() == 2; }, 20000));
}

} // namespace
