#include "support/DeviceTree.h"
#include "support/WholeClient.h"

#include <Fennick/DrawView.h>
#include <pages/aisettings/WgtHighThrowDetect.h>
#include <pages/aisettings/common/ZoneCanvas.h>
#include <pages/devicesettings/MgrPcSetting.h>
#include <pages/devicesettings/passengerflow/QDrawRegionWgt.h>
#include <pages/devicesettings/passengerflow/WgtPassengerFlowSetting.h>
#include <records/DeviceMgr.h>
#include <restmgr/JxNetManager.h>
#include <widgets/notices/JxToastDlg.h>

#include <QAbstractButton>
#include <QApplication>
#include <QLineEdit>
#include <QSpinBox>
#include <QStackedWidget>

namespace {

using tour::Person;
using Shapes = QVector<QPolygonF>;

const char tree[] = "treeView_SelectOrg";
const char ownCamera[] = "WW24011105", jxCamera[] = "WW24012104";

// In fractions of the snapshot.
const QPolygonF zone({{0.15, 0.3}, {0.6, 0.2}, {0.7, 0.8}, {0.2, 0.85}});
const QPolygonF shield({{0.75, 0.1}, {0.95, 0.1}, {0.95, 0.4}, {0.75, 0.4}});

// Requests disable the button that started them.
void waitForPage(Person &person, const char *control = "m_pBtnSave")
{
    const QWidget *widget = person.ask<QWidget>(control, [](QWidget &found) { return &found; });
    person.waitUntil("the page is ready", [=] { return widget->isEnabled() && !QApplication::activeModalWidget(); });
}

void openSettings(Person &person, const char *camera)
{
    person.click(tour::row(person, tree, camera), Qt::RightButton);
    person.click("pBtn_DeviceSetting");
    person.see("pBtn_AlertSetting");
    person.see("pBtn_EbikeSetting");
}

void closeSettings(Person &person)
{
    person.click("WgtModalBase/pBtn_Close");
}

void openPage(Person &person, const char *button, const char *control = "m_pBtnSave")
{
    person.click(button);
    waitForPage(person, control);
}

void waitForSnapshot(Person &person)
{
    const auto *canvas = person.ask<ZoneCanvas>("wgtPicInfo", [](ZoneCanvas &found) { return &found; });
    person.waitUntil("the snapshot is shown", [=] { return canvas->hasSnapshot(); });
}

QPoint inView(Person &person, QPointF fraction)
{
    return person.ask<Fennick::DrawView>("zoneView", [=](Fennick::DrawView &view) {
        const QSizeF size = view.sceneRect().size();
        return view.viewport()->pos() + view.mapFromScene(fraction.x() * size.width(), fraction.y() * size.height());
    });
}

void draw(Person &person, const char *button, const QPolygonF &corners, bool reachesLimit = true)
{
    waitForSnapshot(person);
    person.click(button);
    if (tour::inGui([] { return QApplication::activeModalWidget() != nullptr; }))
        person.click("pBtn_Confirm");
    for (int i = 0; i < corners.size(); ++i) {
        const bool ends = !reachesLimit && i == corners.size() - 1;
        person.click({"zoneView", inView(person, corners[i])}, ends ? Qt::RightButton : Qt::LeftButton);
    }
}

// Zones and floor labels in the snapshot's pixels, in an order that does not depend on when they were drawn.
Shapes shapes(Person &person)
{
    waitForSnapshot(person);
    return person.ask<ZoneCanvas>("wgtPicInfo", [](ZoneCanvas &canvas) {
        Shapes found;
        for (const ZoneType type : {DetectionZone, ShieldZone}) {
            for (const auto *item : canvas.getScene()->getAllDetectItems(type))
                found << item->getPolygonPoint();
        }
        for (const auto *label : canvas.getScene()->getAllTexttems(-1))
            found << (QPolygonF() << label->pos());
        return found;
    });
}

void expectShapes(Person &person, const Shapes &expected, int count)
{
    const Shapes shown = shapes(person);
    ASSERT_EQ(shown.size(), count);
    ASSERT_EQ(expected.size(), count);
    for (int i = 0; i < count; ++i) {
        EXPECT_TRUE(
            std::equal(shown[i].begin(), shown[i].end(), expected[i].begin(), expected[i].end(),
                       [](QPointF a, QPointF b) { return qAbs(a.x() - b.x()) < 1.1 && qAbs(a.y() - b.y()) < 1.1; }))
            << "shape " << i << " has moved by more than a pixel";
    }
}

void dismissToast(Person &person)
{
    person.ask<QWidget>("JxToastDlg", [](QWidget &toast) { return toast.close(); });
}

void expectToast(Person &person, const char *source)
{
    EXPECT_EQ(person.ask<JxToastDlg>("JxToastDlg", [](JxToastDlg &toast) { return toast.text(); }),
              DetectionPage::tr(source));
}

void save(Person &person, const char *button = "m_pBtnSave")
{
    person.click(button);
    expectToast(person, "successfully to save");
    dismissToast(person);
}

bool isChecked(Person &person, const char *button)
{
    return person.ask<QAbstractButton>(button, [](QAbstractButton &found) { return found.isChecked(); });
}

void enter(Person &person, const char *field, const char *text)
{
    person.click(field);
    person.press(QKeySequence::SelectAll);
    person.type(text);
}

QString textOf(Person &person, const char *field)
{
    return person.ask<QWidget>(field, [](QWidget &found) { return found.property("text").toString(); });
}

void editAlert(Person &person, const char *camera)
{
    person.step("the perimeter alert is off");
    openPage(person, "pBtn_AlertSetting", "m_pBtnSaveArea");
    waitForSnapshot(person);

    person.step("a corner of the alert area is moved");
    person.click("pBtn_AlertOpen");
    waitForPage(person, "m_pBtnSaveArea");
    person.click("m_pBtnRecoveryArea");
    person.click({"zoneView", inView(person, {0.5, 0.5})});
    person.drag("zoneView", {inView(person, {0, 0}), inView(person, {0.1, 0.1}), inView(person, {0.3, 0.35})});
    const Shapes area = shapes(person);
    EXPECT_GT(area.at(0).first().x(), 50);
    save(person, "m_pBtnSaveArea");

    person.step("the alarm period");
    person.click("m_pBtnAlerTimeSetting");
    person.click("pCheckBoxTuesday");
    person.click("m_pBtnTimeSettingSave");
    waitForPage(person, "m_pBtnTimeSettingSave");

    person.step("voice and light");
    person.click("m_pBtnAlarmSetting");
    enter(person, "pSpinBoxDuration", "45");
    person.click("m_pBtnAlarmSettingSave");
    waitForPage(person, "m_pBtnAlarmSettingSave");

    person.step("the alert is opened again");
    closeSettings(person);
    openSettings(person, camera);
    openPage(person, "pBtn_AlertSetting", "m_pBtnSaveArea");
    person.click("m_pBtnAlerTimeSetting");
    EXPECT_TRUE(isChecked(person, "pCheckBoxTuesday"));
    person.click("m_pBtnAlarmSetting");
    EXPECT_EQ(textOf(person, "pSpinBoxDuration"), "45");
    person.click("m_pBtnAlertArea");
    expectShapes(person, area, 1);
}

void editEbikes(Person &person, const char *camera, const char *path, const char *target)
{
    person.step("the e-bike zone is drawn");
    openPage(person, "pBtn_EbikeSetting");
    draw(person, "m_pBtnAreaDraw", zone);
    const Shapes drawn = shapes(person);

    person.step("a refused save says so");
    person.click("m_pBtnOtherSetting");
    enter(person, "m_pEditSensity", "64");
    if (target) {
        person.click(target);
        dismissToast(person);
    }
    tour::service().addFault(path, {testbed::Fault::Code, 500});
    person.click("m_pBtnSave");
    expectToast(person, "Failed to save. Please try again later");

    person.step("the e-bike page is saved and opened again");
    person.waitUntil("the toast is gone", [] { return !QApplication::activeWindow()->findChild<JxToastDlg *>(); });
    save(person);
    closeSettings(person);
    openSettings(person, camera);
    openPage(person, "pBtn_EbikeSetting");
    EXPECT_EQ(textOf(person, "m_pEditSensity"), "64");
    person.click("m_pBtnDetectArea");
    expectShapes(person, drawn, 1);
}

void editKitchen(Person &person, const char *camera, const char *button, const char *option)
{
    person.step("the kitchen zone is drawn");
    openPage(person, button);
    draw(person, "m_pBtnAreaDraw", zone);
    const Shapes drawn = shapes(person);

    person.step("the kitchen's parameters");
    person.click("m_pBtnParamSetting");
    const bool wasChecked = isChecked(person, option);
    person.click(option);
    save(person);

    person.step("the kitchen page is opened again");
    closeSettings(person);
    openSettings(person, camera);
    openPage(person, button);
    EXPECT_NE(isChecked(person, option), wasChecked);
    person.click("m_pBtnDetectArea");
    expectShapes(person, drawn, 1);
}

void editThrownObjects(Person &person, const std::function<void()> &open)
{
    person.step("a detection zone, a shield zone and a floor are drawn");
    closeSettings(person);
    open();
    person.click("m_pBtnSwitchFunction");
    waitForPage(person);
    draw(person, "m_pBtnAreaDraw", zone, false);
    person.click("m_pBtnShieldingArea");
    draw(person, "m_pBtnShieldingAreaDraw", shield, false);
    person.click("m_pBtnTextSetting");
    enter(person, "m_pEditFoor", "12");
    person.click("m_pBtnAddFlour");
    const Shapes drawn = shapes(person);

    person.step("the sensitivity");
    person.click("m_pBtnOtherSetting");
    person.click("m_pRadioSenMidHigh");
    save(person);

    person.step("the thrown-object page is opened again");
    closeSettings(person);
    open();
    EXPECT_TRUE(isChecked(person, "m_pRadioSenMidHigh"));
    person.click("m_pBtnDetectArea");
    expectShapes(person, drawn, 3);
}

// The window has no button for this page.
template <class Page, class Fill>
void showDirectly(Person &person, Fill fill)
{
    person.ask<QStackedWidget>("stgWgt_Main", [&](QStackedWidget &stack) {
        Page *page = stack.findChild<Page *>();
        stack.setCurrentWidget(page);
        fill(*page);
        return 0;
    });
}

void editPassengerFlow(Person &person, const char *camera)
{
    const auto open = [&] {
        openSettings(person, camera);
        auto settings = std::make_shared<qv::DEVICE_CURRENT_SETTING_NEEDED>();
        EXPECT_TRUE(MgrPcSetting::GetInstance()->GetCurrentSetting(settings));
        showDirectly<WgtPassengerFlowSetting>(person, [&](auto &page) { page.setDeviceSetting(settings); });
    };
    const auto region = [&] {
        return person.ask<QDrawRegionWgt>("wgtDrawRegion", [](auto &area) { return area.getRegion(); });
    };

    person.step("a counting region is dragged out backwards");
    open();
    person.click("pBtnDraw");
    person.drag("wgtDrawRegion", {{300, 200}, {200, 100}, {-20, 61}});
    EXPECT_EQ(region(), QRect(0, 250, 772, 570));
    const bool wasOn = isChecked(person, "checkBoxOn");
    person.click("checkBoxOn");
    person.ask<QLineEdit>("editEndTime", [](QLineEdit &edit) { return edit.setText("23:15"), 0; });

    person.step("passenger flow is saved and opened again");
    person.click("pBtnSure");
    person.click("pBtn_Confirm");
    person.see("QvTip");
    waitForPage(person, "pBtnSure");
    person.click("pBtnCancel");
    open();
    EXPECT_EQ(region(), QRect(0, 250, 772, 570));
    EXPECT_NE(isChecked(person, "checkBoxOn"), wasOn);
    EXPECT_EQ(textOf(person, "editEndTime"), "23:15");
}

void visitOwnCamera(Person &person)
{
    tour::signIn(person);
    tour::openBranches(person, tree, {"110", "111"});
    openSettings(person, ownCamera);
    editAlert(person, ownCamera);
    editEbikes(person, ownCamera, "pavro/sig/profile/saveJsonSettings", "m_checkBoxEbike");
    editKitchen(person, ownCamera, "pBtn_CloudBrightKitchen", "m_checkBoxDarkBlue");
    editThrownObjects(person, [&] {
        openSettings(person, ownCamera);
        openPage(person, "pBtn_DetectSetting");
    });
}

void visitJxCamera(Person &person)
{
    tour::signIn(person);
    tour::openBranches(person, tree, {"120", "121"});
    openSettings(person, jxCamera);
    editAlert(person, jxCamera);
    editEbikes(person, jxCamera, "dcs/device/setConfig", nullptr);
    editKitchen(person, jxCamera, "pBtn_BrightKitchen", "m_checkBoxCap");
    editKitchen(person, jxCamera, "pBtn_CloudBrightKitchen", "m_checkBoxPhone");
    editThrownObjects(person, [&] {
        openSettings(person, jxCamera);
        showDirectly<WgtHighThrowDetect>(person, [](WgtHighThrowDetect &page) {
            QJsonObject response;
            JxNetManager::GetInstance()->getAiDocumentConfig(jxCamera, &response);
            page.setLimits(
                HighThrowLimits::fromAbility(DeviceMgr::GetInstance()->GetDevice(jxCamera)->getThrownObjectAbility()));
            page.setConfig(HighThrowConfig::fromResponse(response));
        });
    });
}

// Only cameras with a settings document count people.
void visitCountingCamera(Person &person)
{
    tour::signIn(person);
    tour::openBranches(person, tree, {"110", "111"});
    editPassengerFlow(person, "WW24011102");
}

} // namespace

static const tour::TestCase ownDetection("DetectionOwnFamily", visitOwnCamera);
static const tour::TestCase jxDetection("DetectionSecondFamily", visitJxCamera);
static const tour::TestCase passengerFlow("PassengerFlow", visitCountingCamera);
