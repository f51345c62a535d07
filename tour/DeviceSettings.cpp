#include "support/DeviceTree.h"
#include "support/WholeClient.h"

#include <pages/devicesettings/MgrPcSetting.h>
#include <pages/devicesettings/basic/WgtBaseSetting.h>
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

using tour::Person;

const char tree[] = "treeView_SelectOrg";
const char ownCamera[] = "xxxxS_025757002f47", jxCamera[] = "WW24012104";

void expectLabel(Person &person, const char *name, const QString &text)
{
    const QLabel *label = person.ask<QLabel>(name, [](QLabel &found) { return &found; });
    person.waitUntil(QString("%1 reads \"%2\"").arg(name, text), [=] { return label->text() == text; });
}

void waitForDialogs(Person &person)
{
    person.waitUntil("no dialog is open", [] { return !QApplication::activeModalWidget(); });
}

void openSettings(Person &person, const char *camera)
{
    person.click(tour::row(person, tree, camera), Qt::RightButton);
    person.click("pBtn_DeviceSetting");
    person.see("pBtn_EbikeSetting"); // one of the last to be offered
    expectLabel(person, "lab_DeviceId", camera);
}

void replaceText(Person &person, const char *field, const QStringList &lines)
{
    person.click(field);
    person.press(QKeySequence::SelectAll);
    for (const QString &line : lines) {
        if (line != lines.first())
            person.press(Qt::Key_Return);
        person.type(line);
    }
}

void rename(Person &person, const QString &name)
{
    person.click("pBtn_ChangeName");
    replaceText(person, "lEdt_CameraName", {name});
    person.click("pBtn_ChangeName");
}

void changeNameAndTexts(Person &person, const char *camera)
{
    tour::signIn(person);
    person.step("a silent service keeps the settings waiting");
    tour::openBranches(person, tree, {"120", "121"});
    tour::service().addFault("ai/package/device/getOrderState", {testbed::Fault::Slow, 20'000});
    person.click(tour::row(person, tree, camera), Qt::RightButton);
    person.click("pBtn_DeviceSetting");
    person.see("lab_PleaseWait");

    person.step("the settings open from the menu of a camera");
    person.click("WgtModalBase/pBtn_Close");
    openSettings(person, camera);
    expectLabel(person, "m_labelLocation", "深圳市福田区福华三路 88 号");

    person.step("the camera is renamed");
    rename(person, "Side door");
    const QTreeView *view = person.ask<QTreeView>(tree, [](QTreeView &found) { return &found; });
    person.waitUntil("the tree shows the new name", [=] {
        return tour::findRow(view->model(), camera).data(Qt::ToolTipRole).toString() == "Side door";
    });

    person.step("a refused name is reported");
    tour::service().addFault("v1/store/updateDeviceName", {testbed::Fault::Code, 500});
    rename(person, "Refused");
    person.see("QvTip");

    person.step("on-screen texts are edited");
    waitForDialogs(person);
    person.click("pBtn_OsdSetting");
    person.click("pBtn_EditLeft");
    replaceText(person, "text_Content", {"Shop 121"});
    person.click("pBtn_Confirm");
    person.click("pBtn_EditRight");
    replaceText(person, "text_Content", {"Open daily", "9 to 21"});

    person.step("the settings show what was saved when they are opened again");
    person.click("pBtn_Confirm");
    person.see("tableWidget");
    person.click("WgtModalBase/pBtn_Close");
    openSettings(person, camera);
    expectLabel(person, "lab_CameraName", "Side door");
    person.click("pBtn_OsdSetting");
    const QString texts = person.ask<QTableWidget>(
        "tableWidget", [](QTableWidget &table) { return table.item(0, 1)->text() + '|' + table.item(1, 1)->text(); });
    EXPECT_EQ(texts, "Shop121|Open daily\n9 to 21");
}

// Signs in, makes a camera current and shows the older basic page in a window of its own.
WgtBaseSetting *showOlderBasicPage(Person &person)
{
    tour::signIn(person);
    tour::openBranches(person, tree, {"120", "121"});
    tour::row(person, tree, ownCamera);
    MgrPcSetting *manager = MgrPcSetting::Instance();
    manager->setDevice(ownCamera, {}, {});
    manager->GetCameraDetail();
    manager->setDevice(ownCamera, {}, DeviceMgr::Instance()->GetDevice(ownCamera)->getToken().toStdString());
    return tour::inGui([] {
        auto *page = new WgtBaseSetting(QApplication::activeWindow());
        page->setWindowFlag(Qt::Window);
        page->show();
        return page;
    });
}

std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED> storedSettings()
{
    MgrPcSetting *manager = MgrPcSetting::Instance();
    QMetaObject::invokeMethod(
        manager, [] {}, Qt::BlockingQueuedConnection); // earlier requests come first
    auto settings = std::make_shared<qv::DEVICE_CURRENT_SETTING_NEEDED>();
    EXPECT_TRUE(manager->GetCurrentSetting(settings));
    return settings;
}

void useOlderBasicPage(Person &person)
{
    auto *page = showOlderBasicPage(person);
    const auto load = [page] {
        tour::inGui([page, settings = storedSettings()] { page->setCurrentSettings(settings); });
    };

    person.step("the details of the camera");
    load();
    tour::inGui([page] { page->resetNameEditor(); });
    person.click("pBtn_Detail");
    person.see("lab_Firmware");

    person.step("a schedule is added");
    person.click("pBtn_Close");
    tour::inGui([page] { // the page keeps most of its rows hidden
        for (QWidget *control : page->findChildren<QWidget *>(QString(), Qt::FindDirectChildrenOnly))
            control->show();
    });
    person.click("pBtn_CreateSchedule");
    person.click("cbBox_Sun");
    person.click("cbBox_AllDay");

    person.step("the page shows what was saved when it is loaded again");
    person.click("pBtn_Save");
    person.click("cbBox_OpenImageRotate");
    const auto settings = storedSettings();
    EXPECT_EQ(settings->CameraImageRotate.Value, 180);
    EXPECT_EQ(settings->TurnOffSchedule.Value.Items.at(0).Repeat, 126u);
    load();
    person.see("lab_Desc");
}

void useStoragePage(Person &person)
{
    tour::signIn(person);
    person.step("the memory card of a camera");
    tour::openBranches(person, tree, {"120", "121"});
    openSettings(person, ownCamera);
    person.click("pBtn_StorageSetting");
    const QLabel *volume = person.ask<QLabel>("labVolume", [](QLabel &found) { return &found; });
    const QWidget *page = person.ask<QWidget>("wgt_StorageSetting", [](QWidget &found) { return &found; });
    person.waitUntil("its size is shown", [=] { return volume->text().contains("64") && page->isEnabled(); });

    person.step("the recording mode is changed");
    person.click("cBoxRecordModel");
    person.press(Qt::Key_End);
    person.press(Qt::Key_Return);
    person.click("pBtnSave");
    person.click("pBtn_Confirm");
    person.waitUntil("the camera has it", [] {
        return tour::service().storedCamera(ownCamera).find(R"("2025":{"value":3})") != std::string::npos;
    });

    person.step("a refused change is reported");
    tour::service().addFault("kolva/device/entity/save", {testbed::Fault::Code, 500});
    person.click("pBtnSave");
    person.click("pBtn_Confirm");
    person.see("QvTip");

    person.step("so is a refused format");
    waitForDialogs(person);
    tour::service().changeCamera(ownCamera, R"({"isCardLocked":true})");
    person.click("pBtnFormat");
    person.click("pBtn_Confirm");
    expectLabel(person, "QvTip/lab_Desc", WgtStorageSetting::tr("Failed to format SD card!"));

    person.step("the card is being formatted");
    waitForDialogs(person);
    tour::service().changeCamera(ownCamera, R"({"isCardLocked":false})");
    person.click("pBtnFormat");
    person.click("pBtn_Confirm");
    person.see("QvDlgWaiting");

    person.step("the card is empty");
    person.see("QvTip");
    person.waitUntil("all of it is free", [=] { return volume->text().count("64") == 2; });

    person.step("without a card");
    waitForDialogs(person);
    tour::service().changeCamera(ownCamera, R"({"attributes":{"2024":{"value":1}}})");
    person.click("WgtModalBase/pBtn_Close");
    openSettings(person, ownCamera);
    person.click("pBtn_StorageSetting");
    person.see("textEditTip");
}

} // namespace

static const tour::TestCase ownSettings("OwnCameraSettings",
                                        [](Person &person) { changeNameAndTexts(person, ownCamera); });
static const tour::TestCase jxSettings("JxCameraSettings",
                                       [](Person &person) { changeNameAndTexts(person, jxCamera); });
static const tour::TestCase olderBasicPage("OlderBasicSettings", useOlderBasicPage);
static const tour::TestCase storagePage("StorageSettings", useStoragePage);
