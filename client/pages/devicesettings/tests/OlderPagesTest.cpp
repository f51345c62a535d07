#include "DeviceSettingsTest.h"
#include "core/devices/DeviceStatusHelper.h"
#include "pages/devicesettings/older/WgtBaseSetting.h"
#include "pages/devicesettings/storage/WgtStorageSetting.h"
#include "player/DeviceCommands.h"
#include "widgets/controls/SwitchButton.h"
#include "widgets/pickers/QvTimeEditor.h"

#include <Brannock/QvCityConfig.h>
#include <PlatformOs/Folders.h>

#include <QComboBox>
#include <QMovie>
#include <QProgressBar>

#include <gmock/gmock.h>

#include <cstdlib>

using testing::ElementsAre;

namespace {

// Half an hour off UTC's hours. It has to be set before the manager is created.
struct InIndia
{
    InIndia()
    {
        setenv("TZ", "IST-5:30", 1);
        tzset();
    }
};

class OlderBasicPage : private InIndia, public DeviceSettingsTest
{
protected:
    OlderBasicPage()
    {
        const std::string config = os::writableFolder() + "/config";
        os::makeFolder(config);
        os::replaceFile(config + "/timezones-en.xml", R"(<timezones>
            <timezone id="Asia/Shanghai" value="Asia/Shanghai CST-8">Shanghai</timezone>
            <timezone id="Asia/Tokyo" value="Asia/Tokyo JST-9">Tokyo</timezone>
            <timezone id="Europe/London" value="Europe/London GMT0BST">London</timezone></timezones>)");
        InitializeCityConfig(false);
        page = std::make_unique<WgtBaseSetting>();
        select(own);
        page->setCurrentSettings(currentSettings());
    }

    std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED> currentSettings()
    {
        finishRequests();
        std::shared_ptr<qv::DEVICE_CURRENT_SETTING_NEEDED> settings;
        EXPECT_TRUE(manager->GetCurrentSetting(settings));
        return settings;
    }

    // Each as "<turn-off time in UTC> <days> <status>".
    QStringList storedSchedules()
    {
        QStringList lines;
        const auto settings = currentSettings();
        for (const qv::TURN_OFF_SCHEDULE_ITEM &item : settings->TurnOffSchedule.Value.Items) {
            const QString start = QDateTime::fromSecsSinceEpoch(item.Start, Qt::UTC).toString("HH:mm");
            lines << QString("%1 %2 %3").arg(start).arg(item.Repeat).arg(item.Status);
        }
        return lines;
    }

    void edit(QAbstractButton &opener, QTime turnOff, const std::vector<const char *> &toggledDays = {})
    {
        QTimer::singleShot(0, [&] {
            const QWidget &editor = *QApplication::activeModalWidget();
            the<QvTimeEditor>(editor, "lEdt_CloseTime").setTime(turnOff);
            the<QvTimeEditor>(editor, "lEdt_OpenTime").setTime({6, 30});
            for (const char *day : toggledDays)
                the(editor, day).click();
            the(editor, "pBtn_Save").click();
        });
        opener.click();
    }

    WgtScheduleItem &row(int index) const { return *page->findChildren<WgtScheduleItem *>().at(index); }

    std::unique_ptr<WgtBaseSetting> page;
};

TEST_F(OlderBasicPage, SendsTheWholeScheduleListAfterEachChange)
{
    edit(the(*page, "pBtn_CreateSchedule"), {22, 0});
    edit(the(*page, "pBtn_CreateSchedule"), {23, 15}, {"cbBox_Sun", "cbBox_Thu", "cbBox_Fri", "cbBox_Sat"});
    EXPECT_THAT(storedSchedules(), ElementsAre("16:30 127 1", "17:45 14 1"));
    EXPECT_EQ(label(row(0), "lab_Desc"), "22:00-06:30 EveryDay");
    EXPECT_EQ(label(row(1), "lab_Desc"), "23:15-06:30 Mon,Tue,Wed");

    the<SwitchButton>(row(0)).setChecked(false);
    edit(the(row(1), "pBtn_Edit"), {21, 0});
    EXPECT_THAT(storedSchedules(), ElementsAre("16:30 127 0", "15:30 14 1"));

    WgtScheduleItem &last = row(1);
    the(row(0), "pBtn_Remove").click();
    EXPECT_THAT(storedSchedules(), ElementsAre("15:30 14 1"));
    the(last, "pBtn_Remove").click();
    EXPECT_THAT(storedSchedules(), ElementsAre());
}

TEST_F(OlderBasicPage, EditorKnowsAllDayAcrossMidnightAndWantsADay)
{
    WgtAddTurnoffSchedule editor;
    const auto item = std::make_shared<qv::TURN_OFF_SCHEDULE_ITEM>();
    const QvInt64 midnight = QDateTime({2024, 5, 1}, {0, 0}).toSecsSinceEpoch();
    for (const auto &[end, isAllDay] :
         {std::pair{midnight - 60, true}, {midnight + 60, false}, {midnight + 86340, true}}) {
        item->Start = midnight;
        item->End = end;
        editor.setScheduleItem(0, item, nullptr);
        EXPECT_EQ(the(editor, "cbBox_AllDay").isChecked(), isAllDay);
        EXPECT_EQ(the<QvTimeEditor>(editor, "lEdt_CloseTime").isEnabled(), !isAllDay);
        EXPECT_EQ(the<QvTimeEditor>(editor, "lEdt_CloseTime").getTime(), QTime(0, 0));
    }
    editor.slotSave();
    EXPECT_THAT(boxes.texts, ElementsAre("Please choose at least one day"));
    EXPECT_EQ(item->Status, 0);
}

TEST_F(OlderBasicPage, SendsTheOperatorsChangesButNotWhatItLoads)
{
    const QJsonValue before = stored(own);
    const auto other = currentSettings();
    other->timeZone.Value = "Europe/London x";
    other->NightVision.Value = qv::NIGHT_VISION_OFF;
    other->StatusLight.Support = 0;
    page->setCurrentSettings(other);
    finishRequests();
    EXPECT_EQ(stored(own), before);
    EXPECT_EQ(the<QComboBox>(*page).currentText(), "London");
    EXPECT_EQ(label(*page, "lab_CameraName"), "儿童区");
    EXPECT_FALSE(the(*page, "cbBox_OpenStatusLight").isEnabled());

    the(*page, "cbBox_OpenNightVision").click();
    the<QComboBox>(*page).setCurrentIndex(GetIndexByCityId("Asia/Tokyo"));
    const auto changed = currentSettings();
    EXPECT_EQ(changed->NightVision.Value, qv::NIGHT_VISION_ON);
    EXPECT_THAT(changed->timeZone.Value, testing::StartsWith("Asia/Tokyo"));
}

TEST_F(OlderBasicPage, AsksToBeClosedOnlyAfterASuccessfulRestart)
{
    const char path[] = "pavro/service/profile/rebootDevice";
    QSignalSpy closes(page.get(), &WgtBaseSetting::signalCloseSetting);
    service.addFault(path, {Fault::NotJson});
    page->slotRestartDevice();
    EXPECT_EQ(boxes.texts.last(), "Restart device fail");
    EXPECT_EQ(closes.size(), 0);
    page->slotRestartDevice();
    EXPECT_EQ(closes.size(), 1);
    emit MgrPcSetting::Instance()->signalFinishReboot(0);
    EXPECT_EQ(closes.size(), 1) << "the page has been closed, and may show another camera";
    boxes.answer = "pBtn_Cancel";
    page->slotRestartDevice();
    EXPECT_EQ(requestCount(path), 2);
}

class StoragePage : public DeviceSettingsTest
{
protected:
    WgtStorageSetting page;
};

TEST_F(StoragePage, ShowsTheUsage)
{
    const struct
    {
        double free, total;
        int percent;
        bool isRed;
        const char *text;
    } cases[] = {{10.0 * (1 << 30), 32e9, 66, false, "Total space:29.8GB  Remaining space:10GB"},
                 {5e9, 32e9, 84, true, "Total space:29.8GB  Remaining space:4.66GB"},
                 {3e8, 1e9, 70, false, "Total space:0.93GB  Remaining space:0.28GB"},
                 {1 << 30, 0, 0, false, "Total space:0GB  Remaining space:1GB"}};
    for (const auto &[free, total, percent, isRed, text] : cases) {
        page.setCapacity(free, total);
        EXPECT_EQ(the<QProgressBar>(page).value(), percent);
        EXPECT_EQ(the<QProgressBar>(page).styleSheet().contains("255,81,38"), isRed);
        EXPECT_EQ(label(page, "labVolume"), text);
    }
    emit manager->signalGetSdCardInfo(-1, 0, 0, false);
    EXPECT_EQ(label(page, "labVolume"), "Unavailable") << "not a card without any space";
}

TEST_F(StoragePage, ItsLoadingSignTurnsOnlyWhileItCanBeSeen)
{
    const auto isTurning = [this] { return page.findChild<QMovie *>()->state() == QMovie::Running; };
    page.show();
    EXPECT_TRUE(isTurning());
    page.hide();
    EXPECT_FALSE(isTurning());
    emit manager->signalGetSdCardInfo(0, 1, 2, true);
    page.show();
    EXPECT_FALSE(isTurning());
}

TEST_F(StoragePage, FormatsOnlyTheCameraThatWasConfirmed)
{
    onWorker([&] { data->RequestBmsStoreList("121", this, true); });
    ASSERT_EQ(DeviceStatusHelper().getDeviceDetailInfo(own), 0);
    const auto isFormatted = [&](const QString &id) { return !stored(id)["cardFormattedAt"].isUndefined(); };

    select("unknown");
    page.on_pBtnFormat_clicked();
    EXPECT_THAT(boxes.texts, ElementsAre("Format function can not be used when camera is offline"));

    select(otherOwn);
    boxes.beforeAnswer = [&] { select(own); };
    page.on_pBtnFormat_clicked();
    finishRequests();
    EXPECT_FALSE(isFormatted(own));

    boxes.beforeAnswer = {};
    page.on_pBtnFormat_clicked();
    select(otherOwn);
    ASSERT_TRUE(waitFor([&] { return boxes.texts.size() == 4; }));
    EXPECT_EQ(boxes.texts.last(), "Format SD card successfully!");
    EXPECT_TRUE(isFormatted(own));
    EXPECT_FALSE(isFormatted(otherOwn));
}

TEST_F(StoragePage, ReportsACardThatWasNotFormattedBecauseTheCameraWasAway)
{
    onWorker([&] { data->RequestBmsStoreList("121", this, true); });
    ASSERT_EQ(DeviceStatusHelper().getDeviceDetailInfo(own), 0);
    select(own);
    change(own, R"({"isOffline": true})"); // which the client has not noticed yet
    page.on_pBtnFormat_clicked();
    finishRequests();
    // Commands are sent in order, so the relay server has had that one when another camera replies to the next.
    static std::atomic<bool> hasReply{false};
    qv::AddXmppResponseListener([](auto...) { hasReply = true; }, nullptr);
    qv::Api_GetWifiList(qUtf8Printable(otherOwn));
    ASSERT_TRUE(waitFor([&] { return hasReply.load(); }));
    change(own, R"({"isOffline": null})");
    ASSERT_TRUE(waitFor([&] { return boxes.texts.size() == 2; }));
    EXPECT_TRUE(stored(own)["cardFormattedAt"].isUndefined());
    EXPECT_EQ(boxes.texts.last(), "Failed to format SD card!");
}

} // namespace
