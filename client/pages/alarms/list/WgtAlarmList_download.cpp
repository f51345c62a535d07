// Selecting alarms and downloading their clips.

#include "WgtAlarmList.h"

#include "core/QvCore.h"
#include "core/models/ModelListView.h"
#include "devicetree/cards/DelegateListView.h"
#include "devicetree/upcalls/MainWindow.h"
#include "pages/alarms/list/AlarmListForm.h"
#include "video/downloads/DownloadRequest.h"
#include "widgets/frames/WgtModalBase.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/notices/WgtFilePathConfig.h"
#include "widgets/video/WgtVideoDownloadStatus.h"

#include <Brannock/QvLocalConfig.h>
#include <Fennick/WgtPopupTopBottom.h>
#include <Gorrin/TimeText.h>

#include <QListView>
#include <QPushButton>
#include <QStandardPaths>

namespace {

void storeFolder(const QString &folder)
{
    localConfigInstance()->SetAlarmListPath(folder.toStdString());
    localConfigInstance()->SaveJsonFile();
}

QString alarmFolder()
{
    if (localConfigInstance()->GetAlarmListPath().empty())
        storeFolder(QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation) + "/Orvane/alarmList");
    return QString::fromStdString(localConfigInstance()->GetAlarmListPath());
}

qint64 timeOf(const QString &text)
{
    return QDateTime::fromString(text, Gorrin::timeFormat).toMSecsSinceEpoch();
}

} // namespace

void WgtAlarmList::setSelectionMode(bool isOn)
{
    ui->pager->setVisible(!isOn);
    ui->pBtnConfirm->setVisible(isOn);
    ui->pBtnCancel->setVisible(isOn);
    m_pDelegate->setSelectMode(isOn);
    if (!isOn)
        m_pModel->clearCheckState();
    ui->listView->viewport()->update();
}

void WgtAlarmList::onConfirm(QWidget *parent)
{
    if (localConfigInstance()->IsShowAlarmListPathConfig())
        return showPathDialog(parent);
    const QPointer self(this);
    downloadCheckedAlarms();
    if (self)
        setSelectionMode(false);
}

void WgtAlarmList::showPathDialog(QWidget *parent)
{
    if (!m_pathDialog) {
        using Popup = Fennick::WgtPopupTopBottom;
        auto *frame = new WgtModalBase<Popup>(this);
        Popup *const popup = frame->content();
        m_pathDialog = frame;
        m_pathConfig = new WgtFilePathConfig(popup->getCenterParentWgt());
        popup->setCenterWgt(m_pathConfig);
        popup->setWgtSize({680, 490});
        popup->setWgtTitleText(tr("file path edit"));

        connect(popup, &Popup::signalCancel, m_pathConfig, &WgtFilePathConfig::onCancel);
        connect(popup, &Popup::signalConfirm, m_pathConfig, &WgtFilePathConfig::onConfirm);
        connect(m_pathConfig, &WgtFilePathConfig::signalClose, popup, &Popup::signalClose);
        connect(m_pathConfig, &WgtFilePathConfig::signalFilePathChange, this, storeFolder);
        connect(m_pathConfig, &WgtFilePathConfig::signalRemindCheck, this, [](bool isChecked) {
            localConfigInstance()->SetShowAlarmListPathConfig(!isChecked);
            localConfigInstance()->SaveJsonFile();
        });
        connect(m_pathConfig, &WgtFilePathConfig::signalConfirm, this, [this] {
            if (m_pathConfig->filePath() != alarmFolder())
                storeFolder(m_pathConfig->filePath());
            emit m_pathConfig->signalClose();
            downloadCheckedAlarms();
        });
    }
    m_pathDialog->setParent(parent, Qt::FramelessWindowHint | Qt::Dialog);
    m_pathConfig->setFilePath(alarmFolder());
    ShowOverlayOn(m_pathDialog, mainwindow::widget());
}

void WgtAlarmList::downloadCheckedAlarms()
{
    std::vector<LISTVIEW_ITEM_INFO> cards;
    m_pModel->collectChecked(cards);

    bool isAnyCreated = false;
    const RequestGuard guard(this);
    const QString folder = alarmFolder();
    for (const LISTVIEW_ITEM_INFO &card : cards) {
        isAnyCreated |= requestDownload(card.deviceId, timeOf(card.startTime), timeOf(card.endTime), folder);
        if (!guard.isWanted())
            return;
    }
    if (isAnyCreated)
        showDownloadStatus(folder);
}

void WgtAlarmList::showDownloadStatus(const QString &folder)
{
    if (!m_pDownloadStatus) {
        // A child of the page, so that it stays above the page's own window.
        m_pDownloadStatus = new WgtVideoDownloadStatus(this);
        m_pDownloadStatus->setWindowFlags(Qt::FramelessWindowHint | Qt::Dialog);
        m_pDownloadStatus->setStatusUi();
        connect(QvCore::Instance(), &QvCore::signalGoToPer, this, &WgtAlarmList::signalClose);
    }
    const QWidget *const main = mainwindow::widget() ? mainwindow::widget() : window();
    const QPoint offset(m_pDownloadStatus->width() + 14, m_pDownloadStatus->height() + 70);
    m_pDownloadStatus->setFolder(folder);
    m_pDownloadStatus->move(main->mapToGlobal(main->rect().bottomRight()) - offset);
    m_pDownloadStatus->Show();
}
