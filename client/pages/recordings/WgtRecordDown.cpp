#include "WgtRecordDown.h"

#include "core/QvCore.h"
#include "pages/recordings/downloads/DownloadCredentials.h"
#include "pages/recordings/downloads/DownloadForm.h"
#include "pages/recordings/downloads/QtHeaderView.h"
#include "pages/recordings/downloads/QtTableDelegate.h"
#include "pages/recordings/downloads/QtTableModel.h"
#include "records/JxPermissionsManager.h"
#include "video/VideoManager.h"
#include "video/adapters/CommandQueue.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/downloads/AbstractRecordDownController.h"
#include "video/downloads/DownloadRequest.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <QDebug>
#include <QDesktopServices>
#include <QLineEdit>
#include <QPushButton>
#include <QTableView>
#include <QUrl>

namespace {

constexpr int taskTimerMs = 2000;

} // namespace

WgtRecordDown::WgtRecordDown(QWidget *parent)
    : QWidget(parent)
    , ui(std::make_unique<DownloadForm>(this))
    , m_credentials(std::make_shared<DownloadCredentials>())
    , m_queue(AbstractRecordDownController::sharedQueue())
{
    initTable();
    initConnect();
}

WgtRecordDown::~WgtRecordDown()
{
    resetTasks();
    m_queue->waitUntilIdle();
}

void WgtRecordDown::initTable()
{
    m_model = new QtTableModel(this);
    m_model->setHorizontalHeader({tr("文件名"), tr("状态"), tr("操作")});
    m_header = new QtHeaderView(this);
    m_delegate = new QtTableDelegate(this);
    ui->tableView->setHorizontalHeader(m_header);
    ui->tableView->setModel(m_model);
    ui->tableView->setItemDelegate(m_delegate);
    m_header->setSectionResizeMode(1, QHeaderView::Fixed);
    m_header->setSectionResizeMode(2, QHeaderView::Stretch);
    m_header->setMinimumSectionSize(250);
    m_header->setStretchLastSection(true);
    m_header->setMinimumHeight(50);
    slotSelect(QtTableModel::DownloadingPage);
}

void WgtRecordDown::initConnect()
{
    using Self = WgtRecordDown;
    QvCore *const core = QvCore::Instance();
    connect(m_delegate, &QtTableDelegate::signalupdate, m_model, &QtTableModel::slotUpdate);
    connect(m_delegate, &QtTableDelegate::signalitemDel, m_model, &QtTableModel::slotItemDel);
    connect(m_delegate, &QtTableDelegate::signalprior, m_model, &QtTableModel::slotPriorDefer);
    connect(m_delegate, &QtTableDelegate::signalopen, this, &Self::slotOpen);
    connect(m_header, &QHeaderView::sectionClicked, m_model, &QtTableModel::slotItemSelect);
    connect(m_model, &QtTableModel::signalSelect, this, &Self::slotSelect);
    connect(m_model, &QtTableModel::signalTaskDel, core, &QvCore::slotTaskDel);
    connect(m_model, &QtTableModel::signalTaskDel, this, &Self::slotTaskDel);
    connect(m_model, &QtTableModel::signalDirDel, this, &Self::slotDirDel);
    connect(ui->tableView, &QTableView::viewportEntered, this, [this] { ui->tableView->viewport()->unsetCursor(); });

    connect(core, &QvCore::signalErrorTaskCreate, this, &Self::slotErrorTaskCreate);
    connect(core, &QvCore::signalRecordPrepare, this, &Self::slotRecordPrepare);
    connect(core, &QvCore::signalCreateDownloadTask, this, &Self::onCreateDownloadTask);
    connect(core, &QvCore::signalAppClose, this, &Self::slotAppClose);
    connect(core, &QvCore::signalProgress, this, [](const QString &, int percent) {
        if (const auto playback = VideoManager::Instance()->getVideoCtrlAdapter(0))
            playback->updateDownloadProgress(percent, playback->getWindowIndex());
    });
    connect(core, &QvCore::signalCompleted, this, [this](const QString &taskName, const QStringList &files) {
        releaseController(taskName);
        if (const auto playback = VideoManager::Instance()->getVideoCtrlAdapter(0); playback && !files.isEmpty())
            playback->openDownloadFile(files.first(), playback->getWindowIndex());
    });
    connect(core, &QvCore::signalError, this, [this](const QString &taskName) {
        const QVector<RecordDownInfo> &tasks = m_model->DowningDataVector();
        const bool isDiskFull = std::any_of(tasks.begin(), tasks.end(), [&](const RecordDownInfo &task) {
            return task.taskName == taskName && task.isDiskFull;
        });
        if (!isVisible())
            ShowToast(ToastError,
                      isDiskFull ? tr("磁盘已满，录像下载失败") : tr("录像下载失败，可在下载列表中重新开始"), window(),
                      5);
    });

    connect(ui->lineEdit_search, &QLineEdit::returnPressed, this, &Self::slot_return_pressed);
    QMetaObject::connectSlotsByName(this);
}

bool WgtRecordDown::isDownloading() const
{
    return m_model->isDownloading();
}

void WgtRecordDown::showDowningPage()
{
    if (std::exchange(m_lacksTasks, false))
        restore(true);
    ui->pushButton_downing->setChecked(true);
    on_pushButton_downing_clicked();
}

void WgtRecordDown::on_pushButton_downing_clicked()
{
    showPage(QtTableModel::DownloadingPage);
}

void WgtRecordDown::on_pushButton_complete_clicked()
{
    showPage(QtTableModel::CompletedPage);
}

void WgtRecordDown::showPage(int page)
{
    m_model->setDataType(page);
    m_delegate->setDataType(page);
    slotSelect(page);
    updateSize(page);
}

void WgtRecordDown::on_pushButton_pause_clicked()
{
    m_model->StopAll();
}

void WgtRecordDown::on_pushButton_start_clicked()
{
    m_model->StartAll();
}

void WgtRecordDown::on_pushButton_del_clicked()
{
    if (std::exchange(m_isDeleting, true)) {
        qDebug() << "WgtRecordDown::on_pushButton_del_clicked"
                 << "上次删除未完成";
        return;
    }
    const QPointer self(this);
    m_model->CleanAll();
    if (self)
        m_isDeleting = false;
}

void WgtRecordDown::on_pushButton_search_clicked()
{
    m_model->Search(ui->lineEdit_search->text().trimmed());
}

void WgtRecordDown::slotOpen(QString filePath)
{
    QDesktopServices::openUrl(QUrl::fromLocalFile(filePath));
}

void WgtRecordDown::slotSelect(int nType)
{
    const bool isAnyChecked = m_model->isAnyChecked(nType);
    const bool isDownloading = nType == QtTableModel::DownloadingPage;
    m_header->SetChecked(isAnyChecked);
    for (QPushButton *button : {ui->pushButton_pause, ui->pushButton_start}) {
        button->setVisible(isDownloading);
        button->setEnabled(isAnyChecked);
    }
    ui->pushButton_del->setEnabled(isAnyChecked);
    ui->lineEdit_search->setVisible(!isDownloading);
    ui->pushButton_search->setVisible(!isDownloading);
}

void WgtRecordDown::updateSize(int nType)
{
    const int nameWidth = std::max(width() - 950, 300), buttonsWidth = 250, margins = 30;
    // The table does not scroll sideways, so in a narrow window the state column gives way to the buttons.
    const int stateWidth =
        std::min(nType == QtTableModel::CompletedPage ? 350 : 650, width() - nameWidth - buttonsWidth - margins);
    ui->tableView->setColumnWidth(0, nameWidth);
    ui->tableView->setColumnWidth(1, stateWidth);
    ui->tableView->setColumnWidth(2, buttonsWidth);
}

void WgtRecordDown::resizeEvent(QResizeEvent *)
{
    updateSize(m_model ? m_model->dataType() : QtTableModel::DownloadingPage);
}

void WgtRecordDown::startTaskTimer()
{
    if (m_timerId == -1)
        m_timerId = startTimer(taskTimerMs);
}

void WgtRecordDown::timerEvent(QTimerEvent *)
{
    if (JxPermissionsManager::Instance()->mayDownload)
        m_model->startFirstTask();
    else if (m_model->pauseStarted()) // the right was taken away, or these are of an earlier session
        checkDownloadRight();
}

void WgtRecordDown::slotAppClose()
{
    if (m_timerId != -1)
        killTimer(std::exchange(m_timerId, -1));
    const RecordDownInfo first = m_model->DowningDataVector().value(0);
    if ((first.status == RecordDownInfo::Downloading || first.status == RecordDownInfo::Transcoding) &&
        first.controller)
        first.controller->TaskPause();
}

void WgtRecordDown::resetTasks()
{
    m_restores.cancel();
    m_restored = {};
    m_lacksTasks = false;
    m_dirList.clear();
    m_taskNames.clear();
    m_credentials = std::make_shared<DownloadCredentials>();
    m_model->reset();
    ui->lineEdit_search->clear();
    qDeleteAll(findChildren<AbstractRecordDownController *>());
}

void WgtRecordDown::releaseController(const QString &taskName)
{
    for (auto *controller : findChildren<AbstractRecordDownController *>()) {
        if (controller->info().taskName == taskName)
            controller->deleteLater();
    }
}
