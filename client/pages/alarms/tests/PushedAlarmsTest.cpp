#include "pages/alarms/pushed/CFireCtrMsglDlg.h"
#include "pages/alarms/pushed/CPopMsgTipsDlg.h"
#include "pages/alarms/pushed/FireAlarmInfos.h"
#include "pages/alarms/pushed/RollLineEdit.h"
#include "pages/alarms/tests/AlarmPageTest.h"

#include <QScreen>

#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::Not;

namespace {

const char detailsPath[] = "api/v1/sensor/detailInfos";
const QString sensor = "WW24014006", camera = "WW24011101";

QJsonObject fire(const QString &deviceId, const QString &content = "Smoke")
{
    return {{"mac", deviceId}, {"deviceName", "At " + deviceId}, {"alarmTime", "10:00:00"}, {"alarmContent", content}};
}

QJsonObject event(const QString &deviceId, const char *type = "MOVE_DETECTION")
{
    return {{"type", type},
            {"macId", deviceId},
            {"orgName", "Store 7"},
            {"macName", "Gate"},
            {"eventTime", "1700000000000"},
            {"alarmName", "Motion"}};
}

class PushedAlarms : public AlarmPageTest
{
protected:
    PushedAlarms()
    {
        dialog.setManual();
        QObject::connect(&tips, &CPopMsgTipsDlg::signalExpand, &dialog, &CFireCtrMsglDlg::slotExpand);
    }

    void waitForDetails()
    {
        ASSERT_TRUE(waitFor([&] { return !alarms->isFetchingCurrent(); }));
    }
    std::string count() const { return textOf(tips, "m_pLabelCount"); }
    bool isInCorner() const
    {
        return tips.frameGeometry().topLeft() + tips.rect().bottomRight() ==
               tips.screen()->availableGeometry().bottomRight();
    }

    FireAlarmInfos *const alarms = FireAlarmInfos::Instance();
    CPopMsgTipsDlg tips;
    CFireCtrMsglDlg dialog;
};

TEST_F(PushedAlarms, TwoSensorsInTheSameSecondEachKeepTheirOwnDetails)
{
    service.addFault(detailsPath, {Fault::Slow, 300});
    tips.slotSetAlarmInfos(fire(sensor));
    EXPECT_EQ(textOf(tips, "deviceName"), "At WW24014006") << "shown before the details arrive";
    tips.slotSetAlarmInfos(fire(camera));
    tips.slotSetAlarmInfos(fire(sensor));
    EXPECT_EQ(count(), "1/2") << "only the exact repetition is dropped";

    press(tips, "m_pBtnEnter");
    ASSERT_TRUE(dialog.isVisible());
    waitForDetails();
    EXPECT_EQ(textOf(dialog, "deviceType"), "正门");
    EXPECT_THAT(textOf(dialog, "emergencyContacts", "plainText"), Not(HasSubstr("Emma Hart")));
    EXPECT_TRUE(device(camera)->fireAlarmShown);

    press(dialog, "nextButton");
    EXPECT_EQ(count(), "2/2");
    EXPECT_FALSE(part(dialog, "nextButton")->isEnabled());
    EXPECT_THAT(textOf(dialog, "emergencyContacts", "plainText"), HasSubstr("Emma Hart"));
    EXPECT_FALSE(device(camera)->fireAlarmShown);
    EXPECT_TRUE(device(sensor)->fireAlarmShown);

    press(dialog, "m_pBtnSubmit");
    EXPECT_EQ(count(), "1/1");
    EXPECT_EQ(textOf(dialog, "deviceId"), camera.toStdString());
    press(dialog, "m_pBtnSubmit");
    EXPECT_FALSE(dialog.isVisible() || tips.isVisible());
    EXPECT_FALSE(device(camera)->fireAlarmShown || device(sensor)->fireAlarmShown);
}

TEST_F(PushedAlarms, KeepsTheNewestThousand)
{
    for (int number = 1; number <= 1002; ++number)
        alarms->setAlarmInfos(event(QString::number(number)));
    EXPECT_EQ(count(), "1/1000");
    EXPECT_EQ(alarms->currentText(FireAlarmInfos::DeviceIdColumn), "1002");
    alarms->setCurrentIndex(999);
    EXPECT_EQ(alarms->currentText(FireAlarmInfos::DeviceIdColumn), "3");
}

TEST_F(PushedAlarms, LateDetailsOfARemovedAlarmReachNoOther)
{
    const std::function<void()> removals[] = {[&] { alarms->Remove(); }, [&] { emit core->signalLogout(); }};
    for (const auto &remove : removals) {
        alarms->Clear();
        alarms->setAlarmInfos(fire(sensor));
        remove();
        alarms->setAlarmInfos(event(camera));
        alarms->setAlarmInfos(fire(camera));
        waitForDetails();
        alarms->slotNext();
        EXPECT_EQ(count(), "2/2");
        EXPECT_EQ(alarms->currentType(), FireAlarmInfos::DeviceAlarm);
        EXPECT_EQ(textOf(dialog, "deviceType"), "");
    }
}

TEST_F(PushedAlarms, ShowsWhatTheServiceSendsAsPlainText)
{
    const QString hostile = "<b>%2</b>";
    alarms->setAlarmInfos(event(camera));
    const QJsonObject share = {
        {"remark", "Boiler room"},
        {"location", hostile},
        {"emergencyContacts", QJsonArray{QJsonObject{{"name", hostile}, {"role", "Guard"}}, QJsonObject()}}};
    alarms->setDetailInfos(0, {{"deviceInfo", QJsonObject{{"voltageStatus", 7}}},
                               {"shareInfo", share},
                               {"alarmInfo", QJsonArray{QJsonObject{{"alarmTime", hostile}}, QJsonObject()}}});
    for (const char *field : {"location", "emergencyContacts", "alarmContents"})
        EXPECT_THAT(textOf(dialog, field, "plainText"), HasSubstr("<b>%2</b>")) << field;
    EXPECT_EQ(textOf(tips, "deviceName"), "Boiler room");
    EXPECT_EQ(textOf(dialog, "protectionStatus", "plainText"), "被拆");
    EXPECT_EQ(textOf(dialog, "voltageStatus", "plainText"), "未知");
}

TEST_F(PushedAlarms, AllAlarmsOfASensorShareItsHistory)
{
    for (const char *content : {"Smoke", "Heat"}) {
        alarms->setAlarmInfos(fire(sensor, content));
        waitForDetails();
    }
    alarms->setDetailInfos(0, {{"alarmInfo", QJsonArray{QJsonObject{{"alarmContent", "Low battery"}}}}});
    const QString newest = alarms->currentText(FireAlarmInfos::HistoryColumn);
    EXPECT_TRUE(newest.contains("Low battery"));
    alarms->slotNext();
    EXPECT_EQ(count(), "2/2");
    EXPECT_EQ(alarms->currentText(FireAlarmInfos::HistoryColumn).constData(), newest.constData()) << "held twice";
}

TEST_F(PushedAlarms, SaysThatDetailsCouldNotBeLoaded)
{
    service.addFault(detailsPath, {Fault::CutOff});
    alarms->setAlarmInfos(fire(sensor));
    waitForDetails();
    EXPECT_EQ(textOf(dialog, "alarmContents", "plainText"), "The sensor's details could not be loaded");
    press(dialog, "m_pBtnReflash");
    waitForDetails();
    EXPECT_THAT(textOf(dialog, "alarmContents", "plainText"), HasSubstr("Self-test"));
}

TEST_F(PushedAlarms, AFailedRefreshKeepsWhatIsShown)
{
    alarms->attachmentDevice(sensor, "Sensor");
    alarms->attachmentDevice(sensor, "Sensor");
    EXPECT_EQ(count(), "1/1");
    waitForDetails();
    EXPECT_THAT(textOf(dialog, "alarmContents", "plainText"), HasSubstr("Self-test"));

    service.addFault(detailsPath, {Fault::CutOff});
    press(dialog, "m_pBtnReflash");
    EXPECT_FALSE(part(dialog, "m_pBtnReflash")->isEnabled());
    waitForDetails();
    EXPECT_TRUE(part(dialog, "m_pBtnReflash")->isEnabled());
    EXPECT_THAT(textOf(dialog, "alarmContents", "plainText"), HasSubstr("Self-test"));
    EXPECT_EQ(textOf(dialog, "signalStrength"), "4");
}

TEST_F(PushedAlarms, GoesToTheAlarmThatWasShownAtTheClick)
{
    QSignalSpy playbacks(core, &QvCore::signalNeedShowPlayback), previews(core, &QvCore::signalStartPreview);
    bool isConfirmed = false;
    tips.setViewCheck([&] {
        tips.slotSetAlarmInfos(event(QString("meanwhile %1").arg(alarms->currentText(FireAlarmInfos::DeviceIdColumn))));
        return isConfirmed;
    });
    const auto goTo = [&](const QJsonObject &alarm) {
        alarms->Clear();
        tips.slotSetAlarmInfos(alarm);
        press(tips, "m_pBtnEnter");
    };

    goTo(event(camera));
    EXPECT_TRUE(playbacks.isEmpty());
    isConfirmed = true;
    goTo(event(camera));
    EXPECT_EQ(playbacks.value(0), (QVariantList{camera, 1700000000000LL}));

    for (const QString &number : {camera, QString("SN11101")}) {
        goTo(event(number, "button"));
        EXPECT_EQ(previews.takeLast(), (QVariantList{camera, "Store 7 Gate"}));
    }
    EXPECT_EQ(device(camera)->getCameraId(), 11101);

    goTo(fire(sensor));
    EXPECT_EQ(textOf(dialog, "deviceId"), sensor.toStdString());

    service.addFault("api/v1/cameras", {Fault::CutOff});
    goTo(event(camera, "button"));
    EXPECT_TRUE(previews.isEmpty());
    EXPECT_EQ(takeToasts(), "Service error");
}

TEST_F(PushedAlarms, StaysWithinReachWhenItsCameraCannotBeLookedUp)
{
    service.addFault("api/v1/cameras", {Fault::CutOff});
    CPopMsgTipsDlg closed;
    for (const char *type : {"button", "MOVE_DETECTION"}) {
        tips.slotSetAlarmInfos(event(camera, type));
        closed.show();
        press(tips, "m_pBtnEnter");
        press(closed, "m_pBtnClose");
        ASSERT_TRUE(waitFor([&] { return closed.isHidden(); }));
        EXPECT_TRUE(tips.isVisible() && isInCorner()) << type;
    }
    device(camera)->serialNo = camera;
    press(tips, "m_pBtnEnter");
    EXPECT_TRUE(waitFor([&] { return tips.isHidden(); }));
}

TEST_F(PushedAlarms, AnAlarmDuringTheSlideDownBringsThePopUpBack)
{
    tips.slotSetAlarmInfos(event("first"));
    press(tips, "m_pBtnClose");
    tips.slotSetAlarmInfos(event("second"));
    ASSERT_TRUE(waitFor([&] { return isInCorner(); }));
    EXPECT_TRUE(tips.isVisible());
    press(tips, "m_pBtnClose");
    EXPECT_TRUE(waitFor([&] { return tips.isHidden(); }));
    EXPECT_EQ(count(), "1/2");
}

TEST_F(PushedAlarms, ALongNameScrolls)
{
    RollLineEdit name;
    name.resize(150, 30);
    name.setText("A name that is far too long for its field");
    name.show();
    const QImage start = name.grab().toImage();
    EXPECT_TRUE(waitFor([&] { return name.grab().toImage() != start; }));
}

} // namespace
