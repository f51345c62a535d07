#include "pages/preferences/update/WgtUpdateProgressLowerRight.h"

#include "pages/preferences/update/InstallerDownload.h"
#include "widgets/FormParts.h"
#include "widgets/frames/DialogCard.h"

#include <QLabel>
#include <QProgressBar>
#include <QPushButton>

namespace {

constexpr int noResult = -1;
constexpr QSize iconSize(20, 20);

} // namespace

WgtUpdateProgressLowerRight::WgtUpdateProgressLowerRight(QWidget *parent)
    : QWidget(parent)
    , m_bar(form::named<QProgressBar>("barUpdateProgress"))
    , m_icon(makeImage("labPic", {}, iconSize))
    , m_tip(form::named<QLabel>("labTip"))
    , m_buttons(new QWidget)
{
    setMaximumHeight(128);
    QFrame *frame = form::panel(this, "frame", DialogCard::shadowWidth);
    frame->setStyleSheet("#frame { background: white; border: 1px solid #D4DCE5; border-radius: 8px; }"
                         "QLabel { font-size: 12px; } QProgressBar { font-size: 10px; }");
    addDropShadow(frame, QColor("#759CB8"), DialogCard::shadowWidth);

    m_bar->setFixedHeight(14);
    m_bar->setValue(0);
    m_tip->setWordWrap(true);
    auto *tipRow = form::row(nullptr, 6);
    tipRow->addWidget(m_icon);
    tipRow->addWidget(m_tip, 1);

    QPushButton *close = makeButton("btnCancel", tr("Close"), {72, 28});
    QPushButton *again = makePrimaryButton("btnReDownload", tr("Re-download"), {72, 28});
    auto *buttons = form::row(m_buttons, 10);
    buttons->addStretch();
    buttons->addWidget(close);
    buttons->addWidget(again);

    auto *column = form::column(frame, 7, {16, 8, 16, 8});
    column->addStretch();
    column->addWidget(m_bar);
    column->addLayout(tipRow);
    column->addWidget(m_buttons);
    column->addStretch();

    connect(close, &QPushButton::clicked, this, &WgtUpdateProgressLowerRight::onBtnCancelClicked);
    connect(again, &QPushButton::clicked, this, &WgtUpdateProgressLowerRight::onBtnReDownloadClicked);
    onUpdateProgressBar(noResult);
}

void WgtUpdateProgressLowerRight::onUpdateProgressBar(int nRet)
{
    if (nRet != noResult)
        m_look = nRet == InstallerDownload::Downloaded ? Downloaded : Failed;

    const char *const colours[] = {"#19ABFF", "#00D166", "#F84714"};
    m_bar->setStyleSheet(
        QString("QProgressBar::chunk{ background-color: %1; border-radius: 2px; }").arg(colours[m_look]));
    m_bar->setTextVisible(m_look == Downloading);
    if (m_look == Downloaded)
        m_bar->setValue(100);
    m_icon->setPixmap(QIcon(m_look == Failed ? ":/UICommon/Assert/Image/icon_redwarn.svg"
                                             : ":/UICommon/Assert/Image/toast_icon_done.svg")
                          .pixmap(iconSize));
    m_icon->setVisible(m_look != Downloading);
    m_tip->setText(tipText(nRet));
    m_buttons->setVisible(m_look == Failed);
}

QString WgtUpdateProgressLowerRight::tipText(int status) const
{
    if (m_look == Downloading)
        return tr("<font color=\"#19ABFF\">Update package downloading, do not close the software!</font>");
    if (m_look == Downloaded)
        return tr("<font color=\"#00D166\">The update package is downloaded successfully and will be automatically "
                  "installed for you</font>");
    if (status == InstallerDownload::NotVerified)
        return tr("<font color=\"#F84714\">This file is not a valid update and was deleted.</font>");
    if (status == InstallerDownload::NotStarted)
        return tr("<font color=\"#F84714\">The installer could not be started.</font>");
    return tr("<font color=\"#F84714\">Failed to download the update package, please try again!</font>");
}

void WgtUpdateProgressLowerRight::onUpdateProgressValue(double val)
{
    if (val >= 0 && val <= 100)
        m_bar->setValue(int(val));
}
