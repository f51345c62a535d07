/*
 * Three tours drive the real main window by widget name: an offline alarm, a camera's alarm
 * subscription and a live view in a small panel. Each signs in, opens its page through tour::inGui
 * with a signal or a slot instead of clicking through menus, and then acts as a user would. The
 * two settings tours open their page again after saving, so their closing checks read what came
 * back and not what was typed. Pointers to a page are taken while it is open and then polled until
 * it hides.
 */
#include "support/WholeClient.h"

#include <app/mainwindow/Orvane.h>
#include <core/QvCore.h>
#include <core/QvDataCore.h>
#include <pages/alarms/livepanel/DlgVideoPlay.h>
#include <pages/alarms/offline/PhoneList.h>
#include <video/adapters/VideoCtrlSingleAdapter.h>

#include <QRadioButton>
#include <QTimeEdit>

using tour::say;
using tour::User;

namespace {

void setOfflineAlarm(User &user)
{
    const auto open = [&] {
        tour::inGui([] { emit QvCore::Instance()->signalAlarmOfflineSet("WW24011101", say("Add alarm", "添加告警")); });
    };
    user.step("a device without an offline alarm");
    tour::signIn(user);
    open();
    const auto *page = user.withWidget<QWidget>("WgtOfflineAlarmSet", [](QWidget &found) { return &found; });

    user.step("the service refuses a number");
    user.click("checkBox_switchStatus");
    // The switch widens the page to 590 pixels, which serves as the sign that the time and phone
    // fields can be used.
    user.waitUntil("the page has expanded", [=] { return page->width() == 590; });
    user.replaceText("timeEdit_e1", "06:30");
    user.click("pBtn_AddPhone");
    user.type("19900000000");
    user.click("pBtn_Enter");
    user.waitFor("WgtConfig/label");

    user.step("the corrected setting is saved and comes back");
    user.click("WgtConfig/pushButton");
    user.click("pBtn_AddPhone");
    user.type("13800000002");
    user.click("pBtn_AddTime");
    user.replaceText("timeEdit_b2", "08:15");
    user.replaceText("timeEdit_e2", "10:45");
    user.click("pBtn_Enter");
    user.waitUntil("the page has closed", [=] { return page->isHidden(); });
    open();
    // Just one good number is typed in this tour, so 13800000001 was there before it; the refused
    // 19900000000 must not come back with them.
    EXPECT_EQ(user.withWidget<PhoneList>("listWidget", [](auto &list) { return list.phones().join(' '); }),
              "13800000001 13800000002");
    // The 06:30 was entered before the refusal, so this also shows that the failed attempt did not
    // lose earlier edits.
    EXPECT_EQ(user.withWidget<QTimeEdit>("timeEdit_e1", [](auto &edit) { return edit.text(); }), "06:30");
    EXPECT_EQ(user.withWidget<QTimeEdit>("timeEdit_e2", [](auto &edit) { return edit.text(); }), "10:45");
}

void subscribe(User &user)
{
    const auto open = [] {
        tour::inGui([] {
            g_pMainWindow->slotAlarmSubscribeSet("WW24011101", "11101", QvDataCore::Instance()->GetManagerOrgId());
        });
    };
    user.step("two alarm types are switched on");
    tour::signIn(user);
    open();
    user.click("VOICE/on");
    user.click("STATE/on");

    user.step("the subscription is saved and comes back");
    const auto *frame = user.withWidget<QWidget>("WgtModalBase", [](QWidget &found) { return &found; });
    user.click("pBtn_Save");
    user.waitUntil("the page has closed", [=] { return frame->isHidden(); });
    open();
    // PEOPLE was never touched: finding it still off shows that saving did not switch on more than
    // the two chosen types.
    for (const char *button : {"VOICE/on", "STATE/on", "PEOPLE/off"})
        EXPECT_TRUE(user.withWidget<QRadioButton>(button, [](auto &found) { return found.isChecked(); })) << button;

    user.step("a failed load offers nothing to save");
    user.click("pBtn_UnSave");
    // Planted after the page has been left and before it is opened again, so that it meets the
    // load and not the earlier save.
    tour::service().addFault("api/v1/alarm/getDeviceSubscribeInfo", {testbed::Fault::CutOff});
    open();
    user.waitFor("loadError");
}

void playInPanel(User &user)
{
    user.step("a web page asks for a live view");
    tour::signIn(user);
    tour::inGui([] { g_pMainWindow->onShowWebPlayVideo("WW24011101"); });
    const auto *panel = user.withWidget<DlgVideoPlay>("DlgVideoPlay", [](auto &found) { return &found; });
    // Reads the play state anew at each call; a value taken once would keep the waits below from
    // seeing a change.
    const auto controls = [=] { return panel->adapter().playState(VIDEO_MODE_LIVE).controls; };
    user.waitUntil("it plays muted", [=] { return controls().playStatus == PLAY_STATUS_PLAYING && controls().mute; });

    user.step("the slider mutes at 0 and unmutes above");
    user.click("DlgVideoPlay/pBtn_Vol");
    user.drag("DlgVideoPlay/sld_Vol", {{60, 15}, {80, 15}, {0, 15}});
    user.waitUntil("it is muted", [=] { return controls().mute; });
    user.drag("DlgVideoPlay/sld_Vol", {{8, 15}, {80, 15}});
    user.waitUntil("the sound is on", [=] { return !controls().mute && controls().volume > 50; });

    user.step("the panel is moved and resized");
    const auto geometry = [=] { return panel->geometry(); };
    const QRect start = tour::inGui(geometry);
    user.drag("DlgVideoPlay", {{200, 100}, {160, 70}});
    EXPECT_EQ(tour::inGui(geometry), start.translated(-40, -30));
    user.drag("DlgVideoPlay", {{1, 100}, {500, 100}});
    // The pointer starts at x 1, on the left edge, so the drag resizes instead of moving. The
    // right edge stays and the left one stops when the width is down to 400: a panel 640 wide
    // would move its left edge by 240.
    EXPECT_EQ(tour::inGui(geometry), start.translated(-40, -30).adjusted(start.width() - 400, 0, 0, 0));
    user.moveTo("DlgVideoPlay");

    user.step("closing it ends the live view");
    user.click("DlgVideoPlay/m_pBtnClose");
    // The panel is still asked after closing, so this relies on it being hidden and not deleted.
    user.waitUntil("it has stopped", [=] { return panel->isHidden() && !panel->adapter().isPlaying(VIDEO_MODE_LIVE); });
}

} // namespace

static const tour::TestCase offlineAlarm("OfflineAlarm", setOfflineAlarm);
static const tour::TestCase subscription("AlarmSubscription", subscribe);
static const tour::TestCase livePanel("LivePanel", playInPanel);
