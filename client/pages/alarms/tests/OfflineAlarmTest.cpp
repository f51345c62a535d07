/*
 * Drives the offline-alarm settings page through its own widgets and compares what reaches the
 * service with what was entered. The fixture opens the page for one camera and clicks its switch,
 * which expands the settings; tests then fill in phones and hours, save, and read the toasts and
 * the last request. A first save goes to the add path, and once an alarm exists for the camera,
 * saves go to the update path. Several tests start a second action from inside a waiting save or
 * load to check that the two stay apart.
 */
#include "core/tests/WhileWaiting.h"
#include "pages/alarms/offline/PhoneList.h"
#include "pages/alarms/offline/WgtConfig.h"
#include "pages/alarms/offline/WgtOfflineAlarmSet.h"
#include "pages/alarms/tests/AlarmPageTest.h"

#include <QLineEdit>
#include <QScreen>
#include <QTimeEdit>
#include <QTimer>

namespace {

const char loadPath[] = "api/v1/offalarm/alarmDetail";
const char addPath[] = "api/v1/offalarm/addAlarm";
const char updatePath[] = "api/v1/offalarm/updateAlarm";

class OfflineAlarm : public AlarmPageTest
{
protected:
    OfflineAlarm()
    {
        // The page must be loaded before the click: a camera without an alarm opens collapsed, and
        // the click reveals the fields the tests need.
        open();
        press(page, "checkBox_switchStatus");
    }

    void open(const char *deviceId = "WW24011101") { page.showSetWgt(deviceId, deviceId); }
    void save() { press(page, "pBtn_Enter"); }
    QStringList phones() const { return page.findChild<PhoneList *>()->phones(); }

    // Relies on findChildren listing the newest row last. Return finishes the entry. The page owns
    // the returned row, so the pointer is good until that row is removed.
    WgtConfig *addPhone(const char *keys)
    {
        press(page, "pBtn_AddPhone");
        WgtConfig *row = page.findChildren<WgtConfig *>().last();
        QTest::keyClicks(row->focusProxy(), keys);
        QTest::keyClick(row->focusProxy(), Qt::Key_Return);
        return row;
    }

    // Takes two or four whole hours. Four need the second period, so it is added first; two remove
    // it. {8, 12, 14, 18} becomes 08:00-12:00 and 14:00-18:00.
    void setHours(std::vector<int> hours)
    {
        press(page, hours.size() == 4 ? "pBtn_AddTime" : "pBt_time_del");
        const char *const edits[] = {"timeEdit_b1", "timeEdit_e1", "timeEdit_b2", "timeEdit_e2"};
        for (size_t i = 0; i < hours.size(); ++i)
            part<QTimeEdit>(page, edits[i])->setTime({hours[i], 0});
    }

    WgtOfflineAlarmSet page;
};

TEST_F(OfflineAlarm, IsAddedThenUpdatedAndComesBack)
{
    QSignalSpy switched(core, &QvCore::signalChangeConfig);
    setHours({8, 12, 14, 18});
    addPhone("13800000002");
    // An empty row must not reach the service: the request below lists two numbers, the first
    // user's and the one typed.
    addPhone("");
    save();
    EXPECT_EQ(takeToasts(), "successfully to save");
    EXPECT_FALSE(page.isVisible());
    const QJsonObject added = JsonObjectFromString(R"({"mac": "WW24011101", "switchStatus": 1,
        "phones": "13800000001,13800000002",
        "alarmTimes": [{"startTime": "08:00", "endTime": "12:00"}, {"startTime": "14:00", "endTime": "18:00"}]})");
    EXPECT_EQ(lastSent(addPath), added);

    // A camera without an alarm opens collapsed with just the first user, so nothing entered for
    // the previous camera is left behind.
    open("WW24011102");
    EXPECT_FALSE(part(page, "widget_body")->isVisible());
    EXPECT_EQ(phones(), QStringList{firstUser});

    // Saving without an edit shows that loading restores everything: the update equals the added
    // alarm, with the id in place of the mac.
    open();
    save();
    QJsonObject updated = added;
    updated.remove("mac");
    updated["id"] = 1;
    EXPECT_EQ(lastSent(updatePath), updated);
    // The second save repeats switchStatus 1, so it must not add another signal.
    EXPECT_EQ(switched.size(), 1);
}

TEST_F(OfflineAlarm, OpenedAgainDuringASaveItShowsWhatIsBeingSaved)
{
    addPhone("13800000002");
    whileWaitingFor(
        service, addPath, [this] { open(); }, [this] { save(); });
    // The numbers may arrive after open() returns. The page must also stay visible, although a
    // finished save normally closes it.
    EXPECT_TRUE(waitFor([this] { return phones().size() == 2; }));
    EXPECT_TRUE(page.isVisible());
}

TEST_F(OfflineAlarm, StaysCentredWhenItExpandsAndCollapses)
{
    const QPoint centre = page.screen()->availableGeometry().center();
    // The fixture's click has already expanded the page, so the large size comes first and the
    // click in the loop collapses it to the small one.
    for (const QSize size : {QSize(590, 530), QSize(400, 200)}) {
        EXPECT_TRUE(waitFor([&] { return page.size() == size && page.geometry().center() == centre; })) << size.width();
        press(page, "checkBox_switchStatus");
    }
}

TEST_F(OfflineAlarm, ChecksThePeriods)
{
    const char overlaps[] = "The warning period overlaps";
    const char reversed[] = "The start time of the alarm period is greater than the end time";
    // Periods that merely touch, as at 12, count as overlapping, and so does one that encloses the
    // other. Either period can be the reversed one. Equal start and end are accepted.
    const std::pair<std::vector<int>, const char *> cases[] = {{{8, 12, 12, 18}, overlaps},
                                                               {{9, 10, 8, 18}, overlaps},
                                                               {{18, 8}, reversed},
                                                               {{8, 9, 18, 17}, reversed},
                                                               {{9, 9}, "successfully to save"}};
    for (const auto &[hours, toast] : cases) {
        setHours(hours);
        save();
        EXPECT_EQ(takeToasts(), toast) << hours[0] << '-' << hours[1];
    }
    // The four refused cases send nothing. The accepted one has a single period, because setHours
    // removed the second.
    EXPECT_EQ(requestCount(addPath), 1);
    EXPECT_EQ(lastSent(addPath)["alarmTimes"].toArray().size(), 1);
}

TEST_F(OfflineAlarm, ChecksTheNumbers)
{
    // The leading 9 and the letter are not taken, which leaves ten digits, one too few. The other
    // number is already there as the first user's.
    WgtConfig *tooShort = addPhone("9x1380000000"), *repeated = addPhone("13800000001");
    EXPECT_EQ(tooShort->text(), "1380000000");
    EXPECT_EQ(tooShort->getError(), WgtConfig::InvalidNumber);
    EXPECT_EQ(repeated->getError(), WgtConfig::DuplicateNumber);
    WgtConfig *unknown = addPhone("19900000000"), *known = addPhone("13800000002");
    // The first user and four added rows make five, and then the button to add more is gone.
    EXPECT_FALSE(part(page, "pBtn_AddPhone")->isVisible());
    save();
    EXPECT_EQ(requestCount(addPath), 0);

    press(*tooShort, "pushButton");
    press(*repeated, "pushButton");
    EXPECT_TRUE(part(page, "pBtn_AddPhone")->isVisible());
    save();
    // With both local errors removed the save goes further and fails on the unknown number, so
    // that row alone is marked.
    EXPECT_EQ(takeToasts(), "failed to save");
    EXPECT_TRUE(unknown->hasError());
    EXPECT_FALSE(known->hasError());
}

TEST_F(OfflineAlarm, TheCountdownResetsTheNumbersOnlyAtItsFourthStep)
{
    const QStringList entered{firstUser, "13800000002"};
    for (int step = 1; step <= 5; ++step) {
        // The numbers are set anew before each step, so a reset at step 4 cannot hide what step 5
        // does.
        page.findChild<PhoneList *>()->setPhones(entered);
        ASSERT_TRUE(QMetaObject::invokeMethod(&page, "checkCnt"));
        EXPECT_EQ(phones(), step == 4 ? QStringList{firstUser} : entered) << step;
    }
}

TEST_F(OfflineAlarm, AFailureNeverLooksLikeSuccess)
{
    // This creates the alarm, so the count of add requests must stay at 1 in the loop: a save
    // after a failed load may not add it a second time.
    save();
    takeToasts();
    for (const Fault &fault : failures) {
        SCOPED_TRACE(fault.kind);
        service.addFault(loadPath, fault);
        open();
        EXPECT_EQ(takeToasts(), "failed to load");
        save();
        EXPECT_EQ(requestCount(addPath), 1);

        service.addFault(updatePath, fault);
        open();
        save();
        EXPECT_EQ(takeToasts(), "failed to save");
        EXPECT_TRUE(page.isVisible() && part(page, "pBtn_Enter")->isEnabled());
    }
}

TEST_F(OfflineAlarm, ReportsASaveAfterTheNextCameraWasOpened)
{
    const QSignalSpy switched(core, &QvCore::signalChangeConfig);
    // The first save is an add and succeeds; the second is an update and meets this fault.
    service.addFault(updatePath, {Fault::CutOff});
    for (const char *toast : {"successfully to save", "failed to save"}) {
        // The timer fires while save() waits for its reply, so the other camera is opened in the
        // middle of the save. The toast still belongs to the first camera, but the page must stay
        // open for the second.
        QTimer::singleShot(0, [&] { open("WW24011102"); });
        save();
        EXPECT_EQ(takeToasts(), toast);
        EXPECT_EQ(switched.size(), 1);
        EXPECT_TRUE(page.isVisible() && part(page, "pBtn_Enter")->isEnabled());
        EXPECT_EQ(textOf(page, "label_title"), "WW24011102");
        open();
    }
}

TEST_F(OfflineAlarm, OverlappingRequestsDoNotMix)
{
    // The inner save runs while the outer one waits, and must not send a second request.
    QTimer::singleShot(0, [&] { save(); });
    save();
    EXPECT_EQ(requestCount(addPath), 1);

    QTimer::singleShot(0, [&] { open("WW24011102"); });
    open();
    EXPECT_EQ(textOf(page, "label_title"), "WW24011102");
    // The first camera already has an alarm and this one has none, so an update here would mean
    // that the overtaken load had left its id behind.
    save();
    EXPECT_EQ(lastSent(addPath)["mac"], "WW24011102");
    EXPECT_EQ(requestCount(updatePath), 0);
}

} // namespace
