/*
 * Shows a newer version with its description and takes the user from the offer to the running
 * installer. An update request sets m_followsDownload and starts the shared InstallerDownload;
 * while the flag is set, its progress and result are passed on as this page's own signals. The
 * result then arrives at onDownloadResult() through the event loop and leads either to a notice or
 * to offerInstallation(). m_isForced marks a mandatory update: once set it stays, and declining or
 * finishing then asks the client to quit.
 */
#include "pages/preferences/update/WgtUpdateDetail.h"

#include "core/QvCore.h"
#include "core/queue/UsageRecording.h"
#include "globals/UsageEvents.h"
#include "pages/preferences/update/InstallerDownload.h"
#include "restmgr/RequestGuard.h"
#include "widgets/FormParts.h"
#include "widgets/frames/DialogCard.h"
#include "widgets/notices/CommonUi.h"

#include <QApplication>
#include <QGridLayout>
#include <QLabel>
#include <QPushButton>
#include <QScopeGuard>
#include <QScrollArea>

WgtUpdateDetail::WgtUpdateDetail(QWidget *parent)
    : QWidget(parent)
    , m_currentVersion(makeLabel("labLocalVersionLabel"))
    , m_latestVersion(makeLabel("labUpdateStatusLabel"))
    , m_description(makeLabel("labUpdateDetail"))
{
    setFixedSize(617, 356);
    const DialogCard card(this, tr("检查更新"));

    m_description->setWordWrap(true);
    m_description->setAlignment(Qt::AlignTop);
    auto *description = new QScrollArea;
    description->setWidget(m_description);
    description->setWidgetResizable(true);
    description->setStyleSheet("QScrollArea, QLabel { border: none; background: white; }");

    auto *rows = new QGridLayout;
    rows->setContentsMargins(0, 14, 0, 0);
    rows->setHorizontalSpacing(24);
    rows->setVerticalSpacing(14);
    const auto addRow = [rows](int row, QLabel *caption, QWidget *value) {
        caption->setProperty("role", "caption");
        rows->addWidget(caption, row, 0, Qt::AlignTop);
        rows->addWidget(value, row, 1);
    };
    addRow(0, makeLabel("labLocalVersion", tr("当前版本")), m_currentVersion);
    addRow(1, makeLabel("labUpdateStatus", tr("发现新版本")), m_latestVersion);
    addRow(2, makeLabel("label", tr("更新内容")), description);

    auto *buttons = form::row(nullptr, 12);
    buttons->addStretch();
    buttons->addWidget(makeButton("pBtnCancel", tr("Update later"), {100, 34}));
    buttons->addWidget(makePrimaryButton("pBtnUpdate", tr("Update now"), {100, 34}));
    card.body->addLayout(rows, 1);
    card.body->addLayout(buttons);
    QMetaObject::connectSlotsByName(this);

    const InstallerDownload *download = InstallerDownload::Instance();
    // The download is shared, so signals of one that this page did not ask for are ignored.
    connect(download, &InstallerDownload::progressed, this, [this](double percent) {
        if (m_followsDownload)
            emit signalUpdateProgress(percent);
    });
    connect(download, &InstallerDownload::finished, this, [this](int status) {
        // Cleared before the result is passed on, so each request gives one result and a receiver
        // may set it again by starting anew.
        if (std::exchange(m_followsDownload, false))
            emit signalDownLoadResult(status);
    });
    // After a sign-out the download may go on, but this page no longer offers its installer.
    connect(QvCore::Instance(), &QvCore::signalLogout, this, [this] { m_followsDownload = false; });
    // Queued: it opens dialogs, for which the download's other receivers must not wait.
    connect(this, &WgtUpdateDetail::signalDownLoadResult, this, &WgtUpdateDetail::onDownloadResult,
            Qt::QueuedConnection);
}

void WgtUpdateDetail::setUpdateDescription(const QString &description)
{
    m_description->setText(description);
}

void WgtUpdateDetail::setLatestVersion(const QString &version)
{
    m_latestVersion->setText(version);
}

void WgtUpdateDetail::setCurrentVersion(const char *version)
{
    m_currentVersion->setText(version);
}

QString WgtUpdateDetail::networkErrorText()
{
    return tr("The network is abnormal, please check the computer's networking status.");
}

void WgtUpdateDetail::quitClient()
{
    emit InstallerDownload::Instance()->quitRequested();
}

void WgtUpdateDetail::on_pBtnCancel_clicked()
{
    RecordEventAspect::Before(g_usageEvents.pc_set_update_later);
    closeUpdate();
}

void WgtUpdateDetail::closeUpdate()
{
    emit signalClose();
    if (m_isForced)
        quitClient();
}

void WgtUpdateDetail::slotStopDownLoad()
{
    InstallerDownload::Instance()->stop();
}

void WgtUpdateDetail::slotForceUpdate(bool nret)
{
    RecordEventAspect::Before(g_usageEvents.pc_set_update_now);
    // A later optional request cannot lift a mandatory one.
    m_isForced = m_isForced || nret;
    downloadInstaller();
}

void WgtUpdateDetail::downloadInstaller()
{
    // Set before start(). If another download is already running, start() does nothing and this
    // page follows that one.
    m_followsDownload = true;
    InstallerDownload::Instance()->start(m_appUrl);
    emit signalUpdateProgress(0); // opens the progress page; the download itself may never report
}

void WgtUpdateDetail::onDownloadResult(long status)
{
    if (status == InstallerDownload::Downloaded)
        return offerInstallation();

    const auto report = [this](const QString &text, int duration) {
        if (isVisible())
            ShowDlgWaiting(text, duration, this);
        else // the window has made way for the video of an alarm
            ShowToast(ToastError, text, nullptr);
    };
    emit signalStopUpdate(); // shows this page again, or the notice could not be seen
    // A receive error is the only status put down to the network; codes such as 22, TooLarge or
    // Stopped get the general text below.
    if (status == InstallerDownload::ReceiveFailed)
        report(networkErrorText(), 2000);
    else if (status == InstallerDownload::NotVerified)
        report(tr("The installation package is not a valid update and was deleted."), 2000);
    else
        report(tr("Failed to download installation package."), 500);
}

void WgtUpdateDetail::offerInstallation()
{
    // During a mandatory update this is the only window.
    const bool quitsWithLastWindow = QApplication::quitOnLastWindowClosed();
    // signalClose may close the last window before the message box is up, which would end the
    // application. The guard restores the former setting on every way out.
    QApplication::setQuitOnLastWindowClosed(false);
    const auto restore = qScopeGuard([=] { QApplication::setQuitOnLastWindowClosed(quitsWithLastWindow); });

    // Copied because the message box runs an event loop, during which this page may be destroyed;
    // m_isForced must not be read after it.
    const bool isForced = m_isForced;
    const RequestGuard guard(this);
    emit signalClose();
    const int answer =
        ShowMessageBox(MessageSuccess, tr("Tip"),
                       tr("The installation package  downloaded complete. Do you want to start updating?"), nullptr);
    // startInstaller() runs only after a confirmation that is still wanted, and the error box
    // appears only if it then fails.
    if (answer == MessageConfirmed && guard.isWanted() && !InstallerDownload::Instance()->startInstaller())
        ShowMessageBox(MessageError, tr("Tip"), tr("The installer could not be started."), nullptr, false);
    // Whether the installer was declined, started or failed, a mandatory update asks the client to
    // end here.
    if (isForced)
        quitClient();
}
