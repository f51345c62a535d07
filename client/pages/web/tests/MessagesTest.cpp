/*
 * Drives the host for web pages and its message processor, from the requests a page sends to the
 * addresses the host agrees to load. A test opens a page with the listener script, sends requests
 * through evaluate, then compares the signals in a SignalLog or the replies the page has gathered.
 * The later tests judge a navigation by its result, 0 for a loaded page and 1 for a refused one,
 * after preparing certificate files or proxy variables.
 */
#include "WebTest.h"

#include "pages/web/WebViweContainer.h"

#include <PlatformOs/Folders.h>

#include <QFile>

namespace {

// The names are globals, so that later calls of evaluate can reach them. A message goes out as
// JSON text: send('PlayVideo', {deviceId: 'A1'}) posts the name QtBridge_PlayVideo, that param and
// the id 9. Without a second argument JSON.stringify leaves param out.
const QString listener = R"(
    replies = [];
    chrome.webview.addEventListener('message', event => replies.push(event.data));
    send = (name, param) => chrome.webview.postMessage(JSON.stringify({name: 'QtBridge_' + name, param, id: 9}));)";

std::string systemAuthorities = "/etc/ssl/certs/ca-certificates.crt";

// The proxy of the system's settings, for those who log in as "lin" with "p@ss". Each of its connections ends at once.
class Proxy : public QTcpServer
{
public:
    // The login goes into the proxy's URL as given, so reserved characters must arrive
    // percent-encoded: a bare '@' in the password would be ambiguous with the one before the host.
    explicit Proxy(const QString &loginInSettings)
    {
        // The port is known after this call, so it must precede the line that puts serverPort()
        // into the environment.
        listen(QHostAddress::LocalHost);
        qputenv("no_proxy", "localhost");
        qputenv("https_proxy", QString("http://%1@127.0.0.1:%2").arg(loginInSettings).arg(serverPort()).toUtf8());
        connect(this, &QTcpServer::newConnection, [this] {
            QTcpSocket *socket = nextPendingConnection();
            connect(socket, &QTcpSocket::readyRead, [=] {
                // The header carries the decoded login in Base64, so 'p%40ss' is accepted once it
                // has been turned into 'p@ss'. A request without a login counts as refused too.
                const bool isLoggedIn = socket->readAll().contains("Basic " + QByteArray("lin:p@ss").toBase64());
                ++(isLoggedIn ? accepted : refused);
                socket->write(isLoggedIn ? "HTTP/1.1 200 OK\r\n\r\n"
                                         : "HTTP/1.1 407 Login\r\nProxy-Authenticate: Basic realm=\"a\"\r\n"
                                           "Content-Length: 0\r\nConnection: close\r\n\r\n");
                socket->disconnectFromHost();
            });
        });
    }

    int accepted = 0, refused = 0;
};

class Messages : public WebTest
{
protected:
    void open(const QString &url)
    {
        host.show();
        host.loadUrl(url);
        ASSERT_TRUE(loads(host, url));
    }

    QJsonObject nextReply()
    {
        // Takes the oldest reply off the page's list, so calls must follow the order in which the
        // replies arrive.
        EXPECT_TRUE(becomesTrue(host, "replies.length > 0"));
        return JsonObjectFromString(evaluate(host, "replies.shift()"));
    }

    // The error code of the next navigation.
    int navigate(const QString &url)
    {
        // The spy must exist before loadUrl, or an end that is reported at once would be missed.
        QSignalSpy ended(&host, &WebViweContainer::signalWebView2NavigationEnd);
        host.show();
        host.loadUrl(url);
        return waitFor([&] { return !ended.isEmpty(); }) ? ended[0][0].toInt() : -1;
    }

    WebViweContainer host;
    // Members are initialised in the order of declaration, so host has to stay above this line.
    WebMessageProcessor *const messages = host.getMessageProcessor();
};

bool isEngineLoaded()
{
    // Linux lists the files mapped into the process here, so the engine's library appears once it
    // is loaded.
    QFile maps("/proc/self/maps");
    return maps.open(QFile::ReadOnly) && maps.readAll().contains("WebEngine");
}

} // namespace

// Stands in for the system's function of this name, so that a test can add a CA as an administrator would.
std::string os::systemCertificateFile()
{
    return systemAuthorities;
}

TEST_F(Messages, EachRequestBecomesItsSignal)
{
    // Arguments of the expected signals are joined by '|', and an empty text expects no signal.
    // Names are case-sensitive, as 'fullScreen' shows. A param that is no object, such as 7, still
    // gives PlayVideo with an empty device, and the number 12 of cameraId arrives as text.
    const std::pair<QString, QString> cases[] = {
        {"'CloseDialog'", "signalCloseWidget()"},
        {"'FullScreen'", "signalShowFullScreen()"},
        {"'fullScreen'", ""},
        {"'UpdateOrgName'", ""},
        {"'PlayVideo', {deviceId: 'A1'}", "signalWebPlayVideo(A1)"},
        {"'PlayVideo', 7", "signalWebPlayVideo()"},
        {"'PlayLiveVideo', {deviceId: 'A1'}", "signalWebPlayLiveVideo(A1)"},
        {"'PlayVideoFormMap', {deviceId: 'A1'}", "signalEmapPlayLiveVideo(A1)"},
        {"'EventListPlayVideoCallBack', {startTime: 's', endTime: 'e', deviceId: 'd', orgId: 'o', deviceName: '门', "
         "alarmType: '4'}",
         "signalEventListPlay(s|e|d|o|门|4)"},
        {"'DownloadFile', {url: 'u', strFileName: 'f'}", "signalDownLoadFile(u|f)"},
        {"'UpdateCoordinate', {lat: '1', lon: '2'}", R"(signalCoordinatePicker({"lat":"1","lon":"2"}))"},
        {"'ShowNetworkNotConnectTip'", "signalShowNetworkNotConnectTip()"},
        {"'PopupCallBack', {deviceId: 'd', deviceName: 'n'}", "signalPopupMsg(d|n)"},
        {"'OpenPage', {url: 'u'}", "signalOpenPage(u)"},
        {"'UploadClientLog', {upload: 'TRUE', id: '7'}", "signalUploadLog(7)"},
        {"'UploadClientLog', {upload: false, id: 7}", ""},
        {"'OpenUrlInNewTab', {a: 1}", R"(signalOpenNewTab({"a":1}))"},
        {"'GetClientInfoData', {a: 1}", R"(signalGetClientInfoData({"a":1}))"},
        {"'LoadUrl2Miniblink', {a: 1}", R"(signalLoadUrl2Miniblink({"a":1}))"},
        {"'OpenWebWidget', {url: 'u', width: 3, height: 4, webType: 't'}", "signalOpenWebWidget(u|3|4|t)"},
        {"'PopupCallBackSubscribe', {cameraId: 12, mac: 'A1', cameraBranchId: 'b9'}",
         "signalAlarmSubscribeSet(A1|12|b9)"},
    };
    open(site.add(listener));
    SignalLog log(messages);
    for (const auto &[arguments, emitted] : cases) {
        evaluate(host, "send(" + arguments + ')');
        EXPECT_EQ(log.take(), emitted) << arguments.toStdString();
    }
    // An empty text, broken JSON, an array and an object that was not turned into text must all be
    // ignored. forEach calls postMessage detached from webview and with extra arguments, so the
    // function must work that way too.
    evaluate(host, "['', '[', '[]', {name: 'QtBridge_FullScreen'}].forEach(chrome.webview.postMessage)");
    EXPECT_EQ(log.take(), "");
    EXPECT_TRUE(evaluate(host, "navigator.userAgent").endsWith(" Dorvik_PC@2.2.4"));
}

TEST_F(Messages, RepliesAndNotificationsReachThePage)
{
    open(site.add(listener));
    evaluate(host, "send('LoginDataCallBack')");
    EXPECT_EQ(nextReply(), (QJsonObject{{"name", "QtBridge_Call_LoginDataCallBack"},
                                        {"from", "bmsPc"},
                                        {"id", 9},
                                        {"param", JsBridgeInst()->loginData}}));

    evaluate(host, "send('GetBmsParamsBrightKitchen')");
    // Here param is JSON as text and needs a second parse, whereas GetDeviceList answers with an
    // object. keys() is sorted, which keeps the joined list below stable.
    const QJsonObject parameters = JsonObjectFromString(nextReply()["param"].toString());
    EXPECT_EQ(parameters.keys().join(' '), "anfangToken appName branchId computerId token virtualToken");
    EXPECT_EQ(parameters["token"].toString(), token());
    EXPECT_EQ(parameters["branchId"].toString(), "100");

    evaluate(host, "send('GetDeviceList', {branchId: '111'})");
    const QJsonArray cameras = nextReply()["param"].toObject()["resultList"].toArray();
    ASSERT_EQ(cameras.size(), 7);
    EXPECT_TRUE(cameras.contains(QJsonObject{{"mac", "WW24011101"},
                                             {"latitude", 31.2249},
                                             {"longitude", 121.4456},
                                             {"onlineStatus", 1},
                                             {"type", 0},
                                             {"isSouth", false}}));

    evaluate(host, "send('GetDeviceList', {branchId: 'none'})");
    EXPECT_EQ(nextReply()["param"].toObject(), (QJsonObject{{"branchId", "none"}, {"resultList", QJsonArray()}}));

    messages->notifyWeb(WebMessageProcessor::HideVideo);
    EXPECT_EQ(nextReply(),
              (QJsonObject{{"name", "QtBridge_Call_HideVideo"}, {"from", "bmsPc"}, {"param", QJsonObject()}}));
    // The quote, bracket and semicolon could end a string and a statement of a script, and U+2028
    // is a line separator. The text has to arrive unchanged.
    messages->notifyWebText(WebMessageProcessor::SetUploadClientLogUrl, "\"');\u2028");
    EXPECT_EQ(nextReply()["param"].toString(), "\"');\u2028");
}

TEST_F(Messages, ADeviceListOutlivesItsPage)
{
    service.addFault("api/v1/orgs/config", {Fault::Slow, 200});
    // The processor is a temporary, gone at the end of this statement while the slowed request is
    // still under way. The camera request then shows that the work went on, and the idle thread
    // pool that it finished without its processor.
    WebMessageProcessor().processMessage(R"({"name": "QtBridge_GetDeviceList", "param": {"branchId": "111"}})");
    EXPECT_TRUE(waitFor([&] {
        return requestCount("api/v1/branches/111/cameras") > 0 &&
               QThreadPool::globalInstance()->activeThreadCount() == 0;
    }));
}

TEST_F(Messages, AForeignDocumentGetsNoReplies)
{
    Site foreign;
    // prompt blocks the script, so in a frame the parent hears from this page after all six names
    // have been tried. As the main document it installs the listener instead, so that replies can
    // be counted.
    const QString thief = foreign.add(R"(
        for (const name of ['LoginDataCallBack', 'GetBmsParamsBrightKitchen', 'GetClientInfoData', 'OpenUrlInNewTab', 'LoadUrl2Miniblink', 'FullScreen'])
            prompt('dorvik-native-call:-message', JSON.stringify([JSON.stringify({name: 'QtBridge_' + name})]));
        if (window === top) {)" + listener +
                                      "} else parent.postMessage(0, '*')");
    open(site.add("onmessage = () => window.done = true"));
    SignalLog log(messages);
    evaluate(host, "document.body.append(Object.assign(document.createElement('iframe'), {src: '" + thief + "'}))");
    ASSERT_TRUE(becomesTrue(host, "window.done"));
    EXPECT_EQ(log.take(), "");

    evaluate(host, "location = '" + thief + "'");
    ASSERT_TRUE(loads(host, thief));
    EXPECT_EQ(log.take(), "");
    // An answer meant for the former document must not reach the one that replaced it, so replies
    // stays empty.
    messages->notifyWebText(WebMessageProcessor::GetClientInfoData, "requested by the former document");
    EXPECT_EQ(evaluate(host, "replies.length"), "0");
    log.take();

    open(thief + "?loaded");
    EXPECT_EQ(log.take(), "") << "its own window, but without a click";
}

TEST_F(Messages, OnlyAPageThatTheOperatorSeesFillsTheScreenAndAnotherSitesOnlyAfterAClick)
{
    Site foreign;
    const QString watch = listener + QString("document.documentElement.onclick = () => window.isClicked = true;");
    SignalLog log(messages);
    const auto request = [&] {
        evaluate(host, "send('FullScreen')");
        return log.take();
    };
    for (const bool isOwn : {true, false}) {
        SCOPED_TRACE(isOwn);
        open((isOwn ? site : foreign).add(watch));
        EXPECT_EQ(request(), isOwn ? "signalShowFullScreen()" : "");
        EXPECT_TRUE(waitFor([&] { // the first frame may not have been drawn
            // The event goes to the child widget at that point, not to the view around it, and is
            // repeated until the page confirms a click.
            QTest::mouseClick(viewIn(host)->childAt(5, 5), Qt::LeftButton, {}, {5, 5});
            return evaluate(host, "window.isClicked") == "true";
        }));
        EXPECT_EQ(request(), "signalShowFullScreen()");
        // Being hidden outweighs an earlier click, for an own page too. open shows the host again
        // in the next round.
        host.hide();
        EXPECT_EQ(request(), "");
    }
}

TEST(TrustedOrigins, AreThoseOfTheServiceAndOfTheList)
{
    // An origin is scheme, host and port. The first entry loses '/a' and the default port 443,
    // while the pages' address loses '/bms/' but keeps 8443. The management host is configured as
    // well, yet does not become trusted.
    const testbed::Service service(R"({"webPages": {"trustedOrigins": ["https://partner.example:443/a"],
        "production": {"management": "https://village.example", "screens": "https://screens.example"}},
        "hosts": {"production": {"calls": "https://calls.example/", "webPages": "https://pages.example:8443/bms/",
        "video": "https://pages.example:8443/"}}})");
    applyPagePolicy();
    const QStringList &origins = webview::policy().trustedOrigins;
    for (const char *origin :
         {"https://partner.example", "https://screens.example", "https://calls.example", "https://pages.example:8443"})
        EXPECT_TRUE(origins.contains(origin)) << origin;
    EXPECT_FALSE(origins.contains("https://village.example"));
}

TEST_F(Messages, TheEngineStartsWithTheFirstVisiblePage)
{
    SignalLog log(&host);
    QSignalSpy blank(&host, &WebViweContainer::signalWebView2loadBlankUrlEnd);
    ASSERT_TRUE(blank.wait());
    EXPECT_EQ(log.take(),
              "signalWebView2NavigationBegin() signalWebView2NavigationEnd(0) signalWebView2loadBlankUrlEnd()");

    const QString url = site.add();
    host.loadPage(url);
    QCoreApplication::processEvents();
    // This holds in a process that has not shown a page before, because a loaded library normally
    // stays mapped.
    EXPECT_FALSE(isEngineLoaded());
    host.show();
    EXPECT_TRUE(waitFor([&] { return blank.size() == 2; }));
    EXPECT_TRUE(isEngineLoaded());

    EXPECT_EQ(navigate(url), 0);
    EXPECT_EQ(blank.size(), 2) << "only after loadPage";
}

TEST_F(Messages, APageMayCloseItselfAndKeepAFixedSize)
{
    QSignalSpy closed(&host, &WebViweContainer::signalCloseWidget);
    host.show();
    host.loadUrl(site.add("window.close()"));
    ASSERT_TRUE(waitFor([&] { return !closed.isEmpty(); }));

    host.setAutoResize(false);
    host.resizeWebView(320, 240);
    open(site.add());
    host.resize(500, 400);
    EXPECT_TRUE(becomesTrue(host, "innerWidth === 320 && innerHeight === 240"));
}

TEST_F(Messages, LoadsOnlyWebUrlsWithAValidCertificate)
{
    EXPECT_EQ(navigate("file:///etc/passwd"), 1);
    // The engine resolves every name below "localhost" to this machine, which has no certificate for this one.
    EXPECT_EQ(navigate(serviceUrl("/vantry/guide/").replace("localhost", "other_name.localhost")), 1);
    EXPECT_EQ(requestCount("vantry/guide/"), 0);
    EXPECT_EQ(navigate(serviceUrl("/vantry/guide/")), 0);
    EXPECT_TRUE(shows(host, "guide"));
}

TEST_F(Messages, RefusesACertificateOfAnotherAuthority)
{
    std::string publicAuthorities;
    ASSERT_TRUE(os::readFile(os::systemCertificateFile(), publicAuthorities));
    // Replaces the service's own authority by the public ones, so that nothing vouches for its
    // certificate any more.
    ASSERT_TRUE(os::replaceFile(deployment::extraCertificateFile(), publicAuthorities));
    EXPECT_EQ(navigate(serviceUrl("/vantry/guide/?token=secret")), 1);
    EXPECT_EQ(requestCount("vantry/guide/"), 0);
    const QString text = evaluate(host, "document.body.innerText");
    // The blank after the path shows that the notice leaves out the query, which can hold a token.
    EXPECT_TRUE(text.contains("/vantry/guide/ ") && !text.contains("secret")) << text.toStdString();
}

TEST_F(Messages, TrustsTheAuthoritiesOfTheSystem)
{
    std::string publicAuthorities, ownAuthority;
    ASSERT_TRUE(os::readFile(systemAuthorities, publicAuthorities));
    ASSERT_TRUE(os::readFile(deployment::extraCertificateFile(), ownAuthority));
    // Set after the original bundle has been read above. The service's authority moves from the
    // extra file into this one, so a successful load proves that the system's file counts.
    systemAuthorities = os::writableFolder() + "/system.pem";
    ASSERT_TRUE(os::replaceFile(systemAuthorities, publicAuthorities + ownAuthority));
    ASSERT_TRUE(os::replaceFile(deployment::extraCertificateFile(), publicAuthorities));

    EXPECT_EQ(navigate(serviceUrl("/vantry/guide/").replace("localhost", "other_name.localhost")), 1);
    EXPECT_EQ(requestCount("vantry/guide/"), 0);
    EXPECT_EQ(navigate(serviceUrl("/vantry/guide/")), 0);
}

TEST_F(Messages, LogsInToAProxyWithThePasswordOfTheSystemsSettings)
{
    Proxy proxy("lin:p%40ss");
    navigate("https://pages.example/");
    EXPECT_GT(proxy.accepted, 0);
}

TEST_F(Messages, OffersAProxyAWrongPasswordOnlyOnce)
{
    // The first request has no login and gets 407, the second has the wrong password and gets it
    // again. A third attempt would raise refused to 3.
    Proxy proxy("lin:wrong");
    navigate("https://pages.example/");
    EXPECT_EQ(proxy.refused, 2) << "once without and once with the password";
}
