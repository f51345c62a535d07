#include "pages/preferences/update/WgtUpdateManagerLowerRight.h"

#include "pages/preferences/update/InstallerDownload.h"
#include "pages/preferences/update/WgtUpdateDetailLowerRight.h"
#include "pages/preferences/update/WgtUpdateProgressLowerRight.h"
#include "widgets/FormParts.h"
#include "widgets/frames/Translucency.h"

#include <Pennock/Pennock.h>

#include <QDate>
#include <QStackedWidget>
#include <QTimer>

namespace {

constexpr int successShownMs = 5000;

QString today()
{
    return QDate::currentDate().toString("yyyy.MM.dd");
}

} // namespace

WgtUpdateManagerLowerRight::WgtUpdateManagerLowerRight(const QString &currentVersion, const QString &latestVersion,
                                                       const QString &appUrl, QWidget *parent)
    : QWidget(parent, Qt::Tool | Qt::FramelessWindowHint)
    , m_pages(form::named<QStackedWidget>("stackedWidget"))
    , m_progressPage(form::named<WgtUpdateProgressLowerRight>("pageProgress"))
{
    setObjectName("WgtUpdateManagerLowerRight");
    setAttribute(Qt::WA_ShowWithoutActivating);
    makeTranslucent(this);
    setFixedSize(380, 200);

    using Detail = WgtUpdateDetailLowerRight;
    using Progress = WgtUpdateProgressLowerRight;
    auto *detailPage = form::named<Detail>("pageDetail");
    detailPage->setVersionInfo(currentVersion, latestVersion, appUrl);
    m_pages->addWidget(detailPage);
    m_pages->addWidget(m_progressPage);
    form::column(this)->addWidget(m_pages);

    connect(detailPage, &Detail::signalUpdateProgress, m_progressPage, &Progress::onUpdateProgressValue);
    connect(detailPage, &Detail::signalDownloadResult, m_progressPage, &Progress::onUpdateProgressBar);
    connect(m_progressPage, &Progress::signalReDownload, detailPage, &Detail::onBtnUpdateNowClicked);
    connect(detailPage, &Detail::signalSwitchToProgressPage, this, &WgtUpdateManagerLowerRight::onSwitchToProgressPage);
    connect(detailPage, &Detail::signalIsDownloading, this, &WgtUpdateManagerLowerRight::signalIsDownloading);
    connect(detailPage, &Detail::signalDownloadFinished, this, &WgtUpdateManagerLowerRight::signalDownloadFinished);
    connect(detailPage, &Detail::signalDownloadSuccess, this, &WgtUpdateManagerLowerRight::onDownloadSuccess);
    connect(detailPage, &Detail::signalClose, this, &QWidget::hide);
    connect(m_progressPage, &Progress::signalClose, this, &QWidget::hide);
}

bool WgtUpdateManagerLowerRight::isPostponed()
{
    QString date;
    Pennock::Instance()->QuerySystemUpdateRemindStatus(date);
    return date == today();
}

void WgtUpdateManagerLowerRight::postpone()
{
    Pennock::Instance()->UpdateSystemUpdateRemindStatus(today());
}

// The window shrinks towards its corner: a transparent part would swallow clicks.
void WgtUpdateManagerLowerRight::onSwitchToProgressPage()
{
    m_pages->setCurrentWidget(m_progressPage);
    move(x(), y() + height() - m_progressPage->maximumHeight());
    setFixedHeight(m_progressPage->maximumHeight());
}

void WgtUpdateManagerLowerRight::onDownloadSuccess()
{
    if (InstallerDownload::Instance()->startInstaller())
        return QTimer::singleShot(successShownMs, this, &QWidget::close);
    m_progressPage->onUpdateProgressBar(InstallerDownload::NotStarted);
    show();
}
