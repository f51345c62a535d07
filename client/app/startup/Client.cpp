#include "app/startup/Client.h"

#include "Singletons.h"
#include "app/RelayProgram.h"
#include "app/login/WgtLogin.h"
#include "app/mainwindow/Orvane.h"
#include "app/startup/QvApplication.h"
#include "app/startup/SingleClient.h"
#include "app/startup/StartupChecks.h"
#include "core/QvDataCore.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/video/FullScreenWindow.h"

#include <Brannock/CurlConnection.h>
#include <Gorrin/libGorrin.h>
#include <PlatformDisplay/Libraries.h>
#include <PlatformOs/Memory.h>
#include <PlatformOs/Threads.h>
#include <PlatformWebView/Engine.h>
#include <Tervain/CaptureDump.h>
#include <Tervain/Logger.h>

#include <QLoggingCategory>
#include <QTextCodec>
#include <QThreadPool>
#include <QTimer>
#include <QWidget>

#include <cstdio>
#include <functional>
#include <utility>

namespace {

constexpr int workerCount = 32;

void configureQt()
{
    // Windows are placed in global coordinates and video is drawn into native child windows: both need X11.
    if (qgetenv("QT_QPA_PLATFORM") != "offscreen")
        qputenv("QT_QPA_PLATFORM", "xcb");
    // The widgets need no OpenGL, and loading its driver costs time and memory.
    if (!qEnvironmentVariableIsSet("QT_XCB_GL_INTEGRATION"))
        qputenv("QT_XCB_GL_INTEGRATION", "none");
    // To move a widget, Qt 5.15 copies its pixels. While it paints a resized window, it does so with a graphics context
    // that it has already freed: "XCB error: 13 (BadGC)".
    qputenv("QT_NO_FAST_MOVE", "1");

    // Scales by whole factors only: by 2 at 192 dpi, but not at 144 dpi, since a factor of 1.5 would blur. KDE sets
    // variables that would turn the scaling off or bring the 1.5 back.
    qunsetenv("QT_AUTO_SCREEN_SCALE_FACTOR");
    qunsetenv("QT_SCREEN_SCALE_FACTORS");
    QApplication::setAttribute(Qt::AA_EnableHighDpiScaling);
    QApplication::setHighDpiScaleFactorRoundingPolicy(Qt::HighDpiScaleFactorRoundingPolicy::RoundPreferFloor);
    QApplication::setAttribute(Qt::AA_UseHighDpiPixmaps);
    QApplication::setAttribute(Qt::AA_ShareOpenGLContexts);
    QApplication::setAttribute(Qt::AA_DontCreateNativeWidgetSiblings);
    QTextCodec::setCodecForLocale(QTextCodec::codecForName("UTF-8"));
    QLoggingCategory::setFilterRules("default.debug=false"); // for developers, who set QT_LOGGING_RULES
}

// By default, a silent name server is given 5 s before the next one is asked: all the time that many requests have.
// Each of them looks its host up anew, so all would fail until that server is back.
void shortenNameLookups()
{
    if (!qEnvironmentVariableIsSet("RES_OPTIONS"))
        qputenv("RES_OPTIONS", "timeout:2 attempts:3");
}

// Runs a task as soon as a window has been painted.
class TaskAfterFirstPaint : public QObject
{
public:
    TaskAfterFirstPaint(QWidget *window, std::function<void()> task) : QObject(window), m_task(std::move(task))
    {
        window->installEventFilter(this);
    }

    bool eventFilter(QObject *window, QEvent *event) override
    {
        if (event->type() == QEvent::Paint) {
            window->removeEventFilter(this);
            QTimer::singleShot(0, this, m_task);
        }
        return false;
    }

private:
    const std::function<void()> m_task;
};

} // namespace

Client::Client(int &argc, char **argv)
{
    os::returnLargeBlocksWhenFreed();
    os::useSmallStacks();
    configureQt();
    shortenNameLookups();
    createFirstSingletons();
    BramwickInitialize("");
    appVersionTolog();
    Base::CCaptureDump::Instance()->StartGenerateMiniDump();

    // Without OpenGL, Qt warns that there is no context to share.
    QLoggingCategory::defaultCategory()->setEnabled(QtWarningMsg, false);
    m_application = std::make_unique<QvApplication>(argc, argv);
    QLoggingCategory::defaultCategory()->setEnabled(QtWarningMsg, true);
}

Client::~Client() = default;

int Client::run()
{
    SingleClient client;
    if (!client.start()) {
        std::fputs("Dorvik is already running, maybe in another session of this user.\n", stderr);
        Log::info("Client::run", "another client is already running");
        return 0;
    }

    m_application->Initialize();
    WgtLogin login;
    new TaskAfterFirstPaint(&login, [this] { finishStart(); });
    QObject::connect(&client, &SingleClient::startedAgain, &login, [&] {
        QWidget *const window = g_pMainWindow;
        bringToFront(window && window->isVisible() ? window : &login);
    });
    // Not modal: the update window, which has no parent yet, must get input too.
    login.show();
    return QApplication::exec();
}

void Client::finishStart()
{
    // Pools that the GUI thread uses keep their threads: while a full wall changes, it takes long to start one.
    QThreadPool::globalInstance()->setExpiryTimeout(-1);
    // Its tasks wait for services. A few that wait for a silent one, as soon as below, must not hold up the others.
    QThreadPool::globalInstance()->setMaxThreadCount(workerCount);
    // The guard has shown that a running relay program belongs to no living client.
    Gorrin::libGorrin::killProcess(g_relayProgram);
    InitializeCurl();
    CheckSystemTime();
    // Once somebody has signed in, the main window tells what cannot be loaded.
    if (!m_application->connectToServices() && !g_pMainWindow)
        ShowMessageBox(MessageWarning, QObject::tr("Tips"),
                       QObject::tr("Initialization failed. Please check computer network and time"), nullptr, false);
    // Somebody may have signed in meanwhile. Then the main window offers an update, and the result would cover it.
    if (!QvDataCore::Instance()->IsUserLogin())
        emit QvDataCore::Instance()->signalCheckUpdate();
    QThreadPool::globalInstance()->start(display::loadLibraries);
    // Later, since it would slow down a sign-in. Most operators take longer to type.
    QTimer::singleShot(2000, [] { QThreadPool::globalInstance()->start(webview::loadEngine); });
}
