/*
 * Drives the main window of a signed-in user through whole scenarios: pushed alarms, the end and
 * renewal of sessions, rights, modules and pages, live views, playbacks and downloads. Tests act
 * through buttons, slots and signals, while the test service delays or spoils single requests and
 * FakePlayers replaces the video. A timer of the fixture plays the operator, who answers and
 * records the question boxes. Much of the work ends in later passes of the event loop, so results
 * are awaited with waitFor. Singletons such as VideoManager and JxPermissionsManager hold the
 * state that tests set, so faults, rights and answers must be in place before the step that uses
 * them.
 */
#include "app/tests/ApplicationTest.h"
#include "core/tests/WhileWaiting.h"

#include "app/mainwindow/ClientWidget.h"
#include "app/mainwindow/PageUrls.h"
#include "app/titlebar/CTiltlePushButton.h"
#include "app/titlebar/CTitleWidget.h"
#include "cloudapi/facade/TokenStore.h"
#include "devicetree/provisioning/DlgDistributionNetwork.h"
#include "pages/alarms/livepanel/DlgVideoPlay.h"
#include "pages/alarms/pushed/CPopMsgTipsDlg.h"
#include "pages/alarms/pushed/FireAlarmInfos.h"
#include "pages/alarms/pushed/JxSuspectAlertDlg.h"
#include "pages/faces/AbnormalFaceBaseLibraryWgt.h"
#include "pages/faces/library/FaceBaseLibraryWgt.h"
#include "pages/faces/library/PersonType.h"
#include "pages/faces/records/FaceRecordDelegate.h"
#include "pages/web/WebViweContainer.h"
#include "pages/web/WgtMiniBlinkPlus.h"
#include "pages/web/WgtQuorvaleHome.h"
#include "pages/web/tests/PageWait.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "records/JxPermissionsManager.h"
#include "records/PushPopupMsg.h"
#include "records/StoreMgr.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/SessionRenewal.h"
#include "streams/QvNetworkManager.h"
#include "video/VideoPollManager.h"
#include "video/adapters/DeviceFacts.h"
#include "video/adapters/VideoCtrlSingleAdapter.h"
#include "video/tests/FakePlayers.h"
#include "video/wall/WgtVideoArea.h"
#include "video/wall/WgtVideoMain.h"
#include "widgets/notices/DownloadNotice.h"
#include "widgets/tests/FileDialogs.h"
#include "widgets/tests/Toasts.h"

#include <Pennock/Pennock.h>
#include <PlatformConnectivity/Connectivity.h>
#include <PlatformPush/QvGrpc.h>
#include <PlatformWebView/View.h>
#include <Quenby/Quenby.h>
#include <Tervain/SystemInfo.h>
#include <TestDesktop/Desktop.h>
#include <Wexholm/IPC.h>

#include <QApplication>
#include <QDesktopServices>
#include <QElapsedTimer>
#include <QLabel>
#include <QPointer>
#include <QPushButton>
#include <QScreen>
#include <QSignalSpy>
#include <QTableView>
#include <QTemporaryDir>
#include <QTimer>
#include <QUrlQuery>
#include <QWindow>
#include <qpa/qplatformscreen.h>
#include <qpa/qwindowsysteminterface.h>

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// The device ID. Clips and some requests name the same camera by its serial number, SN11101, as
// WW24011102 is also SN11102.
const QString camera = "WW24011101";

// Signs in while it is constructed, because g_pMainWindow, on which the helpers work, is there
// once the sign-in has succeeded. Tests that need a special sign-in call signOut() first and then
// sign in again.
class MainWindow : public ApplicationTest
{
protected:
    MainWindow()
    {
        signIn();
        Base::InitPcSysInfo(nullptr, nullptr);
        // Starts from a known load of 0, else the computer that runs the tests could bring up the
        // question that a busy processor causes.
        setCpuRate(0);
        // The timer also fires inside the event loop of a modal box. That is how a box gets its
        // answer while the call that opened it has not returned.
        QObject::connect(&m_operator, &QTimer::timeout, [this] { answerQuestion(); });
        m_operator.start(5);
    }

    // Searches all descendants of the main window. Without a name it gives the first one of the
    // type, and null if there is none; the callers use the result at once, so a renamed widget
    // ends the test with a crash.
    template <class Widget = QWidget>
    static Widget *find(const char *name = nullptr)
    {
        return g_pMainWindow->findChild<Widget *>(name);
    }

    static void press(const char *button) { find<QAbstractButton>(button)->click(); }
    static bool waitFor(const std::function<bool()> &condition) { return waitForPage(condition); }

    static void goToNewestAlarm()
    {
        const auto *const popup = find<CPopMsgTipsDlg>();
        // The popup ignores clicks for a while after it appears. If it never takes them, the
        // assertion leaves this helper but not the test, which then fails at its next expectation.
        ASSERT_TRUE(waitFor([=] { return popup->takesClicks(); }));
        popup->findChild<QAbstractButton *>("m_pBtnEnter")->click();
    }

    // Reports the same rate six times, so that earlier ones no longer weigh: after the 0 of the
    // constructor, a single 91 might not count as a load of 91.
    static void setCpuRate(int rate)
    {
        for (int i = 0; i < 6; ++i)
            g_pMainWindow->addCpuRate(rate);
    }

    // Wraps the content as the relay program does and hands it to the slot for messages of child
    // processes. Client 0 is the relay program; messages of other clients are ignored.
    static void push(const QJsonObject &content, int clientId = 0)
    {
        QString message;
        IPC::IPC_GetSendMsg(message, clientId, "grpc_new_msg", QJsonDocument(content).toJson());
        g_pMainWindow->slotRecvSubProcessMsg(message);
    }

    static void signOut() { emit QvCore::Instance()->signalShowLoginWiget({}); }

    // Signs in again. `action` runs during one of the last requests.
    void signInAgain(const std::function<void()> &action)
    {
        // whileWaitingFor starts the last argument, and runs `action` as soon as the request to
        // the named path waits for its answer. So the action falls into the sign-in, not after it.
        signOut();
        whileWaitingFor(service, "ms/v1/checkVersionUpdate", action, [this] { signIn(); });
    }

    // Plays the memory card of `camera` and saves its last minute before `now`.
    static std::shared_ptr<VideoCtrlAdapter> saveFromCard(FakePlayers &players, qint64 now)
    {
        const auto playback = VideoManager::Instance()->getVideoCtrlAdapter(0);
        // Playback uses window 0. Both cameras are looked up first, since the tests that follow
        // start WW24011102 beside the saving and expect no delay by a look-up.
        for (const QString &id : {camera, QString("WW24011102")})
            QvDataCore::Instance()->RequestCameraInfoBySerialNos(id, {}, DEVICE_FACTORY_UNSET);
        // The card has one section of 60 s that ends at `now`. Playing and saving start 10 s into
        // it, at now - 50 s, so the start is sure to lie inside the section.
        players.cardSections = std::vector<SPECIFIC_REGION>{{now - 60'000, now, 0, 0, {}, 0}};
        players.canSave = true;
        storeTimelineType(camera, VIEW_TIMELINE_SD_CARD);
        VideoManager::Instance()->setVideoMode(VIDEO_MODE_PLAYBACK);
        VideoManager::Instance()->startPlayback(camera, QDateTime::fromMSecsSinceEpoch(now - 50'000), true);
        EXPECT_TRUE(waitFor([&] { return !players.calls("play card").isEmpty(); }));
        playback->startDownload(now - 50'000, now, QDir::homePath(), camera);
        // Returns once the saving really runs, since the questions that callers expect depend on
        // it.
        EXPECT_TRUE(waitFor([&] { return playback->playState(VIDEO_MODE_PLAYBACK).controls.downloading != 0; }));
        return playback;
    }

    // Runs before the text of the box is recorded, so inside it questions.size() is the index of
    // the current box.
    std::function<void()> onQuestion = [] {};
    std::vector<std::string> questions; // the descriptions of the boxes that were shown
    QStringList answers;                // the buttons to press in the next boxes; after these, Escape
    QvGrpc *const hub = Base::CSingleton<QvGrpc>::Instance();
    // A reference to the object that the window itself reads. What a test writes here lasts until
    // the next successful fetch of the rights, so some tests make that fetch fail.
    JxPermissionsManager &rights = *JxPermissionsManager::Instance();

private:
    void answerQuestion()
    {
        QWidget *box = QApplication::activeModalWidget();
        const auto *description = box ? box->findChild<QLabel *>("lab_Desc") : nullptr;
        // Other modal windows have no lab_Desc and are left alone, so tests can inspect them or
        // close them themselves.
        if (!description)
            return;
        onQuestion();
        questions.push_back(description->text().toStdString());
        // Escape stands for the cautious answer, so a test that queues nothing checks that nothing
        // is lost or ended.
        if (answers.isEmpty())
            return QTest::keyClick(box, Qt::Key_Escape);
        auto *button = box->findChild<QAbstractButton *>(answers.takeFirst());
        // A hidden button could still be clicked by code, so its visibility is checked as well;
        // the operator could not reach it.
        EXPECT_TRUE(button->isVisible());
        button->click();
    }

    // Declared last and therefore destroyed first, so no timeout can come when the lists above are
    // already gone.
    QTimer m_operator;
};

// Holds the desktop as a base class and not as a member, because bases are constructed before the
// fixture that needs it.
struct OnADesktop
{
    testbed::Desktop desktop;
};

// The order of the bases matters: the desktop exists before MainWindow signs in, and it is
// destroyed after MainWindow.
class MainWindowOnADesktop : public OnADesktop, public MainWindow
{
};

QString nameOf(const QString &deviceId)
{
    return DeviceMgr::Instance()->GetDevice(deviceId)->getDeviceName();
}

// The name of the camera whose clip is shown.
QString clipCamera()
{
    // The clip has a window of its own whose title is the name of the camera. An empty result
    // means that no clip is open, and the tests compare with that.
    for (const QWidget *window : QApplication::topLevelWidgets()) {
        if (window->inherits("WgtPlayBack") && window->isVisible())
            return window->windowTitle();
    }
    return {};
}

// QDesktopServices calls a URL handler by the name of its slot, so this must be a QObject with
// Q_OBJECT, and the moc output is included at the end of the file.
class Browser : public QObject
{
    Q_OBJECT

public:
    std::vector<std::string> opened;

public slots:
    void open(const QUrl &url) { opened.push_back(url.toString().toStdString()); }
};

struct FakeSystem : os::Connectivity
{
    std::optional<bool> isInternetReachable() override { return isOnline; }
    std::optional<bool> isConnected() override { return isOnline; }

    // Atomic because a test changes it while another thread may be asking for it.
    std::atomic<bool> isOnline{true};
};

} // namespace

TEST_F(MainWindow, TurnsPushedAlarmsIntoSignals)
{
    // One pushed message and what must come of it. someFields names just the fields that matter; a
    // field that is absent from the signal reads as "missing" and so differs from an empty one.
    struct Case
    {
        const char *code;
        QJsonValue details;
        int type; // -1: no alarm
        QMap<QString, QString> someFields = {};
    };
    // The details may come as a JSON string or as an object. Numbers are passed on in full, as
    // 1700000000123, but the macId 5 is no string and becomes empty. Details that cannot be read
    // still give an alarm, and a name of 1 << 20 characters is cut to 8192. The code is compared
    // with its case, and a throw of type PARABOLIC raises nothing.
    const Case cases[] = {
        {"FACE_DETECT_ALARM",
         R"({"eventTime": 1700000000123, "similarity": 0.93, "macId": 5, "macName": "门口"})",
         3,
         {{"eventTime", "1700000000123"}, {"similarity", "0.93"}, {"macId", ""}, {"macName", "门口"}}},
        {"HEALTH_CODE_ALARM", QJsonObject{{"healthCode", 2}}, 3, {{"healthCode", "2"}}},
        {"FAMILY_CARE_ALARM", QJsonObject{{"period", "night"}}, 2, {{"period", "night"}}},
        {"ELEVATOR_ELECRIC_CAR_ALARM", "not JSON", 0, {{"imageUrl", ""}}},
        {"HIGH_THROW_ALARM", QJsonObject{}, 1},
        {"HIGH_THROW_ALARM", QJsonObject{{"macName", QString(1 << 20, 'x')}}, 1, {{"macName", QString(8192, 'x')}}},
        {"HIGH_THROW_ALARM", QJsonObject{{"type", "PARABOLIC"}}, -1},
        {"face_detect_alarm", QJsonObject{}, -1},
    };
    int type;
    QMap<QString, QString> alarm;
    QObject::connect(hub, &QvGrpc::signalShowAlarm, window.get(),
                     [&](auto fields, int kind) { alarm = fields, type = kind; });
    for (const Case &test : cases) {
        // Reset before each message, so that -1 afterwards proves that no signal has come.
        type = -1;
        push({{"code", test.code}, {"extendInfo", test.details}});
        EXPECT_EQ(type, test.type) << test.code;
        for (const QString &field : test.someFields.keys())
            EXPECT_EQ(alarm.value(field, "missing").toStdString(), test.someFields[field].toStdString()) << test.code;
    }
    // The last case has left `type` at -1, so an alarm from client 1 would show at once.
    push({{"code", "HIGH_THROW_ALARM"}}, 1);
    EXPECT_EQ(type, -1) << "only the relay program is heard";
}

TEST_F(MainWindow, StartsARelayProgramThatCannotRunEverLessOften)
{
    // There is none beside the tests. The message makes the delays begin anew.
    QString ready;
    IPC::IPC_GetSendMsg(ready, 0, "grpc_ready", "");
    g_pMainWindow->slotRecvSubProcessMsg(ready);
    const QSignalSpy failures(g_pMainWindow, &Orvane::signalSubProcessExit);
    ASSERT_TRUE(waitFor([&] { return !failures.empty(); }));
    QElapsedTimer clock;
    clock.start();
    // From the first failure to the third lie the delays of 1 s and 2 s, together 3000 ms. 2700
    // leaves room for timers that fire somewhat early.
    ASSERT_TRUE(waitFor([&] { return failures.size() >= 3; }));
    EXPECT_GT(clock.elapsed(), 2700) << "1 s and 2 s";
}

TEST_F(MainWindow, ChecksForUpdatesOnlyAtTheHeartbeatAroundEight)
{
    QString heartbeat;
    IPC::IPC_GetSendMsg(heartbeat, 0, "ipc_heartbeat", "");
    // The heartbeat at 7:59:52 checks for updates, but those at 7:59:00 and 8:00:12 don't, so one
    // heartbeat around eight does it and its neighbours stay quiet.
    for (const auto &[localTime, checks] : {std::pair{QTime(7, 59), 0}, {QTime(7, 59, 52), 1}, {QTime(8, 0, 12), 0}}) {
        // The time zone in which it is `localTime` now.
        const int secondsEast = QDateTime::currentDateTimeUtc().time().secsTo(localTime);
        const QString offset = QTime(0, 0).addSecs(qAbs(secondsEast)).toString("hh:mm:ss");
        // The sign in TZ counts to the west. If it is 10:00:00 UTC and 7:59:00 is wanted,
        // secondsEast is -7260 and the zone becomes ZONE+02:01:00.
        qputenv("TZ", (secondsEast < 0 ? "ZONE+" : "ZONE-") + offset.toLatin1());
        tzset();
        const QSignalSpy finished(QvDataCore::Instance(), &QvDataCore::signalUpdateCheckFinish);
        g_pMainWindow->slotRecvSubProcessMsg(heartbeat);
        EXPECT_EQ(finished.size(), checks) << qPrintable(localTime.toString());

        // Spoils as many requests as this time of day causes, so nothing is left over for the next
        // round. The second heartbeat must then not add a signal.
        service.addFault("ms/v1/checkVersionUpdate", {testbed::Fault::CutOff, 0, checks});
        g_pMainWindow->slotRecvSubProcessMsg(heartbeat);
        EXPECT_EQ(finished.size(), checks) << "a failed check says nothing about updates";
    }
}

TEST_F(MainWindow, FetchesTheRightsAgainWhenTheyHaveChanged)
{
    // Withdrawn by hand, so that the right can be back at the end only if a fetched answer has
    // brought it.
    rights.videoViewGranted = 0;
    const QSignalSpy changed(g_pMainWindow, &Orvane::signalPermissionsDidChanged);
    const std::string path = "api/v1/users/getAllAvailablePrivs";
    const size_t before = service.requests(path).size();
    // One cut-off answer for each of the three notices. Their requests all fail, so only a
    // repetition can succeed.
    service.addFault(path, {testbed::Fault::CutOff, 0, 3});
    for (size_t notice = 1; notice <= 3; ++notice) {
        push({{"code", "K4"}});
        // Waits for the request of each notice before the next one, so that three requests really
        // go out instead of one for all.
        ASSERT_TRUE(waitFor([&] { return service.requests(path).size() == before + notice; }));
    }
    EXPECT_TRUE(waitFor([&] { return changed.size() == 1; }));
    EXPECT_TRUE(rights.videoViewGranted);
    // 3 failed requests and 1 repetition make 4. If each failure were repeated, there would be 6.
    EXPECT_EQ(service.requests(path).size(), before + 4) << "only the latest request is repeated";
}

TEST_F(MainWindow, AsksForWhatItWasNotToldWhileTheAlarmLinkWasDown)
{
    emit hub->signalloginFailure(0);
    // Set to 0 between the loss of the link and its return, so that the 1 below must come from a
    // new answer of the service.
    rights.videoViewGranted = 0;
    emit hub->signalloginSucess();
    EXPECT_TRUE(waitFor([&] { return rights.videoViewGranted == 1; }));

    // The push service refuses the login of a session that has ended.
    service.addFault("api/v1/users/getAllAvailablePrivs", {testbed::Fault::WrongToken});
    // The rights are asked for when the link fails. The answer that the token is wrong then ends
    // the session, with one box and the sign-in window.
    emit hub->signalloginFailure(0);
    EXPECT_TRUE(waitFor([&] { return window->isVisible(); }));
    EXPECT_THAT(questions, ElementsAre("Account is logged in on other devices"));
}

TEST_F(MainWindow, LearnsLaterWhatTheServiceDidNotSayAtTheSignIn)
{
    signOut();
    // Queued after the sign-out and before the sign-in, so that each fault meets the first request
    // of the new session to that path.
    for (const char *path : {"api/v1/users/getAllAvailablePrivs", "fusion/manage/third/checkBroadcast",
                             "community-health-user/third/getUrl"})
        service.addFault(path, {testbed::Fault::CutOff});
    service.addFault("api/v1/offalarm/alarmIsShow", {testbed::Fault::Code, 500});
    QSignalSpy mayBroadcast(QvCore::Instance(), &QvCore::signalHalveskPermission);
    QSignalSpy names(QvCore::Instance(), &QvCore::signalchangeAppName);
    signIn();
    EXPECT_TRUE(waitFor([&] { return names.contains(QVariantList{"Willow View"}); }));
    // Spoils the next request for the name too, when the name is already known. That must not send
    // out an empty name, as is checked below.
    service.addFault("fusion/contentCheck/getContentInfo", {testbed::Fault::CutOff});
    // The state right after the failed requests. Without this check the waits below would also
    // succeed if the faults had met nothing.
    EXPECT_TRUE(!rights.osdPrivilege && find("m_pBtnOfflineAlarm")->isHidden());
    g_pMainWindow->showNormal();
    g_pMainWindow->resize(1120, 700); // else its button is among those that don't fit
    EXPECT_TRUE(waitFor([&] { return rights.osdPrivilege && !find("m_pBtnOfflineAlarm")->isHidden(); }));
    EXPECT_TRUE(waitFor([&] { return mayBroadcast.contains(QVariantList{true}); }));
    EXPECT_FALSE(names.contains(QVariantList{""})) << "what is known must outlast a lost response";

    // The signal is emitted at each poll of waitFor, because the menu entry is brought up to date
    // when the signal arrives and not when the right does.
    const auto isElderlyCareOffered = [] {
        emit find<CTitleWidget>()->signalShowBigScreen({});
        return !find("OldScreen")->isHidden();
    };
    EXPECT_TRUE(waitFor(isElderlyCareOffered));
}

TEST_F(MainWindow, OpensTheCloudBroadcastToAUserWhoHasGotTheRightSinceTheSignIn)
{
    const std::string path = "fusion/manage/third/checkBroadcast";
    signOut();
    // Refuses the right at the sign-in, so that each press of the button has to ask the service
    // again.
    service.addFault(path, {testbed::Fault::Code, 8001});
    QSignalSpy mayBroadcast(QvCore::Instance(), &QvCore::signalHalveskPermission);
    signIn();
    ASSERT_TRUE(waitFor([&] { return mayBroadcast.contains(QVariantList{false}); }));

    const QWidget *page = find<ClientWidget>()->GetMiniBlinkWeb();
    Toasts toasts;
    // A refusal and a lost answer need different texts: the first is about the user's rights, the
    // second about the service. Neither may open the page.
    for (const auto &[fault, reason] : {std::pair{testbed::Fault{testbed::Fault::Code, 8001}, "You don't have"},
                                        {testbed::Fault{testbed::Fault::CutOff}, "The smart speaker service is not"}}) {
        service.addFault(path, fault);
        press("m_pBtnHalvesk");
        EXPECT_TRUE(toasts.take().join('|').startsWith(reason)) << reason;
        EXPECT_FALSE(page->isVisible());
    }
    // The third press meets no fault, so the right that has been granted meanwhile opens the page
    // without a new sign-in.
    press("m_pBtnHalvesk");
    EXPECT_EQ(toasts.take(), QStringList());
    EXPECT_TRUE(page->isVisible());
}

TEST_F(MainWindow, RefusesNothingToAUserWhoSignsOutDuringTheCheck)
{
    // With the right marked as missing, the press sends the check whose answer comes after the
    // sign-out.
    emit QvCore::Instance()->signalHalveskPermission(false);
    Toasts toasts;
    whileWaitingFor(service, "fusion/manage/third/checkBroadcast", signOut, [] { press("m_pBtnHalvesk"); });
    EXPECT_EQ(toasts.take(), QStringList());
}

TEST_F(MainWindow, LearnsItsNameAndTheRegionOnceTheirPlatformsRespond)
{
    signOut();
    // Loses the first answer with the name, which is still awaited at the end of the test; the
    // region is tried in between.
    service.addFault("fusion/contentCheck/getContentInfo", {testbed::Fault::CutOff});
    QSignalSpy names(QvCore::Instance(), &QvCore::signalchangeAppName);
    signIn();
    const auto organisation = StoreMgr::Instance()->GetStore(QvDataCore::Instance()->GetManagerOrgId());
    ASSERT_TRUE(waitFor([&] { return !organisation->name.isEmpty(); }));
    // Set once the organisation is loaded, because the loading would overwrite it. The region's
    // button needs this code.
    organisation->areaCode = "3301";
    service.addFault("app/appregionconfig/getWebUrlByAreaId", {testbed::Fault::CutOff});
    emit QvCore::Instance()->signalTovrin(true);
    // Hidden at first because the first request has failed; nobody asks again here, so the wait
    // below passes only through the window's own repetition.
    EXPECT_TRUE(find("m_pBtnTovrin")->isHidden());
    EXPECT_TRUE(waitFor([] { return !find("m_pBtnTovrin")->isHidden(); }));
    EXPECT_TRUE(waitFor([&] { return names.contains(QVariantList{"Willow View"}); }));

    Toasts toasts;
    // With the button in place, a failure is no longer silent: the operator has clicked and is
    // told.
    service.addFault("app/appregionconfig/getWebUrlByAreaId", {testbed::Fault::CutOff});
    press("m_pBtnTovrin");
    EXPECT_EQ(toasts.take(), QStringList("network error.."));
}

TEST_F(MainWindow, IsKickedOutOnlyByItsOwnTokenAndOnlyOnce)
{
    const QString token = JxHttpData::Instance()->m_orgToken;
    // `tokens` is a list separated by commas. This one lacks the token of the session, so nothing
    // may happen; the next one has it in second place.
    push({{"code", "K1"}, {"tokens", "another"}});
    EXPECT_TRUE(g_pMainWindow->isVisible());

    // Leaves a second window open, so that the end of the session also has something to close.
    g_pMainWindow->slotShowAboutWnd();
    push({{"code", "K1"}, {"tokens", "another," + token}});
    ASSERT_TRUE(waitFor([&] { return !questions.empty(); })); // the session may still be asked for its token
    // A second reason to end the session arrives after the first. It must not bring up another
    // box.
    emit hub->signalKickoutByDeleted();
    EXPECT_THAT(questions, ElementsAre("Account is logged in on other devices"));
    EXPECT_FALSE(QvDataCore::Instance()->IsUserLogin());
    for (const QWidget *other : QApplication::topLevelWidgets())
        EXPECT_EQ(other->isVisible(), other == window.get()) << other->metaObject()->className();
}

TEST_F(MainWindow, StaysSignedInForLongerThanASessionLasts)
{
    signOut();
    const QSignalSpy renewals(SessionRenewal::Instance(), &SessionRenewal::tokenReplaced);
    // A short session makes the renewals fall into the test. Each comes after half the length, so
    // six of them span three whole sessions.
    service.setSessionLength(6);
    signIn();
    const QString firstToken = JxHttpData::Instance()->m_orgToken;
    const auto players = FakePlayers::install();
    FakePlayers::addDevice(camera);
    const auto view = VideoManager::Instance()->getVideoCtrlAdapter(0);
    const auto isPlaying = [&] { return view->playState(VIDEO_MODE_LIVE).controls.playStatus == PLAY_STATUS_PLAYING; };
    g_pMainWindow->slotDeviceNodeDoubleCllick(camera, {});
    ASSERT_TRUE(waitFor(isPlaying));
    // The calls that the start of the view has caused. If a renewal restarted the stream, there
    // would be more of them later.
    const QStringList callsOfTheStart = players->calls();

    ASSERT_TRUE(QTest::qWaitFor([&] { return renewals.size() == 6; }, 40000)); // each after half of the time
    // A result of 0 shows that the service accepts the token that is in use now, long after the
    // first one has run out.
    EXPECT_EQ(BmsNetClient::fetchAllAvailablePrivs(), 0);
    EXPECT_TRUE(isPlaying());
    EXPECT_EQ(players->calls(), callsOfTheStart) << "the live view must not notice";

    // A kick-out that names the replaced token concerns a session that no longer exists. Only the
    // present token ends this one.
    push({{"code", "K1"}, {"tokens", firstToken}});
    EXPECT_TRUE(g_pMainWindow->isVisible());
    push({{"code", "K1"}, {"tokens", QString(JxHttpData::Instance()->m_orgToken)}});
    EXPECT_TRUE(window->isVisible());
}

TEST_F(MainWindow, GivesTheRenewedTokensToPagesThatStayOpen)
{
    signOut();
    service.setSessionLength(8);
    signIn();
    press("m_pBtnQuorvale");
    press("m_pBtnBigScreen");
    // Kept for comparison: without a changed token the check of the pages below would prove
    // nothing.
    const QString formerToken = JxHttpData::Instance()->m_orgToken;
    QSignalSpy renewals(QvDataCore::Instance(), &QvDataCore::signalTokensRenewed);
    ASSERT_TRUE(waitFor([&] { return !renewals.isEmpty(); }));
    ASSERT_NE(JxHttpData::Instance()->m_orgToken.get(), formerToken);
    const ClientWidget &modules = *find<ClientWidget>();
    const WebViweContainer *const pages[] = {
        modules.GetWebViewBigScreen(), modules.GetQuorvaleHome()->findChild<WebViweContainer *>("m_wgtWebViewCommon")};
    // The pages carry the token in their URL, so the new one must be there too, else they would go
    // on with one that runs out.
    for (const WebViweContainer *page : pages)
        EXPECT_EQ(QUrlQuery(QUrl(page->url())).queryItemValue("token"), JxHttpData::Instance()->m_orgToken.get());
}

TEST_F(MainWindow, SaysWhenTheSessionHasEndedByItself)
{
    const std::string renewal = "api/v1/users/sessions";
    signOut();
    service.setSessionLength(6);
    const size_t before = service.requests(renewal).size();
    signIn();
    // Waits for the first renewal, so that the fault is met by the second. The session has then
    // begun to run normally and ends by its length.
    ASSERT_TRUE(waitFor([&] { return service.requests(renewal).size() == before + 1; }));
    service.addFault(renewal, {testbed::Fault::Empty}); // as when the computer sleeps at that time
    // Asks for the rights at each poll, as the refusal of such a request is what can show the
    // window that the session is over.
    const auto isOver = [] { return BmsNetClient::fetchAllAvailablePrivs() != 0 && g_pMainWindow->isHidden(); };
    ASSERT_TRUE(waitFor(isOver));
    EXPECT_THAT(questions, ElementsAre("Your session has ended. Please log in again"));
}

TEST_F(MainWindow, AdmitsALiveViewByTheProcessorLoad)
{
    // One attempt to start a live view: the load, whether overload protection is on, whether
    // another view plays, whether an alarm asks for it, the button to press in the box (null: no
    // box may come), and whether the view starts.
    struct Case
    {
        int rate;
        bool isProtected;
        bool playsAnother;
        bool isForAlarm;
        const char *answer;
        bool starts;
    };
    // A load of 90 is still accepted and 91 is not. At 91 a second view needs the operator's
    // consent, and with protection it is refused even after Confirm. The first view and one for an
    // alarm start without a question.
    const Case cases[] = {
        {90, true, true, false, nullptr, true},         {91, false, true, false, "pBtn_Confirm", true},
        {91, false, true, false, "pBtn_Cancel", false}, {91, true, true, false, "pBtn_Confirm", false},
        {91, false, false, false, nullptr, true},       {91, true, false, false, nullptr, true},
        {91, false, true, true, nullptr, true},         {91, true, true, true, nullptr, true}};
    const auto players = FakePlayers::install();
    for (const char *id : {"WW24011101", "WW24011102", "WW24011103"})
        FakePlayers::addDevice(id);
    VideoManager *const wall = VideoManager::Instance();
    QSignalSpy started(g_pMainWindow, &Orvane::signalStartPreview);
    for (const Case &test : cases) {
        SCOPED_TRACE(testing::Message() << &test - cases);
        // Window 2 gets the other view directly, past the question, so that the load in force does
        // not matter for the preparation.
        if (test.playsAnother)
            g_pMainWindow->onRetryPreview("WW24011103", 2);
        ASSERT_TRUE(waitFor([&] { return wall->playingWindowCount() == int(test.playsAnother); }));
        setCpuRate(test.rate);
        g_pMainWindow->setOverloadProtection(test.isProtected);
        answers = QStringList(test.answer);
        questions.clear();
        started.clear();
        if (test.isForAlarm)
            emit QvCore::Instance()->signalStartPreview(camera, {});
        else
            g_pMainWindow->slotDeviceNodeDoubleCllick(camera, {});
        EXPECT_EQ(questions.size(), test.answer ? 1u : 0u);

        // Requests start in order, so this one shows that the other has been dealt with.
        g_pMainWindow->onRetryPreview("WW24011102", 3);
        ASSERT_TRUE(waitFor([&] { return !started.isEmpty() && started.last()[1] == 3; }));
        // The request for window 3 makes one start in any case. The view under test adds the
        // second, so 2 means started and 1 means refused.
        EXPECT_EQ(started.size(), test.starts ? 2 : 1);
        // Empties the wall, because the next case counts on playing windows that it has started
        // itself.
        wall->stopAllPreview();
    }
}

TEST_F(MainWindow, AsksNothingWhenALiveViewReplacesTheOnlyOne)
{
    const auto players = FakePlayers::install();
    FakePlayers::addDevice(camera);
    FakePlayers::addDevice("WW24011102");
    VideoManager *const wall = VideoManager::Instance();
    // With one window the new view takes the place of the old one, so the load does not grow. At
    // 91 a second view beside the first would bring up the question.
    wall->setSplitScreenMode(SPLIT_SCREEN_1);
    g_pMainWindow->slotDeviceNodeDoubleCllick(camera, {});
    ASSERT_TRUE(waitFor([&] { return wall->playingWindowCount() == 1; }));
    setCpuRate(91);
    g_pMainWindow->slotDeviceNodeDoubleCllick("WW24011102", {});
    EXPECT_TRUE(questions.empty());
    EXPECT_EQ(wall->heldDevice(0), "WW24011102");
}

TEST_F(MainWindow, GoingToTheNextAlarmKeepsTheVideoOfTheLastOne)
{
    const auto players = FakePlayers::install();
    VideoManager *const wall = VideoManager::Instance();
    // All four windows are filled first, so both alarms have to replace a view, and the second
    // must not choose the window that the first has just got.
    wall->setSplitScreenMode(SPLIT_SCREEN_4);
    for (const char *id : {"a", "b", "c", "d", "first", "second"})
        FakePlayers::addDevice(id);
    for (const char *id : {"a", "b", "c", "d"})
        g_pMainWindow->slotDeviceNodeDoubleCllick(id, {});
    ASSERT_TRUE(waitFor([&] { return wall->playingWindowCount() == 4; }));
    for (const char *id : {"first", "second"})
        emit QvCore::Instance()->signalStartPreview(id, {});
    EXPECT_TRUE(waitFor([&] { return wall->isDevicePlaying("first") && wall->isDevicePlaying("second"); }));
    EXPECT_EQ(wall->heldDevice(wall->curVideoIndex()), "second");
}

TEST_F(MainWindow, AnAlarmReplacesAFailedViewWhereAnyOtherCameraWould)
{
    const auto players = FakePlayers::install();
    // Makes the camera "offline" fail with an error, so the fourth window holds a failed view that
    // neither plays nor is empty.
    players->refreshResults = {{"offline", PLAY_ERROR_OFFLINE}};
    VideoManager *const wall = VideoManager::Instance();
    wall->setSplitScreenMode(SPLIT_SCREEN_4);
    for (const char *id : {"a", "b", "c", "offline", "first", "second"})
        FakePlayers::addDevice(id);
    const auto stateOf = [=](int window) { return wall->getVideoCtrlAdapter(window)->playState(VIDEO_MODE_LIVE); };
    const auto goTo = [](const char *id) { emit QvCore::Instance()->signalStartPreview(id, {}); };
    for (const char *id : {"a", "b", "c", "offline"})
        g_pMainWindow->slotDeviceNodeDoubleCllick(id, {});
    ASSERT_TRUE(waitFor([&] { return wall->playingWindowCount() == 3 && stateOf(3).errorCode != 0; }));
    goTo("first");
    // Four playing windows show that the alarm has taken the failed one. Had it replaced a playing
    // view, there would still be three.
    EXPECT_TRUE(waitFor([&] { return wall->playingWindowCount() == 4; }));

    wall->stopPreview(2);
    // Puts the failing camera into window 2, so that the failed view now lies elsewhere than in
    // the first half of the test.
    g_pMainWindow->onRetryPreview("offline", 2);
    wall->setCurVideoIndex(0);
    // Window 0 is the current one but records, which must not be broken off. So the alarm has to
    // go on to the failed window, and the count rises to 4 again.
    wall->getVideoCtrlAdapter(0)->startRecord(VIDEO_MODE_LIVE);
    ASSERT_TRUE(waitFor([&] { return stateOf(0).controls.recording && stateOf(2).errorCode != 0; }));
    goTo("second");
    EXPECT_TRUE(waitFor([&] { return wall->playingWindowCount() == 4; }));
}

TEST_F(MainWindow, AWaitingLiveViewDoesNotUndoWhatTheOperatorDoesMeanwhile)
{
    VideoManager *const wall = VideoManager::Instance();
    QSignalSpy started(g_pMainWindow, &Orvane::signalStartPreview);
    // The three requests wait for the event loop, which does not run before the operator has
    // stopped window 0 and put another camera into window 1. Just the one for window 3 is then
    // still wanted.
    for (const int window : {0, 1, 3})
        g_pMainWindow->onRetryPreview(camera, window);
    wall->stopPreview(0);
    wall->attachDevice("WW24011102", 1);
    ASSERT_TRUE(waitFor([&] { return !started.isEmpty() && started.last()[1] == 3; }));
    // Requests start in order, so when window 3 has started, the two others have already been
    // dropped.
    EXPECT_EQ(started.size(), 1);
    EXPECT_EQ(wall->heldDevice(0), "");
    EXPECT_EQ(wall->heldDevice(1), "WW24011102");
    wall->stopAllPreview();
}

TEST_F(MainWindow, RestoresTheSavedWindowsThatTheLayoutShows)
{
    // Four windows were saved, but the layout of the sign-in shows just windows 0 and 1 of them.
    // So 2 views start, and 5 and 6 follow when the layout has nine windows.
    for (const auto &[index, id] :
         {std::pair{0, "WW24011101"}, {1, "WW24011102"}, {5, "WW24011103"}, {6, "WW24011104"}}) {
        StruPlayDeviceInfo saved;
        saved.windowIndex = index;
        qstrcpy(saved.deviceId, id);
        qstrcpy(saved.brandId, "112"); // the cameras have moved to another branch since
        qstrcpy(saved.userId, qv::GetCurUserId());
        ASSERT_TRUE(Pennock::Instance()->InsertPlayDeviceInfo(saved));
    }
    signOut();
    QSignalSpy started(g_pMainWindow, &Orvane::signalStartPreview);
    service.addFault("api/v1/cameras", {testbed::Fault::NotJson}); // one camera is looked up again
    signIn();
    QThreadPool::globalInstance()->waitForDone();
    ASSERT_TRUE(waitFor([&] { return started.size() >= 2 && g_pMainWindow->GetCount() == 0; }));
    EXPECT_EQ(started.size(), 2);
    EXPECT_TRUE(waitFor([] { return VideoManager::Instance()->playingWindowCount() == 2; }));
    // The saved branch 112 is out of date. The cameras have to play all the same, and the look-up
    // must correct the branch to 111, also after the spoiled answer.
    for (const char *id : {"WW24011101", "WW24011102"})
        EXPECT_TRUE(waitFor([&] { return DeviceMgr::Instance()->GetDevice(id)->getBranchId() == "111"; })) << id;

    VideoManager::Instance()->setSplitScreenMode(SPLIT_SCREEN_9);
    EXPECT_TRUE(waitFor([] { return VideoManager::Instance()->playingWindowCount() == 4; }));
}

TEST_F(MainWindow, OffersWhatACameraCanDoOnceThatIsKnown)
{
    const auto players = FakePlayers::install();
    const QString dome = "WW24011107";
    QvDataCore::Instance()->RequestCameraInfoBySerialNos(dome, {}, DEVICE_FACTORY_UNSET);
    service.addFault("dcs/device/macCap", {testbed::Fault::Slow, 500}); // the picture comes first
    g_pMainWindow->resize(2400, 800);                                   // wide enough for all buttons
    g_pMainWindow->slotDeviceNodeDoubleCllick(dome, {});
    // The buttons are set when the view starts, 500 ms before the answer about the camera comes.
    // That answer has to bring out the pan and tilt button afterwards.
    EXPECT_TRUE(waitFor([] { return find("pBtn_Ptz")->isVisible(); }));
}

TEST_F(MainWindow, APlaybackThatBeginsDuringTheSignInGoesOn)
{
    const auto players = FakePlayers::install();
    VideoManager *const wall = VideoManager::Instance();
    // The playback begins when most of the sign-in is over. What the sign-in still sets up must
    // not clear the wall.
    signInAgain([&] { wall->startPlayback(camera, QDateTime::currentDateTime(), true); });
    EXPECT_EQ(wall->getVideoCtrlAdapter(0)->getDeviceId(VIDEO_MODE_PLAYBACK), camera);
}

TEST_F(MainWindow, ShowsTheNoServiceNoticeModallyUntilItIsClosed)
{
    // Becomes null when the widget is destroyed, so it proves below that the notice has been
    // deleted and not just hidden.
    QPointer<QWidget> notice;
    QString deviceName, iconStyle;
    QTimer reader;
    // The call that shows the notice returns when it is closed. So the timer has to read its
    // labels and close it from inside that call.
    QObject::connect(&reader, &QTimer::timeout, [&] {
        QWidget *dialog = QApplication::activeModalWidget();
        if (!dialog || !dialog->inherits("WgtPlayBackNoService"))
            return; // it is not open yet
        notice = dialog;
        deviceName = notice->findChild<QLabel *>("labDeviceName")->text();
        iconStyle = notice->findChild<QLabel *>("labTypeIcon")->styleSheet();
        notice->findChild<QAbstractButton *>("pBtnClose")->click();
    });
    reader.start();
    g_pMainWindow->slotShowNoServiceWnd("Front door", 2);
    EXPECT_EQ(deviceName.toStdString(), "Front door");
    EXPECT_THAT(iconStyle.toStdString(), HasSubstr("alarm_sound"));
    EXPECT_TRUE(notice.isNull());
}

TEST_F(MainWindow, AsksBeforeLeavingAPollingTaskAndPausesItWhileUnseen)
{
    VideoPollManager *polling = VideoPollManager::Instance();
    // Does what the video control does with this signal: true pauses the polling and false resumes
    // it. That ties the state of the window to the plan.
    QObject::connect(g_pMainWindow, &Orvane::signalOptPollTaskToVideoControl, window.get(),
                     [=](bool stop) { stop ? polling->pausePoll() : polling->resumePoll(); });
    // With an interval of 600 no page turns by itself during the test.
    polling->startDevicePoll({"a", "b", "c", "d", "e"}, 600, "task");

    // Two reasons to pause at once, hidden and locked. Unlocking takes away one of them, so the
    // pause has to last until the window is shown.
    g_pMainWindow->hide();
    g_pMainWindow->onSessionLockChanged(true);
    EXPECT_TRUE(polling->isPaused());
    g_pMainWindow->onSessionLockChanged(false);
    EXPECT_TRUE(polling->isPaused()) << "the window is still hidden";
    g_pMainWindow->show();
    EXPECT_FALSE(polling->isPaused());

    g_pMainWindow->hide();
    // Shown but minimised is still unseen, so show() alone must not resume. Only the normal state
    // does.
    g_pMainWindow->setWindowState(Qt::WindowMinimized);
    g_pMainWindow->show();
    EXPECT_TRUE(polling->isPaused());
    g_pMainWindow->setWindowState(Qt::WindowNoState);
    EXPECT_FALSE(polling->isPaused()) << "it has come back on a desktop that shows minimised windows first";

    // A hide event without a matching show, sent while the window is in fact visible. The change
    // of the state that follows has to correct the pause.
    QHideEvent lateHide;
    QApplication::sendEvent(g_pMainWindow, &lateHide);
    EXPECT_TRUE(polling->isPaused());
    QWindowStateChangeEvent change(Qt::WindowNoState);
    QApplication::sendEvent(g_pMainWindow, &change);
    EXPECT_FALSE(polling->isPaused()) << "the desktop has hidden it once more on its way back";

    // This pause is the operator's and not the window's, so hiding and showing must leave it as it
    // is.
    polling->pausePoll();
    g_pMainWindow->hide();
    g_pMainWindow->show();
    EXPECT_TRUE(polling->isPaused()) << "the operator's own pause stays";

    // No answer is queued, so Escape declines: the plan goes on and the monitor button stays
    // checked. After Confirm the plan ends and the module opens.
    press("m_pBtnAppStore");
    EXPECT_TRUE(polling->isPolling() && find<QAbstractButton>("m_pBtnMonitor")->isChecked());
    answers << "pBtn_Confirm";
    press("m_pBtnAppStore");
    EXPECT_FALSE(polling->isPolling());
    EXPECT_TRUE(find("m_pAppStore")->isVisible());
}

TEST_F(MainWindow, EndsTalkWhenTheComputerIsLocked)
{
    const auto players = FakePlayers::install();
    FakePlayers::addDevice(camera);
    VideoManager *const wall = VideoManager::Instance();
    const auto isTalking = [&] { return wall->getVideoCtrlAdapter(0)->playState(VIDEO_MODE_LIVE).controls.talking; };
    g_pMainWindow->slotDeviceNodeDoubleCllick(camera, {});
    ASSERT_TRUE(waitFor([&] { return wall->playingWindowCount() == 1; }));
    wall->switchTalk(true);
    ASSERT_TRUE(waitFor(isTalking));
    g_pMainWindow->onSessionLockChanged(true);
    // Asks the players and not the state, since the talk must be ended at the device and not just
    // in the display.
    EXPECT_TRUE(waitFor([&] { return !players->calls("talk off").isEmpty(); }));
}

TEST_F(MainWindowOnADesktop, KeepsTheComputerAwakeForLiveViewsBehindAnotherPage)
{
    const auto players = FakePlayers::install();
    FakePlayers::addDevice(camera);
    // Shortens the pause between two checks to 10 ms, so that the test need not wait for the usual
    // one.
    find<QTimer>("m_pScreenSaverTimer")->setInterval(10);
    g_pMainWindow->slotDeviceNodeDoubleCllick(camera, {});
    // The wall is no longer in sight but its view still plays, and that is what has to keep the
    // computer awake. When all views are stopped, the request to the desktop must be withdrawn.
    g_pMainWindow->slotOnSwitchMenu(DownloadModule);
    EXPECT_TRUE(waitFor([this] { return !desktop.inhibitions.isEmpty(); }));
    VideoManager::Instance()->stopAllPreview();
    EXPECT_TRUE(waitFor([this] { return desktop.inhibitions.isEmpty(); }));
}

TEST_F(MainWindow, AsksBeforeTheSavingOfAPlaybackEnds)
{
    const auto players = FakePlayers::install();
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    const auto playback = saveFromCard(*players, now);

    // A live view and another recording would each end the saving, so each asks. Both are declined
    // with Escape, hence 2 questions.
    g_pMainWindow->slotDeviceNodeDoubleCllick("WW24011102", {});
    g_pMainWindow->slotShowSuspectPlayback("WW24011102", now);
    EXPECT_EQ(questions.size(), 2u);
    // Confirms the first box and leaves the second to Escape. The count goes from 2 to 4, and
    // because the second box was declined, the user stays signed in.
    answers << "pBtn_Confirm"; // to sign out, but not to end the saving
    find<CTitleWidget>()->slotLogOut();
    EXPECT_EQ(questions.size(), 4u);
    EXPECT_TRUE(QvDataCore::Instance()->IsUserLogin());
    EXPECT_EQ(playback->getDeviceId(VIDEO_MODE_PLAYBACK), camera);

    answers << "pBtn_Confirm";
    // Confirmed at last: the live view takes over, and window 0 no longer holds the recorded
    // camera.
    g_pMainWindow->slotDeviceNodeDoubleCllick("WW24011102", {});
    EXPECT_EQ(playback->getDeviceId(VIDEO_MODE_PLAYBACK), "");
}

TEST_F(MainWindow, AKickOutSaysThatItHasEndedTheSavingOfAPlayback)
{
    const auto players = FakePlayers::install();
    saveFromCard(*players, QDateTime::currentMSecsSinceEpoch());
    emit hub->signaluserDidKicked();
    // A kick-out cannot be declined, so there is no question before it. The box tells of the loss
    // in a second line instead.
    EXPECT_THAT(questions, ElementsAre("Account is logged in on other devices\n"
                                       "The recording was not saved completely, please save it again"));
}

TEST_F(MainWindow, TheMarkOfANewDownloadEndsWithTheSession)
{
    // A new download marks the title bar. The next user has no part in that download, so the
    // sign-out must clear the mark.
    emit QvCore::Instance()->signalErrorTaskCreate({}, true);
    EXPECT_TRUE(find<CTitleWidget>()->isDuplex());
    signOut();
    EXPECT_FALSE(find<CTitleWidget>()->isDuplex());
}

TEST_F(MainWindow, AFormWhosePageDoesNotComeCanBeClosed)
{
    // The service stops answering, so the page stays on its way and the notice with the link to
    // close it has to appear.
    service.silence({""});
    g_pMainWindow->slotShowFeedback();
    auto *const notice = find<QLabel>("label_LoadingPage");
    EXPECT_TRUE(waitFor([&] { return notice->isVisible(); }));
    emit notice->linkActivated({});
    EXPECT_FALSE(find("m_pWebPopup")->isVisible());
    // Lets the service answer again before the fixture is taken down, as requests would otherwise
    // still wait.
    service.silence({});
}

TEST_F(MainWindow, AFormStaysOpenWhenAPlanShowsItsNextCameras)
{
    VideoPollManager *const polling = VideoPollManager::Instance();
    polling->startDevicePoll({"a", "b", "c"}, 600, "task");
    g_pMainWindow->slotShowFeedback();
    // Turns the page by hand, which the interval of 600 would do much later. A form that the
    // operator is filling in must survive it.
    polling->showNextPage();
    EXPECT_TRUE(find("m_pWebPopup")->isVisible());
}

TEST_F(MainWindow, AlarmsWaitOnWhileAPlanShowsItsNextCamerasAndASensorIsOpened)
{
    emit hub->signalShowAlarm({{"macName", "Lift 2"}}, PushedEbike);
    emit hub->signalDeviceAlarm({{"type", "button"}, {"macId", camera}, {"eventTime", "1700000000000"}});
    // The two alarms have windows of different classes: the electric bike appears in
    // JxSuspectAlertDlg and the button in CPopMsgTipsDlg. Both must be visible, hence 2.
    const auto areShown = [] {
        const QWidgetList windows = QApplication::topLevelWidgets();
        return std::count_if(windows.begin(), windows.end(), [](const QWidget *window) {
                   return window->isVisible() &&
                          (window->inherits("JxSuspectAlertDlg") || window->inherits("CPopMsgTipsDlg"));
               }) == 2;
    };
    VideoPollManager *const polling = VideoPollManager::Instance();
    polling->startDevicePoll({"a", "b", "c"}, 600, "task");
    polling->showNextPage();
    EXPECT_TRUE(areShown());
    polling->stopPoll();

    // Opens the dialog of a smoke sensor. Neither its opening nor its closing may take the two
    // waiting alarms away.
    emit QvCore::Instance()->signalshowYanganWgt("WW24014006", "Smoke", false);
    EXPECT_TRUE(find("CFireCtrMsglDlg")->isVisible() && areShown());
    find("CFireCtrMsglDlg")->findChild<QAbstractButton *>("m_pBtnClose")->click();
    EXPECT_TRUE(find("CFireCtrMsglDlg")->isHidden() && areShown());
}

TEST_F(MainWindow, TheQuestionBeforeAnEndTellsOfWaitingAlarms)
{
    emit hub->signalShowAlarm({{"macName", "Lift 2"}}, PushedEbike);
    emit hub->signalDeviceAlarm({{"type", "button"}, {"macId", camera}, {"eventTime", "1700000000000"}});
    // Declined with Escape, so the session goes on, and the test can ask again with one more
    // alarm.
    find<CTitleWidget>()->slotLogOut();

    const auto players = FakePlayers::install();
    // The device stays silent while the cloud has a section, so the recording of the third alarm
    // keeps loading. Until it plays, the alarm counts as waiting: 2 + 1 = 3.
    players->silentDevices = QStringList{camera};
    players->cloudSections = {{0, QDateTime::currentMSecsSinceEpoch(), 0, 0, {}, 0}};
    emit hub->signalDeviceAlarm({{"type", "MOVE_DETECTION"}, {"macId", camera}, {"eventTime", "1700000000000"}});
    goToNewestAlarm();
    find<CTitleWidget>()->OnClose();
    EXPECT_THAT(questions,
                ElementsAre("Are you sure to log out?\nAlarms waiting: 2", "Are you sure to exit?\nAlarms waiting: 3"))
        << "with the one whose recording loads";
}

TEST_F(MainWindow, AsksBeforeAnEndWouldLosePhotosThatAreBeingAdded)
{
    const QTemporaryDir folder;
    const QString photo = folder.filePath("a.png");
    // A real picture, because the library reads the file before it sends the photo.
    ASSERT_TRUE(QImage(150, 200, QImage::Format_Mono).save(photo));
    find<AbnormalFaceBaseLibraryWgt>()->setOrganization(QvDataCore::Instance()->GetManagerOrgId(), {});
    auto *const library = find<FaceBaseLibraryWgt>();
    library->on_pBtn_addFace_clicked();
    const auto closeIt = [&] {
        // Closes the window as the desktop does. The event is handled later, so the wait is for
        // the question to come and for its box to be gone.
        QWindowSystemInterface::handleCloseEvent(g_pMainWindow->windowHandle());
        EXPECT_TRUE(waitFor([&] { return !questions.empty() && !QApplication::activeModalWidget(); }));
    };
    // The question is asked while the photo is on its way, so it carries the warning. Afterwards
    // the same question comes without it.
    whileWaitingFor(service, "ai/suspect/addPerson", closeIt, [&] {
        library->slot_didConfirmAddFaces({photo}, {PersonType::customId, "Guests", {}});
    });
    find<CTitleWidget>()->OnClose();
    EXPECT_THAT(questions,
                ElementsAre("Are you sure to exit?\nFace photos are still being added", "Are you sure to exit?"));
}

TEST_F(MainWindow, TheDesktopClosesItOnlyAfterAQuestionWhileSomethingWouldBeLost)
{
    // Static because the handler below takes no captures and cannot be removed once it is
    // registered. It is cleared at the end, so that a quick exit of the test program itself is not
    // counted as a failure.
    static bool isRunning = true;
    // If the window closed without the question, the program could end with a quick exit that
    // looks like success. The handler turns that into a failure.
    std::at_quick_exit([] {
        if (isRunning)
            std::_Exit(EXIT_FAILURE);
    });
    const auto expectQuestion = [&] {
        questions.clear();
        QWindowSystemInterface::handleCloseEvent(g_pMainWindow->windowHandle());
        // The box has been answered with Escape when this returns, so the window must still be
        // there.
        EXPECT_TRUE(waitFor([&] { return !questions.empty() && !QApplication::activeModalWidget(); }));
        EXPECT_TRUE(g_pMainWindow->isVisible());
    };
    emit hub->signalDeviceAlarm({{"type", "button"}, {"macId", camera}, {"eventTime", "1700000000000"}});
    expectQuestion();
    // Removes the reason of the first question, so that the second one can come from the recording
    // alone.
    FireAlarmInfos::Instance()->Clear();

    const auto players = FakePlayers::install();
    FakePlayers::addDevice(camera);
    const auto view = VideoManager::Instance()->getVideoCtrlAdapter(0);
    g_pMainWindow->slotDeviceNodeDoubleCllick(camera, {});
    ASSERT_TRUE(waitFor([&] { return view->playState(VIDEO_MODE_LIVE).controls.playStatus == PLAY_STATUS_PLAYING; }));
    view->startRecord(VIDEO_MODE_LIVE);
    ASSERT_TRUE(waitFor([&] { return view->isRecording(VIDEO_MODE_LIVE); }));
    expectQuestion();
    isRunning = false;
}

TEST_F(MainWindow, AlarmsWaitOnItsScreen)
{
    // With a panel, as on a small laptop.
    class Laptop : public QPlatformScreen
    {
        QRect geometry() const override { return {800, 0, 1280, 720}; }
        QRect availableGeometry() const override { return {800, 0, 1280, 676}; }
        int depth() const override { return 24; }
        QImage::Format format() const override { return QImage::Format_RGB32; }
    };
    // Handed over to Qt with handleScreenAdded and deleted by handleScreenRemoved, so the test
    // must not delete it, nor use it after that.
    auto *const laptop = new Laptop;
    QScreen *const monitor = g_pMainWindow->screen();
    QWindowSystemInterface::handleScreenAdded(laptop);
    // Reports the change as the window system would and waits until Qt has taken it over, since
    // the popups follow the screen of the window.
    const auto moveTo = [](QScreen *screen) {
        QWindowSystemInterface::handleWindowScreenChanged(g_pMainWindow->windowHandle(), screen);
        return waitFor([=] { return g_pMainWindow->screen() == screen; });
    };
    ASSERT_TRUE(moveTo(laptop->screen()));
    emit hub->signalShowAlarm({{"macName", "Lift 2"}}, PushedEbike);
    emit hub->signalDeviceAlarm({{"type", "button"}, {"macId", camera}, {"eventTime", "1700000000000"}});
    const QWidgetList windows = QApplication::topLevelWidgets();
    // The popup is searched among the top-level windows by its class name. The search finds it
    // because the alarm has just been emitted; end() would not be valid here.
    const QWidget *const aiAlarm = *std::find_if(
        windows.begin(), windows.end(), [](const QWidget *window) { return window->inherits("JxSuspectAlertDlg"); });
    const QWidget *const deviceAlarm = find("CPopMsgTipsDlg");
    const auto areIn = [=](const QRect &area) {
        return waitFor([=] { return area.contains(aiAlarm->geometry()) && area.contains(deviceAlarm->geometry()); });
    };
    EXPECT_TRUE(areIn(laptop->screen()->availableGeometry()));
    const QWidget *const frame = deviceAlarm->findChild<QWidget *>("frame");
    // The two popups must not cover each other: the last row of the upper one lies above the frame
    // of the lower one.
    EXPECT_LT(aiAlarm->geometry().bottom(), frame->mapToGlobal({0, 0}).y());

    // The window goes back before the screen is removed, so that nothing is left on a screen that
    // no longer exists.
    ASSERT_TRUE(moveTo(monitor));
    // On this screen the lower popup may reach below the usable area by up to its own height, so
    // the area is extended by that much.
    EXPECT_TRUE(areIn(monitor->availableGeometry().adjusted(0, 0, 0, deviceAlarm->height())));
    QWindowSystemInterface::handleScreenRemoved(laptop);
}

TEST_F(MainWindow, AsksForTheApplicationsOncePerSignIn)
{
    // Opens the applications, leaves them and opens them again. Within a session one request has
    // to do for both visits: 1 for the first user, and 2 in total after the second.
    const auto visitTwice = [this] {
        for (const char *button : {"m_pBtnAppStore", "m_pBtnMonitor", "m_pBtnAppStore"})
            press(button);
        return service.requests("api/v1/entrance/currentBranchEntrance").size();
    };
    EXPECT_EQ(visitTwice(), 1u);
    signOut();
    signIn("13800000002");
    EXPECT_TRUE(find("m_wgVideoMonitorClient")->isVisible());
    EXPECT_EQ(visitTwice(), 2u);
}

TEST_F(MainWindow, SaysWhenTheApplicationsCouldNotBeListed)
{
    service.addFault("api/v1/entrance/currentBranchEntrance", {testbed::Fault::CutOff});
    press("m_pBtnAppStore");
    EXPECT_TRUE(find("m_wgtBlank")->isVisible());
    EXPECT_TRUE(find<QLabel>("m_wgtBlank")->text().contains("could not be loaded"));
    // A failed list is not kept: when the operator comes back, it is requested again, this time
    // without a fault.
    press("m_pBtnMonitor");
    press("m_pBtnAppStore");
    EXPECT_TRUE(find("m_Item1_1")->isVisible());
}

TEST_F(MainWindow, AsksForTheApplicationsOnceWhileTheirIconsLoad)
{
    // The icon takes 1500 ms, so the first visit is still loading when the timer clicks. That is
    // the time in which a second list could be requested or the open application lost.
    service.addFault("pages/chart.png", {testbed::Fault::Slow, 1500});
    QTimer meanwhile;
    meanwhile.callOnTimeout([&] {
        if (service.requests("pages/chart.png").empty())
            return;
        // Stopped before the clicks, because these may run the event loop, and the timer would
        // then enter this function again.
        meanwhile.stop();
        find<QAbstractButton>("m_Item1_1")->click();
        press("m_pBtnMonitor");
        press("m_pBtnAppStore");
    });
    meanwhile.start(10);
    press("m_pBtnAppStore");
    EXPECT_TRUE(find("m_labelCurrentWeb")->isVisible()) << "the application that was open";
}

TEST_F(MainWindow, ShowsAnAlarmThatIsOpenedWhileAnApplicationFillsTheScreen)
{
    press("m_pBtnAppStore");
    press("m_btnFullScreen");
    QWidget *const video = find("m_wgVideoMonitorClient");
    // Asks the window that holds the widget now, since the full screen is reached by moving it
    // into another window.
    const auto fillsScreen = [] { return find("m_wgtFullScreen")->window()->isFullScreen(); };
    ASSERT_TRUE(waitFor(fillsScreen));
    emit QvCore::Instance()->signalNeedShowPlayback(camera, QDateTime::currentMSecsSinceEpoch());
    EXPECT_TRUE(video->isVisible());
    EXPECT_FALSE(fillsScreen());
}

TEST_F(MainWindow, AnAlarmThatIsOpenedEndsTheClipOfTheLastOne)
{
    QvDataCore::Instance()->RequestCameraInfoBySerialNos("WW24011102", {}, DEVICE_FACTORY_UNSET);
    // An alarm can lead to a live view or to a recording. Either has to close the clip that
    // belongs to the alarm before.
    for (const bool isLive : {true, false}) {
        g_pMainWindow->playEventClip("2024-05-01 08:00:00", "2024-05-01 08:00:30", "WW24011102", 1);
        EXPECT_NE(clipCamera(), "");
        if (isLive)
            emit QvCore::Instance()->signalStartPreview(camera, {});
        else
            emit QvCore::Instance()->signalNeedShowPlayback(camera, QDateTime::currentMSecsSinceEpoch());
        EXPECT_EQ(clipCamera(), "");
    }
}

TEST_F(MainWindow, OpensNoClipAboveAnAlarmThatWasOpenedMeanwhile)
{
    // The clip needs a look-up of its camera, and the alarm is opened while that runs. When the
    // answer comes, the clip must be given up.
    whileWaitingFor(
        service, "api/v1/cameras", [] { emit QvCore::Instance()->signalStartPreview(camera, {}); },
        [] {
            emit JsBridgeInst()->signalEventListPlayAi("2024-05-01 08:00:00", "2024-05-01 08:00:30", "SN11102", {}, 1);
        });
    EXPECT_EQ(clipCamera().toStdString(), "");
}

TEST_F(MainWindow, ShowsAnAlarmThatIsOpenedWhileADialogCoversTheWall)
{
    QvCore *const core = QvCore::Instance();
    const QString newLayout = "pBtn_Layout" + QString::number(SPLIT_SCREEN_CUSTOM_FIRST);
    // Goes the operator's way: the face module, the records, and the details of the first row,
    // which exists once the table has loaded.
    const auto openFaceRecord = [] {
        press("m_pBtnFaceLib");
        find("leftWidget")->findChild<QAbstractButton *>("pBtn_Record")->click();
        const QAbstractItemModel *const records = find<QTableView>("pWgt_table")->model();
        ASSERT_TRUE(waitFor([=] { return records->rowCount() > 0; }));
        emit find<FaceRecordDelegate>()->signaldidClickedShowDetailBtn(records->index(0, 0));
    };
    // Counts windows of the plain dialog type; tools and popups have types of their own and are
    // not listed. The names are there for the message of a failed expectation.
    const auto openDialogs = [] {
        QStringList names;
        for (const QWidget *window : QApplication::topLevelWidgets()) {
            if (window->isVisible() && window->windowType() == Qt::Dialog)
                names << window->metaObject()->className() + (' ' + window->objectName());
        }
        return names.join(", ").toStdString();
    };
    // Each entry opens a different dialog that can lie above the wall, with a name for the trace.
    // The layout editor and the question above the labels take two steps, because the second
    // window hangs on the first.
    const std::pair<const char *, std::function<void()>> dialogs[] = {
        {"alarm list", [] { g_pMainWindow->slotShowEventList(0); }},
        {"about", [] { g_pMainWindow->slotShowAboutWnd(); }},
        {"language", [] { g_pMainWindow->slotShowChangeLanguageWnd(); }},
        {"coordinates", [=] { emit core->signalConfigureCoordinates(camera, "Gate", 0, {}, {}); }},
        {"offline alarm", [=] { emit core->signalAlarmOfflineSet(camera, "Gate"); }},
        {"Wi-Fi of a camera", DlgDistributionNetwork::showOverMainWindow},
        {"layout", [=] { press("pBtn_Split"), press(qPrintable(newLayout)); }},
        {"question above the labels", [=] { emit core->signalDeviceCustomLabelWgt(), find("confirmDelete")->show(); }},
        {"face photos", [] { press("m_pBtnFaceLib"), press("pBtn_addFace"); }},
        {"face record", openFaceRecord},
    };
    const std::function<void()> alarms[] = {
        [=] { emit core->signalStartPreview(camera, {}); },
        [=] { emit core->signalNeedShowPlayback(camera, QDateTime::currentMSecsSinceEpoch()); }};
    // Ten dialogs with two kinds of alarm make 20 rounds. Since every round must end without a
    // dialog, the next one starts from the bare wall.
    for (const auto &[name, open] : dialogs) {
        for (const auto &goToAlarm : alarms) {
            SCOPED_TRACE(name);
            open();
            EXPECT_TRUE(waitFor([=] { return !openDialogs().empty(); }));
            goToAlarm();
            EXPECT_EQ(openDialogs(), "");
            EXPECT_TRUE(find("m_wgVideoMonitorClient")->isVisible());
        }
    }
}

TEST_F(MainWindow, NoOtherDialogLocksThatOfAFireAlarm)
{
    // Opens a modal dialog. If it stayed, it would block the fire dialog that comes after it, so
    // no modal window may be left at the end.
    emit QvCore::Instance()->signalAlarmOfflineSet(camera, "Gate");
    emit hub->signalDeviceAlarm({{"mac", "WW24014006"}, {"deviceName", "Smoke"}, {"alarmTime", "10:00:00"}});
    goToNewestAlarm();
    EXPECT_TRUE(find("CFireCtrMsglDlg")->isVisible());
    EXPECT_FALSE(QApplication::activeModalWidget());
}

TEST_F(MainWindow, TheFireDialogOfACameraMakesWayForItsLiveView)
{
    // An event with alarmContent opens the fire dialog although it names a camera. The next event
    // of the same camera is a pressed button, which leads to the live view.
    emit hub->signalDeviceAlarm(
        {{"mac", camera}, {"deviceName", "Till"}, {"alarmTime", "10:00"}, {"alarmContent", "Smoke"}});
    goToNewestAlarm();
    ASSERT_TRUE(find("CFireCtrMsglDlg")->isVisible());
    emit hub->signalDeviceAlarm({{"type", "button"}, {"macId", camera}, {"eventTime", "1700000000000"}});
    goToNewestAlarm();
    EXPECT_FALSE(find("CFireCtrMsglDlg")->isVisible());
    // Both events have been opened by then, so none may be left as unseen, also not the one whose
    // dialog was closed for the view.
    EXPECT_TRUE(waitFor([] { return FireAlarmInfos::Instance()->unseenCount() == 0; }));
}

TEST_F(MainWindow, TheAlarmOfAnEmergencyButtonWithoutACameraOpensItsDetails)
{
    const auto pushAndGo = [this](const char *time) {
        emit hub->signalDeviceAlarm({{"type", "button"}, {"macId", "WW24014007"}, {"eventTime", time}});
        goToNewestAlarm();
    };
    const auto waitingCount = [] { return FireAlarmInfos::Instance()->unseenCount(); };
    // Two events 60 s apart, so that they are not taken for the same one. Since there is no camera
    // to show, opening the details has to count as seeing the alarm.
    for (const char *time : {"1700000000000", "1700000060000"}) {
        pushAndGo(time);
        EXPECT_TRUE(find("CFireCtrMsglDlg")->isVisible()) << time;
        EXPECT_EQ(waitingCount(), 0) << time;
    }
    // Takes the right to view away and lets the time for it be over. The alarm can then not be
    // opened and has to go on waiting.
    rights.videoViewGranted = 0;
    rights.expireStatus = 1;
    pushAndGo("1700000120000");
    EXPECT_EQ(waitingCount(), 1) << "without the right to view";
}

// The request for the second camera begins, and ends, while the first one's is running.
TEST_F(MainWindow, TheLastAlarmThatTheOperatorGoesToStaysInFront)
{
    // The events are pushed for `second` and then for `camera`, so the newest, `camera`, is opened
    // first. `second` is opened while the look-up of `camera` runs, and as the later choice it
    // must stay the current one.
    const auto players = FakePlayers::install();
    const QString second = "WW24011102";
    VideoManager *const wall = VideoManager::Instance();
    // With four windows both views fit and no alarm waits. With one window `second` replaces
    // `camera`, whose alarm waits again: 1 playing and 1 waiting.
    for (const auto &[layout, waitingCount] : {std::pair(SPLIT_SCREEN_4, 0), {SPLIT_SCREEN_1, 1}}) {
        SCOPED_TRACE(layout);
        wall->stopAllPreview();
        FireAlarmInfos::Instance()->Clear(); // those whose live views this has ended would wait again
        wall->setSplitScreenMode(layout);
        // The time is taken from the layout, so that the events of the second round differ from
        // those of the first.
        for (const QString &id : {second, camera})
            emit hub->signalDeviceAlarm({{"type", "button"}, {"macId", id}, {"eventTime", QString::number(layout)}});
        whileWaitingFor(service, "api/v1/cameras", goToNewestAlarm, goToNewestAlarm);
        const int playingCount = 2 - waitingCount;
        EXPECT_TRUE(waitFor([=] { return wall->playingWindowCount() == playingCount; }));
        EXPECT_EQ(wall->heldDevice(wall->curVideoIndex()), second);
        EXPECT_EQ(FireAlarmInfos::Instance()->waitingAlarms()->rowCount(), waitingCount);
    }
}

TEST_F(MainWindow, AlarmsInQuickSuccessionDoNotReplaceEachOther)
{
    const auto players = FakePlayers::install();
    VideoManager *const wall = VideoManager::Instance();
    wall->setSplitScreenMode(SPLIT_SCREEN_4);
    // Fills all windows, so that each alarm has to replace a view and could choose the one of its
    // predecessor.
    for (int window = 0; window < 4; ++window)
        wall->attachDevice("other" + QString::number(window), window);
    const QStringList alarms = {camera, "WW24011102", "WW24011107"};
    for (const QString &id : alarms)
        emit hub->signalDeviceAlarm({{"type", "button"}, {"macId", id}, {"eventTime", "1700000000000"}});

    const char path[] = "api/v1/cameras";
    // The calls are nested: the newest alarm, WW24011107, is opened first, WW24011102 during its
    // look-up, and `camera` during that of the second. All three must have a window at the end,
    // and the last one opened is current.
    whileWaitingFor(
        service, path, [&] { whileWaitingFor(service, path, goToNewestAlarm, goToNewestAlarm); }, goToNewestAlarm);
    QSet<QString> shown;
    for (int window = 0; window < 4; ++window)
        shown << wall->heldDevice(window);
    for (const QString &id : alarms)
        EXPECT_TRUE(shown.contains(id)) << id.toStdString();
    EXPECT_EQ(wall->heldDevice(wall->curVideoIndex()), camera);
}

TEST_F(MainWindow, ALateAlarmGoesToNoWindowThatTheLayoutHides)
{
    const auto players = FakePlayers::install();
    VideoManager *const wall = VideoManager::Instance();
    // The layout goes from nine windows to four, so that window numbers from 4 to 8 are left over
    // from the first round but no longer shown.
    for (const auto &[layout, windowCount] : {std::pair{SPLIT_SCREEN_9, 9}, {SPLIT_SCREEN_4, 4}}) {
        wall->stopAllPreview();
        FireAlarmInfos::Instance()->Clear(); // those whose live views this has ended would wait again
        wall->setSplitScreenMode(layout);
        for (int window = 0; window < windowCount; ++window)
            wall->attachDevice("other" + QString::number(window), window);
        // With window 2 as the current one, the alarm opened last goes to the next, window 3. The
        // other alarm comes back late and has to find a window that is shown.
        wall->setCurVideoIndex(2);
        for (const QString &id : {camera, QString("WW24011102")})
            emit hub->signalDeviceAlarm({{"type", "button"}, {"macId", id}, {"eventTime", QString::number(layout)}});
        whileWaitingFor(service, "api/v1/cameras", goToNewestAlarm, goToNewestAlarm);
        EXPECT_EQ(wall->heldDevice(3), camera);
        // Looks for the late alarm among the windows of the layout. If it is in none of them, the
        // loop ends at windowCount and the check fails.
        int window = 0;
        while (window < windowCount && wall->heldDevice(window) != "WW24011102")
            ++window;
        EXPECT_LT(window, windowCount);
    }
}

TEST_F(MainWindow, AnAlarmThatIsOpenedEndsTheFullScreenOfAPage)
{
    const ClientWidget *const pages = find<ClientWidget>();
    g_pMainWindow->slotShowBigScreen(1);
    g_pMainWindow->onShowFullScreen();
    // The full screen is reached in a later pass of the event loop, so it has to be awaited before
    // the alarm can end it.
    ASSERT_TRUE(waitFor([=] { return pages->IsFullScreen(); }));
    emit QvCore::Instance()->signalNeedShowPlayback(camera, QDateTime::currentMSecsSinceEpoch());
    EXPECT_FALSE(pages->IsFullScreen());
    EXPECT_TRUE(find("m_wgVideoMonitorClient")->isVisible());
}

TEST_F(MainWindow, AnAlarmThatIsOpenedEndsTheFullScreenOfTheWall)
{
    const QWidget *const video = find<WgtVideoArea>();
    press("pBtn_Zoom");
    ASSERT_TRUE(waitFor([=] { return video->window()->isFullScreen(); }));
    emit QvCore::Instance()->signalNeedShowPlayback(camera, QDateTime::currentMSecsSinceEpoch());
    // In full screen the video area belongs to another window. That window() is the main window
    // again shows that the area has been put back and not just hidden.
    EXPECT_EQ(video->window(), g_pMainWindow);
}

TEST_F(MainWindow, TheVillagePageLeavesTheFullScreenForAnotherModule)
{
    g_pMainWindow->slotShowQuorvale(0);
    press("m_pBtnFullScreen");
    const QWidget *const page = find<ClientWidget>()->GetQuorvaleHome();
    ASSERT_TRUE(page->isFullScreen());
    emit QvCore::Instance()->signalNeedShowPlayback(camera, QDateTime::currentMSecsSinceEpoch());
    EXPECT_TRUE(find("m_wgVideoMonitorClient")->isVisible());
    // The village page becomes a window itself in full screen. It must be hidden and also be a
    // child again, else it would stay outside the main window.
    EXPECT_FALSE(page->isVisible() || page->isWindow());
}

TEST_F(MainWindow, KeepsThePageThatTheOperatorOpensDuringTheSignIn)
{
    // Opens two pages while the sign-in is still at work. The rest of the sign-in must not load
    // its own start pages over them.
    signInAgain([] {
        g_pMainWindow->slotOnSwitchMenu(OfflineAlarmModule);
        g_pMainWindow->slotShowBigScreen(1);
    });
    EXPECT_THAT(find<ClientWidget>()->GetMiniBlinkWeb()->url().toStdString(), HasSubstr("gj-manage"));
    EXPECT_THAT(find<ClientWidget>()->GetWebViewBigScreen()->url().toStdString(), HasSubstr("/promoteEdit/party"));
}

TEST_F(MainWindow, OpensTheModuleThatTheOperatorClicksWhileTheSignInLoads)
{
    const ClientWidget *pages = find<ClientWidget>();
    for (const char *button : {"m_pBtnFaceLib", "m_pBtnHalvesk"}) {
        signOut();
        // A real click of the mouse, which a disabled or covered button would not pass on as
        // click() of the code would.
        const auto click = [=] { QTest::mouseClick(find(button), Qt::LeftButton); };
        whileWaitingFor(service, "api/v1/users/getAllAvailablePrivs", click, [this] { signIn(); });
        // The face module is open after the first button and closed after the second, so one
        // expression fits both rounds.
        EXPECT_EQ(find("splitterFace")->isVisible(), button == QString("m_pBtnFaceLib"));
    }
    EXPECT_EQ(pages->GetMiniBlinkWeb()->url(), pageurls::voiceMail());
}

TEST_F(MainWindow, BelongsToTheNextUserWhenTheFirstSignsOutWhileTheSignInLoads)
{
    signOut();
    const auto count = [this] { return service.requests("ms/v1/checkVersionUpdate").size(); };
    const size_t before = count();
    // Runs inside the first sign-in, which has not returned yet. When it goes on, it finds the
    // session of another user and has to stop.
    const auto changeUser = [this] {
        signOut();
        signIn("13800000002");
    };
    whileWaitingFor(service, "api/v1/users/getAllAvailablePrivs", changeUser, [this] { signIn(); });
    EXPECT_EQ(JxHttpData::Instance()->m_phone.get(), "13800000002");
    EXPECT_TRUE(g_pMainWindow->isVisible());
    // The check for updates comes late in a sign-in. One more request means that the second user's
    // has got that far and the first one's has not.
    EXPECT_EQ(count(), before + 1) << "the first sign-in does not go on";
}

TEST_F(MainWindow, ScrollsTheModulesThatDoNotFit)
{
    // Names those of six chosen buttons that are visible: the two arrows and four modules. An
    // arrow shows that there are more modules on its side.
    const auto shown = [] {
        std::string names;
        for (const char *name : {"Left", "BigScreen", "Quorvale", "Halvesk", "AppStore", "Right"})
            names += find(qPrintable(QString("m_pBtn") + name))->isVisible() ? name + std::string(" ") : "";
        return names;
    };
    g_pMainWindow->showNormal();
    g_pMainWindow->resize(1120, 700); // room for seven of the ten
    ASSERT_TRUE(waitFor([] { return find("CTitleWidget")->width() <= 1120; }));
    // At the left end there is no left arrow. Each press moves the strip, and after the third one
    // its end is reached, so the right arrow is gone.
    EXPECT_EQ(shown(), "BigScreen Quorvale Right ");
    press("m_pBtnRight");
    EXPECT_EQ(shown(), "Left Quorvale Halvesk Right ");
    press("m_pBtnRight");
    press("m_pBtnRight");
    EXPECT_EQ(shown(), "Left Halvesk AppStore ");
}

TEST_F(MainWindow, WaitsForNoRegionAndLeavesAScrolledStripInItsPlace)
{
    const std::string path = "app/appregionconfig/getWebUrlByAreaId";
    // Polls with a wait of 0, so that the event loop goes on in between; a blocking wait would
    // hold up answers that the pool needs. After that nothing can overwrite the area code.
    ASSERT_TRUE(waitFor([] { return QThreadPool::globalInstance()->waitForDone(0); }));
    StoreMgr::Instance()->GetStore(QvDataCore::Instance()->GetManagerOrgId())->areaCode = "3301";
    g_pMainWindow->showNormal();
    g_pMainWindow->resize(1120, 700); // room for seven of the ten
    ASSERT_TRUE(waitFor([] { return find("CTitleWidget")->width() <= 1120; }));
    press("m_pBtnRight");
    const auto shown = [] {
        QStringList names;
        for (const auto *button : find("CTitleWidget")->findChildren<CTiltlePushButton *>())
            names += button->isVisible() ? button->objectName() : QString();
        return names;
    };
    const QStringList before = shown();

    // The service keeps the answer back until release(). If the window waited for it in the main
    // thread, the test could not reach release() and the request would time out.
    service.addFault(path, {testbed::Fault::Held});
    emit QvCore::Instance()->signalTovrin(true);
    ASSERT_TRUE(waitFor([&] { return service.requests(path).size() == 1; }));
    service.release();
    ASSERT_TRUE(waitFor([] { return QThreadPool::globalInstance()->waitForDone(0); }));
    // Handles what the pool has posted, so that the new button is in the strip before the strip is
    // compared.
    QCoreApplication::processEvents();
    EXPECT_EQ(shown(), before);
    // The new button has joined the strip left of the part in sight. Scrolling back by one shows
    // it, while the visible part has stayed as it was.
    press("m_pBtnLeft");
    EXPECT_TRUE(find("m_pBtnTovrin")->isVisible()) << "the window has waited until the request had timed out";
}

TEST_F(MainWindow, ChoosesTheVideoPageByTheUsersRights)
{
    // The page that a user without the granted right sees, before and after the end of the trial.
    // The pages are named by their widgets.
    struct Case
    {
        const char *role;
        int expireStatus;
        int viewStatus;
        const char *beforeTrial;
        const char *afterTrial;
    };
    // Example: "admin-video" with the statuses 0 and 3 sees the wall during the trial and
    // video_nopri after it, while "admin-branch" has no trial and sees video_nopri both times.
    const Case cases[] = {{"admin-branch", 0, 1, "video_nopri", "video_nopri"},
                          {"admin", 1, 3, "branch_wait", "branch_wait"},
                          {"admin", 0, 1, "page_Video", "page_Video"},
                          {"admin-video", 0, 3, "page_Video", "video_nopri"},
                          {"user", 1, 4, "page_Video", "branch_incheck"}};
    rights.videoViewGranted = 0;
    for (const bool isAfterTrial : {false, true}) {
        for (const Case &test : cases) {
            rights.roleName = QString(test.role);
            rights.expireStatus = test.expireStatus;
            rights.videoViewStatus = test.viewStatus;
            isAfterTrial ? g_pMainWindow->onTryToViewTimeExpire() : g_pMainWindow->slotAuthShow();
            EXPECT_TRUE(find(isAfterTrial ? test.afterTrial : test.beforeTrial)->isVisible())
                << test.role << isAfterTrial;
        }
    }
}

TEST_F(MainWindow, ShowsTheWallWhenTheTimeOfTheRightToWatchHasCome)
{
    rights.expireStatus = 1;
    rights.videoViewGranted = 0;
    rights.videoViewStatus = 3;
    // The right becomes valid 2 s from now. Nothing else happens until then, so the window has to
    // change the page by itself at that time.
    rights.videoValidTime = QDateTime::currentDateTime().addSecs(2).toString("yyyy-MM-dd hh:mm:ss");
    g_pMainWindow->slotAuthShow();
    EXPECT_TRUE(find("branch_wait")->isVisible());
    EXPECT_TRUE(waitFor([] { return find("page_Video")->isVisible(); }));
}

TEST_F(MainWindow, ARightToWatchEndsTheTrialDuringItAndAfterIt)
{
    const auto *timer = find<QTimer>("m_pTryViewTimer");
    const QSignalSpy expiries(QvCore::Instance(), &QvCore::signalTryToViewTimeExpire);
    // The first round grants the right while the trial runs, the second after it has ended. Both
    // times the timer must stop and the wall must show.
    for (const bool isAfterTrial : {false, true}) {
        rights.roleName = QString("admin-video");
        rights.videoViewGranted = 0;
        VideoManager::Instance()->checkTryToView();
        EXPECT_TRUE(timer->isActive());
        if (isAfterTrial) {
            g_pMainWindow->onTryToViewTimeExpire();
            EXPECT_TRUE(find("video_nopri")->isVisible());
        }
        push({{"code", "K4"}}); // the service grants this user everything
        EXPECT_TRUE(waitFor([&] { return !timer->isActive() && find("page_Video")->isVisible(); }));
        // Goes to another module and back, and then opens a live panel. A trial that had not
        // really ended would come up again at one of these steps.
        press("m_pBtnAppStore");
        press("m_pBtnMonitor");
        g_pMainWindow->onShowWebPlayLiveVideo(camera);
        EXPECT_TRUE(find<DlgVideoPlay>() && find<DlgVideoPlay>()->isVisible());
        find<DlgVideoPlay>()->hide();
        // No expiry in the first round, and in the second the single one that the test has caused
        // itself.
        EXPECT_EQ(expiries.size(), int(isAfterTrial));
    }
}

TEST_F(MainWindow, ALostRightToWatchEndsWhatPlays)
{
    const auto players = FakePlayers::install();
    FakePlayers::addDevice(camera);
    const auto view = VideoManager::Instance()->getVideoCtrlAdapter(0);
    const auto isWatching = [&] { return view->getDeviceId(VIDEO_MODE_LIVE) == camera; };
    const auto *timer = find<QTimer>("m_pTryViewTimer");
    g_pMainWindow->slotDeviceNodeDoubleCllick(camera, {});
    ASSERT_TRUE(waitFor([&] { return view->playState(VIDEO_MODE_LIVE).controls.playStatus == PLAY_STATUS_PLAYING; }));
    // A recording is running when the right is lost, so the test can tell what ends with the right
    // and what goes on in the trial.
    view->startRecord(VIDEO_MODE_LIVE);
    ASSERT_TRUE(waitFor([&] { return view->isRecording(VIDEO_MODE_LIVE); }));

    rights.roleName = QString("admin-video"); // has a trial
    // Loses the right, gets it back and loses it again. The trial timer runs exactly when the
    // right is missing, recordings cannot be opened then, and the live view stays in all three
    // states.
    for (const bool mayWatch : {false, true, false}) {
        rights.videoViewGranted = mayWatch;
        emit g_pMainWindow->signalPermissionsDidChanged();
        EXPECT_EQ(timer->isActive(), !mayWatch);
        EXPECT_EQ(find("pBtn_Playback")->isEnabled(), mayWatch);
        EXPECT_TRUE(isWatching());
    }
    EXPECT_TRUE(waitFor([&] { return !view->isRecording(VIDEO_MODE_LIVE); }));

    // This role has no trial, so the live view has to end too and the page without rights appears.
    rights.roleName = QString("admin-branch");
    emit g_pMainWindow->signalPermissionsDidChanged();
    EXPECT_FALSE(isWatching());
    EXPECT_TRUE(find("video_nopri")->isVisible());
}

// Users of organisations that still have time to certify may watch without having been granted the right.
TEST_F(MainWindow, GoesFromAnAlarmToItsRecordingWithoutAGrantedRight)
{
    const auto playback = VideoManager::Instance()->getVideoCtrlAdapter(0);
    rights.roleName = QString("user");
    // The three pairs let a user of the role "user" watch by different ways, one without the
    // granted right. In each, the alarm has to lead to its recording.
    for (const auto &[isGranted, certification] : {std::pair(0, 1), {1, 3}, {1, 4}}) {
        SCOPED_TRACE(certification);
        rights.videoViewGranted = isGranted;
        rights.orgCertStatus = certification;
        // Starts from another module, so that the alarm has to bring back the video page as well
        // as the recording.
        press("m_pBtnAppStore");
        emit QvCore::Instance()->signalNeedShowPlayback(camera, QDateTime::currentMSecsSinceEpoch());
        EXPECT_EQ(playback->getDeviceId(VIDEO_MODE_PLAYBACK), camera);
        EXPECT_TRUE(find("page_Video")->isVisible());
        VideoManager::Instance()->stopPlayback(0);
    }
}

TEST_F(MainWindow, ATrialGoesOnAfterARecordingWasRefused)
{
    rights.roleName = QString("admin-video");
    rights.videoViewGranted = 0;
    g_pMainWindow->slotDeviceNodeDoubleCllick(camera, {});
    ASSERT_TRUE(waitFor([] { return VideoManager::Instance()->isDevicePlaying(camera); }));
    Toasts toasts;
    // Recordings are refused during the trial. The refusal must not leave the wall in playback
    // mode, else the next change of the rights would treat the trial as over.
    emit QvCore::Instance()->signalNeedShowPlayback(camera, QDateTime::currentMSecsSinceEpoch());
    EXPECT_EQ(toasts.take(), QStringList("Recordings are not part of the trial"));
    emit g_pMainWindow->signalPermissionsDidChanged();
    EXPECT_TRUE(find("page_Video")->isVisible());
    EXPECT_TRUE(VideoManager::Instance()->isDevicePlaying(camera));
    EXPECT_EQ(VideoManager::Instance()->videoMode(), VIDEO_MODE_LIVE);
}

TEST_F(MainWindow, ShowsTheWallOnceAUserWhoWasRefusedARecordingMayWatch)
{
    // The trial is used up and the certification is not finished, so the alarm ends at the page
    // branch_incheck instead of the recording.
    QvCore::Instance()->tryViewExpired = true;
    rights.roleName = QString("user");
    rights.expireStatus = 1;
    rights.orgCertStatus = 4;
    emit QvCore::Instance()->signalNeedShowPlayback(camera, QDateTime::currentMSecsSinceEpoch());
    EXPECT_TRUE(find("branch_incheck")->isVisible());
    // Once the user may watch again, the signal alone has to bring back the wall, without another
    // click.
    rights.expireStatus = 0;
    emit g_pMainWindow->signalPermissionsDidChanged();
    EXPECT_TRUE(find("page_Video")->isVisible());
}

TEST_F(MainWindow, PlaysNoEventClipWithoutTheRightToWatch)
{
    press("m_pBtnBigScreen");
    const auto playClip = [] {
        emit find<ClientWidget>()->GetWebViewBigScreen()->getMessageProcessor()->signalEventListPlay(
            "2024-05-01 08:00:00", "2024-05-01 08:00:30", "SN11101", {}, {}, 1);
    };
    // Played once with the right, so that the open clip can be seen to close when the right goes.
    // The same request is then refused with a text.
    playClip();
    EXPECT_EQ(clipCamera().toStdString(), nameOf(camera).toStdString());

    rights.roleName = QString("admin-branch");
    rights.videoViewGranted = 0;
    emit g_pMainWindow->signalPermissionsDidChanged();
    EXPECT_EQ(clipCamera(), "");
    Toasts toasts;
    playClip();
    EXPECT_EQ(clipCamera(), "");
    EXPECT_EQ(toasts.take(), QStringList("Please return to the live broadcast page to apply for permission"));
}

TEST_F(MainWindow, ADeletedAccountWatchesNothingWhileItIsTold)
{
    const VideoManager *wall = VideoManager::Instance();
    g_pMainWindow->slotDeviceNodeDoubleCllick(camera, {});
    ASSERT_TRUE(waitFor([&] { return wall->isDevicePlaying(camera); }));
    // Checked while the box is open: the view must have been stopped before it and not after the
    // operator has answered.
    onQuestion = [&] { EXPECT_FALSE(wall->isDevicePlaying(camera)) << "at question " << questions.size(); };
    push({{"code", "K3"}});
    EXPECT_THAT(questions, testing::Contains("Account has been deleted."));
}

TEST_F(MainWindow, EachCertificationNoticeHasItsOwnButtonsAndAnswer)
{
    rights.roleName = QString("user");
    rights.videoViewGranted = 0;
    rights.orgCertStatus = 3;
    // Declines the first notice and confirms the second, so that the page must be the one for the
    // organisation, to which the second notice belongs.
    answers << "pBtn_Cancel"
            << "pBtn_Confirm";
    g_pMainWindow->slotAuthMessBox_org();
    EXPECT_THAT(questions, ElementsAre(HasSubstr("2030-06-30"), HasSubstr("法律规定")));
    auto *page = static_cast<WgtMiniBlinkPlus *>(find<WgtVideoMain>()->page(WgtVideoMain::WebPage));
    EXPECT_TRUE(page->isVisible());
    EXPECT_THAT(page->url().toStdString(), testing::ContainsRegex("[oO]rganization.?[cC]ertification"));

    // The cancel button is back, and Escape does not repeat the former confirmation.
    find<WgtVideoMain>()->SwitchPage(WgtVideoMain::VideoPage);
    // The second round confirms nothing: Cancel for the first box and Escape for the second. 2 + 2
    // questions make 4, and the page stays closed.
    answers << "pBtn_Cancel";
    g_pMainWindow->slotAuthMessBox_org();
    EXPECT_EQ(questions.size(), 4u);
    EXPECT_FALSE(page->isVisible());
}

TEST_F(MainWindow, FollowsTheEmailCertificationWithTheOrganisations)
{
    rights.roleName = QString("admin");
    rights.userStatus = 3;
    press("m_pBtnAppStore");
    // Called while another module is open. The text belongs to the monitor module, so no box may
    // come yet.
    g_pMainWindow->slotAuthMessBox_email();
    EXPECT_TRUE(questions.empty()) << "only the monitor module shows it";

    press("m_pBtnMonitor");
    answers << "pBtn_Confirm";
    g_pMainWindow->slotAuthMessBox_email();
    auto *page = static_cast<WgtMiniBlinkPlus *>(find<WgtVideoMain>()->page(WgtVideoMain::WebPage));
    EXPECT_TRUE(page->isVisible());
    EXPECT_THAT(page->url().toStdString(), HasSubstr("email"));

    // A failed request leaves the rights as they are set here.
    rights.orgCertStatus = 3;
    service.addFault("api/v1/users/getAllAvailablePrivs", {testbed::Fault::NotJson});
    // Closes the page as its own script does. The window then asks for the rights and, as that
    // fails, goes on with those set here.
    emit JsBridgeInst()->signalCloseWidget(page->getWebView());
    EXPECT_FALSE(page->isVisible());
    EXPECT_THAT(questions, ElementsAre(HasSubstr("企业邮箱认证"), HasSubstr("组织认证")));
}

TEST_F(MainWindow, KeepsAnOpenCertificationWhileTheRightToWatchStaysAsItWas)
{
    g_pMainWindow->slotLoadAuth(pageurls::Organisation);
    const QWidget *page = find<WgtVideoMain>()->page(WgtVideoMain::WebPage);
    const QSignalSpy asked(g_pMainWindow, &Orvane::signalPermissionsDidChanged);
    emit hub->signalloginFailure(0);
    // The signal comes although the rights are the same as before. An operator who fills in the
    // certification must not lose the page by it.
    ASSERT_TRUE(waitFor([&] { return asked.size() == 1; }));
    EXPECT_TRUE(page->isVisible());

    // Now the right has really changed, so the page has to make way.
    rights.roleName = QString("admin-branch");
    rights.videoViewGranted = 0;
    emit g_pMainWindow->signalPermissionsDidChanged();
    EXPECT_FALSE(page->isVisible());
}

TEST_F(MainWindow, ShowsTheWallInPlaceOfACertificationWhenACameraIsToPlay)
{
    // The two ways to a camera: a double click in the device tree and the recording of an alarm.
    // Both must lead from the certification back to the wall.
    const std::function<void()> requests[] = {
        [] { g_pMainWindow->slotDeviceNodeDoubleCllick(camera, {}); },
        [] { emit QvCore::Instance()->signalNeedShowPlayback(camera, QDateTime::currentMSecsSinceEpoch()); }};
    for (const auto &play : requests) {
        g_pMainWindow->slotLoadAuth(pageurls::Organisation);
        EXPECT_FALSE(find("page_Video")->isVisible());
        play();
        EXPECT_TRUE(find("page_Video")->isVisible());
    }
}

TEST_F(MainWindow, OpensTheCertificationFromTheNoticeAtTheEndOfTheTrial)
{
    rights.roleName = QString("admin-video");
    rights.videoViewGranted = 0;
    rights.orgCertStatus = 3;
    // The end of the trial brings up the notice, and confirming it has to open the certification
    // page at once.
    answers << "pBtn_Confirm";
    g_pMainWindow->onTryToViewTimeExpire();
    EXPECT_TRUE(find<WgtVideoMain>()->page(WgtVideoMain::WebPage)->isVisible());
}

TEST_F(MainWindow, KeepsAnOpenCertificationWhenTheTrialEnds)
{
    rights.roleName = QString("admin-video");
    rights.videoViewGranted = 0;
    rights.orgCertStatus = 3;
    g_pMainWindow->slotLoadAuth(pageurls::Organisation);
    auto *page = static_cast<WgtMiniBlinkPlus *>(find<WgtVideoMain>()->page(WgtVideoMain::WebPage));
    // The page is open already, so the end of the trial must neither cover it nor ask about it.
    // The result shows when it is closed: there is no wall any more, but video_nopri.
    g_pMainWindow->onTryToViewTimeExpire();
    emit g_pMainWindow->signalPermissionsDidChanged(); // as when the alarm link breaks
    EXPECT_TRUE(page->isVisible());
    EXPECT_TRUE(questions.empty());

    service.addFault("api/v1/users/getAllAvailablePrivs",
                     {testbed::Fault::NotJson}); // keeps the rights that are set here
    emit JsBridgeInst()->signalCloseWidget(page->getWebView());
    EXPECT_TRUE(find("video_nopri")->isVisible());
}

TEST_F(MainWindow, ShowsTheOptionalModulesOfAnOrganisation)
{
    QvCore *core = QvCore::Instance();
    const WebViweContainer *view = find<ClientWidget>()->GetWebViewCommon();
    EXPECT_TRUE(find("m_pBtnTovrin")->isHidden()) << "the organisation has no region";
    // The branches that are still loading would replace it.
    ASSERT_TRUE(waitFor([] { return QThreadPool::globalInstance()->waitForDone(0); }));
    StoreMgr::Instance()->GetStore(QvDataCore::Instance()->GetManagerOrgId())->areaCode = "3301";
    emit core->signalTovrin(true);
    emit core->signalMerrowDale(true);
    emit core->signalInternetScreen(true);
    EXPECT_FALSE(find("m_pBtnMerrowDale")->isHidden());
    EXPECT_TRUE(waitFor([] { return !find("m_pBtnTovrin")->isHidden(); }));

    const std::pair<const char *, const char *> cases[] = {{"m_pBtnTovrin", "region-3301"},
                                                           {"m_pBtnMerrowDale", "/promoteEdit/mdlOverview"},
                                                           {"m_pBtnQuorvale", "/mdlbigdatav2/#/home?param="},
                                                           {"pBtn_UserManual", "vantry/guide/"}};
    for (const auto &[button, url] : cases) {
        // Goes back to the monitor module each time, so that a page still open from the module
        // before cannot pass for the new one.
        press("m_pBtnMonitor");
        press(button);
        EXPECT_TRUE(view->isVisible()) << button;
        EXPECT_THAT(view->url().toStdString(), HasSubstr(url));
    }
}

TEST_F(MainWindow, LoadsAModuleThatWasOpenedOfflineOnceTheConnectionIsBack)
{
    // The manager takes over the ownership, but the test keeps the pointer to switch the
    // connection. So it may be used as long as that manager is in place.
    auto *const system = new FakeSystem;
    QvNetworkManager::UninitializeObject();
    QvNetworkManager::InitializeObject(std::unique_ptr<FakeSystem>(system), std::chrono::milliseconds(5));
    // The manager has a second way to find out whether it is online, which would answer from the
    // test service. It is made to fail as good as for ever, so that FakeSystem decides.
    service.addFault("pavro/service/support/getUtcTime", {testbed::Fault::Empty, 0, 1000000}); // the second opinion
    const auto setOnline = [&](bool isOnline) {
        system->isOnline = isOnline;
        ASSERT_TRUE(waitFor([&] { return QvNetworkManager::IsConnectToInternet() == isOnline; }));
    };

    const WgtMiniBlinkPlus *page = find<ClientWidget>()->GetMiniBlinkWeb();
    g_pMainWindow->slotOnSwitchMenu(StaffModule);
    EXPECT_THAT(page->url().toStdString(), HasSubstr("system-manage"));
    setOnline(false);
    g_pMainWindow->slotOnSwitchMenu(OfflineAlarmModule);
    // The page widget is shared by the modules. Without a connection it must not keep the page of
    // the staff module under the title of another.
    EXPECT_EQ(page->url(), "about:blank") << "not the other module's page";
    setOnline(true);
    EXPECT_TRUE(waitFor([&] { return page->url().contains("gj-manage"); }));

    // Nor is it forgotten when the operator looks at something else meanwhile.
    setOnline(false);
    // The module is chosen offline and left again before the connection returns. Its page has to
    // be loaded when the operator comes back to it.
    g_pMainWindow->slotOnSwitchMenu(StaffModule);
    g_pMainWindow->slotOnSwitchMenu(MonitorModule);
    setOnline(true);
    g_pMainWindow->slotOnSwitchMenu(StaffModule);
    EXPECT_THAT(page->url().toStdString(), HasSubstr("system-manage"));
}

TEST_F(MainWindow, LoadsAPageThatHasClosedItselfAgain)
{
    WgtMiniBlinkPlus *page = find<ClientWidget>()->GetMiniBlinkWeb();
    g_pMainWindow->slotOnSwitchMenu(StaffModule);
    // The view inside the page is what closes, while the page itself stays as part of its module.
    const QWidget *view = page->findChild<webview::View *>();
    ASSERT_TRUE(waitFor([&] { return view->isVisible(); }));
    emit JsBridgeInst()->signalCloseWidget(page->getWebView());
    EXPECT_FALSE(view->isVisible());
    // Leaves the module and comes back, since a page that closed itself is loaded again when its
    // module is opened the next time.
    g_pMainWindow->slotOnSwitchMenu(MonitorModule);
    g_pMainWindow->slotOnSwitchMenu(StaffModule);
    EXPECT_TRUE(waitFor([&] { return view->isVisible(); }));
}

TEST_F(MainWindow, ReportsOneStayInTheVillageWhenItIsLeftForTheDownloads)
{
    press("m_pBtnQuorvale");
    g_pMainWindow->slotRecordDown();
    EXPECT_TRUE(find("m_pRecordDown")->isVisible());

    int stays = 0;
    // PopContext takes the events out one by one and returns false when there are none. The
    // comparison adds 1 for each event that ends a stay in the village.
    for (QVariantMap command; QvDataCore::Instance()->PopContext(command);) // nothing else empties the queue here
        stays += command["eventId"] == "pc_quorvale_page_duration";
    EXPECT_EQ(stays, 1);
}

TEST_F(MainWindow, ReportsNoStayInAModuleWithoutAnEvent)
{
    const auto choose = [](Module module) { find<CTitleWidget>()->SetCurSelectIndex(module); };
    // Leaving the monitor module reports its first stay. MerrowDale has no event of its own, so
    // leaving it must report nothing.
    choose(MerrowDaleModule);
    QTest::qSleep(20);
    QElapsedTimer sinceReturn;
    // Started before the return to the monitor module, so it is an upper bound for the second
    // stay. If the 20 ms in the other module were counted too, the stay would be longer than that.
    sinceReturn.start();
    choose(MonitorModule);
    choose(StaffModule);
    const qint64 longestStay = sinceReturn.elapsed();

    QStringList events;
    qint64 lastStay = 0;
    for (QVariantMap command; QvDataCore::Instance()->PopContext(command);) {
        // The queue also holds other events; those of the stays are known by the organisation in
        // their extra data.
        if (command["extra"].toString().contains("managerOrgId")) {
            events << command["eventId"].toString();
            lastStay = command["eventDuration"].toLongLong();
        }
    }
    EXPECT_EQ(events, (QStringList{"pc_monitor_duration", "pc_monitor_duration"}));
    EXPECT_LE(lastStay, longestStay);
}

TEST_F(MainWindow, TellsTheBigScreenOnceThatItsVideoWasClosed)
{
    press("m_pBtnBigScreen");
    WebMessageProcessor *page = find<ClientWidget>()->GetWebViewBigScreen()->getMessageProcessor();
    int closings = 0;
    // Ends the connection when the test is over, so the lambda cannot touch the counter after it
    // is gone.
    QObject receiver;
    QObject::connect(page, &WebMessageProcessor::signalPostMessageToWeb, &receiver,
                     [&](const QString &message) { closings += message.contains("QtBridge_Call_HideVideo"); });

    emit page->signalWebPlayLiveVideo(camera);
    ASSERT_TRUE(find<DlgVideoPlay>() && find<DlgVideoPlay>()->isVisible());
    find<DlgVideoPlay>()->findChild<QAbstractButton *>("m_pBtnClose")->click();
    EXPECT_EQ(closings, 1);

    // The second request finds the dialog of the sensor open. It must not count as closing and
    // opening it again, so the count stays 1 until the dialog is really closed.
    for (int i = 0; i < 2; ++i)
        emit page->signalWebPlayVideo("WW24014006"); // a smoke sensor
    EXPECT_EQ(closings, 1);
    find("CFireCtrMsglDlg")->findChild<QAbstractButton *>("m_pBtnClose")->click();
    EXPECT_EQ(closings, 2);

    // With the trial used up, the video cannot open. The page has to be told so as well, since it
    // waits for an end, and this makes 3.
    QvCore::Instance()->tryViewExpired = true;
    emit page->signalWebPlayVideo(camera);
    EXPECT_EQ(closings, 3);
    EXPECT_FALSE(find<DlgVideoPlay>()->isVisible());
}

TEST_F(MainWindow, PlaysWhatWasAskedForLast)
{
    const QDateTime now = QDateTime::currentDateTime();
    const QString start = now.addSecs(-30).toString("yyyy-MM-dd HH:mm:ss"), end = now.toString("yyyy-MM-dd HH:mm:ss");
    press("m_pBtnBigScreen");
    WebMessageProcessor *const page = find<ClientWidget>()->GetWebViewBigScreen()->getMessageProcessor();
    const auto panelCamera = [] { return nameOf(find<DlgVideoPlay>()->adapter().playState(VIDEO_MODE_LIVE).deviceId); };
    const auto playbackCamera = [] {
        return nameOf(VideoManager::Instance()->getVideoCtrlAdapter(0)->getDeviceId(VIDEO_MODE_PLAYBACK));
    };
    // A camera whose look-up is slow is asked for first, and another while it waits. `play` starts
    // the request and `playedCamera` tells whose video is shown at the end.
    struct Case
    {
        const char *late; // a camera that has to be looked up
        const char *last;
        const char *lookUp;
        std::function<void(const QString &)> play;
        std::function<QString()> playedCamera;
    };
    const Case cases[] = {
        {"WW24011103", "WW24011102", "api/v1/branches/search",
         [&](auto &camera) { emit page->signalWebPlayVideo(camera); }, panelCamera},
        {"SN11104", "SN11102", "api/v1/cameras",
         [&](auto &serialNo) { emit JsBridgeInst()->signalEventListPlayAi(start, end, serialNo, {}, 1); }, clipCamera},
        {"SN11105", "SN11102", "api/v1/branches/search",
         [](auto &serialNo) {
             emit QvCore::Instance()->signalNeedShowPlayback(serialNo, QDateTime::currentMSecsSinceEpoch());
         },
         playbackCamera},
    };
    for (const Case &test : cases) {
        // Forgets the known cameras, so that a look-up is needed for each of them.
        DeviceMgr::Instance()->Clear();
        service.addFault(test.lookUp, {testbed::Fault::Slow, 500});
        // Has to be set up before the slow request, because that call returns only after its
        // look-up. The timer fires 100 ms into the 500 ms, so the later camera is ready first and
        // must stay.
        QTimer::singleShot(100, [&] { test.play(test.last); });
        test.play(test.late);
        EXPECT_EQ(test.playedCamera().toStdString(), "侧门") << test.late;
    }
}

TEST_F(MainWindow, KeepsThePlaybackWhenTheCameraOfAnAlarmCannotBeFound)
{
    VideoManager::Instance()->startPlayback(camera, QDateTime::currentDateTime(), true);
    // The camera is unknown and its look-up fails, so there is nothing to put in place of the
    // recording that already plays.
    service.addFault("api/v1/branches/search", {testbed::Fault::CutOff});
    emit QvCore::Instance()->signalNeedShowPlayback("WW24011105", QDateTime::currentMSecsSinceEpoch());
    EXPECT_EQ(VideoManager::Instance()->getVideoCtrlAdapter(0)->getDeviceId(VIDEO_MODE_PLAYBACK), camera);
}

TEST_F(MainWindow, PlaysTheCameraOfAnAlarmWhicheverOfItsNumbersThatNames)
{
    const QString deviceId = "WW24011104";
    // The alarm may carry the serial number or the device ID. The known cameras are forgotten each
    // time, so both must work through a look-up, and the playback has to hold the device ID.
    for (const QString &number : {QString("SN11104"), deviceId}) {
        DeviceMgr::Instance()->Clear();
        emit hub->signalShowAlarm({{"macId", number}, {"eventTime", "1700000000000"}}, PushedFace);
        for (QWidget *window : QApplication::topLevelWidgets()) {
            const auto *popup = qobject_cast<JxSuspectAlertDlg *>(window);
            // Several top-level windows may exist; the right one has the class of the alarm and
            // takes clicks after a while.
            if (popup && waitFor([=] { return popup->takesClicks(); }))
                popup->findChild<QAbstractButton *>("pBtn_Playback")->click();
        }
        const QString played = VideoManager::Instance()->getVideoCtrlAdapter(0)->getDeviceId(VIDEO_MODE_PLAYBACK);
        EXPECT_EQ(played.toStdString(), deviceId.toStdString());
        VideoManager::Instance()->stopPlayback(0);
    }
}

TEST_F(MainWindow, KeepsTheClipWhenTheCameraOfTheNextCannotBeFound)
{
    const auto play = [](const char *serialNo) {
        emit JsBridgeInst()->signalEventListPlayAi("2024-05-01 08:00:00", "2024-05-01 08:00:30", serialNo, {}, 1);
    };
    play("SN11102");
    // The fault meets the look-up of the second camera, as the first one has been found already.
    // The clip of the first must stay open.
    service.addFault("api/v1/cameras", {testbed::Fault::CutOff});
    play("SN11104");
    EXPECT_EQ(clipCamera().toStdString(), "侧门");
}

TEST_F(MainWindow, OpensNoVideoForAPageThatWasLeftMeanwhile)
{
    press("m_pBtnBigScreen");
    DeviceMgr::Instance()->Clear();
    service.addFault("api/v1/branches/search", {testbed::Fault::Slow, 300});
    // Fires while the look-up below waits 300 ms for its answer, so the operator has left the page
    // before the camera is known.
    QTimer::singleShot(0, [] { press("m_pBtnMonitor"); });
    emit find<ClientWidget>()->GetWebViewBigScreen()->getMessageProcessor()->signalWebPlayVideo(camera);
    EXPECT_FALSE(find<DlgVideoPlay>() && find<DlgVideoPlay>()->isVisible());
}

TEST_F(MainWindow, EndsTheVideoOfAPageWithThePage)
{
    press("m_pBtnBigScreen");
    emit find<ClientWidget>()->GetWebViewBigScreen()->getMessageProcessor()->signalWebPlayLiveVideo(camera);
    const auto *panel = find<DlgVideoPlay>();
    ASSERT_TRUE(panel && panel->isVisible());
    // Another page replaces the one that has asked for the video, so the panel must not stay above
    // the new one.
    press("pBtn_UserManual");
    EXPECT_FALSE(panel->isVisible());
}

TEST_F(MainWindow, TheVillageMenuAloneChangesNoModule)
{
    rights.roleName = QString("admin");
    rights.userStatus = 3;
    // Makes the button of the village open a menu instead of the page.
    emit QvCore::Instance()->signalBrennScreen(true);
    press("m_pBtnQuorvale");
    QWidget *const menu = QApplication::activePopupWidget();
    ASSERT_TRUE(menu);
    menu->hide();
    // The box for the email certification comes only in the monitor module, so its appearance
    // shows which module is open after the menu was dismissed.
    g_pMainWindow->slotAuthMessBox_email();
    EXPECT_EQ(questions.size(), 1u) << "the monitor module is still open";

    press("m_pBtnQuorvale");
    find<QAbstractButton>("QuorvaleHome")->click();
    EXPECT_TRUE(find<ClientWidget>()->GetQuorvaleHome()->isVisible());
}

TEST_F(MainWindow, PlaysTheClipOfTheCameraWhoseEventsAreListed)
{
    VideoManager *const wall = VideoManager::Instance();
    const QString watched = "WW24011102";
    for (const QString &id : {camera, watched})
        QvDataCore::Instance()->RequestCameraInfoBySerialNos(id, {}, DEVICE_FACTORY_UNSET);
    // The event list is opened while the wall plays back `watched`. After that the wall changes to
    // another camera, but the list still belongs to the first one.
    wall->setVideoMode(VIDEO_MODE_PLAYBACK);
    wall->startPlayback(watched, QDateTime::currentDateTime(), true);
    g_pMainWindow->slotShowEventList(1);
    wall->setVideoMode(VIDEO_MODE_LIVE); // as when the operator goes to a pushed alarm
    wall->attachDevice(camera, 0);
    // The request carries no camera, so the window has to remember the one for which the list was
    // opened.
    emit JsBridgeInst()->signalAiAlertPlay("2024-05-01 08:00:00", "2024-05-01 08:00:30", 3, 0);
    EXPECT_EQ(clipCamera().toStdString(), nameOf(watched).toStdString());
}

TEST_F(MainWindow, ASignOutForgetsWhatPagesHaveStored)
{
#ifdef __SANITIZE_THREAD__
    GTEST_SKIP() << "the browser engine does not run under ThreadSanitizer";
#endif
    QWidget host;
    webview::View view(&host);
    host.show();
    // Loads a page of the service, runs the script there and gives the cookie and the stored user
    // as one text. The result comes by a callback, so an invalid value means that it is not there
    // yet.
    const auto stored = [&](const QString &script) {
        const QSignalSpy ready(&view, &webview::View::documentReady);
        view.load(QString::fromStdString(service.url()) + "/vantry/guide/");
        EXPECT_TRUE(waitFor([&] { return !ready.isEmpty(); }));
        QVariant value;
        view.runScript(script + "; `${document.cookie}, ${localStorage.user}`", [&](auto result) { value = result; });
        EXPECT_TRUE(waitFor([&] { return value.isValid(); }));
        return value.toString().toStdString();
    };
    EXPECT_EQ(stored("document.cookie = 'user=lin'; localStorage.user = 'lin'"), "user=lin, lin");
    signOut();
    // The script stores nothing this time. An empty cookie and an undefined entry show that the
    // sign-out has cleared both kinds of storage.
    EXPECT_EQ(stored(""), ", undefined");
}

TEST_F(MainWindow, OpensNoPollingEditorAfterAKickOut)
{
    // Fires while the editor is being prepared, inside the call below. That call then has to
    // notice that the session is over and open nothing above the sign-in window.
    QTimer::singleShot(0, hub, &QvGrpc::signaluserDidKicked);
    g_pMainWindow->slotShowAddDevicePool();
    for (const QWidget *other : QApplication::topLevelWidgets())
        EXPECT_EQ(other->isVisible(), other == window.get()) << other->metaObject()->className();
}

TEST_F(MainWindow, EscapesWhatGoesIntoPageUrls)
{
    // An ID that contains "&x=2" must not become a parameter of its own. It is written as
    // 1%26x%3D2, the space of the name as + and its slash as %2F.
    EXPECT_THAT(pageurls::coordinatePicker("1&x=2", "A B/c", 1, "", "").toStdString(),
                testing::EndsWith("&type=1&id=1%26x%3D2&lon=&lat=&name=A+B%2Fc&zoom=8&"));
    g_pMainWindow->slotShowBigScreen(1);
    // The name has an & in it. If it were not escaped, the query would end the value there, and
    // the comparison with the whole name would fail.
    const QUrlQuery query(QUrl(find<ClientWidget>()->GetWebViewBigScreen()->url()));
    EXPECT_EQ(query.queryItemValue("branchName", QUrl::FullyDecoded).toStdString(), "Wren & Willow 柳雀生活");
}

TEST_F(MainWindow, OpensOnlyWebUrlsForAPage)
{
    Browser browser;
    // Handlers for all three schemes, so that a file or ssh URL that got through would be recorded
    // here and not given to the desktop.
    for (const char *scheme : {"https", "file", "ssh"})
        QDesktopServices::setUrlHandler(scheme, &browser, "open");
    for (const char *url : {"file:///bin/sh", "ssh://host", "https://example.org/"})
        emit JsBridgeInst()->signalOpenURL(url);
    EXPECT_THAT(browser.opened, ElementsAre("https://example.org/"));
}

TEST_F(MainWindow, SavesFilesForAPageUntilTheOperatorCancels)
{
    const QTemporaryDir folder;
    FileDialogs dialogs;
    // Runs just before a dialog is answered. The first two get a name without its suffix, such as
    // "0", and the third an empty list, which is a cancelled dialog.
    dialogs.beforeAnswer = [&] {
        const QString name = QFileInfo(dialogs.proposedNames.last()).baseName(); // who types one leaves the suffix out
        dialogs.files = dialogs.proposedNames.size() == 3 ? QStringList() : QStringList(folder.filePath(name));
    };
    const QString file = QString::fromStdString(service.url()) + "/pages/staff.csv";
    // These 199 requests arrive while the first dialog is open. They have to wait for their turn,
    // and the cancelled third dialog has to end them all, so that 3 names are proposed and not
    // 200.
    QTimer::singleShot(0, [&] {
        for (int i = 1; i < 200; ++i)
            emit JsBridgeInst()->signalDownLoadFile(file, QString("%1.csv").arg(i));
    });
    emit JsBridgeInst()->signalDownLoadFile(file, "0.csv");
    EXPECT_EQ(dialogs.proposedNames, (QStringList{"0.csv", "1.csv", "2.csv"}));
    const auto isSaved = [&] { return QDir(folder.path()).entryList(QDir::Files) == QStringList{"0.csv", "1.csv"}; };
    // The suffix has been added to the typed names, and each of the two saved files is reported in
    // a box.
    EXPECT_TRUE(waitFor([&] { return isSaved() && questions.size() == 2; }));
}

TEST_F(MainWindow, ASlowDownloadOfAPageHoldsUpNothingAndCanBeCancelled)
{
    const QTemporaryDir folder;
    FileDialogs dialogs;
    dialogs.beforeAnswer = [&] { dialogs.files = QStringList(folder.filePath(dialogs.proposedNames.last())); };
    const QString file = QString::fromStdString(service.url()) + "/pages/staff.csv";
    // Delays the first download by 600 000 ms, which is ten minutes and so longer than the test
    // can wait. The second one must get through beside it.
    service.addFault("pages/staff.csv", {testbed::Fault::Slow, 600'000});
    QTimer::singleShot(500, [&] { emit JsBridgeInst()->signalDownLoadFile(file, "quick.csv"); });
    emit JsBridgeInst()->signalDownLoadFile(file, "slow.csv");
    ASSERT_TRUE(waitFor([&] { return QFile::exists(folder.filePath("quick.csv")) && !questions.empty(); }));
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr);

    // Gives the notice that is visible now, or null. It is searched anew each time, because a
    // notice can go away when its download is cancelled.
    const auto notice = [] {
        const auto notices = g_pMainWindow->findChildren<DownloadNotice *>();
        const auto shown = std::find_if(notices.begin(), notices.end(), [](auto *found) { return found->isVisible(); });
        return shown == notices.end() ? nullptr : *shown;
    };
    ASSERT_TRUE(notice());
    notice()->findChild<QAbstractButton *>()->click();
    EXPECT_FALSE(notice());
    // Nothing can be awaited that must not happen, so a fixed time is given in which a wrong
    // report would show up.
    QTest::qWait(300); // for a report that must not come
    EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList("quick.csv"));
    EXPECT_THAT(questions, ElementsAre("Download success!"));
}

TEST_F(MainWindow, OffersNoFurtherFilesOfAPageAfterAKickOut)
{
    const QTemporaryDir folder;
    FileDialogs dialogs;
    dialogs.files = QStringList(folder.filePath("0.csv"));
    // The kick-out is handled while the file dialog is still open. The second file is asked for at
    // that time as well, and it must not be offered in the next session.
    dialogs.beforeAnswer = [&] { QTimer::singleShot(0, hub, &QvGrpc::signaluserDidKicked); };
    const QString file = QString::fromStdString(service.url()) + "/pages/staff.csv";
    QTimer::singleShot(0, [&] { emit JsBridgeInst()->signalDownLoadFile(file, "1.csv"); });
    emit JsBridgeInst()->signalDownLoadFile(file, "0.csv");
    EXPECT_EQ(dialogs.proposedNames, QStringList("0.csv"));
    EXPECT_TRUE(window->isVisible());
}

TEST_F(MainWindow, SurvivesASignOutWhileItReportsASavedFile)
{
    const QTemporaryDir folder;
    FileDialogs dialogs;
    dialogs.files = QStringList(folder.filePath("staff.csv"));
    // Signs out from inside the box that reports the file. When the box returns, the code behind
    // it has to cope with a session that has ended.
    onQuestion = [] { signOut(); };
    emit JsBridgeInst()->signalDownLoadFile(QString::fromStdString(service.url()) + "/pages/staff.csv", "staff.csv");
    EXPECT_TRUE(waitFor([this] { return !questions.empty(); }));
    EXPECT_THAT(questions, ElementsAre("Download success!"));
    EXPECT_TRUE(window->isVisible());
}

TEST_F(MainWindow, SavesAFileForTheNextUserWhileOneForTheFormerStillLoads)
{
    const QTemporaryDir folder;
    FileDialogs dialogs;
    dialogs.beforeAnswer = [&] { dialogs.files = QStringList(folder.filePath(dialogs.proposedNames.last())); };
    const auto save = [file = QString::fromStdString(service.url()) + "/pages/staff.csv"](const char *name) {
        emit JsBridgeInst()->signalDownLoadFile(file, name);
    };
    // Runs while the first file is loading. The new user's file must neither wait for the former
    // one's nor be mixed up with it.
    const auto changeUser = [&] {
        signOut();
        signIn("13800000002");
        save("second.csv");
    };
    whileWaitingFor(service, "pages/staff.csv", changeUser, [&] {
        save("first.csv");
        EXPECT_TRUE(waitFor([&] { return QFile::exists(folder.filePath("second.csv")); }));
    });
    EXPECT_EQ(dialogs.proposedNames, (QStringList{"first.csv", "second.csv"}));
    // The first file was chosen by the former user, so its download must leave nothing behind
    // after the sign-out.
    EXPECT_FALSE(QFile::exists(folder.filePath("first.csv")));
}

TEST_F(MainWindow, EndsTheLiveViewOfThePanelThatAResizeHides)
{
    g_pMainWindow->onShowWebPlayLiveVideo(camera);
    const auto *panel = find<DlgVideoPlay>();
    ASSERT_TRUE(panel && panel->adapter().playState(VIDEO_MODE_LIVE).isStarted());
    // A resize hides the panel. Its stream has to end with it, as nobody could see or stop it any
    // more.
    g_pMainWindow->resize(g_pMainWindow->size() + QSize(0, 10));
    ASSERT_TRUE(waitFor([&] { return panel->isHidden(); }));
    EXPECT_FALSE(panel->adapter().playState(VIDEO_MODE_LIVE).isStarted());
}

TEST_F(MainWindow, OffersTheSignInAfterAPageHasEndedTheSession)
{
    // The page ends the session but the main window stays open. The account is no longer shown,
    // and the button leads to the sign-in.
    emit JsBridgeInst()->signalReLogin();
    EXPECT_FALSE(find("lab_Account")->isVisible());
    press("pBtn_Login");
    EXPECT_TRUE(window->isVisible());
}

#include "MainWindowTest.moc"
