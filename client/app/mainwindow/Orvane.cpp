#include "app/mainwindow/Orvane.h"

#include "app/mainwindow/ClientWidget.h"
#include "app/rights/WgtAuthority.h"
#include "app/titlebar/CTitleWidget.h"
#include "app/titlebar/menus/FeedBackMenuWgt.h"
#include "core/QvDataCore.h"
#include "pages/alarms/pushed/JxSuspectAlertDlg.h"
#include "pages/preferences/update/InstallerDownload.h"
#include "pages/recordings/WgtPlayBack.h"
#include "pages/web/WgtMiniBlinkPlus.h"
#include "records/JsonValues.h"
#include "restmgr/tools/Times.h"
#include "video/VideoManager.h"
#include "video/wall/WgtVideoMain.h"

#include <Tervain/SystemInfo.h>

#include <QFile>
#include <QTimer>

#include <numeric>

Orvane *g_pMainWindow = nullptr;
int g_loginProgress = 0;

namespace {

constexpr size_t cpuSampleCount = 6;
constexpr int previewIntervalMs = 5;

QWidget *createVideoSubPage(WgtVideoMain::Page page, QWidget *parent)
{
    if (page == WgtVideoMain::AuthorityPage)
        return new WgtAuthority(parent);
    return new WgtMiniBlinkPlus(parent);
}

// On the sampler's thread.
void OnPcSysInfo(void *window, const char *json)
{
    const QJsonObject report = JsonObjectFromString(json);
    if (GetJsonString(report, "type") == "CPURate")
        static_cast<Orvane *>(window)->addCpuRate(GetJsonInt(GetJsonObject(report, "object"), "rate"));
}

} // namespace

Orvane::Orvane(QWidget *parent)
    : WinAeroShadowWindow(parent, true), m_viewRightTimer(new QTimer(this)), m_pReconnectTimer(new QTimer(this))
{
    setObjectName("Orvane");
    setWindowTitle(tr("DORVIK"));
    setStyleSheet("QWidget#Orvane { background: #D9E0EB; }"); // the thin border, where the desktop draws no shadow
    m_abilityRequests.setMaxThreadCount(1);
    m_fileRequests.setMaxThreadCount(8); // they wait for the network
    openRelayLink();
    Base::InitPcSysInfo(OnPcSysInfo, this);

    WgtVideoMain::setPageFactory(createVideoSubPage);
    m_pTitleWidget = new CTitleWidget(this);
    m_pClientWidget = new ClientWidget(this);
    m_pClientWidget->SetShowExitTip(false);
    setTitleBarHeight(m_pTitleWidget->height());
    setClientWidget(m_pClientWidget, 0, 0, 0, 0);
    setTitleBar(m_pTitleWidget);
    m_pTitleWidget->setParentWidget(this);
    m_pTitleWidget->setShadowContainerWidget(this);
    m_pTitleWidget->Initialize();

    _InitializeWidgets();
    _InitializeConnect();
    installEventFilter(this);

    QFile::remove(InstallerDownload::installerPath()); // left by the last update
    fitToScreen();
    resize(minimumSize());

    g_loginProgress = 100;
    emit QvDataCore::Instance()->signalLoginProgress(g_loginProgress);
    WaitProcessingEvents(100, 1); // lets the progress window show it
}

Orvane::~Orvane()
{
    StopNotify();
    Base::InitPcSysInfo(nullptr, nullptr);
    closeRelayLink();
    VideoManager::Instance()->setDropCheck({});
}

void Orvane::completeSetup()
{
    SetNotifyMsgCallback(onPreviewQueue, this, previewIntervalMs);

    m_pFeedBackMenu = new FeedBackMenuWgt(this);
    connect(m_pFeedBackMenu, &FeedBackMenuWgt::signalShowFeedbackWgt, this, &Orvane::slotShowFeedback);
    connect(m_pFeedBackMenu, &FeedBackMenuWgt::signalShowFeedbackWgt, m_pTitleWidget, &CTitleWidget::slotUploadFile);
    connect(m_pFeedBackMenu, &FeedBackMenuWgt::signalLogout, m_pTitleWidget, &CTitleWidget::slotLogOut);
}

void Orvane::addCpuRate(int rate)
{
    const QMutexLocker lock(&m_cpuMutex);
    if (m_cpuRates.size() == cpuSampleCount)
        m_cpuRates.pop_front();
    m_cpuRates.push_back(rate);
}

int Orvane::averageCpuRate() const
{
    const QMutexLocker lock(&m_cpuMutex);
    return m_cpuRates.empty() ? 0 : std::accumulate(m_cpuRates.begin(), m_cpuRates.end(), 0) / int(m_cpuRates.size());
}
