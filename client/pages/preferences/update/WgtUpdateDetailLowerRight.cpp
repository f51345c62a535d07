#include "pages/preferences/update/WgtUpdateDetailLowerRight.h"

#include "pages/preferences/update/InstallerDownload.h"
#include "pages/preferences/update/WgtUpdateManagerLowerRight.h"
#include "widgets/FormParts.h"
#include "widgets/frames/DialogCard.h"

#include <QLabel>
#include <QPushButton>

WgtUpdateDetailLowerRight::WgtUpdateDetailLowerRight(QWidget *parent) : QWidget(parent), m_text(makeLabel("labText"))
{
    QFrame *frame = form::panel(this, "frame", DialogCard::shadowWidth);
    frame->setStyleSheet("#frame { background: white; border: 1px solid #BCC7D1; border-radius: 8px; }"
                         "QLabel { color: #3D5266; font-size: 14px; } #labTitle { font-weight: 600; }");
    addDropShadow(frame, QColor("#759CB8"), DialogCard::shadowWidth);

    QPushButton *close = makeCloseButton("btnClose");
    auto *titleBar = form::row(nullptr, 8);
    titleBar->addWidget(makeImage("labWarningIcon", ":/UICommon/Assert/Image/icon_redwarn.svg", {20, 20}));
    titleBar->addWidget(makeLabel("labTitle", tr("Version Upgrade Reminder")), 1);
    titleBar->addWidget(close);

    m_text->setWordWrap(true);
    m_text->setAlignment(Qt::AlignTop);
    m_text->setContentsMargins(28, 0, 0, 0);

    QPushButton *later = makeButton("btnNextTimeRemind", tr("Next time remind"), {88, 32});
    QPushButton *now = makePrimaryButton("btnUpdateNow", tr("Update now"), {88, 32});
    auto *buttons = form::row(nullptr, 10);
    buttons->addStretch();
    buttons->addWidget(later);
    buttons->addWidget(now);

    auto *column = form::column(frame, 10, {18, 14, 16, 16});
    column->addLayout(titleBar);
    column->addWidget(m_text, 1);
    column->addLayout(buttons);

    connect(later, &QPushButton::clicked, this, &WgtUpdateDetailLowerRight::onBtnNextTimeRemindClicked);
    connect(now, &QPushButton::clicked, this, &WgtUpdateDetailLowerRight::onBtnUpdateNowClicked);
    connect(close, &QPushButton::clicked, this, &WgtUpdateDetailLowerRight::onBtnCloseClicked);

    const InstallerDownload *download = InstallerDownload::Instance();
    connect(download, &InstallerDownload::progressed, this, &WgtUpdateDetailLowerRight::signalUpdateProgress);
    connect(download, &InstallerDownload::finished, this, &WgtUpdateDetailLowerRight::onDownloadFinished);
}

void WgtUpdateDetailLowerRight::setVersionInfo(const QString &currentVersion, const QString &latestVersion,
                                               const QString &appUrl)
{
    m_appUrl = appUrl;
    m_text->setText(tr("The latest version detected is %1, the current version is %2, please upgrade!")
                        .arg(latestVersion, currentVersion));
}

void WgtUpdateDetailLowerRight::onBtnNextTimeRemindClicked()
{
    WgtUpdateManagerLowerRight::postpone();
    emit signalClose();
}

void WgtUpdateDetailLowerRight::onBtnUpdateNowClicked()
{
    emit signalSwitchToProgressPage();
    downloadInstaller();
}

void WgtUpdateDetailLowerRight::downloadInstaller()
{
    if (std::exchange(m_followsDownload, true))
        return;
    emit signalIsDownloading();
    InstallerDownload::Instance()->start(m_appUrl);
}

void WgtUpdateDetailLowerRight::onDownloadFinished(int status)
{
    if (!std::exchange(m_followsDownload, false))
        return;
    emit signalDownloadResult(status);
    if (status == InstallerDownload::Downloaded)
        emit signalDownloadSuccess();
    emit signalDownloadFinished();
}
