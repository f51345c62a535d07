/*
 * Covers two generations of detecting thrown objects. On `own` one press saves floor labels
 * through the watermark service and zones and numbers through attributes, in that order, so cases
 * let single steps fail or change the camera between them. On `jx` the second generation saves
 * zones and floors in one section of the document. The cases in between check limits, labels and
 * drawing with the mouse.
 */
#include "DetectionTest.h"
#include "core/tests/WhileWaiting.h"
#include "pages/aisettings/WgtHighThrowDetect.h"

#include <Fennick/DrawView.h>

#include <QLineEdit>

namespace {

// Floor labels are on-screen texts and take this path, apart from the attributes.
constexpr char textsPath[] = "osd/watermark/edit";

class ThrownObject : public DetectionTest
{
protected:
    // Sets the texts in the session and sends them to the camera. The assertion ends only this
    // function, so the case itself goes on after a failure.
    void storeTexts()
    {
        data->setOsdTextMap(
            {{OSD_LEFT_BOTTOM, {{"Gate"}}}, {OSD_POSITIONED, {{"1layer", 3333, 17}, {"2layer", 9, 9}}}});
        ASSERT_TRUE(core->changeOSDTextInfo(own.toStdString(), device(own)->getToken().toStdString()));
    }

    void openSecondGeneration()
    {
        open(jx, HighThrowPage);
        auto &detect = static_cast<WgtHighThrowDetect &>(*page);
        // Limits and settings are handed straight to the page. The section is read at this moment,
        // so a case has to store it before calling this.
        detect.setLimits({true, 1, 8, 3, 8, 10});
        detect.setConfig(HighThrowConfig::fromSection(section().toObject()));
    }

    QJsonValue section() const { return channel()["AI"]["parabolic_aerial_detection"]; }
};

TEST_F(ThrownObject, OnePressSavesZonesAndFloorsAndKeepsOtherTexts)
{
    storeTexts();
    // A smaller picture makes the rounding visible, as one pixel is more than 15 units of the
    // device range here.
    setSnapshotSize(own, {640, 360});
    open(own, ThrownObjectPage);
    const QVector<QPointF> corners{{123.7, 0}, {640, 0}, {640, 360}, {0, 360}};
    addZone(corners);
    // A shield zone may have three corners.
    addZone(corners.mid(0, 3), ShieldZone);
    click("m_pBtnAddFlour");
    the("m_pRadioSenMidHigh").click();
    the<QLineEdit>("m_pEditConfidence").setText("85");
    EXPECT_EQ(click(), saved);

    // Detection zones are cut to whole pixels first: 123 * 10000 / 640 is 1921.9, stored as 1921.
    // Shield zones keep the fraction: 123.7 gives 1932.8, stored as 1932.
    EXPECT_EQ(attribute(1068)["detectList"][0]["region"][0]["p"], json("[1921,0]"));
    EXPECT_EQ(attribute(1068)["ignoreList"][0]["region"][0]["p"], json("[1932,0]"));
    EXPECT_EQ(attribute(1084), json(R"({"value":4})"));
    EXPECT_EQ(attribute(1085), json(R"({"value":85})"));
    open(own, ThrownObjectPage);
    OsdTextMap texts = data->getOsdTextMap();
    EXPECT_EQ(texts[OSD_LEFT_BOTTOM].at(0).text, "Gate");
    // Two floors were stored, so the added one is the third. It starts in the middle of the
    // picture, at 5000.
    EXPECT_EQ(texts[OSD_POSITIONED].at(2).text, "3layer");
    EXPECT_EQ(texts[OSD_POSITIONED].at(2).x, 5000);
}

TEST_F(ThrownObject, SavingWithoutAChangeChangesNothing)
{
    storeTexts();
    // Contains corners between pixels, a detection zone with three corners, two shield zones and a
    // line. Saving has to leave each of them as it is.
    storeAttributes(R"("1067":{"status":1},"1084":{"value":2},"1085":{"value":30},"1068":{
        "detectList":[{"region":[{"p":[3333,17]},{"p":[9871,1234]},{"p":[7777,9999]}]}],
        "ignoreList":[{"region":[{"p":[1,1]},{"p":[99,1]},{"p":[99,99]},{"p":[1,99]}]},
                      {"region":[{"p":[7,7]},{"p":[777,7]},{"p":[777,777]},{"p":[7,777]}]}],
        "detectLine":{"left":[11,9991],"right":[13,17]}})");
    const std::string before = service.storedCameras();
    open(own, ThrownObjectPage);
    EXPECT_EQ(click(), saved);
    // Compares the text of all stored cameras, so a reordered or added member would fail as well.
    EXPECT_EQ(service.storedCameras(), before);
}

TEST_F(ThrownObject, EachFailedStepIsReported)
{
    open(own, ThrownObjectPage);
    // The texts are sent first, so this stops the save before any attribute.
    service.addFault(textsPath, {Fault::Code, 500});
    click("m_pBtnAddFlour");
    EXPECT_EQ(click(), "Failed to modify. Please try again later");
    EXPECT_TRUE(data->getOsdTextMap()[OSD_POSITIONED].empty()) << "another page would send the refused label";
    service.addFault(attributesPath, {Fault::Code, 500});
    EXPECT_EQ(click(), failed);
    // The short delay uses up the first attribute request without failing it. The refusal then
    // hits the second, which must be reported too.
    service.addFault(attributesPath, {Fault::Slow, 1});
    service.addFault(attributesPath, {Fault::Code, 500});
    EXPECT_EQ(click(), failed);

    service.addFault(attributesPath, {Fault::Code, 500});
    EXPECT_EQ(flipSwitch(), "Switch failed. Please try again later");
    EXPECT_FALSE(functionSwitch().isChecked());

    // Half a pixel beyond the right edge. Both kinds of zone have the error, and the toast joins
    // both messages without a separator.
    const QVector<QPointF> outside{{0, 0}, {1920.5, 0}, {9, 9}};
    addZone(outside);
    addZone(outside, ShieldZone);
    EXPECT_EQ(click(), "failed to savedetection area out of boundsShielded area out of bounds");
    EXPECT_EQ(attribute(1068), json("{}"));
}

TEST_F(ThrownObject, ReportsWhatIsNotSavedWhenTheNextCameraIsOpened)
{
    device(own)->setDeviceName("Tower");
    open(own, ThrownObjectPage);
    addZone(square);
    click("m_pBtnAddFlour");
    // Changes the camera while the texts are on their way. The attributes are then not sent to
    // anyone, and the toast names the camera whose settings are incomplete.
    QTimer::singleShot(0, [&] { window.setDevice(otherOwn.toStdString(), {}, {}); });
    EXPECT_EQ(click(), "Tower: " + failed);
    EXPECT_EQ(requestCount(attributesPath), 0);
}

TEST_F(ThrownObject, OpenedAgainDuringASaveItShowsWhatIsBeingSaved)
{
    open(own, ThrownObjectPage);
    the<QLineEdit>("m_pEditConfidence").setText("85");
    // Opens the same camera again while its first attribute is pending. The device may still
    // answer with the old confidence, which must not replace the new one.
    whileWaitingFor(
        service, attributesPath, [&] { open(own, ThrownObjectPage); }, [&] { click(); });
    EXPECT_TRUE(waitFor([&] { return the<QLineEdit>("m_pEditConfidence").text() == "85"; }));
}

TEST_F(ThrownObject, FloorsAndShieldZonesAreLimited)
{
    open(own, ThrownObjectPage);
    // Eight floors are accepted, and the ninth press brings up a message.
    for (int i = 0; i < 9; ++i)
        EXPECT_EQ(clickAndAnswer("m_pBtnAddFlour"), i == 8);
    // Four shield zones are accepted. The fifth press is answered by a message, although `addZone`
    // could still add one.
    for (int i = 0; i < 5; ++i) {
        EXPECT_EQ(clickAndAnswer("m_pBtnShieldingAreaDraw"), i == 4);
        addZone(square, ShieldZone);
    }
    // There is no detection zone yet, so nothing has to be confirmed.
    EXPECT_FALSE(clickAndAnswer("m_pBtnAreaDraw"));

    // The first text item of the scene is the floor added last. Typing a number while it is
    // selected renames it.
    canvas().getScene()->getAllTexttems(-1).first()->setSelected(true);
    the<QLineEdit>("m_pEditFoor").setText("12");
    EXPECT_EQ(canvas().floors().last().text, "12layer");
    EXPECT_TRUE(clickAndAnswer("m_pBtnDelFlour"));
    // The eighth floor had become "12layer", so deleting it leaves the seventh at the end.
    EXPECT_EQ(canvas().floors().last().text, "7layer");
}

TEST_F(ThrownObject, StoredFloorsCanBeDeleted)
{
    storeTexts();
    open(own, ThrownObjectPage);
    // The button depends on the floors that were loaded, not on those added in this window.
    EXPECT_FALSE(the("m_pBtnDelFlour").isHidden());
    open(otherOwn, ThrownObjectPage);
    EXPECT_TRUE(the("m_pBtnDelFlour").isHidden());
}

TEST_F(ThrownObject, SelectingAFloorWrittenInAnotherLanguageKeepsItsText)
{
    open(own, ThrownObjectPage);
    canvas().addFloor("12层", {50, 50});
    // Selecting puts only the number into the field. Handling that as typing would rewrite the
    // label as "12layer".
    emit canvas().getScene()->itemsTextSelected(canvas().getScene()->getAllTexttems(-1).first());
    EXPECT_EQ(the<QLineEdit>("m_pEditFoor").text(), "12");
    EXPECT_EQ(canvas().floors().last().text, "12层");
}

TEST_F(ThrownObject, AZoneIsSavedWithTheCornersThatWereClicked)
{
    open(own, ThrownObjectPage);
    const auto inView = [this](QPointF corner) { return canvas().getView()->mapFromScene(corner); };
    QWidget *const view = canvas().getView()->viewport();
    // Four corners make a zone. Two enclose nothing, so the save succeeds without storing a zone.
    for (const int corners : {4, 2}) {
        click("m_pBtnAreaDraw");
        for (const QPointF &corner : square.mid(0, corners))
            QTest::mouseClick(view, Qt::LeftButton, {}, inView(corner));
        // The tool may draw a line to the pointer while a zone is unfinished. That position must
        // not be saved as a further corner.
        QTest::mouseMove(view, inView({1500, 1000})); // on the way to the button
        EXPECT_EQ(click(), saved);
        const QJsonArray zones = attribute(1068)["detectList"].toArray();
        // The comparison counts as 1 or 0: one zone after four corners and none after two.
        ASSERT_EQ(zones.size(), corners == 4);
        EXPECT_EQ(zones[0]["region"].toArray().size(), corners == 4 ? 4 : 0);
        canvas().getScene()->clear();
    }
}

TEST_F(ThrownObject, ANewZoneDoesNotContinueAnUnfinishedOne)
{
    open(own, ThrownObjectPage);
    const auto press = [this](QPointF corner, Qt::MouseButton button = Qt::LeftButton) {
        QTest::mouseClick(canvas().getView()->viewport(), button, {}, canvas().getView()->mapFromScene(corner));
    };
    click("m_pBtnAreaDraw");
    press({1500, 900});
    // Changing the tool drops the single corner. Otherwise it would become part of the shield
    // zone.
    click("m_pBtnShieldingAreaDraw");
    for (const QPointF &corner : square)
        press(corner, corner == square.last() ? Qt::RightButton : Qt::LeftButton);
    EXPECT_TRUE(canvas().zones(DetectionZone).isEmpty());
    ASSERT_EQ(canvas().zones(ShieldZone).size(), 1);
    EXPECT_TRUE(canvas().zones(ShieldZone).first().isQuadrilateralInside());

    click("m_pBtnAreaDraw");
    for (const QPointF &corner : square)
        press(corner);
    click("m_pBtnShieldingAreaDraw");
    ASSERT_EQ(canvas().zones(DetectionZone).size(), 1) << "what encloses something stays";
    EXPECT_EQ(canvas().zones(DetectionZone).first().corners.size(), 4);

    for (const QPointF &corner : square)
        press(corner + QPointF(900, 500));
    EXPECT_TRUE(clickAndAnswer("m_pBtnAreaDraw"));
    EXPECT_TRUE(canvas().zones(DetectionZone).isEmpty());
    EXPECT_EQ(canvas().zones(ShieldZone).size(), 2) << "only the detection zone is drawn again";
}

TEST_F(ThrownObject, SecondGenerationSendsAnUnchangedDocumentByteForByte)
{
    // The label is in another language and its line does not start on a whole pixel, so writing
    // either anew could change it.
    storeChannel(R"("AI":{"parabolic_aerial_detection":{"on":true,"sensitivity":60,"shield_zone":[],
        "detect_zone":[{"areaId":0,"point":)" +
                 oddPoints + R"(}],"floor_configuration":[
        {"floor_id":0,"detail":"3层","floor_line":{"A_x":3333,"A_y":17,"B_x":10000,"B_y":17}}]}})");
    const QJsonValue before = section();
    openSecondGeneration();
    Fennick::GraphicsTextItem *label = canvas().getScene()->getAllTexttems(-1).at(0);
    // Selecting a label fills the fields of the page, which must not count as a change.
    label->setSelected(true);
    emit canvas().getScene()->itemsTextSelected(label);
    EXPECT_EQ(click(), saved);
    EXPECT_EQ(section(), before);

    canvas().getScene()->setSelected(false);
    addZone({{123.7, 1}, {777, 13}, {641, 359}}, ShieldZone);
    addZone(square, ShieldZone);
    click("m_pBtnAddFlour");
    click();
    // The third save follows a change of page and the fourth a fresh load. Repeated conversion
    // between pixels and device range must not let the numbers drift.
    select(HighThrowPage);
    click();
    openSecondGeneration();
    click();
    const auto requests = service.requests(documentPath);
    ASSERT_EQ(requests.size(), 4u);
    // Cuts the body at the first "&" so that just the document is compared, without the fields
    // after it.
    const auto document = [&](int i) { return requests[i].body.substr(0, requests[i].body.find('&')); };
    // Makes sure that the edits arrived, as the two comparisons after it would also hold if
    // nothing had changed.
    EXPECT_NE(document(1), document(0));
    EXPECT_EQ(document(2), document(1));
    EXPECT_EQ(document(3), document(1));
}

TEST_F(ThrownObject, SecondGenerationReportsZonesOutsideAndKeepsItsSwitch)
{
    openSecondGeneration();
    EXPECT_EQ(flipSwitch(), "");
    // Selecting the page again must not bring back the switch from before the save.
    select(HighThrowPage);
    EXPECT_TRUE(functionSwitch().isChecked());

    const QVector<QPointF> outside{{0, 0}, {1921, 0}, {9, 9}};
    addZone(outside, ShieldZone);
    addZone(square, ShieldZone);
    // A shield zone outside the picture is left out with a message, and the valid one is still
    // saved.
    EXPECT_EQ(click(), "Shielding area out of bounds");
    EXPECT_EQ(section()["shield_zone"], squareZones);
    addZone(outside);
    // A detection zone outside stops the whole save. The two requests counted below are the switch
    // and the save before this one.
    EXPECT_EQ(click(), "Some detection areas are beyond the picture, please redraw");
    EXPECT_TRUE(clickAndAnswer("m_pBtnAreaDraw")) << "the camera takes one zone";
    EXPECT_EQ(requestCount(documentPath), 2);
}

} // namespace
