/*
 * Runs the widgets that show web pages against a test service: the plain hosts, the app centre,
 * the village home with its tabs, and the event list. The tests press buttons found by object name
 * or emit the signals a page's request would cause, then wait until the page shows the expected
 * content. Trusted origins, the bridge, the sign-in and the usage records are shared by the whole
 * process, so several tests check that closing a page or signing out takes back what opening it
 * had set.
 */
#include "WebTest.h"

#include "core/tests/WhileWaiting.h"
#include "pages/web/AppUrls.h"
#include "pages/web/WebViweContainer.h"
#include "pages/web/WgtAppStore.h"
#include "pages/web/WgtEventListMiniBlink.h"
#include "pages/web/WgtMiniBlinkPlus.h"
#include "pages/web/WgtQuorvaleHome.h"
#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/tests/FakePlayers.h"

#include <Fennick/WgtLoading.h>

#include <QApplication>
#include <QLabel>
#include <QPushButton>
#include <QScreen>
#include <QStackedWidget>
#include <QTabBar>
#include <QTimer>
#include <QVBoxLayout>

namespace {

class AppCentre : public WebTest
{
protected:
    AppCentre() { centre.show(); }

    // The result is dereferenced unchecked, here and in click, so the name must be that of an
    // existing child.
    QWidget &child(const char *name) { return *centre.findChild<QWidget *>(name); }
    void click(const char *name) { centre.findChild<QPushButton *>(name)->click(); }

    QString visibleTiles()
    {
        QStringList places;
        for (const QPushButton *button : centre.findChildren<QPushButton *>(QRegularExpression("m_Item"))) {
            // isVisible also depends on the parents, which is why the constructor shows the centre
            // first. Cutting the six characters of 'm_Item' turns 'm_Item1_2' into '1_2', and
            // sorting makes the text independent of the order in which children are found.
            if (button->isVisible())
                places << button->objectName().mid(6);
        }
        places.sort();
        return places.join(' ');
    }

    WgtAppStore centre;
};

class VillageHome : public WebTest
{
protected:
    VillageHome() { home.show(); }

    void openApp(const QString &name, const char *type, const QString &url = "about:blank")
    {
        QJsonObject request{{"name", name}, {"webViewType", type}, {"url", url}};
        emit home.signalOpenModelEdit(request);
    }

    WgtQuorvaleHome home;
    QTabBar *const tabs = home.findChild<QTabBar *>();
    QStackedWidget *const pages = home.findChild<QStackedWidget *>();
};

class EventList : public WebTest
{
protected:
    // The manager is a singleton that outlives the fixture, so the previews started by watch have
    // to end here.
    ~EventList() override { VideoManager::Instance()->shutDown(); }

    // The page asks the service about an own camera that is watched.
    void watch(const QString &deviceId)
    {
        FakePlayers::install();
        FakePlayers::addDevice(deviceId);
        VideoManager::Instance()->initAdapters();
        VideoManager::Instance()->getVideoCtrlAdapter(0)->startPreview(deviceId);
    }
};

bool isSignShown(const QWidget &host)
{
    // The sign may be missing altogether or exist but be hidden; both count as not shown.
    const auto *sign = host.findChild<Fennick::WgtLoading *>();
    return sign && sign->isVisible();
}

} // namespace

using Pages = WebTest;

TEST_F(Pages, ShareWhatTheServiceLetsThemKeep)
{
    WebViweContainer shown, hidden;
    hidden.hide();
    // The hidden page is asked to load first, yet its request is expected once the visible one has
    // loaded. Two pages with a single request for the stylesheet show that the hosts share a
    // cache.
    hidden.loadUrl(serviceUrl("/apps/scenery"));
    shown.show();
    shown.loadUrl(serviceUrl("/home/"));
    ASSERT_TRUE(shows(shown, "other"));
    EXPECT_TRUE(waitFor([&] { return requestCount("apps/scenery") == 1; })) << "hidden pages load after the first";
    ASSERT_TRUE(shows(hidden, "scenery"));
    EXPECT_EQ(requestCount("pages/style.css"), 1);
}

TEST_F(Pages, SayThatTheyLoad)
{
    WebViweContainer messages;
    WgtMiniBlinkPlus functions;
    service.addFault("home/", {Fault::Slow, 1500, 2});
    messages.show();
    messages.loadUrl(serviceUrl("/home/"));
    functions.show();
    functions.loadUrl(serviceUrl("/home/"), true);
    EXPECT_TRUE(waitFor([&] { return isSignShown(messages) && isSignShown(functions); }));
    EXPECT_TRUE(shows(messages, "other") && shows(functions, "other"));
    EXPECT_TRUE(waitFor([&] { return !isSignShown(messages) && !isSignShown(functions); }));

    const QString blank = site.add();
    // A finished load is not enough to remove the sign: the blank page keeps it until its body
    // gets some content. The ASSERTs leave this lambda, not the test.
    const auto expectSignUntilItHasData = [&](const QWidget &page) {
        ASSERT_TRUE(waitFor([&] { return isSignShown(page); }));
        ASSERT_TRUE(loads(page, blank));
        EXPECT_TRUE(isSignShown(page));
        evaluate(page, "document.body.append('data')");
        EXPECT_TRUE(waitFor([&] { return !isSignShown(page); }));
    };
    messages.loadUrl(blank);
    expectSignUntilItHasData(messages);
    functions.loadUrl(blank, true);
    expectSignUntilItHasData(functions);
}

TEST_F(Pages, SayThatTheyLoadWhenTheyAreOpenedMeanwhile)
{
    WebViweContainer first, prepared;
    first.show();
    first.loadUrl(serviceUrl("/home/"));
    ASSERT_TRUE(shows(first, "other"));
    // Silence keeps the second page loading for the rest of the test. Its request has arrived
    // before the host is shown, so the sign must appear for a load that began while hidden.
    service.silence({"apps/"});
    prepared.hide();
    prepared.loadUrl(serviceUrl("/apps/scenery"));
    ASSERT_TRUE(waitFor([&] { return requestCount("apps/scenery") == 1; }));
    prepared.show();
    EXPECT_TRUE(waitFor([&] { return prepared.findChild<Fennick::WgtLoading *>() != nullptr; }));
}

TEST_F(Pages, NoLongerSayThatTheyLoadOnceTheyHaveCrashed)
{
    WebViweContainer page;
    page.show();
    page.loadUrl(serviceUrl("/home/"));
    // Hides the function of the same name and is stricter: the sign must be gone as an object, not
    // just invisible.
    const auto isSignShown = [&] { return page.findChild<Fennick::WgtLoading *>() != nullptr; };
    ASSERT_TRUE(shows(page, "other") && waitFor([&] { return !isSignShown(); }));
    // The reload now gets no answer, so the sign can disappear only through the crash and not
    // through a finished load.
    service.silence({"home/"});
    evaluate(page, "location.reload()");
    ASSERT_TRUE(waitFor(isSignShown));
    killRenderer(page);
    const auto *const notice = page.findChild<QLabel *>("webNotice");
    EXPECT_TRUE(waitFor([&] { return notice->isVisible() && !isSignShown(); }));
}

TEST_F(AppCentre, ShowsThreeCategoriesOfFourItemsAtMost)
{
    QJsonArray categories;
    // Of six items the first category shows four, the second shows its two, and the empty third
    // shows none. The fourth category exceeds the limit of three, so its items do not appear.
    for (const int itemCount : {6, 2, 0, 3})
        categories << QJsonObject{
            {"entranceItemList", QJsonArray::fromVariantList(QVector<QVariant>(itemCount, QVariantMap()).toList())}};
    centre.setAppStoreData(JsonObjectToString({{"data", categories}}, QJsonDocument::Compact));
    EXPECT_EQ(visibleTiles(), "1_1 1_2 1_3 1_4 2_1 2_2");
    centre.setAppStoreData("not JSON");
    EXPECT_TRUE(child("m_wgtBlank").isVisible());
}

TEST_F(AppCentre, OpensEachItemInItsHostAndForgetsItAtSignOut)
{
    BmsNetClient::fetchCurrentBranchEntrance("100");
    EXPECT_EQ(requestCount("pages/partner.png"), 1);

    // The partner's page shows the user only if the private key decrypts a valid token.
    click("m_Item3_1");
    ASSERT_TRUE(shows(child("m_miniblink"), "partner"));
    EXPECT_EQ(evaluate(child("m_miniblink"), "document.body.dataset.user"), firstUser);
    // The address must not carry a parameter named token in plain form, although the page was able
    // to show the user.
    EXPECT_EQ(service.requests("partner/application").at(0).query.find("token"), std::string::npos);
    click("m_btnGoBack");
    EXPECT_EQ(viewIn(child("m_miniblink"))->url(), "about:blank");

    click("m_Item2_1");
    QWidget &host = child("m_webContainer");
    ASSERT_TRUE(shows(host, "liveAlarms"));
    centre.onSuspectAlert({{"macName", "Lift 2"}}, 3);
    EXPECT_TRUE(becomesTrue(host, "/Lift 2\\s+(Known person|白名单人员)/.test(document.body.innerText)"));
    EXPECT_EQ(requestCount("api/v1/thirdSso/tokens"), 1);

    // Signing out from the full screen has to blank the page, bring back the overview and remove
    // the tiles.
    click("m_btnFullScreen");
    core->RequestLogout(false);
    EXPECT_EQ(viewIn(host)->url(), "about:blank");
    EXPECT_TRUE(child("scrollArea").isVisible());
    EXPECT_EQ(visibleTiles(), "");
}

TEST_F(AppCentre, TrustsTheHostOfAnApplicationOfTheServiceWhileItIsOpen)
{
    Site further;
    const QString url = further.add();
    // The further site is foreign to the service, so its rights come from the item alone. A
    // partner's page gets 0 with or without a token in its address, while an item that is not a
    // partner's may call the client and gets 1.
    const struct
    {
        const char *query;
        bool isPartner;
        const char *isConnected; // what a page that may not call the client gets is 0
    } cases[] = {{"?token=${token}", true, "0"}, {"", true, "0"}, {"", false, "1"}};
    for (const auto &[query, isPartner, isConnected] : cases) {
        SCOPED_TRACE(testing::Message() << query << isPartner);
        const QJsonObject item{{"itemCode", "abc"}, {"skipUrl", url + query}, {"isThirdSso", isPartner}};
        const QJsonObject category{{"entranceItemList", QJsonArray{item}}};
        centre.setAppStoreData(JsonObjectToString({{"data", QJsonArray{category}}}, QJsonDocument::Compact));
        click("m_Item1_1");
        QWidget &host = child("m_miniblink");
        // Compares the origin and not the whole address, because the placeholder in the query is
        // filled in on opening.
        ASSERT_TRUE(
            becomesTrue(host, "document.readyState === 'complete' && location.origin === '" + further.origin() + "'"));
        EXPECT_EQ(evaluate(host, "QtBridge_IsConnectToInternet()").toStdString(), isConnected);
        click("m_btnGoBack");
        EXPECT_FALSE(webview::policy().trustedOrigins.contains(further.origin()));
    }
}

TEST_F(AppCentre, GoingBackDuringTheTokenRequestOpensNothing)
{
    BmsNetClient::fetchCurrentBranchEntrance("100");
    service.addFault("api/v1/thirdSso/tokens", {Fault::Slow, 200});
    // The timer can fire once events are handled, which happens inside click while it waits for
    // the slowed token. Going back thus comes before the answer, which must then not open the
    // page.
    QTimer::singleShot(0, &centre, &WgtAppStore::onGoBack);
    click("m_Item3_1");
    EXPECT_EQ(viewIn(child("m_miniblink"))->url(), "about:blank");
    EXPECT_TRUE(child("scrollArea").isVisible());
}

TEST_F(AppCentre, FillsInAndEncryptsUrls)
{
    // Only the first ${token} is replaced; the second stays as text. The organisation becomes 100
    // and the phone number that of the signed-in user.
    EXPECT_EQ(replaceUrlParams("${token}/${token}/${orgID}/${phone}", "", false),
              QString(JxHttpData::Instance()->m_authorizationToken) + "/${token}/100/" + firstUser);
    EXPECT_EQ(encryptThirdSsoParam("https://a/b"), "https://a/b");
    // A value this long yields an empty param, whereas the address without a query above stays as
    // it is.
    EXPECT_EQ(encryptThirdSsoParam("https://a/b?c=" + QString(240, 'x')), "https://a/b?param=");
    EXPECT_EQ(encryptThirdSsoParam("https://a/b?c=x=" + QString(240, 'x')), "https://a/b?param=")
        << "what follows a second '=' belongs to the value";
}

TEST_F(AppCentre, RecordsTheOpeningAndTheReturn)
{
    centre.setAppStoreData(R"({"data": [{"entranceItemList": [{"itemCode": "abc", "skipUrl": "about:blank"}]}]})");
    // Drops earlier records, so that the two popped below are the opening and then the return.
    data->ClearContext();
    click("m_Item1_1");
    click("m_btnGoBack");

    QVariantMap opened, left;
    ASSERT_TRUE(data->PopContext(opened) && data->PopContext(left));
    const QJsonObject opening = JsonObjectFromString(opened["extra"].toString());
    EXPECT_EQ(opened["eventId"].toString(), "pc_app");
    EXPECT_EQ(opened["userId"].toString(), firstUser);
    EXPECT_EQ(opening["itemCode"].toString(), "abc");

    const QJsonObject visit = JsonObjectFromString(left["extra"].toString());
    const auto time = [&](const char *key) {
        return QDateTime::fromString(visit[key].toString(), "yyyy-MM-dd hh:mm:ss");
    };
    EXPECT_EQ(left["eventId"].toString(), "abc");
    EXPECT_EQ(visit["managerOrgId"].toString(), "100");
    EXPECT_EQ(visit["startTime"].toString(), opening["clickTime"].toString());
    // Without this check two unreadable times would give a difference of 0 seconds and could match
    // a short visit. The duration is in milliseconds, hence the division by 1000 below.
    ASSERT_TRUE(time("startTime").isValid());
    EXPECT_EQ(left["eventDuration"].toLongLong() / 1000, time("startTime").secsTo(time("endTime")));
}

TEST_F(VillageHome, OpensNineAppsAndLeavesNoneAtSignOut)
{
    const QString homePath = "promoteEdit/appCenter";
    home.LoadQuorlaneHome(serviceUrl('/' + homePath));
    ASSERT_TRUE(shows(*pages->widget(0), "villageHome"));
    EXPECT_TRUE(evaluate(*pages->widget(0), "document.body.innerText").contains("林悦"));

    // The tabs of the second kind appear later than those of the first.
    QSignalSpy refused(&home, &WgtQuorvaleHome::signalChangeToBigScreen);
    // Apps 1 and 2 are requested twice, once of each kind, and must reuse their tabs. Together
    // with the home page, apps 1 to 9 make ten tabs, so app 10 is the one refused.
    for (const int app : {1, 1, 2, 2, 3, 4, 5, 6, 7, 8, 9, 10})
        openApp(QString("A&B %1").arg(app), app % 2 ? "webview2" : "miniblink", QString("app:%1").arg(app));
    EXPECT_EQ(refused.size(), 1);
    ASSERT_TRUE(waitFor([&] { return tabs->count() == 10; }));
    // Tabs need not stand in the order of the requests, so each page is matched by the last digit
    // of its tab: 'A&B 3' must hold 'app:3'.
    for (int index = 1; index < 10; ++index)
        EXPECT_EQ(viewIn(*pages->widget(index))->url(), "app:" + tabs->tabText(index).right(1));

    emit tabs->tabCloseRequested(2);
    // Closing a tab has made room for this app. Sign-out follows at once, and no tab of it may
    // remain or turn up once the posted events have been handled.
    openApp("late", "webview2");
    home.findChild<QPushButton *>("m_pBtnFullScreen")->click();
    EXPECT_TRUE(home.isFullScreen());
    core->RequestLogout(false);
    QCoreApplication::sendPostedEvents();
    EXPECT_FALSE(home.isFullScreen());
    EXPECT_EQ(tabs->count(), 0);
    EXPECT_EQ(pages->count(), 1);
    EXPECT_EQ(viewIn(*pages->widget(0))->url(), "about:blank");
    EXPECT_EQ(requestCount(homePath.toStdString()), 1);
}

TEST_F(VillageHome, TrustsTheHostOfAnAppThatGetsTheUsersTokenWhileItIsOpen)
{
    Site further;
    const QString url = further.add(), isConnected = "QtBridge_IsConnectToInternet()";
    home.LoadQuorlaneHome("about:blank");
    // The user's own token in the address gives the page access to the client, while a query
    // without it does not, even on the same site.
    for (const auto &[query, result] : {std::pair{"?token=" + token(), "1"}, {QString("?id=1"), "0"}}) {
        openApp("App", "miniblink", url + query);
        EXPECT_TRUE(becomesTrue(*pages->currentWidget(), "location.search === '" + query + "'"));
        EXPECT_EQ(evaluate(*pages->currentWidget(), isConnected).toStdString(), result);
    }
    openApp("App", "miniblink", url + "?token=" + token());
    EXPECT_TRUE(webview::policy().trustedOrigins.contains(further.origin()));
    // The app has the same name each time and so reuses one tab, which is why index 1 is the tab
    // to close.
    emit tabs->tabCloseRequested(1);
    EXPECT_FALSE(webview::policy().trustedOrigins.contains(further.origin()));
}

TEST_F(VillageHome, OpensThePendingAppAfterTheHomePageAndKeepsItsPopup)
{
    QCoreApplication::processEvents(); // the first, blank page
    home.LoadQuorlaneHome(site.add());
    home.SetPendingApp({{"name", "Scenery"}, {"webViewType", "miniblink"}, {"url", serviceUrl("/apps/scenery")}});
    ASSERT_TRUE(waitFor([&] { return tabs->count() == 2; }));
    QWidget &app = *pages->currentWidget();
    ASSERT_TRUE(shows(app, "scenery"));
    // The unknown name 'x' and the number 5 are left out of the answer instead of spoiling it.
    EXPECT_EQ(evaluate(app, "QtBridge_GetClientInfoData({params: ['version', 'systemType', 'orgId', 'x', 5]})"),
              R"({"orgId":"100","systemType":"windows","version":"2.2.4"})");

    // A QPointer becomes null when its widget is deleted. Deferred deletions are carried out
    // explicitly below, so the check proves that the popup does not go down with the tab that
    // opened it.
    const QPointer<QWidget> popup = home.findChild<QWidget *>("m_pPopupFrame");
    evaluate(app, "WW24011101.click()");
    EXPECT_TRUE(shows(*popup, "still") && popup->isVisible());
    emit tabs->tabCloseRequested(1);
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    ASSERT_TRUE(popup);
    EXPECT_FALSE(popup->isVisible());
}

TEST_F(VillageHome, RecordsTheOpeningOfKnownAppsOnly)
{
    home.LoadQuorlaneHome("about:blank");
    data->ClearContext();
    // The first id is unknown and leaves no record; the second leaves exactly one. The changes of
    // tab that follow must not add another.
    for (const char *appId : {"1", "601782161339963392"}) {
        QJsonObject request{{"name", appId}, {"appId", appId}, {"webViewType", "miniblink"}, {"url", "about:blank"}};
        emit home.signalOpenModelEdit(request);
    }
    tabs->setCurrentIndex(1);
    tabs->setCurrentIndex(2);

    QVariantMap event;
    ASSERT_TRUE(data->PopContext(event));
    EXPECT_EQ(event["eventId"].toString(), "pc_quorvale_overview");
    EXPECT_FALSE(data->PopContext(event));
}

TEST_F(VillageHome, ShowsThePopupAboveTheHomePageOfTheNextSignIn)
{
    const QWidget *popup = home.findChild<QWidget *>("m_pPopupFrame");
    for (int signInNumber : {1, 2}) {
        home.LoadQuorlaneHome("about:blank");
        emit JsBridgeInst()->signalOpenWebWidget("about:blank", 525, 436, "webview2");
        // childAt returns the topmost visible child at the popup's centre. If the home page's view
        // covered the popup, that child would not be inside it. The second round repeats this
        // after a sign-out.
        EXPECT_TRUE(popup->isAncestorOf(pages->widget(0)->childAt(popup->geometry().center()))) << signInNumber;
        emit core->signalLogout();
    }
}

TEST_F(VillageHome, ClosingTheFullScreenWindowReturnsThePage)
{
    QWidget frame;
    // The frame owns the page, which starts as its child. Full screen turns it into a window, and
    // closing that window must put it back instead of hiding it.
    auto *page = new WgtQuorvaleHome(&frame);
    frame.show();
    page->findChild<QPushButton *>("m_pBtnFullScreen")->click();
    ASSERT_TRUE(page->isWindow());
    page->close();
    EXPECT_FALSE(page->isWindow());
    EXPECT_TRUE(page->findChild<QTabBar *>()->isVisible());
}

TEST_F(VillageHome, FillsTheScreenThatShowsIt)
{
    QWidget frame;
    auto *page = new WgtQuorvaleHome(&frame);
    auto *layout = new QVBoxLayout(&frame);
    // The margins set the page off from the frame's corner, so a return to the wrong place would
    // be noticed.
    layout->setContentsMargins(11, 11, 11, 11);
    layout->addWidget(page);
    frame.show();
    const QRect place = page->geometry();
    const QWidget *exitButton = page->findChild<QPushButton *>("m_pBtnExit");
    page->findChild<QPushButton *>("m_pBtnFullScreen")->click();
    EXPECT_EQ(page->normalGeometry(), frame.screen()->geometry());
    // The exit button has to follow a change of size, or it could end up outside the page.
    page->resize(640, 480);
    EXPECT_TRUE(page->rect().contains(exitButton->geometry()));
    page->close();
    EXPECT_TRUE(QTest::qWaitFor([&] { return page->geometry() == place; }));
}

TEST_F(EventList, PassesTheDeviceToItsPageAndClosesOnRequest)
{
    QWidget frame;
    frame.resize(1000, 800);
    frame.show();
    WgtEventListMiniBlink list(&frame);
    // Each reserved character must be encoded, or it would split the query: 't+/=' becomes
    // 't%2B%2F%3D' and 'A&B #1' becomes 'A%26B%20%231'. The 0 arrives as gb_flag=false.
    list.ShowEventListWidget("WW24011101", "t+/=", 0, "A&B #1", "s", WgtEventListMiniBlink::AlarmList);
    EXPECT_EQ(list.size(), QSize(800, 640));
    EXPECT_EQ(QApplication::activeModalWidget(), nullptr);
    ASSERT_TRUE(shows(list, "events"));
    const QString query = QString::fromStdString(service.requests("pc/homepage/event-list").at(0).query);
    EXPECT_EQ(query.mid(query.indexOf("&deviceId")),
              "&deviceId=WW24011101&token=t%2B%2F%3D&gb_flag=false&deviceName=A%26B%20%231&shareId=s");

    QSignalSpy played(JsBridgeInst(), &Quenby::signalEventListPlay);
    evaluate(list, "play9001.click(); QtBridge_CloseDialog()");
    // The third argument is the device. It is the one named by the event, not the one the list was
    // opened with.
    EXPECT_EQ(played.value(0).value(2), "SN11101");
    EXPECT_FALSE(list.isVisible());
    // A report of a finished load that arrives after closing must not make the view visible again.
    emit JsBridgeInst()->signalLoadFinish(viewIn(list));
    EXPECT_TRUE(viewIn(list)->isHidden()) << "a late report";
}

TEST_F(EventList, SaysThatItLoadsWithoutAnotherWindow)
{
    WgtEventListMiniBlink list;
    service.addFault("pc/homepage/ai-event-list", {Fault::Slow, 1500});
    list.ShowEventListWidget("WW24011101", "", 0, "", "", WgtEventListMiniBlink::MessageList);
    ASSERT_TRUE(waitFor([&] { return isSignShown(list); }));
    // The list has no parent and is a window itself. Any other visible window would mean that the
    // sign was not placed inside it.
    for (const QWidget *window : QApplication::topLevelWidgets())
        EXPECT_TRUE(window == &list || !window->isVisible()) << qPrintable(window->objectName());
    ASSERT_TRUE(shows(list, "aiEvents"));
    EXPECT_TRUE(waitFor([&] { return !isSignShown(list); }));
}

TEST_F(EventList, CanBeClosedWhileTheServiceIsSilent)
{
    watch("WW24011101");
    constexpr int silenceMs = 2000;
    service.addFault("v1/sg/get/deviceInfo", {Fault::Slow, silenceMs});
    WgtEventListMiniBlink list;
    QElapsedTimer clock;
    clock.start();
    qint64 closingTime = 0;
    // ShowEventListWidget waits for the slow answer, and this timer can fire in time only if
    // events are handled meanwhile. After closing, the late answer must not start the page, hence
    // the count of 0 below.
    QTimer::singleShot(100, &list, [&] {
        closingTime = clock.elapsed();
        list.CloseWidget();
    });
    list.ShowEventListWidget("WW24011101", "", 0, "", "", WgtEventListMiniBlink::MessageList);
    EXPECT_LT(closingTime, silenceMs);
    EXPECT_FALSE(list.isVisible());
    EXPECT_EQ(requestCount("pc/homepage/ai-event-list"), 0);
}

TEST_F(EventList, ShowsNoEventsOfTheFormerCameraWhileItAsksAboutTheNext)
{
    watch("WW24011101");
    WgtEventListMiniBlink list;
    const auto show = [&](const char *camera) {
        list.ShowEventListWidget(camera, "", 0, "", "", WgtEventListMiniBlink::MessageList);
        return viewIn(list)->url();
    };
    EXPECT_NE(show("WW24011101"), "about:blank");
    // The view has to be blank already while the service is asked about the second camera, and
    // hold a page again when show returns.
    whileWaitingFor(
        service, "v1/sg/get/deviceInfo", [&] { EXPECT_EQ(viewIn(list)->url(), "about:blank"); },
        [&] { EXPECT_NE(show("WW24011102"), "about:blank"); });
}

TEST_F(EventList, ReportsAPageThatDoesNotLoad)
{
    WgtEventListMiniBlink list;
    // With no interval the time limit expires at once, while the slowed answer keeps the page from
    // arriving first.
    list.findChild<QTimer *>("loadTimer")->setInterval(0);
    QSignalSpy closed(&list, &WgtMiniBlink::signalClose);
    service.addFault("pc/homepage/ai-event-list", {Fault::Slow, 2000});
    QString message;
    QTimer reader;
    // The message is modal, so a timer has to read and close it. Until the box is there the timer
    // finds no label and tries again 10 ms later; Escape then lets the list go on and close.
    QObject::connect(&reader, &QTimer::timeout, [&] {
        QWidget *box = QApplication::activeModalWidget();
        if (const auto *text = box ? box->findChild<QLabel *>("lab_Desc") : nullptr) {
            message = text->text();
            QTest::keyClick(box, Qt::Key_Escape);
        }
    });
    reader.start(10);
    list.ShowEventListWidget("WW24011101", "", 0, "", "", WgtEventListMiniBlink::MessageList);
    EXPECT_TRUE(waitFor([&] { return !message.isEmpty(); }));
    EXPECT_EQ(message, "Request failed. Please check the status of the computer networking");
    EXPECT_EQ(closed.size(), 1);
    EXPECT_FALSE(list.isVisible());
}
