/*
 * Each tour reaches a camera through the tree, changes something and looks for the result in
 * another place: the tree, the reopened window, the manager's stored settings or the camera as the
 * service keeps it. Refusals are arranged at the service just before the click that meets them,
 * either as a planted fault or as a state of the camera. The tips they raise have to close before
 * the tour goes on. The older page is loaded by hand from MgrPcSetting, which has to be prepared
 * for the camera first.
 */
#include "support/DeviceTree.h"
#include "support/WholeClient.h"

#include <pages/devicesettings/MgrPcSetting.h>
#include <pages/devicesettings/older/WgtBaseSetting.h>
#include <pages/devicesettings/storage/WgtStorageSetting.h>
#include <records/DeviceMgr.h>

#include <QApplication>
#include <QLabel>
#include <QListWidget>
#include <QTableWidget>
#include <QTreeView>

// The settings window with its pages for the basics, the on-screen texts and the memory card, and the older basic page,
// which it does not offer. For the others see DetectionPages.cpp.

namespace {

using tour::User;

const char tree[] = "treeView_SelectOrg";
const char ownCamera[] = "xxxxS_025757002f47", jxCamera[] = "WW24012104";

void expectLabel(User &user, const char *name, const QString &text)
{
    const QLabel *label = user.withWidget<QLabel>(name, [](QLabel &found) { return &found; });
    user.waitUntil(QString("%1 reads \"%2\"").arg(name, text), [=] { return label->text() == text; });
}

void openSettings(User &user, const char *camera)
{
    user.click(tour::row(user, tree, camera), Qt::RightButton);
    user.click("pBtn_DeviceSetting");
    user.waitFor("pBtn_EbikeSetting"); // one of the last to be offered
    // The first camera is shown under a number that differs from its id in the tree. The
    // std::string makes this a comparison of text; two plain char pointers would be compared by
    // address.
    expectLabel(user, "lab_DeviceId", camera == std::string(ownCamera) ? "SN12103" : camera);
}

void rename(User &user, const QString &name)
{
    // The same button opens the name for editing and, clicked again, submits it.
    user.click("pBtn_ChangeName");
    user.replaceText("lEdt_CameraName", name);
    user.click("pBtn_ChangeName");
}

void changeNameAndTexts(User &user, const char *camera)
{
    tour::signIn(user);
    user.step("a silent service keeps the settings waiting");
    tour::openBranches(user, tree, {"120", "121"});
    tour::service().addFault("ai/package/device/getOrderState", {testbed::Fault::Slow, 20'000});
    user.click(tour::row(user, tree, camera), Qt::RightButton);
    user.click("pBtn_DeviceSetting");
    user.waitFor("labMorePages");

    user.step("the settings open from the menu of a camera");
    // The window is closed while the slow answer may still be outstanding; opening it again must
    // not be held up by the first attempt.
    user.click("WgtModalBase/pBtn_Close");
    openSettings(user, camera);
    expectLabel(user, "m_labelLocation", "深圳市福田区福华三路 88 号");

    user.step("the camera is renamed");
    rename(user, "Side door");
    const QTreeView *view = user.withWidget<QTreeView>(tree, [](QTreeView &found) { return &found; });
    // The name is read from the row's tool tip, and the row is searched for at each poll, so it
    // may be rebuilt in between.
    user.waitUntil("the tree shows the new name", [=] {
        return tour::findRow(view->model(), camera).data(Qt::ToolTipRole).toString() == "Side door";
    });

    user.step("a refused name is reported");
    tour::service().addFault("v1/store/updateDeviceName", {testbed::Fault::Code, 500});
    rename(user, "Refused");
    user.waitFor("QvTip");

    user.step("on-screen texts are edited");
    user.waitForDialogsToClose();
    user.click("pBtn_OsdSetting");
    user.click("pBtn_EditLeft");
    user.replaceText("text_Content", "Shop 121");
    user.click("pBtn_Confirm");
    user.click("pBtn_EditRight");
    user.replaceText("text_Content", "Open daily\n9 to 21");

    user.step("the settings show what was saved when they are opened again");
    user.click("pBtn_Confirm");
    user.waitFor("tableWidget");
    user.click("WgtModalBase/pBtn_Close");
    openSettings(user, camera);
    // This is the name saved before the refused one, so the failed attempt must not have left a
    // trace.
    expectLabel(user, "lab_CameraName", "Side door");
    user.click("pBtn_OsdSetting");
    const QString texts = user.withWidget<QTableWidget>(
        "tableWidget", [](QTableWidget &table) { return table.item(0, 1)->text() + '|' + table.item(1, 1)->text(); });
    // The left text was typed as "Shop 121" and is expected back without its space, while the
    // right one keeps its spaces and its line break.
    EXPECT_EQ(texts, "Shop121|Open daily\n9 to 21");
}

// Signs in, makes a camera current and shows the older basic page in a window of its own.
WgtBaseSetting *showOlderBasicPage(User &user)
{
    tour::signIn(user);
    tour::openBranches(user, tree, {"120", "121"});
    tour::row(user, tree, ownCamera);
    MgrPcSetting *manager = MgrPcSetting::Instance();
    manager->setDevice(ownCamera, {}, {});
    manager->GetCameraDetail();
    // The device is set twice: first without a token, so that its details can be asked for, and
    // then with the token from the device's record.
    manager->setDevice(ownCamera, {}, DeviceMgr::Instance()->GetDevice(ownCamera)->getToken().toStdString());
    return tour::inGui([] {
        auto *page = new WgtBaseSetting(QApplication::activeWindow());
        // The flag makes the page a window of its own although it has a parent, which still owns
        // and deletes it. It is set before show(), because changing window flags hides a widget
        // that is already visible.
        page->setWindowFlag(Qt::Window);
        page->show();
        return page;
    });
}

std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED> storedSettings()
{
    MgrPcSetting *manager = MgrPcSetting::Instance();
    // The manager's thread handles queued calls in order, so this empty one returns after those
    // queued before it. Called from the manager's own thread, it would wait for itself forever.
    QMetaObject::invokeMethod(
        manager, [] {}, Qt::BlockingQueuedConnection); // earlier requests come first
    auto settings = std::make_shared<qv::DEVICE_CURRENT_SETTING_NEEDED>();
    EXPECT_TRUE(manager->GetCurrentSetting(settings));
    return settings;
}

void useOlderBasicPage(User &user)
{
    auto *page = showOlderBasicPage(user);
    const auto load = [page] {
        // The settings are fetched while the lambda is being created, before tour::inGui runs it,
        // so the blocking wait stays out of the code that touches the page.
        tour::inGui([page, settings = storedSettings()] { page->setCurrentSettings(settings); });
    };

    user.step("the details of the camera");
    load();
    tour::inGui([page] { page->resetNameEditor(); });
    user.click("pBtn_Detail");
    user.waitFor("lab_Firmware");

    user.step("a schedule is added");
    user.click("pBtn_Close");
    tour::inGui([page] { // the page keeps most of its rows hidden
        for (QWidget *control : page->findChildren<QWidget *>(QString(), Qt::FindDirectChildrenOnly))
            control->show();
    });
    user.click("pBtn_CreateSchedule");
    user.click("cbBox_Sun");
    user.click("cbBox_AllDay");

    user.step("the page shows what was saved when it is loaded again");
    user.click("pBtn_Save");
    // The rotation is changed after the click on Save and still expected among the stored
    // settings, so it has to be sent on its own.
    user.click("cbBox_OpenImageRotate");
    const auto settings = storedSettings();
    EXPECT_EQ(settings->CameraImageRotate.Value, 180);
    EXPECT_EQ(settings->TurnOffSchedule.Value.Items.at(0).Repeat, 126u);
    load();
    user.waitFor("lab_Desc");
}

void useStoragePage(User &user)
{
    tour::signIn(user);
    user.step("the memory card of a camera");
    tour::openBranches(user, tree, {"120", "121"});
    openSettings(user, ownCamera);
    user.click("pBtn_StorageSetting");
    const QLabel *volume = user.withWidget<QLabel>("labVolume", [](QLabel &found) { return &found; });
    const QWidget *page = user.withWidget<QWidget>("wgt_StorageSetting", [](QWidget &found) { return &found; });
    user.waitUntil("its size is shown", [=] { return volume->text().contains("64") && page->isEnabled(); });

    user.step("the recording mode is changed");
    user.click("cBoxRecordModel");
    // End goes to the last entry and Return takes it, so the choice does not depend on the entry
    // that was current before.
    user.press(Qt::Key_End);
    user.press(Qt::Key_Return);
    user.click("pBtnSave");
    user.click("pBtn_Confirm");
    user.waitUntil("the camera has it", [] {
        // The check reads the camera at the service, not the page, which would show the new choice
        // even if nothing had been sent.
        return tour::service().storedCamera(ownCamera).find(R"("2025":{"value":3})") != std::string::npos;
    });

    user.step("a refused change is reported");
    tour::service().addFault("kolva/device/entity/save", {testbed::Fault::Code, 500});
    user.click("pBtnSave");
    user.click("pBtn_Confirm");
    user.waitFor("QvTip");

    user.step("so is a refused format");
    user.waitForDialogsToClose();
    // No fault is planted this time: the request gets through, and the locked card is what makes
    // formatting fail. The lock is taken off again before the next attempt.
    tour::service().changeCamera(ownCamera, R"({"isCardLocked":true})");
    user.click("pBtnFormat");
    user.click("pBtn_Confirm");
    expectLabel(user, "QvTip/lab_Desc", WgtStorageSetting::tr("Failed to format SD card!"));

    user.step("the card is being formatted");
    user.waitForDialogsToClose();
    tour::service().changeCamera(ownCamera, R"({"isCardLocked":false})");
    user.click("pBtnFormat");
    user.click("pBtn_Confirm");
    user.waitFor("QvDlgWaiting");

    user.step("the card is empty");
    user.waitFor("QvTip");
    // The label names both the free space and the size, so an empty card of 64 shows that number
    // twice.
    user.waitUntil("all of it is free", [=] { return volume->text().count("64") == 2; });

    user.step("without a card");
    user.waitForDialogsToClose();
    tour::service().changeCamera(ownCamera, R"({"attributes":{"2024":{"value":1}}})");
    // The card is taken away at the service, so the window is opened again to load the camera's
    // new state.
    user.click("WgtModalBase/pBtn_Close");
    openSettings(user, ownCamera);
    user.click("pBtn_StorageSetting");
    user.waitFor("textEditTip");
}

} // namespace

static const tour::TestCase ownSettings("OwnCameraSettings", [](User &user) { changeNameAndTexts(user, ownCamera); });
static const tour::TestCase jxSettings("JxCameraSettings", [](User &user) { changeNameAndTexts(user, jxCamera); });
static const tour::TestCase olderBasicPage("OlderBasicSettings", useOlderBasicPage);
static const tour::TestCase storagePage("StorageSettings", useStoragePage);
