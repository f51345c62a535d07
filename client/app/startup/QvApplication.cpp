/*
 * Brings the program up in steps and ties signals of the core, the data core and the script bridge
 * to the update window and the network tip. The constructor comes first, as it reads the log
 * levels that connectToServices() hands on and makes the connections. Both windows are created
 * when first needed and held in QPointers. A null pointer means that there is none yet or that its
 * parent has deleted it, and the next use creates another.
 */
#include "app/startup/QvApplication.h"

#include "app/mainwindow/Orvane.h"
#include "core/JxEventName.h"
#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "globals/GlobalObj.h"
#include "pages/devicesettings/MgrPcSetting.h"
#include "pages/preferences/update/WgtUpdateDetail.h"
#include "pages/preferences/update/WgtUpdateManager.h"
#include "player/PlayerModule.h"
#include "streams/QvNetworkManager.h"
#include "video/VideoManager.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/notices/QvTip.h"
#include "widgets/pickers/QCalendarDateWidget.h"
#include "widgets/theme/Theme.h"

#include <Brannock/QvCityConfig.h>
#include <Brannock/QvInIConfig.h>
#include <Pennock/Folders.h>
#include <PlatformOs/Desktop.h>
#include <Quenby/Quenby.h>
#include <Tervain/Logger.h>

#include <QDesktopServices>
#include <QIcon>
#include <QUrl>

QvApplication::QvApplication(int &argc, char **argv) : QApplication(argc, argv)
{
    const bool chinese = qstrcmp(qv::GetLanguage(), "chinese") == 0;
    InitializeCityConfig(chinese);
    applyLanguage(chinese);
    addLibraryPath(applicationDirPath() + "/plugins/");
    registerMetaTypes();
    applyTheme();
    setWindowIcon(QIcon(":/Orvane/Assets/Image/logo.png"));
    installEventFilter(&m_doubleClickFilter);

    // Only the client's own level takes effect here; the other two wait in m_logLevels for
    // connectToServices().
    m_logLevels = LogLevels::read(QString::fromStdString(qv::GetModulePath() + "/config/log_config.json"));
    SetLogLevel(m_logLevels.DorvikClientLevel);
    InitializeConnect();
    // From here on QDesktopServices::openUrl() calls openOnDesktop() for these schemes, wherever
    // in the program it is used.
    for (const char *scheme : {"file", "http", "https"})
        QDesktopServices::setUrlHandler(scheme, this, "openOnDesktop");
}

QvApplication::~QvApplication()
{
    qv::UninitializePlayerSDK();
    // If the main window has already deleted these two, the pointers are null and deleting them
    // does nothing.
    delete m_networkTip;
    delete m_updateWindow;
}

void QvApplication::Initialize()
{
    QvDataCore::Instance()->InitializePlayerEnv({});
    QvCore::Instance()->Initialize();
    QvDataCore::Instance()->Initialize();
    VideoManager::Instance()->initAdapters();
    // Hands over a function instead of an id, so that each call gives the id of that moment. It
    // needs the adapters set up above.
    QCalendarDateWidget::setPlaybackDeviceSource(
        [] { return VideoManager::Instance()->getVideoCtrlAdapter(0)->getDeviceId(1); });
    MgrPcSetting::Instance()->start();
    JxEventName::Instance();
    GlobalObj::Instance()->InitTables();
}

bool QvApplication::connectToServices()
{
    return QvDataCore::Instance()->InitializePlayerSDK(m_logLevels.PlayerLevel, m_logLevels.TcpBufferLevel);
}

// QDesktopServices would start programs with the variables that the client has set for itself.
void QvApplication::openOnDesktop(const QUrl &url)
{
    os::openOnDesktop(url.toEncoded().toStdString());
}

void QvApplication::InitializeConnect()
{
    QvCore *core = QvCore::Instance();
    JsBridgeInst()->isInternetReachable = QvNetworkManager::IsConnectToInternet;
    connect(JsBridgeInst(), &Quenby::signalAlarmDetailInfo, this,
            [core](const QString &deviceId) { emit core->signalshowYanganWgt(deviceId, {}, false); });
    // Three sources report to one slot, which shows a single tip however many of them report at
    // once.
    connect(core, &QvCore::signalShowNetworkNotConnect, this, &QvApplication::slotShowNetworkNotConnectTip);
    connect(QvDataCore::Instance(), &QvDataCore::signalShowNetworkNotConnect, this,
            &QvApplication::slotShowNetworkNotConnectTip);
    connect(JsBridgeInst(), &Quenby::signalShowNetworkNotConnectTip, this,
            &QvApplication::slotShowNetworkNotConnectTip);
    connect(QvDataCore::Instance(), &QvDataCore::signalCheckUpdate, this, &QvApplication::startUpdateCheck);
    // The window is only hidden, so its manager and the page it has reached remain.
    connect(core, &QvCore::signalShowLoginWiget, this, [this] {
        if (m_updateWindow)
            m_updateWindow->hide();
    });
}

WgtUpdateManager *QvApplication::updateManager()
{
    if (!m_updateWindow) {
        // Before there is a main window the parent is null; showUpdateWindow() sets it later.
        m_updateWindow = new WgtModalBase<WgtUpdateManager>(g_pMainWindow);
        const WgtUpdateManager *manager = m_updateWindow->content();
        // Connected along with the creation, so that a window that replaces a deleted one reports
        // as well.
        connect(manager, &WgtUpdateManager::signalShowUpdateWnd, this, &QvApplication::slotShowCheckUpdateWnd);
        connect(manager->getUpdateDetail(), &WgtUpdateDetail::signalUpdateProgress, this,
                &QvApplication::slotUpdateProgress);
    }
    return m_updateWindow->content();
}

void QvApplication::startUpdateCheck()
{
    // Each check begins with a new window. The deletion clears the QPointer, which makes
    // updateManager() build another.
    delete m_updateWindow;
    updateManager()->startCheck();
}

void QvApplication::slotShowCheckUpdateWnd()
{
    WgtUpdateManager *manager = updateManager();
    // A window that is already on show keeps its page.
    if (!m_updateWindow->isHidden())
        return;
    manager->showCurrentPage();
    showUpdateWindow();
}

void QvApplication::slotUpdateProgress(double dlProgress)
{
    WgtUpdateManager *manager = updateManager();
    manager->showProgressPage();
    manager->setProgress(dlProgress);
    // A hidden window still gets its page and its progress, but only a report of exactly 0 brings
    // it up; one of 0.4 leaves it hidden.
    if (dlProgress == 0 && m_updateWindow->isHidden()) // later it has made way for the video of an alarm
        showUpdateWindow();
}

void QvApplication::showUpdateWindow()
{
    if (!g_pMainWindow) {
        // With no main window to cover, it takes the size of its content and stands alone on the
        // desktop.
        m_updateWindow->resize(m_updateWindow->content()->size());
        MoveToDesktopCenter(m_updateWindow);
        m_updateWindow->show();
        return;
    }
    // Without its flags the window would become a child widget.
    if (!m_updateWindow->parent())
        m_updateWindow->setParent(g_pMainWindow, m_updateWindow->windowFlags());
    ShowOverlayOn(m_updateWindow, g_pMainWindow);
}

void QvApplication::slotShowNetworkNotConnectTip()
{
    if (!m_networkTip)
        m_networkTip = new QvTip(QvTip::Error, tr("System error, please check the computer networking status"), 2000,
                                 g_pMainWindow);
    // Further reports leave a visible tip as it is.
    if (m_networkTip->isVisible())
        return;
    MoveToCenterOf(m_networkTip, g_pMainWindow);
    m_networkTip->show();
}
