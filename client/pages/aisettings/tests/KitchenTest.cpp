/*
 * Tests two kitchen pages: one saves a section of the device's document, the other sends its
 * configuration to a cloud service. The cases follow a setting from storing through the page and
 * back, and check that a refused, late or impossible save changes neither the camera nor the
 * display. The snapshot case plays the part of the thumbnail manager, which the fixture has
 * stopped.
 */
#include "DetectionTest.h"

#include <Fennick/DrawView.h>

#include <QComboBox>
#include <QSpinBox>

namespace {

using Kitchen = DetectionTest;

TEST_F(Kitchen, UnchangedSettingsAreSentAsStored)
{
    // The two zones have different ids, and their corners include the limits 0 and 10000 and
    // values between pixels. Renumbering or rounding would show in the comparison.
    const QString section = R"({"on":true,"mask_on":false,"cap_on":true,"clothes_on":true,"clothes_color":"black",
        "alarm_sensitivity":70,"alarm_zone":[{"areaId":0,"point":)" +
                            oddPoints + R"(},{"areaId":1,"point":[
        {"pointId":0,"x":0,"y":0},{"pointId":1,"x":10000,"y":0},{"pointId":2,"x":10000,"y":10000},
        {"pointId":3,"x":7,"y":10000}]}]})";
    storeChannel(R"("AI":{"kitchen_detection":)" + section + "}");
    open(jx, KitchenPage);
    EXPECT_EQ(click(), saved);
    EXPECT_EQ(requestCount(documentPath), 1);
    EXPECT_EQ(channel()["AI"]["kitchen_detection"], json(section));

    // Drawing starts with a question, since it removes the existing zones. Cancelling keeps both,
    // and confirming clears them and turns the polygon tool on.
    EXPECT_TRUE(clickAndAnswer("m_pBtnAreaDraw", "pBtn_Cancel"));
    EXPECT_EQ(canvas().zones(AnyZone).size(), 2);
    EXPECT_TRUE(clickAndAnswer("m_pBtnAreaDraw"));
    EXPECT_TRUE(canvas().zones(AnyZone).isEmpty());
    EXPECT_EQ(Fennick::DrawTool::c_drawShape, Fennick::ShapePolygon);
    // The tool is shared by the pages, so leaving one has to reset it, or the next page would
    // start out drawing.
    select(EbikePage);
    EXPECT_EQ(Fennick::DrawTool::c_drawShape, Fennick::ShapeSelect);
}

TEST_F(Kitchen, ShowsTheNewSnapshotUnlessTheOperatorHasBegunToDraw)
{
    // Stores the image first and then announces it, because the signal carries only the id.
    const auto deliver = [&](const char *color) {
        QPixmap snapshot(1920, 1080);
        snapshot.fill(color);
        device(jx)->thumbnail = snapshot;
        emit data->signalUpdateThumbnail(jx);
    };
    const auto shown = [&] {
        // Renders the view and takes its middle pixel, which shows what the operator sees and not
        // just what is stored.
        const QImage view = canvas().getView()->viewport()->grab().toImage();
        return view.pixelColor(view.rect().center()).name();
    };
    const QString blue = "#0000ff", green = "#00ff00";
    deliver("#ff0000");
    open(jx, KitchenPage);
    // The page asks for one new snapshot when it is shown. This one answers that request, so the
    // green one after it is ignored until the page is selected again.
    deliver("#0000ff");
    EXPECT_EQ(shown(), blue);
    deliver("#00ff00");
    EXPECT_EQ(shown(), blue) << "only the one that the page has requested";

    select(KitchenPage);
    EXPECT_EQ(shown(), green);
    // One label is enough to count as drawing. A new picture under it could shift what the
    // operator is aiming at.
    canvas().addFloor("1", {9, 9});
    deliver("#0000ff");
    EXPECT_EQ(shown(), green);
}

TEST_F(Kitchen, InvalidZonesAndRefusalsAreReported)
{
    open(jx, KitchenPage);
    // The first zone is one pixel too wide, and the second has three corners. Both are refused
    // before anything is sent.
    for (const QVector<QPointF> &zone :
         {QVector<QPointF>{{0, 0}, {1921, 0}, {9, 9}, {0, 9}}, {{0, 0}, {9, 0}, {9, 9}}}) {
        replaceZone(zone);
        EXPECT_EQ(click(), "Some detection areas are beyond the picture, please redraw");
    }
    EXPECT_EQ(requestCount(documentPath), 0);
    replaceZone(square);
    service.addFault(documentPath, {Fault::Code, 500});
    EXPECT_EQ(click(), failed);
    EXPECT_EQ(click(), saved);
    EXPECT_EQ(channel()["AI"]["kitchen_detection"]["alarm_zone"], squareZones);
}

TEST_F(Kitchen, OnlyASavedSwitchIsAnnounced)
{
    open(jx, KitchenPage);
    service.addFault(documentPath, {Fault::Code, 500});
    EXPECT_EQ(flipSwitch(), "Switch failed. Please try again later");
    // The switch was on before, and a refused change puts it back.
    EXPECT_TRUE(functionSwitch().isChecked());
    EXPECT_EQ(requestCount("ai/app/notifyAISwitch"), 0);

    EXPECT_EQ(flipSwitch(), "");
    // The camera had no section yet, and switching off stores nothing but the switch.
    EXPECT_EQ(channel()["AI"]["kitchen_detection"], json(R"({"on":false})"));
    EXPECT_EQ(requestCount(documentPath), 2);
    EXPECT_EQ(requestCount("ai/app/notifyAISwitch"), 1);
    QWidget &save = the("m_pBtnSave");
    // While the function is off, another widget lies over the save button and takes its clicks.
    EXPECT_EQ(page->childAt(save.mapTo(page, save.rect().center()))->objectName(), "shawdeWidget");
}

TEST_F(Kitchen, SwitchThatFailsLateLeavesTheNextCameraAlone)
{
    open(jx, KitchenPage);
    // Keeps the state of all cameras, so that a write to the wrong one would be noticed too.
    const std::string before = service.storedCameras();
    service.addFault(documentPath, {Fault::Code, 500});
    device(jx)->setDeviceName("Kitchen");
    // The next camera opens while the switch is being sent. The late refusal is reported under the
    // old name, and the switch already belongs to the new camera and must not be set back or stay
    // disabled.
    QTimer::singleShot(0, [&] { window.setDevice(otherJx.toStdString(), {}, {}); });
    EXPECT_EQ(flipSwitch(), "Kitchen: " + failed);
    EXPECT_FALSE(functionSwitch().isChecked());
    EXPECT_TRUE(functionSwitch().isEnabled());
    EXPECT_EQ(service.storedCameras(), before);
}

TEST_F(Kitchen, CloudSavesNothingUntilItHasLoaded)
{
    const char path[] = "ai/third/cloud/updateConfig";
    // Without the loaded configuration the page would send its own defaults in place of the
    // cloud's values, so neither the button nor the switch may send.
    service.addFault("ai/third/cloud/queryConfig", {Fault::Code, 500});
    open(own, CloudKitchenPage);
    EXPECT_EQ(click(), failed);
    EXPECT_EQ(flipSwitch(), failed);
    EXPECT_FALSE(functionSwitch().isChecked());
    EXPECT_EQ(requestCount(path), 0);

    // Opening again repeats the query, which now succeeds.
    open(own, CloudKitchenPage);
    the("m_checkBoxGrey").click();
    addZone(square);
    EXPECT_EQ(click(), saved);
    const QJsonValue config = json(service.requests(path).at(0).body.c_str())["config"];
    // The configuration is sent whole, with its 20 members, and not just with what was changed
    // here.
    EXPECT_EQ(config.toObject().size(), 20);
    EXPECT_EQ(config["alarm_zone"], squareZones);
    EXPECT_TRUE(config["gray"].toBool() && config["smoke"].toBool() && !config["phone"].toBool());
}

} // namespace
