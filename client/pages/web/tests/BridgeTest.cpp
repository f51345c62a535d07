/*
 * Loads real pages into the embedded browser and checks the client from both sides: what a script
 * gets back, and which signals, dialogs or policy callbacks it sets off. Pages on site count as
 * the service's own, while a second Site plays a partner or stranger with fewer rights. Effects
 * arrive asynchronously, so a test waits for a condition; to prove that something does not happen,
 * it waits for a later event or a fixed time. The bridge object, the session and webview::policy()
 * are shared by the widgets, so a test sets them up before the script that uses them. A SignalLog
 * is usually started after open(), because loading emits signals too.
 */
#include "WebTest.h"

#include "pages/web/MgrMiniBlink.h"
#include "pages/web/WgtMiniBlinkPlus.h"
#include "pages/web/WgtQuorvaleHome.h"
#include "widgets/notices/QvWgtWaiting.h"
#include "widgets/tests/FileDialogs.h"

#include <Brannock/QvCityConfig.h>
#include <PlatformOs/Folders.h>
#include <PlatformWebView/Engine.h>
#include <PlatformWebView/EngineBinding.h>
#include <Testbed/ReservedPort.h>

#include <QApplication>
#include <QCheckBox>
#include <QClipboard>
#include <QDialog>
#include <QLabel>
#include <QPushButton>
#include <QTemporaryDir>
#include <QTimer>

namespace {

// The test framework builds a new fixture for each test, so no test inherits another's page
// widget.
class Bridge : public WebTest
{
protected:
    // Loads an address as the client does and returns once the view is shown. The spy exists
    // before loadUrl, so the signal cannot be missed. A failed ASSERT leaves only this helper, and
    // the test that called it runs on.
    void open(const QString &url)
    {
        page.show();
        QSignalSpy shown(&page, &WgtMiniBlinkPlus::signalShowWindow);
        page.loadUrl(url, true);
        // No event has been processed since loadUrl, so the view must have been hidden by the call
        // itself, also when an earlier page was visible.
        EXPECT_FALSE(viewIn(page)->isVisible());
        ASSERT_TRUE(waitFor([&] { return !shown.isEmpty(); }));
        EXPECT_TRUE(viewIn(page)->isVisible());
    }

    // Clicks into the page's upper left corner until that has the effect: the first frame may not have been drawn.
    bool clickUntil(const std::function<bool()> &isDone)
    {
        // Each round clicks once and then allows 100 ms for the effect. A slow effect can
        // therefore follow several clicks, and callers must not count on exactly one.
        return waitFor([&] {
            QWidget *view = viewIn(page);
            // The mouse event has to go to the child widget that lies at this point, in that
            // child's own coordinates. If the child starts at (0, 10), the point (40, 50) becomes
            // (40, 40).
            QWidget *target = view->childAt(40, 50);
            QTest::mouseClick(target, Qt::LeftButton, {}, target->mapFrom(view, QPoint(40, 50)));
            return QTest::qWaitFor(isDone, 100);
        });
    }

    WgtMiniBlinkPlus page;
};

// The engine creates a download's file a moment after it asks for the path, and deletes it a moment after a failure.
bool hasFiles(const QTemporaryDir &folder)
{
    return !QDir(folder.path()).isEmpty(QDir::Files);
}

// Formats in the machine's time zone, so the expected texts hold wherever the test runs.
QString local(qint64 seconds)
{
    return QDateTime::fromSecsSinceEpoch(seconds).toString("yyyy-MM-dd HH:mm:ss");
}

} // namespace

TEST_F(Bridge, EveryFunctionHasItsEffect)
{
    const QString start = local(1700000000), end = local(1700000020);
    // The order of the cases matters: the second ReLogin emits nothing because it follows the
    // first too closely, and CloseDialog comes last because it hides the view. Times show the
    // conversions: 1700000000000 in milliseconds and 1700000000.9 in seconds both give the same
    // start, and a single AI event gets an end 20 seconds after its time.
    const struct
    {
        // Written without the prefix QtBridge_, which the loop adds.
        QString call;
        // The signals with their arguments, as SignalLog writes them. Empty means that the call
        // must emit none.
        QString emitted;
        // What a function answers when it has no value to return, so most cases leave it out.
        QString result = "0";
    } cases[] = {
        {"LoginResultCallBack('好')", "signalBmsLoginSuccess(好)"},
        {"LoginDataCallBack()", "", JsonObjectToString(JsBridgeInst()->loginData, QJsonDocument::Compact)},
        {R"(PopupCallBack('"A1"', 'ignored'))", "signalPopupMsg(A1|告警设置)"},
        {"PopupCallBack('x')", "signalPopupMsg(|告警设置)"},
        {"OpenPage({url: 'https://a/'})", "signalOpenURL(https://a/)"},
        {"OpenPage('{')", ""},
        {"ReLogin()", "signalReLogin()"},
        {"ReLogin()", ""},
        {"EventListPlayVideoCallBack({a: {start_time: 1700000000000, end_time: 1700000020000}, deviceId: 'A1', "
         "event_type: 65})",
         "signalEventListPlay(" + start + '|' + end + "|A1|||65)"},
        {"EventListPlayVideoCallBack('{}')", "signalEventListPlay(|||||0)"},
        {"EventSinglePlayVideoCallBack({time: 1, deviceId: 'A1'})", ""},
        {"EventSinglePlayVideoCallBackAi({time: '1700000000000', deviceId: 'A1', orgId: '7'})",
         "signalEventListPlayAi(" + start + '|' + end + "|A1|7|65)"},
        {"AiAlertPlayVideoCallBack({startTime: 1700000000.9, endTime: 1700000020, eventType: 3.5})",
         "signalAiAlertPlay(" + start + '|' + end + "|3|0)"},
        {"AiAlertPlayVideoCallBack({startTime: 0, endTime: 5})", "signalAiAlertPlay(||0|1)"},
        {R"(Download('"https://a/b"', 'c.pdf'))", "signalDownLoadFile(https://a/b|c.pdf)"},
        {R"(Download('"https://a/b"'))", "signalDownLoadFile(https://a/b|)"},
        {"LoadFinish()", "signalLoadFinish(view)"},
        {"PlayVideo({id: 'A1'})", "signalWebPlayVideo({id:A1})"},
        {R"(PlayLiveVideo('"A1"'))", "signalWebPlayLiveVideo(A1)"},
        {R"(PlayCardVideo('"A1"'))", "signalWebPlayCarVideo(A1)"},
        {"StopVideo()", "signalWebStopVideo()"},
        {"MoveVideoWnd({x: 1})", R"(signalWebMoveVideoWnd({"x":1}))"},
        {"ShowVideoWnd()", "signalWebShowVideoWnd()"},
        {"HideVideoWnd()", "signalWebHideVideoWnd()"},
        {"ShowFullScreen()", "signalShowFullScreen()"},
        {"FullScreen()", "signalShowFullScreen()"},
        {"ShowNormal()", "signalShowNormal()"},
        {"EditFaceInfo('f')", "signalEditFaceInfo(f)"},
        {"AddFaceInfo('f')", "signalEditFaceInfo()"},
        {R"(UpdatePage({action: 'ChangeOrgName', params: '{"storeId": "1", "storeName": "店"}'}))",
         "signalChangeOrgName(1|店)"},
        {R"(UpdatePage({action: 'DeleteOrg', params: '{"storeId": "1"}'}))", "signalDeleteOrg(1)"},
        {"UpdatePage({action: 'deleteOrg'})", ""},
        {"FocusMainWnd()", "signalFocusMainWnd()"},
        {"GetTimezone()", "", CurAddDeviceCityValue()},
        {"IsConnectToInternet()", "", "1"},
        {"ShowNetworkNotConnectTip()", "signalShowNetworkNotConnectTip()"},
        {"LogInfo('a')", ""},
        {"LogWarn('a')", ""},
        {"LogError('a')", ""},
        {"CoordinatePicker('1,2')", "signalCoordinatePicker(1,2)"},
        {"PlayVideoFormMap({deviceId: 'A1'})", "signalPlayVideoFormMap(A1)"},
        {"GetTreeNodeChildren({storeId: '5'})", "signalJsReflushNodeChildren(5)"},
        {"GetTreeNodeDeviceList()", ""},
        {"RunBackgroundTask({id: '1'})", ""},
        {"CloseBackgroundTaskWnd({id: '1'})", ""},
        {"DetailInfo({deviceId: 'A1'})", "signalAlarmDetailInfo(A1)"},
        {"DetailInfo({deviceId: [1]})", "signalAlarmDetailInfo()"},
        {R"(GetDeviceList('"111"'))", "signalGetDeviceList(111)"},
        {"PopupCallBackSubscribe({deviceId: 12, deviceName: 'n'})", "signalAlarmSubscribeMsg(12|n|-1)"},
        {"PopupCallBackSubscribe({deviceId: '12'})", "signalAlarmSubscribeMsg(0||-1)"},
        {"OpenWebWidget({url: 'u', width: 3, height: 4, webType: 't'})", "signalOpenWebWidget(u|3|4|t)"},
        {"OpenUrlInNewTab({url: 'u'})", R"(signalOpenNewTab({"url":"u"}))"},
        {"GetClientInfoData({params: []})", R"(signalGetClientInfoData({"params":[]}))", "{}"},
        {"CloseDialog()", "signalCloseWidget(view)"},
    };
    open(site.add());
    // Started after the page has loaded, or the signals of loading would be counted for the first
    // case.
    SignalLog log(JsBridgeInst());
    QSet<QString> called;
    for (const auto &test : cases) {
        EXPECT_EQ(evaluate(page, "QtBridge_" + test.call), test.result) << test.call.toStdString();
        EXPECT_EQ(log.take(), test.emitted) << test.call.toStdString();
        // A set, so a function with several cases counts once: both DetailInfo calls add the one
        // name QtBridge_DetailInfo.
        called << "QtBridge_" + test.call.section('(', 0, 0);
    }
    EXPECT_EQ(evaluate(page, "ShowBackgroundTaskWnd({id: '1'})"), "0");
    // 44 prefixed names and ShowBackgroundTaskWnd, which has no prefix. The next check counts what
    // the page really offers, so a new prefixed function fails here until the number is raised and
    // a case is added.
    EXPECT_EQ(called.size() + 1, 45);
    EXPECT_EQ(evaluate(page, "Object.keys(window).filter(name => name.startsWith('QtBridge_')).length"), "44");
    EXPECT_FALSE(viewIn(page)->isVisible()) << "the page has closed itself";
    EXPECT_TRUE(evaluate(page, "navigator.userAgent").endsWith(" Dorvik_PC@2.2.4.0"));

    // The last sign-out now lies an hour in the future. A plain check of the time passed would
    // block ReLogin for that hour, but it must emit at once.
    JsBridgeInst()->reLoginTime += 3600; // the clock is set back
    evaluate(page, "QtBridge_ReLogin()");
    EXPECT_EQ(log.take(), "signalReLogin()");
}

// A page that asks to sign in again may merely hold an old token. Then the client loads it again
// with the current one, and only a page that already has the current token causes a sign-out.
TEST_F(Bridge, GivesAPageTheNewTokensInsteadOfSigningOut)
{
    JxHttpData *const session = JxHttpData::Instance();
    const struct
    {
        const char *query; // %1 is the token
        // A reference into the session, so after keepToken the same expression gives the new token
        // and urlWith(token) the new address.
        SharedText &token;
    } cases[] = {{"?bmsToken=%1&org_type=1", session->m_orgToken},
                 {"?a=1#/login?token=%1", session->m_orgToken},
                 {"?token=%1", session->m_authorizationToken},
                 {"", session->m_orgToken}}; // this page has asked the client for it
    int tokenCount = 0;
    for (const auto &[query, token] : cases) {
        SCOPED_TRACE(query);
        // Encodes the token for the address: token/3= becomes token%2F3%3D. The last case has no
        // %1 and keeps its address.
        const auto urlWith = [url = site.add() + query](QString token) {
            return url.contains("%1") ? url.arg(QString(QUrl::toPercentEncoding(token))) : url;
        };
        open(urlWith(token));
        // A variable of the document disappears with it. That proves the reload even in the last
        // case, where the address stays the same.
        evaluate(page, "isFormerDocument = true");
        // Two renewals leave the page two tokens behind, so it is not enough for the client to
        // recognise the token just before the current one.
        for (int renewal = 0; renewal < 2; ++renewal)
            ASSERT_TRUE(session->keepToken(token, QString("token/%1=").arg(++tokenCount), RequestGuard()));
        SignalLog log(JsBridgeInst());
        // The second call comes from the old document before the reload. It must not sign the user
        // out either.
        evaluate(page, "QtBridge_ReLogin(), QtBridge_ReLogin()");
        EXPECT_TRUE(becomesTrue(page, "!window.isFormerDocument && location.href === '" + urlWith(token) + "'"));
        EXPECT_FALSE(log.take().contains("signalReLogin"));
        // Lifts the minimum time between two sign-outs. The page now has the current token, so a
        // new token cannot help and the signal must come.
        JsBridgeInst()->reLoginTime = 0;
        evaluate(page, "QtBridge_ReLogin()");
        EXPECT_TRUE(log.take().contains("signalReLogin"));
    }
}

TEST_F(Bridge, SurvivesMalformedArguments)
{
    open(site.add());
    // Each value goes in as first and second argument of each function: wrong types, broken JSON,
    // half a surrogate pair, numbers beyond the integer types and a very long text. The prompt
    // calls then use the bridge's message form directly, with unknown names and text that is not
    // JSON. The last expression must still answer 1, which shows that page and client are both
    // working.
    EXPECT_EQ(evaluate(page, R"(
        const values = [undefined, null, '', '"', '[', '[1]', '\0\ud800', 1e308, 'x'.repeat(200000),
            {time: 1e308, startTime: -1e308, endTime: 1e308, eventType: 1e308, action: 'DeleteOrg', params: {}, url: 5},
            '"start_time":99999999999999999999999,"event_type":99999999999999999999999'];
        for (const name of Object.keys(window).filter(name => name.startsWith('QtBridge_')))
            values.forEach(value => window[name](value, value));
        for (const name of ['', 'unknown', 'QtBridge_Download', '-message'])
            prompt('dorvik-native-call:' + name, '{not json');
        QtBridge_IsConnectToInternet())"),
              "1");
}

TEST_F(Bridge, ServesTrustedPagesAndLetsOthersChangeOnlyTheirOwnWindow)
{
    WgtQuorvaleHome home;
    Site foreign;
    // Joins the answers of all prefixed functions into one text. 44 refusals give 44 zeros, and a
    // single real answer, such as the 1 of IsConnectToInternet, breaks the comparison.
    const QString callAll = "Object.keys(window).filter(name => name.startsWith('QtBridge_'))"
                            ".map(name => window[name]('{}', '{}')).join('')";
    const QString nothing(44, '0');
    // The frame makes the calls itself and posts the answers to its parent, since the test's
    // scripts run in the outer page.
    const QString frame = foreign.add("parent.postMessage(" + callAll + ", '*')");
    const QString partner = foreign.add();
    open(site.add("onmessage = event => window.loot = event.data"));
    // The counterpart to the refusals below: the service's own page does receive the token.
    EXPECT_TRUE(evaluate(page, "QtBridge_GetClientInfoData({params: ['token']})").contains(token()));

    SignalLog log(JsBridgeInst());
    evaluate(page, "document.body.append(Object.assign(document.createElement('iframe'), {src: '" + frame + "'}))");
    EXPECT_TRUE(becomesTrue(page, "'loot' in window"));
    EXPECT_EQ(evaluate(page, "loot"), nothing);
    EXPECT_EQ(log.take(), "");

    // Here the page leaves for the partner by itself. The partner gets nothing at all, whereas
    // after open(partner) below it may at least close its window and report that it has loaded.
    evaluate(page, "location = '" + partner + "'");
    ASSERT_TRUE(loads(page, partner));
    log.take(); // the page is ready
    EXPECT_EQ(evaluate(page, callAll), nothing) << "the client has not loaded this page";
    EXPECT_EQ(log.take(), "");

    open(partner);
    log.take();
    EXPECT_EQ(evaluate(page, callAll), nothing);
    EXPECT_EQ(log.take(), "signalCloseWidget(view) signalLoadFinish(view)") << "to fill the screen, it needs a click";

    // The reverse nesting: the frame belongs to the service, but the page around it does not, and
    // the outer page decides.
    evaluate(page, "onmessage = event => window.loot = event.data; document.body.append(Object.assign("
                   "document.createElement('iframe'), {src: '" +
                       site.add("parent.postMessage(" + callAll + ", '*')") + "'}))");
    EXPECT_TRUE(becomesTrue(page, "'loot' in window"));
    EXPECT_EQ(evaluate(page, "loot"), nothing) << "a partner's page with a frame of the service's own";
    EXPECT_EQ(log.take(), "");

    // Signing out must also empty the data that the bridge keeps for pages.
    core->RequestLogout(false);
    EXPECT_TRUE(JsBridgeInst()->loginData.isEmpty() && JsBridgeInst()->clientInfoData.isEmpty());
}

TEST_F(Bridge, AsksOneQuestionAtATimeAndCanBeSilenced)
{
    QStringList questions;
    // Plays the operator. A modal dialog runs its own event loop, in which this timer still fires,
    // so it can answer while the script waits.
    QTimer operatorTimer;
    QObject::connect(&operatorTimer, &QTimer::timeout, [&] {
        auto *question = qobject_cast<QDialog *>(QApplication::activeModalWidget());
        if (!question)
            return;
        auto *silence = question->findChild<QCheckBox *>("silence");
        // An exclamation mark records that the dialog offered the box for silencing the page.
        questions << question->findChild<QLabel *>("message")->text() + (silence->isVisible() ? "!" : "");
        silence->setChecked(silence->isVisible());
        question->accept();
    });
    operatorTimer.start(10);
    open(site.add());
    // The first question comes without the box, the second with it, and there it is ticked. From
    // then on confirm has to answer false, or the while loop would never end, and none of the 1000
    // alerts may appear.
    viewIn(page)->runScript("answer = prompt('a', 'b'); while (confirm('c')); for (let i = 0; i < 1000; ++i) alert(i); "
                            "done = true");
    EXPECT_TRUE(becomesTrue(page, "window.done"));
    EXPECT_EQ(evaluate(page, "answer"), "b");
    EXPECT_EQ(questions, (QStringList{"a", "c!"}));
}

TEST_F(Bridge, PagesShareTheirStorageUntilTheSessionEnds)
{
    const QString read = "document.cookie + localStorage.a";
    open(site.add("document.cookie = 'c=1; max-age=9999'; localStorage.a = 2"));
    WgtMiniBlinkPlus other;
    const QString url = site.add();
    const auto reload = [&] {
        other.show();
        other.loadUrl(url, true);
        ASSERT_TRUE(loads(other, url));
    };
    reload();
    // The cookie text c=1 followed by the stored 2.
    EXPECT_EQ(evaluate(other, read), "c=12");
    webview::forgetSession();
    reload();
    // Both values were meant to outlast the page, the cookie by its max-age. With both gone, an
    // empty text joined to undefined gives the word undefined.
    EXPECT_EQ(evaluate(other, read), "undefined");
}

TEST_F(Bridge, PartnersPagesOpenLinksAndSaveFilesOnlyOnAClick)
{
    const QTemporaryDir folder;
    QStringList links, fileNames;
    QList<bool> reports;
    bool isRefusing = false;
    webview::policy().openLink = [&](const QString &url) { links << url; };
    // Records the question and answers it. An empty path stands for an operator who refuses.
    webview::policy().chooseSavePath = [&](const QString &name) {
        fileNames << name;
        return isRefusing ? QString() : folder.filePath(name);
    };
    webview::policy().reportDownload = [&](bool isSuccess) { reports << isSuccess; };
    // The large link without a margin lies under the point that clickUntil clicks. save() starts a
    // download from a script, without any click of the operator.
    const QString script = R"(
        document.body.innerHTML = '<a target=_blank href="https://guide.example/a?b" style="font-size: 90px">link</a>';
        document.body.style.margin = 0;
        save = name => Object.assign(document.createElement('a'),
            {download: name, href: URL.createObjectURL(new Blob(['1,2']))}).click();)";

    Site partner;
    open(partner.add(script));
    evaluate(page, "save('early.csv'); open('https://guide.example/'); document.querySelector('a').click()");
    // Nothing is expected, so there is no condition to wait for, only time in which a link or a
    // question could still turn up.
    QTest::qWait(300);
    EXPECT_EQ(links + fileNames, QStringList());
    ASSERT_TRUE(clickUntil([&] { return !links.isEmpty(); }));
    EXPECT_EQ(links.first(), "https://guide.example/a?b");
    evaluate(page, "save('list.csv')");
    // A report for each question means that the download has ended, so the file can be read. The
    // click on the link has also allowed this one save.
    ASSERT_TRUE(waitFor([&] { return fileNames.contains("list.csv") && reports.size() == fileNames.size(); }));
    EXPECT_TRUE(reports.last());
    std::string saved;
    EXPECT_TRUE(os::readFile(folder.filePath("list.csv").toStdString(), saved));
    EXPECT_EQ(saved, "1,2");

    // One click now tries to open nine addresses, and only the first, ending in 0, may go through.
    evaluate(page, "document.querySelector('a').onclick = event => { event.preventDefault();"
                   "for (let i = 0; i < 9; ++i) open('https://guide.example/' + i); }");
    links.clear();
    ASSERT_TRUE(clickUntil([&] { return !links.isEmpty(); }));

    isRefusing = true;
    // Five saves after one click must lead to one question. The refusal uses up the click, so the
    // other four are dropped.
    evaluate(page, "for (let i = 0; i < 5; ++i) save('refused.csv')");
    ASSERT_TRUE(waitFor([&] { return fileNames.last() == "refused.csv"; }));
    QTest::qWait(100);
    // clickUntil may have clicked more than once, which repeats the address ending in 0. A second
    // address from the same click would remain and fail the check.
    links.removeDuplicates();
    EXPECT_EQ(links, QStringList{"https://guide.example/0"}) << "one for each click";

    // The service's own page may ask without a click. Its question comes after the refused ones,
    // so the count below is final.
    open(site.add(script));
    evaluate(page, "save('trusted.csv')");
    ASSERT_TRUE(waitFor([&] { return fileNames.last() == "trusted.csv"; }));
    EXPECT_EQ(fileNames.count("refused.csv"), 1);
}

TEST_F(Bridge, UploadsFilesFromADialogThatLeavesAlarmsUsable)
{
    const QTemporaryDir folder;
    const std::string file = folder.filePath("shop.csv").toStdString();
    ASSERT_TRUE(os::replaceFile(file, "1,2"));
    // Stands for an alarm window that must still take clicks while the file dialog is open.
    QPushButton alarm;
    alarm.show();
    FileDialogs dialogs;
    QStringList filters;
    dialogs.beforeAnswer = [&] {
        filters = static_cast<QFileDialog *>(QApplication::activeModalWidget())->nameFilters();
        // Clicks the window and not the widget, so that the event passes Qt's check for modal
        // dialogs. A dialog that blocks the whole application would swallow it.
        QTest::mouseClick(alarm.windowHandle(), Qt::LeftButton, {}, alarm.rect().center());
    };
    const QSignalSpy clicks(&alarm, &QPushButton::clicked);
    // The input fills the page, so clickUntil hits it.
    open(site.add("document.body.innerHTML = '<input id=files type=file accept=\".csv,image/png\" "
                  "style=\"position: fixed; inset: 0; width: 100%; height: 100%\">'"));
    const auto chosen = [&] { return evaluate(page, "files.files[0]?.name"); };
    EXPECT_TRUE(clickUntil([&] { return !dialogs.proposedNames.isEmpty(); }));
    // The dialogs have had no file to choose so far, so the page must not see one.
    EXPECT_EQ(chosen(), "");
    EXPECT_GT(clicks.size(), 0);
    // The accept list becomes a single filter: the MIME type is turned into the pattern *.png, and
    // the extension into *.csv.
    EXPECT_EQ(filters.value(0), "image/png, .csv (*.png *.csv)");

    dialogs.files = QStringList{QString::fromStdString(file)};
    EXPECT_TRUE(clickUntil([&] { return chosen() == "shop.csv"; }));
}

TEST_F(Bridge, AFrameOfAnotherSiteCannotKeepTheOperatorInFileDialogs)
{
    QStringList fileNames;
    webview::policy().chooseSavePath = [&](const QString &name) {
        fileNames << name;
        return QString();
    };
    const QString save = "save = name => Object.assign(document.createElement('a'),"
                         "{download: name, href: URL.createObjectURL(new Blob(['1,2']))}).click();";
    Site foreign;
    // The frame tries to save every 20 ms and tells its parent each time, so the test can count
    // the tries although none leads to a dialog.
    const QString frame = foreign.add(save + "setInterval(() => { save('foreign'); parent.postMessage(0, '*') }, 20)");
    const QString showFrame = "saved = 0; onmessage = () => ++saved; document.body.append("
                              "Object.assign(document.createElement('iframe'), {src: '" +
                              frame + "'}))";
    // Counts from zero until more than ten further tries have been made. Only then does an
    // unchanged list of names prove that they were ignored.
    const auto waitForFrame = [&] {
        evaluate(page, "saved = 0");
        EXPECT_TRUE(becomesTrue(page, "saved > 10"));
    };

    open(site.add(save + showFrame));
    waitForFrame();
    EXPECT_EQ(fileNames, QStringList());
    // The page itself may ask once without a click. Its question must not open the way for the
    // frame, which the next wait checks.
    evaluate(page, "save('own')");
    EXPECT_TRUE(waitFor([&] { return fileNames == QStringList{"own"}; }));
    waitForFrame();
    EXPECT_EQ(fileNames, QStringList{"own"});

    for (int refusals = 1; refusals <= 2; ++refusals) {
        QWidget *const target = viewIn(page)->childAt(5, 5);
        EXPECT_TRUE(waitFor([&] {
            // Clicks only while no new question has come, because a further click would earn
            // another question.
            if (fileNames.size() == refusals)
                QTest::mouseClick(target, Qt::LeftButton, {}, {5, 5});
            return fileNames.size() > refusals;
        }));
        waitForFrame();
        // The list starts with the page's own question. The first round makes it two and the
        // second three, however often the frame tries.
        EXPECT_EQ(fileNames.size(), refusals + 1) << "one for each click";
    }
}

TEST_F(Bridge, AFrameOfAnotherSiteCannotFillTheScreen)
{
    // The message is sent whether or not the request succeeds, so the test knows that the click
    // has reached the frame.
    const QString fill = "document.documentElement.onclick = () => { document.documentElement.requestFullscreen();"
                         "parent.postMessage(0, '*') };";
    const QString watch = "onmessage = () => window.isClicked = true;";
    Site foreign;
    // The same script runs in both frames, and both have allow=fullscreen. A difference in the
    // result can therefore come only from the client's own rule.
    for (const QString &frame : {foreign.add(fill), site.add(fill)}) {
        open(site.add(watch + "document.body.innerHTML = '<iframe allow=fullscreen src=\"" + frame +
                      "\" style=\"position: fixed; inset: 0; width: 100%; height: 100%\">'"));
        QSignalSpy changes(viewIn(page), &webview::View::fullScreenChanged);
        EXPECT_TRUE(clickUntil([&] { return evaluate(page, "window.isClicked") == "true"; }));
        QTest::qWait(300);
        // The change must be missing for the foreign frame and present for the service's. The
        // second half shows that the request works at all.
        EXPECT_EQ(changes.isEmpty(), !frame.startsWith(site.origin()));
    }
}

TEST_F(Bridge, OnlyTheServicesPagesReplaceTheClipboardAndOnlyAfterAClick)
{
    QClipboard *const clipboard = QApplication::clipboard();
    const QString script = R"(
        copy = () => {
            const field = document.body.appendChild(document.createElement('textarea'));
            field.value = 'copied';
            field.select();
            const isCopied = document.execCommand('copy');
            field.remove();
            return isCopied;
        };
        document.documentElement.onclick = () => { window.isClicked = true; copy(); };)";
    Site foreign;
    for (const bool isOwn : {true, false}) {
        clipboard->setText("secret");
        open((isOwn ? site : foreign).add(script));
        // Without a click the copy must fail for the service's own page too.
        EXPECT_EQ(evaluate(page, "copy()"), "false");
        EXPECT_EQ(clipboard->text(), "secret");
        // The handler sets the mark before it copies, so the mark proves the click and not the
        // copy.
        EXPECT_TRUE(clickUntil([&] { return evaluate(page, "window.isClicked") == "true"; }));
        if (isOwn)
            EXPECT_TRUE(waitFor([&] { return clipboard->text() == "copied"; }));
        else
            EXPECT_EQ(clipboard->text(), "secret");
    }
}

TEST_F(Bridge, PagesCopyTextAndAreToldThatTheyMayNotHaveMore)
{
    QClipboard *const clipboard = QApplication::clipboard();
    clipboard->setText("secret");
    open(site.add("document.documentElement.onclick = () => navigator.clipboard.writeText('copied')"));
    // Reading is refused even to the service's page. The promise has to be rejected, since a page
    // left without an answer would wait for ever.
    evaluate(page, "navigator.clipboard.readText().catch(() => window.isUnreadable = true)");
    EXPECT_TRUE(becomesTrue(page, "window.isUnreadable"));
    EXPECT_TRUE(clickUntil([&] { return clipboard->text() == "copied"; }));

    evaluate(page, "navigator.geolocation.getCurrentPosition(() => {}, error => window.refusal = error.code)");
    // Code 1 is the standard's "permission denied".
    EXPECT_TRUE(becomesTrue(page, "window.refusal === 1"));
}

TEST_F(Bridge, ReportsADownloadThatTheNetworkOrTheSessionsEndHasInterrupted)
{
    const QString file = site.add(), start = site.add();
    // The first round lets the server break off the transfer, the second ends the session while it
    // is still running. Both must give one report of failure and leave no file.
    for (const bool isSessionEnding : {false, true}) {
        const QTemporaryDir folder;
        QList<bool> reports;
        webview::policy().chooseSavePath = [&](const QString &name) { return folder.filePath(name); };
        webview::policy().reportDownload = [&](bool isSuccess) { reports << isSuccess; };
        // Without this, the second round would get the start page as a download as well.
        site.headers.clear();
        open(start);
        // Promises more bytes than the server sends. If it then closes the connection, the
        // download fails; if it stays open, the download hangs until the session ends.
        site.headers = "Content-Disposition: attachment; filename=list.csv\r\nContent-Length: 1000000\r\n";
        site.staysOpen = isSessionEnding;
        evaluate(page, "location = '" + file + "'");
        // A broken transfer reports by itself. A hanging one does not, so there the file in the
        // folder shows that it has begun.
        ASSERT_TRUE(waitFor([&] { return isSessionEnding ? hasFiles(folder) : !reports.isEmpty(); }));
        page.loadUrl("about:blank", true);
        webview::forgetSession();
        // Carries out pending deleteLater calls now, so that anything they report is in the list
        // before it is compared.
        QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        EXPECT_EQ(reports, QList<bool>{false});
        EXPECT_TRUE(waitFor([&] { return !hasFiles(folder); }));
    }
}

TEST_F(Bridge, TheOperatorCanCancelADownload)
{
    const QTemporaryDir folder;
    QStringList shown;
    std::function<void()> cancel;
    QList<bool> reports;
    webview::policy().chooseSavePath = [&](const QString &name) { return folder.filePath(name); };
    webview::policy().showDownload = [&](const QString &name, const std::function<void()> &onCancel) {
        shown << name;
        cancel = onCancel;
        // The client gets this function back and calls it when the display of the download has to
        // go.
        return [&] { shown.clear(); };
    };
    webview::policy().reportDownload = [&](bool isSuccess) { reports << isSuccess; };
    const QString file = site.add();
    open(site.add());
    site.headers = "Content-Disposition: attachment; filename=list.csv\r\nContent-Length: 1000000\r\n";
    site.staysOpen = true;
    evaluate(page, "location = '" + file + "'");
    ASSERT_TRUE(waitFor([&] { return hasFiles(folder); }));
    EXPECT_EQ(shown, QStringList{"list.csv"});
    cancel();
    EXPECT_TRUE(waitFor([&] { return shown.isEmpty() && !hasFiles(folder); }));
    // The operator's own cancelling is not a failure and is not reported. The check comes after
    // the file has gone, when the download is over.
    EXPECT_EQ(reports, QList<bool>());
}

TEST_F(Bridge, LoadsAPageThatHasFailedAgainWhenItIsShownAgain)
{
    const QString url = site.add();
    // Read before the site closes. It has to return on the same port, because url contains it.
    const quint16 port = site.serverPort();
    QSignalSpy ended(static_cast<webview::View *>(page.getWebView()), &webview::View::loadFinished);
    const auto isLoaded = [&] {
        EXPECT_TRUE(waitFor([&] { return !ended.isEmpty(); }));
        // Takes the oldest result out of the list, so each call judges one load.
        return !ended.isEmpty() && ended.takeFirst()[0].toBool();
    };
    const auto showAgain = [&] {
        page.hide();
        page.show();
    };
    page.show();
    site.close();
    const testbed::ReservedPort reserved(port);
    page.loadUrl(url, true);
    // First failure: nobody listens on the port. The second is an answer with an error status,
    // which must count as failed too, or showing the page again would not repeat the load.
    EXPECT_FALSE(isLoaded());
    site.status = "502 Bad Gateway";
    ASSERT_TRUE(site.listen(QHostAddress::LocalHost, port));
    showAgain();
    EXPECT_FALSE(isLoaded());
    site.status = "200 OK";
    showAgain();
    EXPECT_TRUE(isLoaded());
    EXPECT_TRUE(viewIn(page)->isVisible());

    // What the operator has done in the page stays, also after a download.
    evaluate(page, "window.text = 'typed'");
    site.headers = "Content-Disposition: attachment\r\n";
    // The same address now arrives as a download. The load ends with false, but the old page stays
    // in place, so showing it again must not replace it.
    evaluate(page, "location = '" + url + "'");
    EXPECT_FALSE(isLoaded());
    showAgain();
    QTest::qWait(100);
    EXPECT_EQ(evaluate(page, "window.text"), "typed");
}

TEST_F(Bridge, AsksAgainForAPageThatHasNotComeInTime)
{
    const char *const path = "pc/homepage/ai-event-list";
    service.addFault(path, {testbed::Fault::Slow, 60000});
    page.show();
    page.loadUrl(serviceUrl(QString("/") + path), false);
    // The waiting panel is a window of its own and no child of the page, so it is looked up among
    // the top-level windows.
    const QWidgetList windows = QApplication::topLevelWidgets();
    const auto panel = std::find_if(windows.begin(), windows.end(), [](const QWidget *window) {
        return window->objectName() == "QvWgtWaiting" && window->isVisible();
    });
    ASSERT_NE(panel, windows.end());
    ASSERT_TRUE(waitFor([&] { return requestCount(path) == 1; }));

    static_cast<QvWgtWaiting *>(*panel)->slotTimeout();
    auto *const loadTimer = viewIn(page)->findChild<QTimer *>();
    // Makes the running timer fire on the next turn of the event loop, which spares the test the
    // real waiting time. Once it is inactive, the load counts as late.
    loadTimer->setInterval(0);
    ASSERT_TRUE(waitFor([&] { return !loadTimer->isActive(); }));
    EXPECT_FALSE((*panel)->isVisible());
    // Showing the page again must send a new request. The panel returns and stays until the
    // content is there.
    page.hide();
    page.show();
    EXPECT_TRUE((*panel)->isVisible());
    EXPECT_TRUE(shows(page, "aiEvents"));
    EXPECT_TRUE(waitFor([&] { return !(*panel)->isVisible(); }));
}

TEST_F(Bridge, KeepsAPageThatHasComeLateWhileAnImageOfItIsMissing)
{
    // Creates the view before the first load, so that its timer can be changed before it starts.
    page.getWebView();
    // With no time allowed, the load is late at once, although the page itself arrives. Showing it
    // again must not load it anew, or the typed text would be lost.
    viewIn(page)->findChild<QTimer *>()->setInterval(0);
    open(site.add("new Image().src = '/missing'"));
    evaluate(page, "window.text = 'typed'");
    page.hide();
    page.show();
    // Gives a reload, if one were wrongly started, the chance to begin before the text is read.
    QCoreApplication::processEvents();
    EXPECT_EQ(evaluate(page, "window.text"), "typed");
}

TEST_F(Bridge, ReplacesAPageThatHangsHasCrashedOrShowsADialog)
{
    QSignalSpy began(JsBridgeInst(), &Quenby::signalFocusMainWnd);
    page.show();
    // Calls the bridge and then loops for ever. The signal tells the test that the script is
    // running, so the next open() really replaces a page that hangs.
    page.loadUrl(site.add("QtBridge_FocusMainWnd(); for (;;);"), true);
    ASSERT_TRUE(waitFor([&] { return !began.isEmpty(); }));
    const QString healthy = site.add();
    open(healthy);

    killRenderer(page);
    auto *notice = page.findChild<QLabel *>("webNotice");
    ASSERT_TRUE(waitFor([&] { return notice->isVisible(); }));
    // Does what a click on the notice's link does. The address has to be remembered, since the
    // crashed page can no longer supply it.
    emit notice->linkActivated("reload");
    ASSERT_TRUE(loads(page, healthy));

    // The page is replaced from inside its dialog's event loop, as at a kick-out.
    QTimer kickOut;
    QObject::connect(&kickOut, &QTimer::timeout, [&] {
        if (QApplication::activeModalWidget()) {
            kickOut.stop();
            // Called while the first alert is still open. The page must go without the second
            // alert holding it up.
            page.loadUrl(healthy + "?again", true);
        }
    });
    kickOut.start(10);
    viewIn(page)->runScript("alert('a'); alert('b')");
    EXPECT_TRUE(waitFor([&] { return !kickOut.isActive(); }));
    EXPECT_TRUE(loads(page, healthy + "?again"));
}

TEST_F(Bridge, ShowsOnlyTheWindowThatHasLoadedAndNeverABlankOne)
{
    WgtMiniBlinkPlus other;
    other.show();
    other.loadUrl("about:blank", true);
    QSignalSpy otherShown(&other, &WgtMiniBlinkPlus::signalShowWindow);
    open(site.add());
    // Reports a finished load in the name of the other view. Its page is blank, so even a signal
    // meant for it must not show it.
    emit JsBridgeInst()->signalLoadFinish(other.getWebView());
    EXPECT_TRUE(otherShown.isEmpty());
    EXPECT_FALSE(viewIn(other)->isVisible());

    page.resize(300, 200);
    EXPECT_TRUE(waitFor([&] { return viewIn(page)->size() == QSize(300, 200); }));
}

TEST_F(Bridge, BuildsScriptsThatDeliverTheirInputUnchanged)
{
    // Both functions return their argument as JSON, wrapped in an array so that a plain text also
    // makes a complete document.
    open(site.add("QtBridge_Call_SendAlertMessage = QtBridge_Call_setDeviceList = value => JSON.stringify([value])"));
    const auto received = [&](const std::string &script) {
        return QJsonDocument::fromJson(webEngine().jsToString(nullptr, page.runJS(script))).array().at(0);
    };
    // Quotes, a backslash, line ends and the two Unicode line separators could each end a script's
    // string early, and the tail would then run as code. The text has to come back character for
    // character.
    const QString message = "it's \\ \"好\"\r\n\u2028\u2029');alert(1)//";
    std::string script;
    Quenby::QtBridge_Call_SendAlertMessage(message.toStdString(), script);
    EXPECT_EQ(received(script).toString(), message);

    JsBridgeInst()->QtBridge_setDeviceList("{\"a\": \"\u2028\"}", script);
    EXPECT_EQ(received(script)["a"].toString(), "\u2028");
    // Text that is not one JSON value gives an empty script. The case 1,2 becomes valid once it
    // stands in brackets, so the input must be checked by itself.
    for (const char *notJson : {"alert(1)", "", "1],[2", "1,2"}) {
        JsBridgeInst()->QtBridge_setDeviceList(notJson, script);
        EXPECT_EQ(script, "") << notJson;
    }
}

TEST(MissingEngine, LeavesANoticeInThePage)
{
    // The configuration names an engine library that does not exist, and it must be in place
    // before the page is created.
    const testbed::Service service(R"({"webPages": {"engineLibrary": "libMissing.so"}})");
    WgtMiniBlinkPlus page;
    page.show();
    page.loadUrl("https://localhost/", false);
    page.ChangeConfig();
    // Without an engine the calls still have to return, and 0 stands for no result. The notice is
    // what the operator sees instead of the page.
    EXPECT_EQ(page.runJS("1"), 0);
    EXPECT_TRUE(QTest::qWaitFor([&] { return page.findChild<QLabel *>("webNotice")->isVisible(); }));
}
