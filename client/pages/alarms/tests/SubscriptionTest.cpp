/*
 * Tests the page on which an operator chooses the alarm types of a camera. Opening it loads what
 * the device supports and what is subscribed, and the rows are then read as one line of text in
 * which "+" marks a type that is on. Saving sends the chosen types, or a cancellation if none is
 * left, and signals that the editing is finished. The remaining tests make loads and saves fail or
 * overlap, because a save from incomplete rows would overwrite the real subscription.
 */
#include "core/tests/WhileWaiting.h"
#include "pages/alarms/subscription/WgtAlarmSubscribe.h"
#include "pages/alarms/tests/AlarmPageTest.h"

#include <QRadioButton>

namespace {

const char subscribePath[] = "api/v1/alarm/subscribe";
const char cancelPath[] = "api/v1/alarm/cancelSubscribe";

class Subscription : public AlarmPageTest
{
protected:
    // The test cameras' serial numbers end with their ids.
    void open(const QString &cameraId = "11107", const QString &branchId = "111")
    {
        // "WW240" and "11107" give the serial number WW24011107.
        page.loadAlarmSubscribe("WW240" + cameraId, cameraId, branchId);
    }

    // The types in order; those that are on have a "+".
    std::string rows() const
    {
        QStringList keys;
        // Each row is named after its type and holds a button called "on", so the button's parent
        // gives the key.
        for (const QRadioButton *on : page.findChildren<QRadioButton *>("on"))
            keys << (on->isChecked() ? "+" : "") + on->parent()->objectName();
        return keys.join(' ').toStdString();
    }

    void choose(const char *key, const char *button) { press(*part(page, key), button); }

    std::string save()
    {
        press(page, "pBtn_Save");
        return takeToasts();
    }

    WgtAlarmSubscribe page;
    // Declared after the page because it connects to it, and so must be built later.
    QSignalSpy finished{&page, &WgtAlarmSubscribe::signalFinishEditAlarmSubscribe};
};

TEST_F(Subscription, OffersWhatTheDeviceSupports)
{
    const std::pair<const char *, const char *> cases[] = {
        {"11101", "MoveDetection VOICE PEOPLE FACE LIFT_CAR STATE elevatorElectricCarAlarm watchout"},
        {"11107", "MoveDetection VOICE PEOPLE STATE watchout"}, // its AI block has no "face"
        {"12104", "MoveDetection VOICE PEOPLE STATE elevatorElectricCarAlarm watchout"},
        {"11304", "STATE watchout"},
        {"14006", "SENSOR"}};
    for (const auto &[cameraId, expected] : cases) {
        open(cameraId);
        EXPECT_EQ(rows(), expected) << cameraId;
    }
}

TEST_F(Subscription, IsSavedComesBackAndIsCancelled)
{
    open();
    choose("STATE", "on");
    choose("VOICE", "on");
    EXPECT_EQ(save(), "Save success");
    EXPECT_EQ(save(), "") << "a second click while the page is about to close";
    // The types are sent in the order of the rows, not of the clicks: STATE was chosen first but
    // comes last.
    EXPECT_EQ(lastSent(subscribePath), (QJsonObject{{"cameraId", 11107}, {"alarmTypes", "VOICE,STATE"}}));
    EXPECT_EQ(finished.size(), 1);
    ASSERT_TRUE(waitFor([&] { return page.isHidden(); }));

    open();
    EXPECT_EQ(rows(), "MoveDetection +VOICE PEOPLE +STATE watchout");
    choose("STATE", "off");
    choose("VOICE", "off");
    save();
    // With nothing left on, the page cancels the subscription instead of sending an empty list.
    EXPECT_EQ(requestCount(cancelPath), 1);
}

TEST_F(Subscription, ALockedTypeIsOnAndNeverSent)
{
    // In the manager's organisation this type is locked, so the click on "off" changes nothing. It
    // is not sent either, and as nothing else was chosen, the save succeeds without a request.
    open("11304", data->GetManagerOrgId());
    choose("watchout", "off");
    EXPECT_EQ(rows(), "STATE +watchout");
    EXPECT_EQ(save(), "Save success");
    EXPECT_EQ(requestCount(subscribePath) + requestCount(cancelPath), 0);
}

TEST_F(Subscription, NothingIsSavedAfterAFailedLoad)
{
    for (const char *path : {"api/v1/alarm/getAlarmTypeList", "api/v1/alarm/getDeviceSubscribeInfo", "api/v1/cameras",
                             "dcs/device/macCap"}) {
        for (const Fault &fault : failures) {
            SCOPED_TRACE(path + std::to_string(fault.kind));
            // Set back in each round, because an earlier load may have filled it in.
            device("WW24011107")->type = DEVICE_FACTORY_UNSET;
            service.addFault(path, {fault.kind, fault.value, path == std::string("api/v1/cameras") ? 2 : 1});
            open();
            EXPECT_EQ(rows(), "");
            EXPECT_TRUE(part(page, "loadError")->isVisible());
            EXPECT_FALSE(part(page, "pBtn_Save")->isEnabled());
            press(page, "pBtn_UnSave");
        }
    }
    // Covers all rounds together: no combination of request and fault may lead to a save.
    EXPECT_EQ(requestCount(subscribePath) + requestCount(cancelPath), 0);
}

TEST_F(Subscription, NothingIsSavedWithoutTheDetailsOfAnOwnCamera)
{
    for (const Fault &fault : failures) {
        service.addFault("pavro/service/device/deviceListApp", fault);
        open("11101");
        EXPECT_EQ(rows(), "") << "a save would drop the e-bike alarm";
        EXPECT_FALSE(part(page, "pBtn_Save")->isEnabled());
        press(page, "pBtn_UnSave");
    }
    // The faults are used up, so the same camera loads again.
    open("11101");
    EXPECT_NE(rows(), "");
}

TEST_F(Subscription, DoesNotFreezeTheWindowWhileItLoads)
{
    constexpr int silenceMs = 2000;
    service.addFault("kolva/device/entity/get", {Fault::Slow, silenceMs});
    qint64 longestStall = 0;
    QElapsedTimer sinceTick;
    QTimer ticks;
    // Ticks arrive only while the event loop runs, so the longest gap between two of them is the
    // longest time the window was frozen. A load that blocked would show a gap of about 2000 ms.
    ticks.callOnTimeout([&] { longestStall = std::max(longestStall, sinceTick.restart()); });
    ticks.start(10);
    sinceTick.start();
    open("11101");
    EXPECT_NE(rows(), "");
    // A stall that lasts until the load returns has had no tick to record it, so the time since
    // the last tick counts too.
    EXPECT_LT(std::max(longestStall, sinceTick.elapsed()), silenceMs);
}

TEST_F(Subscription, IsLoadedWithANewTokenWhenThatOfTheCameraHasEnded)
{
    // The service does not accept this token, so the load has to get a new one by itself.
    device("WW24011101")->setDeviceToken("ended");
    open("11101");
    EXPECT_NE(rows(), "");
}

TEST_F(Subscription, OpenedAgainDuringASaveItShowsWhatIsBeingSaved)
{
    open();
    choose("VOICE", "on");
    whileWaitingFor(
        service, subscribePath,
        [&] {
            // The page is closed and opened again before the save has its reply, so what it loads
            // could still lack VOICE.
            page.close();
            open();
        },
        [&] { press(page, "pBtn_Save"); });
    EXPECT_TRUE(waitFor([&] { return rows() == "MoveDetection +VOICE PEOPLE STATE watchout"; })) << rows();
    choose("STATE", "on");
    press(page, "pBtn_Save");
    // STATE is added to the restored VOICE. Had the page shown the old state, this save would have
    // dropped VOICE.
    EXPECT_EQ(lastSent(subscribePath), (QJsonObject{{"cameraId", 11107}, {"alarmTypes", "VOICE,STATE"}}));
}

TEST_F(Subscription, AFailedSaveCanBeRepeated)
{
    open();
    choose("VOICE", "on");
    for (const Fault &fault : failures) {
        service.addFault(subscribePath, fault);
        // The choice and the page survive each failure, so the save can simply be pressed again.
        EXPECT_EQ(save(), "Save failed") << fault.kind;
    }
    EXPECT_TRUE(finished.isEmpty());
    EXPECT_EQ(save(), "Save success");
}

TEST_F(Subscription, CannotBeChangedWhileItIsSaved)
{
    open();
    choose("VOICE", "on");
    whileWaitingFor(
        service, subscribePath, [&] { choose("STATE", "on"); }, [&] { EXPECT_EQ(save(), "Save success"); });
    // STATE was clicked during the save and must stay off, or the page would show something that
    // was never sent.
    EXPECT_EQ(rows(), "MoveDetection +VOICE PEOPLE STATE watchout");
}

TEST_F(Subscription, ALoadEndsWithASignOutOrAnotherCamera)
{
    // The timer fires while the load waits. The reply that comes after the sign-out may not fill
    // the rows.
    QTimer::singleShot(0, [&] { emit core->signalLogout(); });
    open();
    EXPECT_TRUE(page.isHidden());
    EXPECT_EQ(rows(), "");

    // The inner call opens another camera during the load, and the outer load must not put its own
    // rows over the newer ones.
    QTimer::singleShot(0, [&] { open("14006"); });
    open();
    EXPECT_EQ(rows(), "SENSOR");
}

} // namespace
