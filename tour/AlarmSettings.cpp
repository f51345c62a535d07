#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvCore.h>
#include <core/QvDataCore.h>
#include <pages/alarms/livepanel/DlgVideoPlay.h>
#include <pages/alarms/offline/PhoneList.h>
#include <video/adapters/VideoCtrlSingleAdapter.h>

#include <QRadioButton>
#include <QTimeEdit>

using tour::Person;
using tour::say;

namespace {

// From 00:00.
void setHour(Person &person, const char *edit, int hour)
{
    person.click({edit, QPoint(45, 12)});
    for (int i = 0; i < hour; ++i)
        person.press(Qt::Key_Up);
}

void setOfflineAlarm(Person &person)
{
    const auto open = [&] {
        tour::inGui([] { emit QvCore::Instance()->signalAlarmOfflineSet("WW24011101", say("Add alarm", "添加告警")); });
    };
    person.step("a device without an offline alarm");
    tour::signIn(person);
    open();
    const auto *page = person.ask<QWidget>("WgtOfflineAlarmSet", [](QWidget &found) { return &found; });

    person.step("the service refuses a number");
    person.click("checkBox_switchStatus");
    person.waitUntil("the page has expanded", [=] { return page->width() == 590; });
    setHour(person, "timeEdit_e1", 6);
    person.click("pBtn_AddPhone");
    person.type("19900000000");
    person.click("pBtn_Enter");
    person.see("WgtConfig/label");

    person.step("the corrected setting is saved and comes back");
    person.click("WgtConfig/pushButton");
    person.click("pBtn_AddPhone");
    person.type("13800000002");
    person.click("pBtn_AddTime");
    setHour(person, "timeEdit_b2", 8);
    setHour(person, "timeEdit_e2", 10);
    person.click("pBtn_Enter");
    person.waitUntil("the page has closed", [=] { return page->isHidden(); });
    open();
    EXPECT_EQ(person.ask<PhoneList>("listWidget", [](auto &list) { return list.phones().join(' '); }),
              "13800000001 13800000002");
    EXPECT_EQ(person.ask<QTimeEdit>("timeEdit_e1", [](auto &edit) { return edit.text(); }), "06:00");
    EXPECT_EQ(person.ask<QTimeEdit>("timeEdit_e2", [](auto &edit) { return edit.text(); }), "10:00");
}

void subscribe(Person &person)
{
    const auto open = [] {
        tour::inGui([] {
            g_pMainWindow->slotAlarmSubscribeSet("WW24011101", "11101", QvDataCore::Instance()->GetManagerOrgId());
        });
    };
    person.step("two alarm types are switched on");
    tour::signIn(person);
    open();
    person.click("VOICE/on");
    person.click("STATE/on");

    person.step("the subscription is saved and comes back");
    const auto *frame = person.ask<QWidget>("WgtModalBase", [](QWidget &found) { return &found; });
    person.click("pBtn_Save");
    person.waitUntil("the page has closed", [=] { return frame->isHidden(); });
    open();
    for (const char *button : {"VOICE/on", "STATE/on", "PEOPLE/off"})
        EXPECT_TRUE(person.ask<QRadioButton>(button, [](auto &found) { return found.isChecked(); })) << button;

    person.step("a failed load offers nothing to save");
    person.click("pBtn_UnSave");
    tour::service().addFault("api/v1/alarm/getDeviceSubscribeInfo", {testbed::Fault::CutOff});
    open();
    person.see("loadError");
}

void playInPanel(Person &person)
{
    person.step("a web page asks for a live view");
    tour::signIn(person);
    tour::inGui([] { g_pMainWindow->onShowWebPlayVideo("WW24011101"); });
    const auto *panel = person.ask<DlgVideoPlay>("DlgVideoPlay", [](auto &found) { return &found; });
    const auto controls = [=] { return panel->adapter().playState(VIDEO_MODE_LIVE).controls; };
    person.waitUntil("it plays muted", [=] { return controls().playStatus == PLAY_STATUS_PLAYING && controls().mute; });

    person.step("the slider mutes at 0 and unmutes above");
    person.click("DlgVideoPlay/pBtn_Vol");
    person.drag("DlgVideoPlay/sld_Vol", {{8, 15}, {60, 15}, {0, 15}});
    person.waitUntil("it is muted", [=] { return controls().mute; });
    person.drag("DlgVideoPlay/sld_Vol", {{8, 15}, {80, 15}});
    person.waitUntil("the sound is on", [=] { return !controls().mute && controls().volume > 50; });

    person.step("the panel is moved and resized");
    const auto geometry = [=] { return panel->geometry(); };
    const QRect start = tour::inGui(geometry);
    person.drag("DlgVideoPlay", {{200, 100}, {160, 70}});
    EXPECT_EQ(tour::inGui(geometry), start.translated(-40, -30));
    person.drag("DlgVideoPlay", {{1, 100}, {500, 100}});
    EXPECT_EQ(tour::inGui(geometry), start.translated(-40, -30).adjusted(start.width() - 400, 0, 0, 0));
    person.moveTo("DlgVideoPlay");

    person.step("closing it ends the live view");
    person.click("DlgVideoPlay/m_pBtnClose");
    person.waitUntil("it has stopped",
                     [=] { return panel->isHidden() && !panel->adapter().isPlaying(VIDEO_MODE_LIVE); });
}

} // namespace

static const tour::TestCase offlineAlarm("OfflineAlarm", setOfflineAlarm);
static const tour::TestCase subscription("AlarmSubscription", subscribe);
static const tour::TestCase livePanel("LivePanel", playInPanel);
