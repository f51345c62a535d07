/*
 * Tests the menus of cameras and branches: what they show before and after their responses, and
 * what their entries start. Playback gets most attention, because it first asks for the camera's
 * time zone and can be overtaken by another choice meanwhile. The tests slow down or silence the
 * service after a menu has settled, when just the chosen entry is to be affected. Results are read
 * from the video wall, from signals of the core and from the bodies of the requests.
 */
#include "PanelTest.h"

#include <video/adapters/VideoCtrlAdapter.h>

#include <Fennick/WgtLoading.h>

namespace {

const QString sortingLine = "WW24014003", coldStore = "WW24014004";

class Menus : public PanelTest
{
protected:
    Menus() { open(tree, {"140"}); }

    // Closes the menu afterwards, so that the next call can click in the tree again.
    void chooseFor(const QString &deviceId, const char *entry)
    {
        click(tree, cameraRow(tree, deviceId), Qt::RightButton);
        choose("deviceMenu", entry);
        find<QWidget>("deviceMenu")->close();
    }

    // Runs `interruption` while a playback waits for its camera's time zone.
    void startSlowPlayback(const std::function<void()> &interruption)
    {
        click(tree, cameraRow(tree, sortingLine), Qt::RightButton);
        // The menu gets its responses before the service becomes slow, so the delay falls on the
        // playback alone.
        settle();
        service.addFault("*", {Fault::Slow, 500, 1000});
        // Queued before the click, because the playback waits for the time zone within the click
        // and the interruption has to run during that wait.
        QTimer::singleShot(0, interruption);
        find("pBtn_ViewPlayback")->click();
    }
};

} // namespace

TEST_F(Menus, PlaybackShowsTheCameraThatWasChosenLast)
{
    const QSignalSpy switches(core, &QvCore::signalSwitchHomeMenu);
    startSlowPlayback([&] { chooseFor(coldStore, "pBtn_ViewPlayback"); });
    EXPECT_EQ(VideoManager::Instance()->getVideoCtrlAdapter(0)->getDeviceId(VIDEO_MODE_PLAYBACK), coldStore);
    // The overtaken playback must stop quietly: one change of the main view and one recorded
    // event, both for the cold store.
    EXPECT_EQ(switches.size(), 1);
    EXPECT_EQ(takeEvents().count("pc_replay"), 1);
}

TEST_F(Menus, ALiveViewThatIsChosenAfterAPlaybackStays)
{
    VideoManager *const wall = VideoManager::Instance();
    startSlowPlayback([=] { wall->dropDevice(coldStore, {}, 1); });
    EXPECT_EQ(wall->videoMode(), VIDEO_MODE_LIVE);
    // The slow playback must not take the place of the live view, nor leave its camera behind in
    // the playback mode.
    EXPECT_EQ(wall->getVideoCtrlAdapter(0)->getDeviceId(VIDEO_MODE_PLAYBACK), "");
}

TEST_F(Menus, OpenWithWhatIsKnownAndChangeWithTheResponses)
{
    data->user.hasOfflineAlarms = true;
    QWidget *const menu = find<QWidget>("deviceMenu"), *const labels = find<QWidget>("labelMenu");
    service.addFault("*", {Fault::Slow, 1500, 1000});
    click(tree, cameraRow(tree, sortingLine), Qt::RightButton);
    EXPECT_TRUE(menu->isVisible());
    const int height = menu->height();
    // Whether the camera is followed isn't known yet, so the entry can't be used. The alarm entry
    // has a neutral text for the same reason.
    EXPECT_FALSE(find("pBtn_Follow")->isEnabled());
    EXPECT_EQ(find("pBtn_OfflineAlarm")->text(), "Offline alarm");
    find("pBtn_DeviceLabel")->click();
    EXPECT_TRUE(labels->isVisible());
    // The label menu opens at once as well, though it has no labels to show so far.
    EXPECT_EQ(find("label_5", labels), nullptr);

    settle();
    EXPECT_TRUE(find("pBtn_Follow")->isEnabled());
    EXPECT_EQ(find("pBtn_OfflineAlarm")->text(), "Add offline alarm");
    // The texts change with the responses but the height does not, so that entries don't move away
    // under the pointer.
    EXPECT_EQ(menu->height(), height);
    ASSERT_TRUE(find("label_5", labels));
    EXPECT_TRUE(find("label_5", labels)->isVisible());
    // The label menu has grown to hold its labels instead of staying at the size it had when
    // empty.
    EXPECT_GT(labels->height(), find("label_5", labels)->height() * 4);
}

TEST_F(Menus, PlaybackDoesNotWaitForASilentService)
{
    click(tree, cameraRow(tree, sortingLine), Qt::RightButton);
    settle();
    // Nothing ends this silence until the checks are done, so the playback has to give up waiting
    // by itself and go on without the time zone.
    service.silence({""});
    QElapsedTimer time;
    time.start();
    find("pBtn_ViewPlayback")->click();
    EXPECT_LT(time.elapsed(), 4000);
    EXPECT_EQ(VideoManager::Instance()->getVideoCtrlAdapter(0)->getDeviceId(VIDEO_MODE_PLAYBACK), sortingLine);
    service.silence({});
}

TEST_F(Menus, ChangesShowInThePanelThatTheyAreBeingSavedAndLockNothing)
{
    const auto expectNotice = [&](const char *entry) {
        click(tree, cameraRow(tree, sortingLine), Qt::RightButton);
        settle();
        // Silenced after the menu has settled, so that the change itself is what waits.
        service.silence({"v1/"});
        bool isShown = false, isLocked = false;
        QTimer watch;
        // Runs while the click waits. Once the notice is visible, it notes whether a modal window
        // blocks the operator, then lets the service answer so that the click can end.
        watch.callOnTimeout([&] {
            // Searched below the panel, so a notice in a window of its own would not count.
            const auto *notice = panel->findChild<Fennick::WgtLoading *>();
            if (!notice || !notice->isVisible())
                return;
            isShown = true;
            isLocked = QApplication::activeModalWidget();
            service.silence({});
        });
        watch.start(20);
        find(entry)->click();
        EXPECT_TRUE(isShown && !isLocked) << entry;
        settle();
    };
    expectNotice("pBtn_Follow");
    // Removing asks first, so the confirmation has to be arranged around it.
    answering("pBtn_Confirm", [&] { expectNotice("pBtn_Remove"); });
}

TEST_F(Menus, PlaybackShowsTheDayThatItIsAtTheCamera)
{
    // The computer is where it is another day.
    const QDateTime atCamera = QDateTime::currentDateTimeUtc().toOffsetFromUtc(8 * 3600);
    // In TZ the sign is reversed: WEST+12 is twelve hours behind UTC and EAST-14 fourteen ahead.
    // Before 20:00 at the camera the computer is put 20 hours behind it, so 10:00 becomes 14:00 of
    // the day before. From 20:00 on it is put six hours ahead, which is past midnight.
    qputenv("TZ", atCamera.time().hour() < 20 ? "WEST+12" : "EAST-14");
    // Makes the C library take over the changed variable.
    tzset();
    ASSERT_NE(QDate::currentDate(), atCamera.date());

    chooseFor(sortingLine, "pBtn_ViewPlayback");
    ASSERT_EVENTUALLY(requestCount("timeline/section/list") > 0);
    const auto request = QJsonDocument::fromJson(service.requests("timeline/section/list")[0].body.c_str());
    // The day starts at midnight in the camera's offset; midnight at the computer would ask for
    // other hours.
    const QDateTime midnight(atCamera.date(), QTime(0, 0), Qt::OffsetFromUTC, 8 * 3600);
    EXPECT_EQ(request["data"]["startTime"].toString(), QString::number(midnight.toMSecsSinceEpoch()));
}

TEST_F(Menus, PlaybackShowsTheDayOfACameraInAnotherZone)
{
    // A zone where it is another day than in China, which counts for cameras without one.
    const QDateTime inChina = QDateTime::currentDateTimeUtc().toOffsetFromUtc(8 * 3600);
    const bool isEvening = inChina.time().hour() >= 18;
    // From 18:00 in China, an offset of +14 is six hours ahead and so on the next day. Earlier,
    // -11 is 19 hours behind and so on the day before: 17:00 becomes 22:00. The two zones set
    // below have these offsets.
    const QDateTime atCamera = inChina.toOffsetFromUtc((isEvening ? 14 : -11) * 3600);
    ASSERT_NE(atCamera.date(), inChina.date());
    service.changeCamera(sortingLine.toStdString(),
                         isEvening ? R"({"attributes":{"2000":{"timezone":"Pacific/Kiritimati"}}})"
                                   : R"({"attributes":{"2000":{"timezone":"Pacific/Pago_Pago"}}})");

    chooseFor(sortingLine, "pBtn_ViewPlayback");
    ASSERT_EVENTUALLY(requestCount("timeline/section/list") > 0);
    const auto request = QJsonDocument::fromJson(service.requests("timeline/section/list")[0].body.c_str());
    // Uses the camera's own offset, so a playback that falls back to China's time fails here.
    const QDateTime midnight(atCamera.date(), QTime(0, 0), Qt::OffsetFromUTC, atCamera.offsetFromUtc());
    EXPECT_EQ(request["data"]["startTime"].toString(), QString::number(midnight.toMSecsSinceEpoch()));
}

TEST_F(Menus, EntriesNameTheirCameraOrBranchToTheMainWindow)
{
    const QSignalSpy coordinates(core, &QvCore::signalConfigureCoordinates);
    const QSignalSpy offlineAlarms(core, &QvCore::signalAlarmOfflineSet);
    const QSignalSpy subscriptions(core, &QvCore::signalAlarmSubscribeSet);
    data->user.hasOfflineAlarms = true;
    device(sortingLine)->longitude = 120.5;
    device(sortingLine)->latitude = -31.25;

    for (const char *entry : {"pBtn_Coordinates", "pBtn_OfflineAlarm", "pBtn_Subscribe"})
        chooseFor(sortingLine, entry);
    click(tree, branchRow(tree, "140"), Qt::RightButton);
    choose("storeMenu", "pBtn_Coordinates");

    // The 1 marks a camera and the 0 below a branch. Coordinates are passed as text with six
    // decimals. value() gives an empty list if the signal never came, so the check fails without a
    // crash.
    EXPECT_EQ(coordinates.value(0), (QVariantList{"14003", "分拣线 Sorting line", 1, "120.500000", "-31.250000"}));
    EXPECT_EQ(coordinates.value(1), (QVariantList{"140", "昆山中心仓 Kunshan Warehouse", 0,
                                                  store("140")->getLongitude(), store("140")->getLatitude()}));
    EXPECT_EQ(offlineAlarms.value(0), (QVariantList{sortingLine, "Add alarm"}));
    // Names the device, its number and its branch.
    EXPECT_EQ(subscriptions.value(0), (QVariantList{sortingLine, "14003", "140"}));
}

TEST_F(Menus, ARestrictedCameraOffersLessAlsoBeforeItWasWatched)
{
    service.changeCamera(coldStore.toStdString(), R"({"isRestricted": true})");
    const auto isRemovable = [&](const QString &deviceId) {
        click(tree, cameraRow(tree, deviceId), Qt::RightButton);
        const QStringList entries = entriesOf("deviceMenu");
        find<QWidget>("deviceMenu")->close();
        EXPECT_TRUE(entries.contains("DeviceLabel"));
        // The two entries are allowed or withheld together, while the one for labels stays in both
        // cases.
        EXPECT_EQ(entries.contains("Coordinates"), entries.contains("Remove"));
        return entries.contains("Remove");
    };
    // A camera becomes known through the list of its branch or through a search, and each has to
    // bring the restriction along.
    const std::function<void()> waysToLearn[] = {
        [&] { data->RequestBmsStoreList("140", tree->GetModel(), true); },
        [] {
            for (const QString &id : {sortingLine, coldStore})
                BmsNetClient::searchBranchCameras(id, false);
        },
    };
    for (const auto &learn : waysToLearn) {
        // Forgets all cameras, so that the second way can't pass on what the first has learnt.
        DeviceMgr::Instance()->Clear();
        onWorker(learn);
        settle();
        EXPECT_TRUE(isRemovable(sortingLine));
        EXPECT_FALSE(isRemovable(coldStore));
    }
}
