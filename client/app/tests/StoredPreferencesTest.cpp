#include "ApplicationTest.h"

#include "pages/preferences/UserFolders.h"
#include "pages/preferences/WgtPathConfig.h"

#include <Brannock/QvLocalConfig.h>

#include <QDir>

namespace {

const char *const changedChoices[] = {"pBtn_Stay", "pBtn_hide", "pBtn_AlarmPopUnable"};

// One run of the client.
class ClientRun : public ApplicationTest
{
public:
    const WgtPathConfig &openPreferencesOf(const char *phone)
    {
        if (g_pMainWindow)
            emit QvCore::Instance()->signalShowLoginWiget({});
        signIn(phone);
        g_pMainWindow->slotShowPathSettingWnd();
        return *g_pMainWindow->findChild<WgtPathConfig *>();
    }

private:
    void TestBody() override {}
};

[[noreturn]] void changeEverything()
{
    ClientRun run;
    const WgtPathConfig &dialog = run.openPreferencesOf("13800000001");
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
        const WgtPathConfig &dialog = run.openPreferencesOf(isOwner ? "13800000001" : "13800000002");
        for (const char *choice : changedChoices)
            EXPECT_EQ(dialog.findChild<QAbstractButton *>(choice)->isChecked(), isOwner) << choice;
        EXPECT_EQ(QvDataCore::Instance()->GetPollDeviceLimit(), isOwner ? 64 : 500);

        const QString recordFolder = QString::fromStdString(localConfigInstance()->GetRecordPath());
        EXPECT_EQ(QDir(recordFolder).dirName(), isOwner ? "mine" : "Record");
        EXPECT_EQ(dialog.findChild<QLineEdit *>("editRecordPath")->text(), recordFolder);
        EXPECT_FALSE(g_pMainWindow->overloadProtection());
    }
}

} // namespace
