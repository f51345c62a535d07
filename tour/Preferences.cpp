#include "support/Wall.h"
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvDataCore.h>
#include <pages/preferences/update/InstallerDownload.h>

#include <Brannock/QvLocalConfig.h>

#include <QApplication>
#include <QDesktopServices>
#include <QDir>
#include <QProgressBar>
#include <QTemporaryDir>

namespace {

using testbed::Fault;
using tour::Person;
using tour::say;

// Takes the place of the browser and the file manager.
class Desktop : public QObject
{
    Q_OBJECT

public:
    QList<QUrl> opened;

public slots:
    void open(const QUrl &url) { opened << url; }
};

void expectText(Person &person, const char *widget, const QString &part)
{
    const QWidget *found = person.ask<QWidget>(widget, [](QWidget &itself) { return &itself; });
    person.waitUntil(QString("%1 says \"%2\"").arg(widget, part),
                     [=] { return found->property("text").toString().contains(part); });
}

void chooseSetting(Person &person, const char *entry)
{
    person.moveTo("pBtn_LogOut");
    person.click(entry);
}

void replaceText(Person &person, const char *field, const QString &text)
{
    person.click(field);
    person.press(QKeySequence("Ctrl+A"));
    person.type(text);
}

void pickFolder(Person &person, const char *button, const QString &folder)
{
    person.click(button);
    replaceText(person, "fileNameEdit", folder);
    person.press(QKeySequence("Return"));
    person.waitUntil("the picker has closed", [] { return !QApplication::activeModalWidget(); });
}

void changePreferences(Person &person)
{
    Desktop *desktop = tour::inGui([] {
        auto *handler = new Desktop;
        for (const char *scheme : {"file", "https"})
            QDesktopServices::setUrlHandler(scheme, handler, "open");
        return handler;
    });

    person.step("two tips greet a new user");
    tour::signIn(person, "13800000001", tour::Tips::Shown);
    person.click("m_noShowAnymore");

    person.step("the dialog");
    person.click("WgtScreenshotEntranceTip/m_btnClose");
    person.click("WgtFeedBackNavigation/m_btnClose");
    person.waitUntil("the tip has gone",
                     [] { return g_pMainWindow->findChild<QWidget *>("m_btnFeedBack")->window()->isHidden(); });
    chooseSetting(person, "Setting");
    expectText(person, "nameField", "Willow View");

    person.step("every row is changed");
    const QTemporaryDir recordings, snapshots;
    pickFolder(person, "pBtnChgRecordPath", recordings.path());
    pickFolder(person, "pBtnChgCapturePath", "/proc");
    expectText(person, "label_text", say("cannot be written", "不可写入"));
    pickFolder(person, "pBtnChgCapturePath", snapshots.path());
    replaceText(person, "editDevTotal", "64");
    for (const char *button :
         {"pBtnChgShowTotal", "pBtnOpenRecordPath", "pBtnOpenCapturePath", "pBtnOpenLogPath", "pBtn_Stay", "pBtn_hide",
          "pBtn_AlarmPopUnable", "pBtn_FaceSimilarHigh", "checkBoxOnOverloadProtect"})
        person.click(button);
    replaceText(person, "nameField", "Willow-Shops");
    person.click("modifyNameBtn");
    expectText(person, "CTitleWidget/lab_Title", "WillowShops");
    tour::inGui([&] {
        const QvDataCore *data = QvDataCore::Instance();
        EXPECT_EQ(localConfigInstance()->GetRecordPath(), recordings.path().toStdString());
        EXPECT_EQ(desktop->opened.value(1).toLocalFile(), snapshots.path());
        EXPECT_TRUE(QDir(desktop->opened.value(2).toLocalFile()).exists("dorvik-tour")) << "the log's own folder";
        EXPECT_EQ(data->GetPollDeviceLimit(), 64);
        EXPECT_TRUE(data->IsDeviceInfoStay() && !data->IsShowLatitude() && !data->QueryAlarmPopStatus());
        EXPECT_TRUE(g_pMainWindow->overloadProtection());
    });
    EXPECT_EQ(tour::service().requests("ai/faceSimilarityConfig/updateThreshold").size(), 1u);

    person.step("there is no update");
    person.click("WgtModalBase/pBtnClose");
    chooseSetting(person, "CheckUpdate");
    expectText(person, "labelUpdateStatus", say("No updates found", "没有发现更新"));

    person.step("the about box"); // its menu entry is hidden
    person.click("pBtnSure");
    tour::inGui([] { g_pMainWindow->slotShowAboutWnd(); });
    expectText(person, "lab_Version", "2.2.4");

    person.step("the language dialog");
    person.click("WgtModalBase/pBtnClose");
    chooseSetting(person, "ChgLanguage");
    person.see("cBoxLanguage");

    person.step("the other entries of the menu");
    person.click("pBtnSure");
    chooseSetting(person, "OpenHome");
    EXPECT_EQ(tour::inGui([=] { return desktop->opened.last().scheme(); }), "https");
    person.click("RecordDown");
    chooseSetting(person, "OtherExplain");
    tour::waitForToast(person, "1080");
}

void waitForHalf(Person &person, const char *name)
{
    const QProgressBar *bar = person.ask<QProgressBar>(name, [](QProgressBar &itself) { return &itself; });
    person.waitUntil("half has arrived", [=] { return bar->value() >= 45; });
}

void waitForInstaller(Person &person)
{
    person.waitUntil("the installer has run",
                     [] { return QFile::remove(InstallerDownload::installerPath() + ".log"); });
}

void update(Person &person)
{
    person.step("the reminder");
    tour::signIn(person);
    expectText(person, "labText", "2.3.0");

    person.step("a foreign installer is refused");
    person.click("btnUpdateNow");
    expectText(person, "labTip", say("not a valid update", "更新包无效"));
    EXPECT_FALSE(QFile::exists(InstallerDownload::installerPath()));

    person.step("the details");
    person.click("btnCancel");
    tour::service().offerUpdate();
    chooseSetting(person, "CheckUpdate");
    expectText(person, "labUpdateStatusLabel", "2.3.0");

    person.step("the download stalls");
    tour::service().addFault("installers/signed", {Fault::Stall, 600000});
    person.click("pBtnUpdate");
    waitForHalf(person, "pBarUpdate");

    person.step("the second download is complete");
    person.click("wgtUpdateProgress/pBtnClose");
    person.click("pBtnUpdate");
    person.see("pBtn_Confirm");

    person.step("the installer starts");
    person.click("pBtn_Confirm");
    waitForInstaller(person);

    person.step("the reminder installs without asking");
    person.moveTo("lab_Avatar");
    person.click("AccountLogout");
    person.click("pBtn_Confirm");
    tour::signIn(person);
    person.click("btnUpdateNow");
    waitForInstaller(person);
}

void updateBeforeSignIn(Person &person)
{
    person.step("the download starts by itself");
    waitForHalf(person, "pBarUpdate");

    person.step("a failure leads to the details");
    tour::inGui([] { InstallerDownload::Instance()->stop(); });
    person.see("pBtnUpdate");

    person.step("the installation is offered");
    person.click("pBtnUpdate");
    person.see("pBtn_Confirm");
}

void demandUpdate()
{
    tour::service().offerUpdate("signed", true);
    tour::service().addFault("installers/signed", {Fault::Stall, 600000});
}

} // namespace

static const tour::TestCase preferences("Preferences", changePreferences);
static const tour::TestCase updating("Update", update, [] { tour::service().offerUpdate("foreign"); });
static const tour::TestCase mandatoryUpdate("MandatoryUpdate", updateBeforeSignIn, demandUpdate);

#include "Preferences.moc"
