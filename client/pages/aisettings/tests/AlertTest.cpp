/*
 * Runs the alert page against a test service and compares toasts, request counts and the stored
 * camera JSON. The camera `own` keeps its settings in numbered attributes and `jx` keeps them in
 * one configuration document, so many cases loop over both and read the result from two places. A
 * case first stores a state, then opens the page, because the page shows what it loads on opening.
 * Faults are queued before the action they should hit. A zero timer started before a click runs
 * inside the event loop in which the save waits, which lets a case act in the middle of a request.
 */
#include "DetectionTest.h"
#include "core/tests/WhileWaiting.h"
#include "pages/aisettings/WgtAlertSetting.h"

#include <QComboBox>
#include <QSlider>
#include <QSpinBox>
#include <QTimeEdit>

namespace {

using Alert = DetectionTest;

// The voice's address contains "%2F", "%1", "+" and "&", which would change if the text were
// decoded, encoded again or used as a format for QString::arg. A round trip therefore has to leave
// it untouched.
const char schedule[] =
    R"({"sch":[{"act":[{"tp":4,"cnt":3,"url":"https://a/b%2Fc%1?s=a+b&voiceId=7"},{"tp":2,"tm":20,"md":1},
    {"tp":3,"tm":10}],"start":1600000000,"end":1600007200,"sta":1,"rpt":2,"wk":9,"tri":2048}]})";

// Uses both ways of storing an area. A conversion error between picture pixels and the device
// range would show as a shifted zone after the save.
TEST_F(Alert, AreaIsSavedAndDrawnOnTheSamePixels)
{
    storeAttributes(R"("1057":{"value":1})");
    storeChannel(R"("alarms":{"alertarea":{"on":true}})");
    for (const QString &id : {own, jx}) {
        open(id, AlertPage);
        // Neither camera has a stored area here, and both then show a zone over the full device
        // range.
        EXPECT_EQ(canvas().drawing().detectionZones[0], QPolygon({{0, 0}, {10000, 0}, {10000, 10000}, {0, 10000}}));
        replaceZone(square);
        EXPECT_EQ(click("m_pBtnSaveArea"), saved);
        for (const bool reloads : {false, true}) {
            // The first pass only selects the page again. The second goes through another camera,
            // so that the zone has to come back from what the device stored.
            if (reloads)
                open(otherOwn, AlertPage), open(id, AlertPage);
            select(AlertPage);
            const QPolygonF drawn = canvas().getScene()->getAllDetectItems(-1).at(0)->getPolygonPoint();
            EXPECT_EQ(drawn.toPolygon(), QPolygonF(square).toPolygon());
        }
    }
    // Pixel 960 of 1920 and pixel 540 of 1080 are both half the picture, hence 5000 of 10000.
    // Attributes hold the numbers as strings, while the document holds them as numbers.
    EXPECT_EQ(attribute(1060)["regionList"][2], json(R"({"x":"5000","y":"5000","id":"2"})"));
    EXPECT_EQ(channel()["alarms"]["alertarea"]["zone"], squareZones);
}

TEST_F(Alert, OnlyFourCornersWithinThePictureAreSent)
{
    open(own, AlertPage);
    // The first area lies half a pixel outside on the left. The second is inside but has three
    // corners. Both get the same message.
    for (const QVector<QPointF> &area :
         {QVector<QPointF>{{-0.5, 0}, {9, 0}, {9, 9}, {0, 9}}, {{0, 0}, {9, 0}, {9, 9}}}) {
        replaceZone(area);
        EXPECT_EQ(click("m_pBtnSaveArea"), "Failed to save. The picture area is out of range, please edit again");
    }
    // The check comes before sending, so a refused area causes no request at all.
    EXPECT_EQ(requestCount(attributesPath), 0);
    // The right edge itself still counts as inside: 1920 becomes 10000. Just before it, 1919.9 *
    // 10000 / 1920 is 9999.48 and is stored as 9999.
    replaceZone({{0, 0}, {1919.9, 0}, {1920, 1080}, {0, 1080}});
    EXPECT_EQ(click("m_pBtnSaveArea"), saved);
    EXPECT_EQ(attribute(1060)["regionList"][1]["x"], "9999");
    EXPECT_EQ(attribute(1060)["regionList"][2]["x"], "10000");
}

TEST_F(Alert, SaysThatAnAreaAttributeCannotBeDeleted)
{
    storeAttributes(R"("1060":)" + oddRegion);
    open(own, AlertPage);
    // Saving an empty scene must give a message of its own, since the stored region stays as it
    // was.
    canvas().getScene()->clear();
    EXPECT_EQ(click("m_pBtnSaveArea"), "The detection area cannot be deleted and stays on the device");
    EXPECT_EQ(attribute(1060), json(oddRegion));
}

TEST_F(Alert, OtherFamiliesSwitchByDocumentAndSaveByAttribute)
{
    open(own, AlertPage);
    // The type changes after the page has loaded, so the path has to be chosen when the switch or
    // button is used. For this type the switch goes into the document and the area into an
    // attribute.
    device(own)->type = DEVICE_FACTORY_GB;
    flipSwitch();
    EXPECT_EQ(requestCount(documentPath), 1);
    EXPECT_EQ(requestCount(attributesPath), 0);
    EXPECT_EQ(click("m_pBtnSaveArea"), saved);
    EXPECT_EQ(requestCount(documentPath), 1);
    EXPECT_EQ(requestCount(attributesPath), 1);
}

// The page must write back a voice that it cannot show, both while the list is missing and after
// it has come without that voice.
TEST_F(Alert, ScheduleSurvivesASaveEvenWithoutItsVoiceInTheList)
{
    storeAttributes(QString(R"("1057":{"value":1},"995":)") + schedule);
    service.addFault("ai/app/voiceList", {Fault::Code, 500, 2});
    open(own, AlertPage);
    EXPECT_EQ(requestCount(attributesPath), 0) << "showing the switch must not write it";
    // The stored "wk" is 9, which is 1 + 8: bit 0 stands for Sunday and bit 3 for Wednesday.
    EXPECT_TRUE(the("pCheckBoxSunday").isChecked() && the("pCheckBoxWednesday").isChecked());
    for (int saves = 1; saves <= 3; ++saves) { // the list arrives after the second one
        EXPECT_EQ(click("m_pBtnTimeSettingSave"), saved);
        // Each press sends exactly one request, with or without the list.
        EXPECT_EQ(requestCount(attributesPath), saves);
        EXPECT_EQ(attribute(995), json(schedule));
    }
    // The schedule's voice has the id 7, which the list does not contain. The box stays blank
    // instead of falling to its first entry, which the next save would store.
    EXPECT_EQ(the<QComboBox>().count(), 1);
    EXPECT_EQ(the<QComboBox>().currentText(), "");
}

TEST_F(Alert, ASaveBeforeTheListOfVoicesHasComeStoresOneOfThem)
{
    storeAttributes(R"("1057":{"value":1})");
    storeChannel(R"("alarms":{"alertarea":{"on":true}})");
    for (const QString &id : {own, jx}) {
        // Queued anew for each camera, so that the list is still on its way when the button is
        // pressed. The save has to wait for it, or it would store an empty address.
        service.addFault("ai/app/voiceList", {Fault::Slow, 500, 2});
        open(id, AlertPage);
        EXPECT_EQ(click("m_pBtnAlarmSettingSave"), saved);
    }
    const QString url = QString::fromStdString(service.url()) + "/voices?voiceId=1";
    // Both cameras get the same voice, one in the action of its schedule and the other in the
    // linkage of its document.
    EXPECT_EQ(attribute(995)["sch"][0]["act"][0]["url"], url);
    EXPECT_EQ(channel()["alarms"]["alertarea"]["linkage_strategy"]["speech"]["url"], url);
}

// A failed request for the list says nothing about which voices exist. Saving then would replace
// the camera's voice with none, so the page reports a failure and sends nothing.
TEST_F(Alert, IsNotSavedWithoutAVoiceWhenTheListFails)
{
    storeAttributes(R"("1057":{"value":1})");
    service.addFault("ai/app/voiceList", {Fault::Code, 500, 2});
    open(own, AlertPage);
    EXPECT_EQ(click("m_pBtnAlarmSettingSave"), failed);
    EXPECT_EQ(requestCount(attributesPath), 0);
}

// The parameter is the code with which the service answers the request for voices. Unlike the 500
// above, these answers are final: there is no voice to wait for, so the save goes through with an
// empty address.
class AlertWithoutVoices : public DetectionTest, public testing::WithParamInterface<int>
{
};

TEST_P(AlertWithoutVoices, IsSaved)
{
    storeAttributes(R"("1057":{"value":1})");
    storeChannel(R"("alarms":{"alertarea":{"on":true}})");
    // The high count keeps the list away from both cameras for the whole case.
    service.addFault("ai/app/voiceList", {Fault::Code, GetParam(), 99});
    for (const QString &id : {own, jx}) {
        // Names the camera in a failure message, which the loop alone would not reveal.
        SCOPED_TRACE(id.toStdString());
        open(id, AlertPage);
        EXPECT_EQ(click("m_pBtnAlarmSettingSave"), saved);
    }
    EXPECT_EQ(channel()["alarms"]["alertarea"]["linkage_strategy"]["speech"]["url"], "");
}

INSTANTIATE_TEST_SUITE_P(For, AlertWithoutVoices, testing::Values(0, 34004)); // no data, or a refusal

TEST_F(Alert, SaveKeepsThePeriodsAndActionsThatThePageDoesNotShow)
{
    // An action of another type stands first and a second period follows. Finding actions by their
    // position, or writing only the first period, would change this text.
    const QString others = R"({"sch":[{"act":[{"tp":7,"tm":5},{"tp":4,"cnt":3,"url":"x"},{"tp":2,"tm":20,"md":1},
        {"tp":3,"tm":10}],"start":1600000000,"end":1600007200,"sta":1,"rpt":2,"wk":9,"tri":2048},
        {"act":[{"tp":2,"tm":9,"md":0}],"start":1600050000,"end":1600060000,"sta":0,"rpt":1,"tri":1}]})";
    storeAttributes(R"("1057":{"value":1},"995":)" + others);
    open(own, AlertPage);
    click("m_pBtnTimeSettingSave");
    EXPECT_EQ(attribute(995), json(others));
}

TEST_F(Alert, ShowsWhatTheCameraHasWhenItIsOpenedAgain)
{
    storeAttributes(R"("1057":{"value":1})");
    for (const QString &id : {own, jx}) {
        // The loop runs twice, so the square has to be stored again after the previous round
        // emptied the list.
        storeChannel(R"("alarms":{"alertarea":{"on":true,"zone":)" + QJsonDocument(squareZones.toArray()).toJson() +
                     "}}");
        open(id, AlertPage);
        // These edits are never saved. Opening the camera again must drop them, although it is the
        // same camera as before.
        the("pCheckBoxMonday").click();
        the<QSpinBox>("pSpinBoxDuration").setValue(60);
        // An empty list of zones is shown as the whole picture, not as an empty canvas. For `own`
        // this changes nothing stored, and the round checks only that the edits are gone.
        storeChannel(R"("alarms":{"alertarea":{"on":true,"zone":[]}})");
        open(id, AlertPage);
        EXPECT_FALSE(the("pCheckBoxMonday").isChecked());
        EXPECT_EQ(the<QSpinBox>("pSpinBoxDuration").value(), 3);
        EXPECT_EQ(canvas().drawing().detectionZones[0][2], QPoint(10000, 10000)) << "the whole picture";
    }
}

TEST_F(Alert, AnAreaThatIsBeingSavedStaysDrawn)
{
    for (const QString &id : {own, jx}) {
        open(id, AlertPage);
        replaceZone(square);
        service.addFault(id == own ? attributesPath : documentPath, {Fault::Slow, 300});
        // Leaves the page and returns to it during the 300 ms in which the save is pending. The
        // device still has the old area then, and drawing that one would undo the operator's zone
        // on screen.
        QTimer::singleShot(0, [&] { select(BasicPage), select(AlertPage); });
        EXPECT_EQ(click("m_pBtnSaveArea"), saved);
        EXPECT_EQ(canvas().drawing().detectionZones[0][2], QPoint(5000, 5000));
    }
}

TEST_F(Alert, AnAreaThatIsBeingSavedDoesNotHideThatOfTheNextCamera)
{
    storeChannel(R"("alarms":{"alertarea":{"on":true,"zone":)" + QJsonDocument(squareZones.toArray()).toJson() + "}}");
    open(own, AlertPage);
    // Long enough for the next camera to open and load completely before the first one's save
    // ends.
    service.addFault(attributesPath, {Fault::Slow, 1500});
    QTimer::singleShot(0, [&] { open(jx, AlertPage); });
    click("m_pBtnSaveArea");
    // Stops the case here if there is no zone, because the next line reads the first one.
    ASSERT_EQ(canvas().drawing().detectionZones.size(), 1) << "the next save would delete it";
    EXPECT_EQ(canvas().drawing().detectionZones[0][2], QPoint(5000, 5000));
}

// A save writes the schedule first and the volume second. A failure of the first must keep the
// second from being sent.
TEST_F(Alert, VolumeFollowsOnlyASavedSchedule)
{
    open(own, AlertPage);
    the<QSlider>().setValue(77);
    service.addFault(attributesPath, {Fault::Code, 500});
    EXPECT_EQ(click("m_pBtnAlarmSettingSave"), failed);
    // One request means that the volume was not tried after the schedule had been refused.
    EXPECT_EQ(requestCount(attributesPath), 1);
    EXPECT_EQ(click("m_pBtnAlarmSettingSave"), saved);
    EXPECT_EQ(attribute(1037), json(R"({"value":77})"));
    // Without a stored schedule the period ends in the last second of the day, counted on 1
    // January 2000 in local time.
    EXPECT_EQ(attribute(995)["sch"][0]["end"].toInt(), QDateTime({2000, 1, 1}, {23, 59, 59}).toSecsSinceEpoch());

    device(own)->setDeviceName("Yard");
    // The camera changes while the schedule is being sent. The volume is then left out, and the
    // message names the camera it belongs to, because the window already shows another one.
    QTimer::singleShot(0, [&] { window.setDevice(otherOwn.toStdString(), {}, {}); });
    EXPECT_EQ(click("m_pBtnAlarmSettingSave"), "Yard: " + failed) << "the volume was not sent any more";
}

TEST_F(Alert, NothingCanBeChangedThatTheReloadAfterASaveWouldPutBack)
{
    open(own, AlertPage);
    the("m_pBtnAlarmSetting").click();
    int shown = 0;
    const auto change = [&] {
        // A key press has no effect on a disabled widget, whereas setValue would change it anyway.
        // The case therefore passes if the page blocks the input and also if it keeps the new
        // value.
        QTest::keyClick(&the<QSpinBox>("pSpinBoxDuration"), Qt::Key_Up);
        shown = the<QSpinBox>("pSpinBoxDuration").value();
    };
    whileWaitingFor(service, attributesPath, change, [&] { click("m_pBtnAlarmSettingSave"); });
    // Whatever the operator saw during the save must still be there after the reload.
    EXPECT_EQ(the<QSpinBox>("pSpinBoxDuration").value(), shown);
}

TEST_F(Alert, SavingTheVoiceOfACameraWithoutAPeriodLetsItAlertAtAllTimes)
{
    // The first camera has no schedule at all, the second has one whose only period lacks days and
    // times.
    for (const char *stored : {"", R"(,"995":{"sch":[{"act":[{"md":0}]}]})"}) { // as the e-bike detection stores it
        storeAttributes(R"("1057":{"value":1})" + QString(stored));
        open(own, AlertPage);
        EXPECT_EQ(click("m_pBtnAlarmSettingSave"), saved);
        const QJsonValue period = attribute(995)["sch"][0];
        // 127 has the lowest seven bits set, one for each day of the week. The period lasts 86399
        // seconds, from the first to the last second of a day.
        EXPECT_EQ(period["wk"], 127);
        EXPECT_EQ(period["end"].toInt() - period["start"].toInt(), 24 * 60 * 60 - 1);
        EXPECT_TRUE(the("pCheckBoxMonday").isChecked());
    }
    the("pCheckBoxMonday").click();
    EXPECT_EQ(click("m_pBtnAlarmSettingSave"), saved);
    // Monday is bit 1, so clearing it gives 127 - 2 = 125. Days that were chosen are not replaced
    // by the full week again.
    EXPECT_EQ(attribute(995)["sch"][0]["wk"], 125);
}

TEST_F(Alert, DocumentGetsPeriodAndLinkage)
{
    // The stored values are partly missing and partly out of range: the volume 150 is sent as 99,
    // the repeat count 0 as 1 and the duration 1200 as 600. The unknown day "X" is dropped, and
    // the days come out in the order of the week, with Sunday last.
    storeChannel(R"("alarms":{"alertarea":{"on":true,"alerttime":{"starttime":"07:30:00","repeat":["Sun","Wed","X"]},
        "linkage_strategy":{"speech":{"on":true,"vol":150,"repeat":0},"light":{"dur":1200}}}})");
    open(jx, AlertPage);
    EXPECT_EQ(click("m_pBtnTimeSettingSave"), saved);
    const QString url = QString::fromStdString(service.url()) + "/voices?voiceId=1";
    EXPECT_EQ(channel()["alarms"]["alertarea"], json(R"({"on":true,
        "alerttime":{"on":true,"starttime":"07:30:00","endtime":"00:00:00","repeat":["Wed","Sun"]},
        "linkage_strategy":{"light":{"on":true,"mode":1,"dur":600},
                            "speech":{"on":true,"vol":99,"repeat":1,"url":")" +
                                                     url + R"("}}})"));
}

TEST_F(Alert, SavingTheVoiceWritesNoPeriodThatNobodyHasChosen)
{
    storeChannel(R"("alarms":{"alertarea":{"on":true}})");
    open(jx, AlertPage);
    EXPECT_EQ(click("m_pBtnAlarmSettingSave"), saved);
    EXPECT_TRUE(channel()["alarms"]["alertarea"]["linkage_strategy"].isObject());
    // Undefined means that the key is absent. Saving the voice must not add a period by the way,
    // but once a day has been checked the same button writes it.
    EXPECT_TRUE(channel()["alarms"]["alertarea"]["alerttime"].isUndefined());

    the("pCheckBoxMonday").click();
    EXPECT_EQ(click("m_pBtnAlarmSettingSave"), saved);
    EXPECT_EQ(channel()["alarms"]["alertarea"]["alerttime"]["repeat"], json(R"(["Mon"])"));
}

TEST_F(Alert, ShowsAndKeepsAllAreas)
{
    QJsonArray areas = squareZones.toArray();
    // Both areas carry the id 0, so they cannot be told apart by id, and dropping duplicates would
    // lose one. The second also has corners that lie between pixels.
    areas.append(json(R"({"areaId":0,"point":)" + oddPoints + "}"));
    storeChannel(R"("alarms":{"alertarea":{"on":true,"zone":)" + QJsonDocument(areas).toJson() + "}}");
    open(jx, AlertPage);
    EXPECT_EQ(canvas().drawing().detectionZones.size(), 2);
    EXPECT_EQ(click("m_pBtnSaveArea"), saved);
    EXPECT_EQ(channel()["alarms"]["alertarea"]["zone"], areas);
    select(BasicPage), select(AlertPage);
    EXPECT_EQ(canvas().drawing().detectionZones.size(), 2);
}

TEST_F(Alert, RefusedSwitchGoesBack)
{
    for (const auto &[id, path] : {std::pair{own, attributesPath}, {jx, documentPath}}) {
        open(id, AlertPage);
        service.addFault(path, {Fault::Code, 500});
        EXPECT_EQ(flipSwitch(), "Switch failed");
        EXPECT_FALSE(functionSwitch().isChecked());
        EXPECT_EQ(flipSwitch(), "");
        EXPECT_TRUE(functionSwitch().isChecked());
        // One refused and one accepted request. Putting the switch back after the refusal must not
        // send another.
        EXPECT_EQ(requestCount(path), 2);
    }
}

TEST_F(Alert, SwitchingOnOffersAllTabsEvenIfTheReloadFails)
{
    open(jx, AlertPage);
    EXPECT_TRUE(the("m_pBtnAlerTimeSetting").isHidden());
    // Hits the loading that follows the switch, not the switch itself. The tabs have to appear
    // from the accepted switch alone.
    service.addFault("dcs/device/getConfigInfo", {Fault::Code, 500});
    EXPECT_EQ(flipSwitch(), "");
    EXPECT_FALSE(the("m_pBtnAlerTimeSetting").isHidden());
}

TEST_F(Alert, LateVoiceListDoesNotFillTheNextCamera)
{
    open(jx, AlertPage);
    auto &alert = static_cast<WgtAlertSetting &>(*page);
    // Starts loading the voices, and the camera changes before the answer can be handled.
    alert.setJxAlertSetting({}, true);
    alert.setDevice(otherJx.toStdString(), {});
    // Finishes the background work and then delivers its queued results. Only after both steps
    // does an empty box prove that the late list was ignored.
    QThreadPool::globalInstance()->waitForDone();
    QCoreApplication::processEvents();
    EXPECT_EQ(the<QComboBox>().currentText(), "");
    // The next camera must still get a list through its own request.
    alert.setJxAlertSetting({}, true);
    EXPECT_TRUE(waitFor([&] { return !the<QComboBox>().currentText().isEmpty(); }));
}

} // namespace
