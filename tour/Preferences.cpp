/*
 * Changes the client's preferences and installs updates, against a test service that can offer
 * installers and delay their download. Preferences are set through the dialog and then checked in
 * the client's data. The update scripts share one pattern: a fault is set first, the download is
 * started, and the script waits for what the user would see. Files left by one run would mislead
 * the next wait, so they are removed on the way.
 */
#include "support/Wall.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvCore.h>
#include <core/QvDataCore.h>
#include <pages/preferences/update/InstallerDownload.h>

#include <Brannock/QvLocalConfig.h>

#include <QApplication>
#include <QDesktopServices>
#include <QDir>
#include <QProgressBar>
#include <QTemporaryDir>

#include <algorithm>

namespace {

using testbed::Fault;
using tour::say;
using tour::User;

// Takes the place of the browser and the file manager.
class Desktop : public QObject
{
    Q_OBJECT

public:
    // In the order of the calls, which the checks below rely on.
    QList<QUrl> opened;

public slots:
    // QDesktopServices calls this by its name, so it must remain a slot and keep the name given to
    // setUrlHandler.
    void open(const QUrl &url) { opened << url; }
};

// Reads the text as a property, so it works for labels, buttons and input fields alike. A part of
// the text is enough.
void expectText(User &user, const char *widget, const QString &part)
{
    const QWidget *found = user.withWidget<QWidget>(widget, [](QWidget &itself) { return &itself; });
    user.waitUntil(QString("%1 says \"%2\"").arg(widget, part),
                   [=] { return found->property("text").toString().contains(part); });
}

void chooseSetting(User &user, const char *entry)
{
    user.moveTo("pBtn_LogOut");
    user.click(entry);
}

// The path is typed into the file dialog instead of being picked, and the function returns once
// the dialogs are closed.
void pickFolder(User &user, const char *button, const QString &folder)
{
    user.click(button);
    user.replaceText("fileNameEdit", folder);
    user.press(QKeySequence("Return"));
    user.waitForDialogsToClose();
}

void changePreferences(User &user)
{
    // The handler is created in the GUI thread because it lives there and is called there.
    Desktop *desktop = tour::inGui([] {
        auto *handler = new Desktop;
        for (const char *scheme : {"file", "https"})
            QDesktopServices::setUrlHandler(scheme, handler, "open");
        return handler;
    });

    user.step("two tips greet a new user");
    tour::signIn(user, "13800000001", tour::Tips::Shown);
    user.click("m_noShowAnymore");

    user.step("the dialog");
    user.click("WgtScreenshotEntranceTip/m_btnClose");
    user.click("WgtFeedBackNavigation/m_btnClose");
    user.waitUntil("the tip has gone",
                   [] { return g_pMainWindow->findChild<QWidget *>("m_btnFeedBack")->window()->isHidden(); });
    chooseSetting(user, "Setting");
    expectText(user, "nameField", "Willow View");

    user.step("every row is changed");
    // The folders are deleted when the function returns, so they last for all its steps.
    const QTemporaryDir recordings, snapshots;
    pickFolder(user, "pBtnChgRecordPath", recordings.path());
    // This folder exists, but no files can be created in it, so the choice must be refused.
    pickFolder(user, "pBtnChgCapturePath", "/proc");
    expectText(user, "label_text", say("cannot be written", "不可写入"));
    pickFolder(user, "pBtnChgCapturePath", snapshots.path());
    // The number is entered before pBtnChgShowTotal is clicked as the first button of the loop,
    // which applies it.
    user.replaceText("editDevTotal", "64");
    for (const char *button :
         {"pBtnChgShowTotal", "pBtnOpenRecordPath", "pBtnOpenCapturePath", "pBtnOpenLogPath", "pBtn_Stay", "pBtn_hide",
          "pBtn_AlarmPopUnable", "pBtn_FaceSimilarHigh", "checkBoxOnOverloadProtect"})
        user.click(button);
    user.replaceText("nameField", "Willow-Shops");
    user.click("modifyNameBtn");
    // The hyphen that was typed does not reach the title.
    expectText(user, "CTitleWidget/lab_Title", "WillowShops");
    tour::inGui([&] {
        const QvDataCore *data = QvDataCore::Instance();
        EXPECT_EQ(localConfigInstance()->GetRecordPath(), recordings.path().toStdString());
        // The loop opened the folders in the order recordings, snapshots, log, so they are entries
        // 0, 1 and 2. With value() a missing entry gives an empty address instead of a crash.
        EXPECT_EQ(desktop->opened.value(1).toLocalFile(), snapshots.path());
        EXPECT_TRUE(QDir(desktop->opened.value(2).toLocalFile()).exists("dorvik-tour")) << "the log's own folder";
        EXPECT_EQ(data->GetPollDeviceLimit(), 64);
        EXPECT_TRUE(data->IsDeviceInfoStay() && !data->IsShowLatitude() && !data->QueryAlarmPopStatus());
        EXPECT_TRUE(g_pMainWindow->overloadProtection());
    });
    // The one click on pBtn_FaceSimilarHigh must send exactly one request.
    EXPECT_EQ(tour::service().requests("ai/faceSimilarityConfig/updateThreshold").size(), 1u);

    user.step("there is no update");
    user.click("WgtModalBase/pBtnClose");
    chooseSetting(user, "CheckUpdate");
    expectText(user, "labelUpdateStatus", say("No updates found", "没有发现更新"));

    user.step("the about box"); // its menu entry is hidden
    user.click("pBtnSure");
    tour::inGui([] { g_pMainWindow->slotShowAboutWnd(); });
    expectText(user, "lab_Version", "2.2.4");

    user.step("the language dialog");
    user.click("WgtModalBase/pBtnClose");
    chooseSetting(user, "ChgLanguage");
    user.waitFor("cBoxLanguage");

    user.step("the other entries of the menu");
    user.click("pBtnSure");
    chooseSetting(user, "OpenHome");
    EXPECT_EQ(tour::inGui([=] { return desktop->opened.last().scheme(); }), "https");
    user.click("RecordDown");
    chooseSetting(user, "OtherExplain");
    tour::waitForToast(user, "1080");
}

void waitForHalf(User &user, const char *name)
{
    const QProgressBar *bar = user.withWidget<QProgressBar>(name, [](QProgressBar &itself) { return &itself; });
    // Starts at 45, so the bar need not stand at exactly 50 when the download stalls.
    user.waitUntil("half has arrived", [=] { return bar->value() >= 45; });
}

// A notice of the failure locks the details for a moment.
void waitForDetails(User &user)
{
    user.waitFor("pBtnUpdate");
    user.waitUntil("the notice has gone", [] {
        // Looks through all widgets, not just the windows, so a notice embedded in another widget
        // is found too.
        const QWidgetList widgets = QApplication::allWidgets();
        return std::none_of(widgets.begin(), widgets.end(), [](const QWidget *widget) {
            return widget->isVisible() && widget->objectName() == "QvDlgWaiting";
        });
    });
}

void waitForInstaller(User &user)
{
    // remove() succeeds only if the log exists, so it detects the run and clears its trace at
    // once. A later call therefore waits for a new run.
    user.waitUntil("the installer has run", [] { return QFile::remove(InstallerDownload::installerPath() + ".log"); });
}

void update(User &user)
{
    user.step("the reminder");
    tour::signIn(user);
    expectText(user, "labText", "2.3.0");

    user.step("a foreign installer is refused");
    user.click("btnUpdateNow");
    expectText(user, "labTip", say("not a valid update", "更新包无效"));
    // Nothing of the refused installer may remain on the disk.
    EXPECT_FALSE(QFile::exists(InstallerDownload::installerPath()));

    user.step("the details");
    user.click("btnCancel");
    tour::service().offerUpdate();
    chooseSetting(user, "CheckUpdate");
    expectText(user, "labUpdateStatusLabel", "2.3.0");

    // Sets the fault anew for each attempt. The third download is started without it and can
    // finish.
    const auto startStalling = [&] {
        tour::service().addFault("installers/signed", {Fault::Stall, 600000});
        user.click("pBtnUpdate");
        waitForHalf(user, "pBarUpdate");
    };
    user.step("the download stalls");
    startStalling();

    user.step("the second one goes on behind the video of an alarm");
    user.click("wgtUpdateProgress/pBtnClose");
    waitForDetails(user);
    startStalling();
    // Both signals come in one call, so progress is reported just after the video was requested.
    // It must not bring the progress display in front of the camera.
    tour::inGui([] {
        emit QvCore::Instance()->signalStartPreview("WW24011101", {});
        emit InstallerDownload::Instance()->progressed(50);
    });
    tour::waitForCameras(user, {{0, "WW24011101"}});

    user.step("the third is complete");
    tour::inGui([] { InstallerDownload::Instance()->stop(); });
    // The download must have ended before the details are opened for a new attempt.
    user.waitUntil("it has stopped", [] { return !InstallerDownload::Instance()->isRunning(); });
    chooseSetting(user, "CheckUpdate");
    user.click("pBtnUpdate");
    user.waitFor("pBtn_Confirm");

    user.step("the installer starts");
    user.click("pBtn_Confirm");
    waitForInstaller(user);

    user.step("the reminder installs without asking");
    user.moveTo("lab_Avatar");
    user.click("AccountLogout");
    user.click("pBtn_Confirm");
    tour::signIn(user);
    // Unlike the button in the details, this one leads to no confirmation, so the installer must
    // run right after the click.
    user.click("btnUpdateNow");
    waitForInstaller(user);
}

void updateBeforeSignIn(User &user)
{
    user.step("the download starts by itself");
    waitForHalf(user, "pBarUpdate");

    user.step("a failure leads to the details");
    // Stands in for a failed download, as the stalled one would not end soon by itself.
    tour::inGui([] { InstallerDownload::Instance()->stop(); });
    waitForDetails(user);

    user.step("the installation is offered");
    user.click("pBtnUpdate");
    user.waitFor("pBtn_Confirm");
}

// Offers the update and sets the stall before the client starts its download, which happens
// without a click and before any sign-in.
void demandUpdate()
{
    tour::service().offerUpdate("signed", true);
    tour::service().addFault("installers/signed", {Fault::Stall, 600000});
}

} // namespace

static const tour::TestCase preferences("Preferences", changePreferences);
// The third argument prepares the service, so the offer is there when the reminder looks for it.
static const tour::TestCase updating("Update", update, [] { tour::service().offerUpdate("foreign"); });
static const tour::TestCase mandatoryUpdate("MandatoryUpdate", updateBeforeSignIn, demandUpdate);

#include "Preferences.moc"
