/*
 * Builds a bar with a message and two links that closes by itself. Show starts m_closeTimer, and
 * the pointer stops it on entering the bar and restarts it on leaving. The timeout and the link to
 * the download page close the bar, while the link to the folder leaves it open.
 */
#include "WgtVideoDownloadStatus.h"

#include "core/QvCore.h"
#include "widgets/FormParts.h"

#include <Brannock/QvLocalConfig.h>

#include <QDesktopServices>
#include <QLabel>
#include <QPushButton>
#include <QUrl>

namespace {

constexpr int downloadPage = 9;

} // namespace

WgtVideoDownloadStatus::WgtVideoDownloadStatus(QWidget *parent) : QFrame(parent)
{
    setObjectName("wgt_DownloadStatus");
    auto *goTo = form::named<QPushButton>("pBtn_GoTo", tr("View downloads"), this);
    auto *disk = form::named<QPushButton>("pBtn_Disk", tr("Open folder"), this);
    auto *row = form::row(this, 20, {20, 0, 20, 0});
    row->addWidget(form::named<QLabel>("lab_Status", tr("Added to the download list"), this), 1);
    for (QPushButton *button : {goTo, disk}) {
        button->setCursor(Qt::PointingHandCursor);
        button->setFocusPolicy(Qt::NoFocus);
        row->addWidget(button);
    }

    m_closeTimer.setSingleShot(true);
    m_closeTimer.setInterval(5000);
    connect(&m_closeTimer, &QTimer::timeout, this, &QWidget::close);
    connect(disk, &QPushButton::clicked, this, &WgtVideoDownloadStatus::openFolder);
    connect(goTo, &QPushButton::clicked, this, [this] {
        close();
        emit QvCore::Instance()->signalGoToPer(downloadPage);
    });
    setStatusUi();
    // Hidden explicitly, so that showing the parent does not show the bar too.
    hide();
}

void WgtVideoDownloadStatus::setStatusUi()
{
    setStyleSheet("#wgt_DownloadStatus { background: #2B3644; }"
                  "QLabel, QPushButton { background: transparent; border: none; padding: 0; font-size: 13px; }"
                  "QLabel { color: white; } QPushButton { color: #26A5FF; } QPushButton:hover { color: #7CC8FF; }");
    setFixedHeight(48);
    // Follows the style sheet, because the width depends on its font size.
    adjustSize();
}

void WgtVideoDownloadStatus::Show()
{
    show();
    raise();
    // Each start counts anew: a second Show after 3 seconds closes the bar 8 seconds after the
    // first.
    m_closeTimer.start();
}

void WgtVideoDownloadStatus::openFolder()
{
    // Looked up at each click, so a changed record path takes effect without a new bar.
    const QString folder =
        m_folder.isEmpty() ? QString::fromStdString(localConfigInstance()->GetRecordPath()) : m_folder;
    QDesktopServices::openUrl(QUrl::fromLocalFile(folder));
}
