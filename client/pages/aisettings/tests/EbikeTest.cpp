/*
 * Checks which settings the e-bike page sends, which it refuses and what it shows after a change
 * of camera or page. It shares the attributes for the area (1060) and the schedule (995) with the
 * alert page, so several cases make sure that neither page overwrites the other's work with an
 * older copy. The last cases draw with real mouse clicks and keys, because the behaviour in
 * question lies in the drawing tool. One case needs no window and tests the limits on reading a
 * region from text.
 */
#include "DetectionTest.h"
#include "pages/aisettings/common/ZoneJson.h"

#include <Fennick/DrawView.h>

#include <QLabel>
#include <QLineEdit>

namespace {

class Ebike : public DetectionTest
{
protected:
    // Gives `own` a complete set of settings. Cases on the other cameras store their own or start
    // without any.
    Ebike() { storeAttributes(R"("1057":{"value":1},"1088":{"value":40},"1091":{"value":1},"1060":)" + oddRegion); }
};

TEST_F(Ebike, UnchangedZonesAreSentAsStored)
{
    // Has to be stored before the page opens, since it makes the bicycle box available.
    storeAttributes(R"("501":{"desc":[65761,117735424,2080376096,1040513]})"); // with bicycle detection
    open(own, EbikePage);
    EXPECT_EQ(click("m_checkBoxbike"), "Checked to save");
    // Overwrites the region behind the page's back. The comparison after the save then proves that
    // the page has sent it, with exactly the numbers it had loaded.
    storeAttributes(R"("1060":null)");
    EXPECT_EQ(click(), saved);
    EXPECT_EQ(attribute(1060), json(oddRegion));
    // The stored value was 1 with one box checked, and the second box raises it to 3.
    EXPECT_EQ(attribute(1091), json(R"({"value":3})"));
    EXPECT_EQ(attribute(995), json(R"({"sch":[{"act":[{"md":1}]}]})"));
    // Visiting another camera forces a fresh load of what has just been saved.
    open(otherOwn, EbikePage);
    open(own, EbikePage);
    EXPECT_TRUE(the("m_checkBoxbike").isChecked()) << "an action without a type must not spoil the device list";

    // Both zones have the id 0, and the first has corners between pixels. Their order and numbers
    // must survive the round trip.
    const QString section = R"({"on":true,"alarm_sensitivity":9,"detect_mode_list":"electromobile,bike",
        "alarm_zone":[{"areaId":0,"point":)" +
                            oddPoints + R"(},{"areaId":0,"point":[{"pointId":0,"x":1000,"y":1000},
        {"pointId":1,"x":5000,"y":1000},{"pointId":2,"x":5000,"y":5000},{"pointId":3,"x":1000,"y":5000}]}]})";
    storeChannel(R"("AI":{"nonmotorvehicle_detection":)" + section + "}");
    EXPECT_EQ(toastsOf([&] { open(jx, EbikePage); }), "");
    EXPECT_EQ(click(), saved);
    EXPECT_EQ(channel()["AI"]["nonmotorvehicle_detection"], json(section));
}

TEST_F(Ebike, SaveKeepsWhatTheAlertPageHasJustSaved)
{
    const QVector<QPointF> wholePicture{{0, 0}, {1920, 0}, {1920, 1080}, {0, 1080}};
    open(own, AlertPage);
    for (const QVector<QPointF> &corners : {wholePicture, square}) {
        // The alert page saves the area and the schedule, and this page is saved right afterwards
        // without a reload. A copy from the time of opening would put the old values back.
        select(AlertPage);
        replaceZone(corners);
        click("m_pBtnSaveArea");
        click("m_pBtnTimeSettingSave");
        const QJsonValue area = attribute(1060), schedule = attribute(995);
        select(EbikePage);
        EXPECT_EQ(click(), saved);
        EXPECT_EQ(attribute(1060), area);
        EXPECT_EQ(attribute(995), schedule);
    }

    replaceZone({{1, 1}, {960, 1}, {960, 540}, {1, 540}});
    click();
    // Compared in the device's range, so a different rounding on either page would show.
    const Zones zones = canvas().drawing().detectionZones;
    for (const SettingsPage other : {EbikePage, AlertPage}) {
        select(other);
        EXPECT_EQ(canvas().drawing().detectionZones, zones);
    }
}

TEST_F(Ebike, ShowsANewNameOfTheCamera)
{
    open(own, EbikePage);
    device(own)->name = "Bicycle shed";
    // The label has to follow the signal, since the camera is not opened again.
    emit data->signalUpdateDeviceName(own, "Bicycle shed");
    EXPECT_EQ(the<QLabel>("m_pLabelDeviceName").text(), "Bicycle shed");
}

TEST_F(Ebike, SaysWhatWasNotSaved)
{
    open(own, EbikePage);
    // This page refuses a new zone with a corner on the left edge at 0. The case above shows that
    // a whole picture saved by the alert page still passes.
    replaceZone({{0, 1}, {960, 1}, {960, 540}, {1, 540}});
    EXPECT_EQ(click(), "Failed to save. The picture area is out of range, please edit again");
    canvas().getScene()->clear();
    EXPECT_EQ(click(), "The detection area cannot be deleted and stays on the device");
    EXPECT_EQ(attribute(1060), json(oddRegion));
    service.addFault(attributesPath, {Fault::Code, 500});
    EXPECT_EQ(click(), failed);

    // Unchecks the last remaining target, which leaves nothing to detect.
    click("m_checkBoxEbike");
    EXPECT_FALSE(the<QLineEdit>().isVisible());
    EXPECT_EQ(click(), "alarm target setting, neither checked");
    EXPECT_TRUE(the<QLineEdit>().isVisible()) << "the tab on which it can be changed";
    // An empty field counts as a value outside 1 to 100.
    the<QLineEdit>().clear();
    EXPECT_EQ(click(), "Sensitivity setting is not within 1-100!");
    EXPECT_EQ(requestCount(attributesPath), 3);
}

TEST_F(Ebike, CameraWithoutSettingsStartsEmptyAndCanBeSetUp)
{
    // Opened first so that there are zones and a sensitivity that could be left over on the next
    // camera.
    open(own, EbikePage);
    change(otherJx, json(R"({"abilities":{"osd_text":false}})").toObject());
    open(otherJx, EbikePage);
    EXPECT_TRUE(canvas().zones(AnyZone).isEmpty());
    EXPECT_EQ(the<QLineEdit>().text(), "");
    the<QLineEdit>().setText("5");
    click("m_checkBoxEbike");
    EXPECT_EQ(click(), saved);
    // This camera never had a zone, so an empty list is saved without the message about deletion.
    EXPECT_EQ(stored(otherJx)["configuration"]["channels"]["0"]["AI"]["nonmotorvehicle_detection"],
              json(R"({"on":true,"alarm_sensitivity":5,"detect_mode_list":"electromobile","alarm_zone":[]})"));
}

TEST_F(Ebike, ShowsNoZoneThatHasBeenRemovedSinceTheCameraWasLastOpened)
{
    const QString section = R"("AI":{"nonmotorvehicle_detection":{"detect_mode_list":"bike","alarm_zone":[%1]}})";
    storeChannel(section.arg(R"({"areaId":0,"point":)" + oddPoints + "}"));
    open(jx, EbikePage);
    EXPECT_EQ(canvas().zones(AnyZone).size(), 1);
    // Leaves the list empty in an otherwise equal section. The zone still drawn from the first
    // opening has to go.
    storeChannel(section.arg(""));
    open(jx, EbikePage);
    EXPECT_TRUE(canvas().zones(AnyZone).isEmpty());
}

TEST(RegionText, HostileCornersAreBounded)
{
    EXPECT_EQ(
        regionFromText(R"({"regionList":[{"x":"250.7","y":3},{"x":1e300,"y":-5},{"y":1},{"x":"nan","y":"inf"}]})"),
        QPolygon({{250, 0}, {10000, 0}, {0, 10000}}));
    // 1000 corners are written, but reading stops at 64.
    EXPECT_EQ(regionFromText(regionToText(QPolygon(1000))).size(), 64);
    EXPECT_TRUE(regionFromText("[1]").isEmpty());
}

// The page saves no zone with another number.
TEST_F(Ebike, AZoneHasFourCornersAlsoWhenTheLastIsOnTheFirst)
{
    open(own, EbikePage);
    canvas().getScene()->clear();
    click("m_pBtnAreaDraw");
    // The fourth click lies five pixels below the first corner, near enough to be taken for
    // closing the zone. It still has to count as a corner.
    for (const QPointF &corner : {square[0], square[1], square[2], square[0] + QPointF(0, 5)})
        QTest::mouseClick(canvas().getView()->viewport(), Qt::LeftButton, {}, canvas().getView()->mapFromScene(corner));
    EXPECT_EQ(click(), saved);
    // If there is no zone, `value` returns an empty polygon, so the check fails without reading
    // past the end.
    EXPECT_EQ(canvas().drawing().detectionZones.value(0).size(), 4);
}

TEST_F(Ebike, EscapeEndsTheDrawingBeforeItClosesTheWindow)
{
    open(own, EbikePage);
    canvas().getScene()->clear();
    // Keys go to the focus widget, which exists only in an active window.
    QApplication::setActiveWindow(&window);
    QWidget *const settings = page->window();
    Fennick::DrawView *const view = canvas().getView();
    // Escape has to work both before the first click and with two corners already set, when an
    // unfinished item is in the scene.
    for (const int corners : {0, 2}) {
        click("m_pBtnAreaDraw");
        for (int i = 0; i < corners; ++i)
            QTest::mouseClick(view->viewport(), Qt::LeftButton, {}, {60 + 40 * i, 60});
        EXPECT_EQ(canvas().getScene()->items().isEmpty(), corners == 0);
        QTest::keyClick(QApplication::focusWidget(), Qt::Key_Escape);
        EXPECT_TRUE(settings->isVisible()) << corners;
        EXPECT_TRUE(canvas().getScene()->items().isEmpty());
        EXPECT_EQ(Fennick::DrawTool::c_drawShape, Fennick::ShapeSelect);
    }
    // Nothing is being drawn any more, so the same key now closes the window.
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Escape);
    EXPECT_FALSE(settings->isVisible());
}

} // namespace
