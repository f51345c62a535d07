/*
 * These tours edit the pages where zones, floor labels and counting regions are drawn, save them,
 * open them again and compare the result with what was drawn or entered. The own and the second
 * camera share the page functions and pass in what differs, such as the request to fail, the
 * option to tick or the way a page is opened. Corners are given as fractions of the snapshot and
 * turned into clicks, while comparisons read the shapes back from the canvas. Apart from the
 * passenger flow, the page functions start with the settings window open and leave it open, so
 * that one can follow the other.
 */
#include "support/DeviceTree.h"
#include "support/WholeClient.h"

#include <Fennick/DrawView.h>
#include <pages/aisettings/WgtHighThrowDetect.h>
#include <pages/aisettings/common/ZoneCanvas.h>
#include <pages/devicesettings/MgrPcSetting.h>
#include <pages/devicesettings/passengerflow/QDrawRegionWgt.h>
#include <pages/devicesettings/passengerflow/WgtPassengerFlowSetting.h>
#include <restmgr/JxNetManager.h>
#include <widgets/notices/JxToastDlg.h>

#include <QAbstractButton>
#include <QApplication>
#include <QLineEdit>
#include <QSpinBox>
#include <QStackedWidget>

namespace {

using tour::User;
using Shapes = QVector<QPolygonF>;

const char tree[] = "treeView_SelectOrg";
const char ownCamera[] = "WW24011105", jxCamera[] = "WW24012104";

// In fractions of the snapshot.
const QPolygonF zone({{0.15, 0.3}, {0.6, 0.2}, {0.7, 0.8}, {0.2, 0.85}});
const QPolygonF shield({{0.75, 0.1}, {0.95, 0.1}, {0.95, 0.4}, {0.75, 0.4}});

// Requests disable the button that started them.
void waitForPage(User &user, const char *control = "m_pBtnSave")
{
    const QWidget *widget = user.withWidget<QWidget>(control, [](QWidget &found) { return &found; });
    // An enabled button is not enough, as a waiting box may still be up and would take the next
    // click.
    user.waitUntil("the page is ready", [=] { return widget->isEnabled() && !QApplication::activeModalWidget(); });
}

void openSettings(User &user, const char *camera)
{
    // Both page buttons are awaited, since the tours go on to click them right after this returns.
    user.click(tour::row(user, tree, camera), Qt::RightButton);
    user.click("pBtn_DeviceSetting");
    user.waitFor("pBtn_AlertSetting");
    user.waitFor("pBtn_EbikeSetting");
}

void closeSettings(User &user)
{
    user.click("WgtModalBase/pBtn_Close");
}

void openPage(User &user, const char *button, const char *control = "m_pBtnSave")
{
    user.click(button);
    waitForPage(user, control);
}

void waitForSnapshot(User &user)
{
    const auto *canvas = user.withWidget<ZoneCanvas>("wgtPicInfo", [](ZoneCanvas &found) { return &found; });
    // The scene takes part in every conversion from fraction to point, so nothing may be drawn or
    // measured before the snapshot is there.
    user.waitUntil("the snapshot is shown", [=] { return canvas->hasSnapshot(); });
}

QPoint inView(User &user, QPointF fraction)
{
    // The fraction is scaled to the scene, mapped to the viewport and shifted by the viewport's
    // place inside the view, because the clicks are aimed at the view itself. In a scene of 1000 x
    // 600, the corner (0.15, 0.3) is scene point (150, 180); zoom and scrolling are covered by
    // mapFromScene.
    return user.withWidget<Fennick::DrawView>("zoneView", [=](Fennick::DrawView &view) {
        const QSizeF size = view.sceneRect().size();
        return view.viewport()->pos() + view.mapFromScene(fraction.x() * size.width(), fraction.y() * size.height());
    });
}

void draw(User &user, const char *button, const QPolygonF &corners, bool reachesLimit = true)
{
    waitForSnapshot(user);
    user.click(button);
    // The button may ask for confirmation first; the dialog is answered if it came up and no click
    // is spent on it otherwise.
    if (tour::inGui([] { return QApplication::activeModalWidget() != nullptr; }))
        user.click("pBtn_Confirm");
    for (int i = 0; i < corners.size(); ++i) {
        // A zone that reaches its corner limit closes by itself, so all its clicks are left
        // clicks. Below the limit, the last corner is set with the right button: with four corners
        // that is i == 3.
        const bool ends = !reachesLimit && i == corners.size() - 1;
        user.click({"zoneView", inView(user, corners[i])}, ends ? Qt::RightButton : Qt::LeftButton);
    }
}

// Zones and floor labels in the snapshot's pixels, in an order that does not depend on when they were drawn.
Shapes shapes(User &user)
{
    waitForSnapshot(user);
    return user.withWidget<ZoneCanvas>("wgtPicInfo", [](ZoneCanvas &canvas) {
        Shapes found;
        // Detection zones come first, then shield zones and finally the labels, whichever was
        // drawn first. Two lists can therefore be compared index by index.
        for (const ZoneType type : {DetectionZone, ShieldZone}) {
            for (const auto *item : canvas.getScene()->getAllDetectItems(type))
                found << item->getPolygonPoint();
        }
        // A label becomes a polygon of one point, its position, so that expectShapes can treat it
        // like a zone.
        for (const auto *label : canvas.getScene()->getAllTexttems(-1))
            found << (QPolygonF() << label->pos());
        return found;
    });
}

void expectShapes(User &user, const Shapes &expected, int count)
{
    const Shapes shown = shapes(user);
    // The count is checked on both sides, so two empty lists cannot pass as equal. The assertions
    // also leave the function before the loop could index past the end of a shorter list.
    ASSERT_EQ(shown.size(), count);
    ASSERT_EQ(expected.size(), count);
    for (int i = 0; i < count; ++i) {
        // Corners are compared in order, and a different number of corners fails as well. The
        // tolerance allows for rounding between fractions, view and pixels: 100 against 101
        // passes, 100 against 101.2 does not.
        EXPECT_TRUE(
            std::equal(shown[i].begin(), shown[i].end(), expected[i].begin(), expected[i].end(),
                       [](QPointF a, QPointF b) { return qAbs(a.x() - b.x()) < 1.1 && qAbs(a.y() - b.y()) < 1.1; }))
            << "shape " << i << " has moved by more than a pixel";
    }
}

void dismissToast(User &user)
{
    user.withWidget<QWidget>("JxToastDlg", [](QWidget &toast) { return toast.close(); });
}

void expectToast(User &user, const char *source)
{
    // The expected text goes through the page's own translation, so the check holds in whichever
    // language is running. The source string has to match the page's literal letter by letter, or
    // the lookup finds no translation.
    EXPECT_EQ(user.withWidget<JxToastDlg>("JxToastDlg", [](JxToastDlg &toast) { return toast.text(); }),
              DetectionPage::tr(source));
}

void save(User &user, const char *button = "m_pBtnSave")
{
    user.click(button);
    expectToast(user, "successfully to save");
    // The toast is closed at once; left open, it could be taken for the answer to the next save.
    dismissToast(user);
}

bool isChecked(User &user, const char *button)
{
    return user.withWidget<QAbstractButton>(button, [](QAbstractButton &found) { return found.isChecked(); });
}

void editAlert(User &user, const char *camera)
{
    user.step("the perimeter alert is off");
    openPage(user, "pBtn_AlertSetting", "m_pBtnSaveArea");
    waitForSnapshot(user);

    user.step("a corner of the alert area is moved");
    user.click("pBtn_AlertOpen");
    // Switching the alert on starts a request of its own, and the area cannot be edited until that
    // is done.
    waitForPage(user, "m_pBtnSaveArea");
    user.click("m_pBtnRecoveryArea");
    user.click({"zoneView", inView(user, {0.5, 0.5})});
    // After the area has been reset and clicked in its middle, its corner at the snapshot's origin
    // is pulled inwards. The stop at (0.1, 0.1) makes this a movement in two parts and not one
    // jump.
    user.drag("zoneView", {inView(user, {0, 0}), inView(user, {0.1, 0.1}), inView(user, {0.3, 0.35})});
    const Shapes area = shapes(user);
    // The corner started at x 0, so a value above 50 pixels proves that the drag took hold.
    // Without this check, an unmoved area would be saved and found again, and the tour would still
    // pass.
    EXPECT_GT(area.at(0).first().x(), 50);
    save(user, "m_pBtnSaveArea");

    user.step("the alarm period");
    user.click("m_pBtnAlerTimeSetting");
    user.click("pCheckBoxTuesday");
    save(user, "m_pBtnTimeSettingSave");

    user.step("voice and light");
    user.click("m_pBtnAlarmSetting");
    user.replaceText("pSpinBoxDuration", "45");
    save(user, "m_pBtnAlarmSettingSave");

    user.step("the alert is opened again");
    closeSettings(user);
    openSettings(user, camera);
    openPage(user, "pBtn_AlertSetting", "m_pBtnSaveArea");
    user.click("m_pBtnAlerTimeSetting");
    EXPECT_TRUE(isChecked(user, "pCheckBoxTuesday"));
    user.click("m_pBtnAlarmSetting");
    EXPECT_EQ(user.textOf("pSpinBoxDuration"), "45");
    // The page is on another tab by now, and the zones are compared on this one.
    user.click("m_pBtnAlertArea");
    expectShapes(user, area, 1);
}

void editEbikes(User &user, const char *camera, const char *path, const char *target)
{
    user.step("the e-bike zone is drawn");
    openPage(user, "pBtn_EbikeSetting");
    draw(user, "m_pBtnAreaDraw", zone);
    const Shapes drawn = shapes(user);

    user.step("a refused save says so");
    user.click("m_pBtnOtherSetting");
    user.replaceText("m_pEditSensity", "64");
    // Clicking the target brings up a toast of its own, which has to go before the refused save is
    // read from a toast. A null target skips this for cameras that have no such choice.
    if (target) {
        user.click(target);
        dismissToast(user);
    }
    // The save that follows the refused one is expected to succeed, so this fault must be used up
    // by a single request.
    tour::service().addFault(path, {testbed::Fault::Code, 500});
    user.click("m_pBtnSave");
    expectToast(user, "Failed to save. Please try again later");

    user.step("the e-bike page is saved and opened again");
    // The failure toast is left to disappear by itself; save() looks for a toast by the same name
    // and would otherwise read the old text.
    user.waitUntil("the toast is gone", [] { return !QApplication::activeWindow()->findChild<JxToastDlg *>(); });
    save(user);
    closeSettings(user);
    openSettings(user, camera);
    openPage(user, "pBtn_EbikeSetting");
    EXPECT_EQ(user.textOf("m_pEditSensity"), "64");
    user.click("m_pBtnDetectArea");
    expectShapes(user, drawn, 1);
}

void editKitchen(User &user, const char *camera, const char *button, const char *option)
{
    user.step("the kitchen zone is drawn");
    openPage(user, button);
    draw(user, "m_pBtnAreaDraw", zone);
    const Shapes drawn = shapes(user);

    user.step("the kitchen's parameters");
    user.click("m_pBtnParamSetting");
    // The state is remembered and later expected to differ, so the check works whether the camera
    // starts with the option on or off.
    const bool wasChecked = isChecked(user, option);
    user.click(option);
    save(user);

    user.step("the kitchen page is opened again");
    closeSettings(user);
    openSettings(user, camera);
    openPage(user, button);
    EXPECT_NE(isChecked(user, option), wasChecked);
    user.click("m_pBtnDetectArea");
    expectShapes(user, drawn, 1);
}

void editThrownObjects(User &user, const std::function<void()> &open)
{
    user.step("a detection zone, a shield zone and a floor are drawn");
    // The previous page function left the settings window open, and the given way of opening
    // starts from the tree again.
    closeSettings(user);
    open();
    user.click("m_pBtnSwitchFunction");
    waitForPage(user);
    // Four corners are below the limit on this page, so both zones are ended with a right click.
    draw(user, "m_pBtnAreaDraw", zone, false);
    user.click("m_pBtnShieldingArea");
    draw(user, "m_pBtnShieldingAreaDraw", shield, false);
    user.click("m_pBtnTextSetting");
    user.replaceText("m_pEditFoor", "12");
    user.click("m_pBtnAddFlour");
    const Shapes drawn = shapes(user);

    user.step("the sensitivity");
    user.click("m_pBtnOtherSetting");
    user.click("m_pRadioSenMidHigh");
    save(user);

    user.step("the thrown-object page is opened again");
    closeSettings(user);
    open();
    EXPECT_TRUE(isChecked(user, "m_pRadioSenMidHigh"));
    user.click("m_pBtnDetectArea");
    // The three are the detection zone, the shield zone and the floor label, in the order in which
    // shapes() lists them.
    expectShapes(user, drawn, 3);
}

// The window has no button for this page.
template <class Page, class Fill>
void showDirectly(User &user, Fill fill)
{
    // The page is found by its type among the children of the stack and brought to the front. The
    // caller then fills it by hand, which stands in for the loading that a page button would
    // start.
    user.withWidget<QStackedWidget>("stgWgt_Main", [&](QStackedWidget &stack) {
        Page *page = stack.findChild<Page *>();
        stack.setCurrentWidget(page);
        fill(*page);
        return 0;
    });
}

void editPassengerFlow(User &user, const char *camera)
{
    const auto open = [&] {
        openSettings(user, camera);
        auto settings = std::make_shared<qv::DEVICE_CURRENT_SETTING_NEEDED>();
        // The manager is asked after the settings window has been opened for the camera, and its
        // answer is what the page gets to show.
        EXPECT_TRUE(MgrPcSetting::Instance()->GetCurrentSetting(settings));
        showDirectly<WgtPassengerFlowSetting>(user, [&](auto &page) { page.setDeviceSetting(settings); });
    };
    const auto region = [&] {
        return user.withWidget<QDrawRegionWgt>("wgtDrawRegion", [](auto &area) { return area.getRegion(); });
    };

    user.step("a counting region is dragged out backwards");
    open();
    user.click("pBtnDraw");
    // The drag runs up and to the left and ends 20 pixels outside the widget, so the region has to
    // be put the right way round and cut off at 0. It is reported in units of its own: the heights
    // 61 and 200 come back as 250 and 820, which is a top of 250 and a height of 570.
    user.drag("wgtDrawRegion", {{300, 200}, {200, 100}, {-20, 61}});
    EXPECT_EQ(region(), QRect(0, 250, 772, 570));
    const bool wasOn = isChecked(user, "checkBoxOn");
    user.click("checkBoxOn");
    // The comma hands 0 back as the callback's result, since setText itself returns nothing.
    user.withWidget<QLineEdit>("editEndTime", [](QLineEdit &edit) { return edit.setText("23:15"), 0; });

    user.step("passenger flow is saved and opened again");
    user.click("pBtnSure");
    user.click("pBtn_Confirm");
    user.waitFor("QvTip");
    waitForPage(user, "pBtnSure");
    // Leaving the page through Cancel after the save also shows that the saved values do not
    // depend on the page that is still open.
    user.click("pBtnCancel");
    open();
    EXPECT_EQ(region(), QRect(0, 250, 772, 570));
    EXPECT_NE(isChecked(user, "checkBoxOn"), wasOn);
    EXPECT_EQ(user.textOf("editEndTime"), "23:15");
}

void visitOwnCamera(User &user)
{
    tour::signIn(user);
    tour::openBranches(user, tree, {"110", "111"});
    openSettings(user, ownCamera);
    editAlert(user, ownCamera);
    // The path names the request through which this camera's e-bike settings are saved; the fault
    // has to be planted on that one to refuse the save. The second camera saves through another
    // path.
    editEbikes(user, ownCamera, "pavro/sig/profile/saveJsonSettings", "m_checkBoxEbike");
    editKitchen(user, ownCamera, "pBtn_CloudBrightKitchen", "m_checkBoxDarkBlue");
    editThrownObjects(user, [&] {
        openSettings(user, ownCamera);
        openPage(user, "pBtn_DetectSetting");
    });
}

void visitJxCamera(User &user)
{
    tour::signIn(user);
    tour::openBranches(user, tree, {"120", "121"});
    openSettings(user, jxCamera);
    editAlert(user, jxCamera);
    editEbikes(user, jxCamera, "dcs/device/setConfig", nullptr);
    editKitchen(user, jxCamera, "pBtn_BrightKitchen", "m_checkBoxCap");
    editKitchen(user, jxCamera, "pBtn_CloudBrightKitchen", "m_checkBoxPhone");
    editThrownObjects(user, [&] {
        openSettings(user, jxCamera);
        showDirectly<WgtHighThrowDetect>(user, [](WgtHighThrowDetect &page) {
            QJsonObject section;
            JxNetManager::Instance()->getAiDocumentConfig(jxCamera, &section);
            // Each turn goes one level deeper into the document. The "0" is looked up as a key of
            // an object, not as an array index, and a missing level leaves an empty object instead
            // of failing.
            for (const char *key : {"data", "channels", "0", "AI", "parabolic_aerial_detection"})
                section = section[key].toObject();
            page.setLimits({true, 1, 8, 3, 8, 10});
            page.setConfig(HighThrowConfig::fromSection(section));
        });
    });
}

// Only cameras with a settings document count people.
void visitCountingCamera(User &user)
{
    tour::signIn(user);
    tour::openBranches(user, tree, {"110", "111"});
    editPassengerFlow(user, "WW24011102");
}

} // namespace

static const tour::TestCase ownDetection("DetectionOwnFamily", visitOwnCamera);
static const tour::TestCase jxDetection("DetectionSecondFamily", visitJxCamera);
static const tour::TestCase passengerFlow("PassengerFlow", visitCountingCamera);
