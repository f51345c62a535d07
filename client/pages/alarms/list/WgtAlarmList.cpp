#include "WgtAlarmList.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "core/models/ModelListView.h"
#include "devicetree/cards/DelegateListView.h"
#include "pages/alarms/list/AlarmListForm.h"
#include "pages/alarms/list/DateTimeField.h"
#include "restmgr/tools/Background.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/video/WgtVideoDownloadStatus.h"

#include <Brannock/QvLocalConfig.h>
#include <PlatformOs/Folders.h>

#include <QComboBox>
#include <QDir>
#include <QHideEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListView>
#include <QPushButton>
#include <QScrollBar>
#include <QStackedWidget>

namespace {

constexpr int pageChangePauseMs = 500;

QDateTime startOfToday()
{
    return QDate::currentDate().startOfDay();
}

QDateTime endOfToday()
{
    return {QDate::currentDate(), QTime(23, 59, 59)};
}

} // namespace

WgtAlarmList::WgtAlarmList(QWidget *parent)
    : QWidget(parent)
    , ui(std::make_unique<AlarmListForm>(this))
    , m_pDelegate(new DelegateListView(ui->listView->viewport())) // it centres the cards on its parent
    , m_pModel(new ModelListView(this))
{
    ui->listView->setItemDelegate(m_pDelegate);
    ui->listView->setModel(m_pModel);
    ui->listView->viewport()->installEventFilter(this);
    ui->pBtnBatchDownload->setVisible(localConfigInstance()->IsShowAlarmListDownload());
    m_pageTimer.setSingleShot(true);
    setSelectionMode(false);
    showPageNumber();
    initConnect();
}

WgtAlarmList::~WgtAlarmList()
{
    ui->listView->viewport()->removeEventFilter(this);
    delete m_pathDialog;
    delete m_pDownloadStatus;
}

void WgtAlarmList::initConnect()
{
    using Self = WgtAlarmList;
    QMetaObject::connectSlotsByName(this);
    connect(ui->pBtnClose, &QPushButton::clicked, this, &Self::signalClose);
    connect(QvCore::Instance(), &QvCore::signalTryToViewTimeExpire, this, &Self::signalClose);
    connect(ui->search, &QPushButton::clicked, this, &Self::onSearch);
    connect(ui->inputPageNum, &QLineEdit::returnPressed, this, &Self::on_pBtn_goto_clicked);
    connect(m_pDelegate, &DelegateListView::signalPlay, this, &Self::onEventListPlay);
    connect(m_pDelegate, &DelegateListView::signalPlayForUpdateDevice, this, &Self::onEventListPlayForUpdateDevice);
    connect(ui->pBtnBatchDownload, &QPushButton::clicked, this, [this] { setSelectionMode(true); });
    connect(ui->pBtnCancel, &QPushButton::clicked, this, [this] { setSelectionMode(false); });
    connect(ui->pBtnConfirm, &QPushButton::clicked, this, [this] { onConfirm(this); });
    // The model's first row has no cards.
    connect(m_pModel, &QAbstractItemModel::modelReset, this, [this] { ui->listView->setRowHidden(0, true); });
    connect(ui->listView->verticalScrollBar(), &QScrollBar::valueChanged, this, &Self::noteRowsInView);
    connect(&m_pageTimer, &QTimer::timeout, this, [this] {
        ui->nextPage->setEnabled(true);
        ui->upPage->setEnabled(true);
    });

    // A pick never makes the begin later than the end.
    connect(ui->wgtBeginDate, &DateTimeField::picked, this, [this](const QDateTime &time) {
        const QDateTime end = ui->wgtEndDate->dateTime();
        ui->wgtBeginDate->setDateTime(end.isValid() ? qMin(time, end) : time);
    });
    connect(ui->wgtEndDate, &DateTimeField::picked, this, [this](const QDateTime &time) {
        const QDateTime begin = ui->wgtBeginDate->dateTime();
        ui->wgtEndDate->setDateTime(begin.isValid() ? qMax(time, begin) : time);
    });
}

void WgtAlarmList::showList(const Qv_DEVICE_INFO *device, int listType)
{
    m_device = device ? *device : Qv_DEVICE_INFO();
    resetSearch();
    setSelectionMode(false);
    ui->labTitle->setText(listType == 1 ? tr("AlarmList") : tr("MessageList"));
    ui->wgtBeginDate->setDateTime(startOfToday());
    ui->wgtEndDate->setDateTime(endOfToday());
    show();
    initAlarmTypes();
    onSearch();
}

// The main window also hides the page without closing it, as for a pushed alarm.
void WgtAlarmList::hideEvent(QHideEvent *event)
{
    if (event->spontaneous()) // minimised
        return;
    if (m_pathDialog)
        m_pathDialog->close();
    m_typeRequests.cancel();
    resetSearch();
}

void WgtAlarmList::resetSearch()
{
    m_requests.cancel();
    m_pageRequests.cancel();
    m_pModel->resetList();
    m_search = {};
    m_curPage = 1;
    m_isCountingMore = false;
    ui->stackedWidget->setCurrentWidget(ui->listView);
    showPageNumber();
}

bool WgtAlarmList::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Resize)
        sizeCards();
    return false;
}

void WgtAlarmList::sizeCards()
{
    const int width = qBound(98, ui->listView->viewport()->width() / 4, 340);
    m_pDelegate->setItemWidth(width);
    m_pDelegate->setItemHeight(int((width - 20) / 1.75 + 27));
    m_pModel->setColumnCount(m_pDelegate->columnCount());
    noteRowsInView();
}

// Their images are fetched first.
void WgtAlarmList::noteRowsInView()
{
    const QRect area = ui->listView->viewport()->rect();
    const int last = ui->listView->indexAt({0, area.bottom()}).row();
    m_pModel->setRowsInView(ui->listView->indexAt({0, 0}).row(), last < 0 ? m_pModel->rowCount() : last);
}

// A search can begin with the types that every camera has.
void WgtAlarmList::initAlarmTypes()
{
    ui->comboBox->clear();
    const QString deviceId = m_device.deviceId;
    showAlarmTypes(AlarmTypeCatalogue::known(deviceId));
    runInBackground([this, deviceId, guard = RequestGuard(this, m_typeRequests)] {
        QvDataCore::Instance()->Deliver(guard,
                                        [this, types = AlarmTypeCatalogue::of(deviceId)] { showAlarmTypes(types); });
    });
}

// Adds those that are missing, and leaves the operator's choice.
void WgtAlarmList::showAlarmTypes(const QVector<AlarmTypeCatalogue::Item> &types)
{
    for (int i = 0; i < types.size(); ++i) {
        if (ui->comboBox->itemText(i) != types[i].text)
            ui->comboBox->insertItem(i, types[i].text, types[i].value);
    }
}

void WgtAlarmList::onSearch()
{
    resetSearch();
    if (ui->comboBox->count() == 0)
        return showMessage(tr("暂无数据"));
    if (!ui->wgtEndDate->dateTime().isValid())
        ui->wgtEndDate->setDateTime(endOfToday());
    if (!ui->wgtBeginDate->dateTime().isValid())
        ui->wgtBeginDate->setDateTime(ui->wgtEndDate->dateTime().date().startOfDay());
    m_search =
        AlarmSearch(m_device, ui->wgtBeginDate->dateTime(), ui->wgtEndDate->dateTime(), ui->comboBox->currentData());
    if (!countAlarms(AlarmSearch::NextPage))
        return;
    if (m_search.alarmCount() == 0)
        return showMessage(m_hasCountFailed ? tr("The alarms could not be loaded") : tr("暂无数据"));
    if (requestPage(1) && !m_hasCountFailed)
        countAlarms(AlarmSearch::Block);
}

// A long period can take a request for each day, so the page stays usable.
bool WgtAlarmList::countAlarms(AlarmSearch::Extent extent)
{
    const RequestGuard guard(this, m_requests);
    AlarmSearch search = m_search;
    bool isComplete = false;
    const auto count = [&] { isComplete = search.count(extent, guard); };
    if (extent == AlarmSearch::Block) {
        m_isCountingMore = true;
        showPageNumber();
        waitForBackground(count);
    } else {
        RunTaskInside(tr("Data loading..."), this, count);
    }
    if (!guard.isWanted())
        return false;
    m_isCountingMore = false;
    m_search = search;
    m_hasCountFailed = !isComplete;
    if (m_hasCountFailed && search.alarmCount() > 0)
        ShowToast(ToastError, tr("Older alarms could not be loaded"), this);
    showPageNumber();
    const bool hasGrown = extent == AlarmSearch::Block && m_pModel->cardCount() < search.alarmCountOf(m_curPage);
    if (hasGrown && !m_pDelegate->isSelectMode()) // it was the last page until now
        m_search.showPage(m_curPage, *m_pModel);
    return true;
}

bool WgtAlarmList::requestPage(int page)
{
    const RequestGuard guard(this, m_pageRequests);
    m_curPage = page;
    showPageNumber();
    m_pModel->resetList();
    ui->stackedWidget->setCurrentWidget(ui->listView);
    if (!m_search.showPage(page, *m_pModel)) {
        RunTaskInside(tr("Data loading..."), this,
                      [search = m_search, page, model = m_pModel] { search.loadPage(page, *model); });
        if (!guard.isWanted())
            return false;
    }
    ui->listView->scrollToTop();
    if (m_pModel->cardCount() == 0)
        showMessage(tr("The alarms could not be loaded"));
    else if (m_pModel->cardCount() < m_search.alarmCountOf(page)) // a page may take a request for each day
        ShowToast(ToastError, tr("Older alarms could not be loaded"), this);
    return true;
}

void WgtAlarmList::showPageNumber()
{
    const char *const isGrowing = m_isCountingMore ? "…" : "";
    ui->pageNum->setText(QString("%1/%2%3").arg(m_curPage).arg(m_search.totalPages()).arg(isGrowing));
    ui->pBtn_more->setEnabled(m_search.mayHaveMore() && !m_isCountingMore);
}

void WgtAlarmList::showMessage(const QString &text)
{
    ui->label->setText(text);
    ui->stackedWidget->setCurrentWidget(ui->label);
}

void WgtAlarmList::on_nextPage_clicked()
{
    if (m_curPage >= m_search.totalPages())
        return;
    ui->nextPage->setEnabled(false);
    m_pageTimer.start(pageChangePauseMs);
    requestPage(m_curPage + 1);
}

void WgtAlarmList::on_upPage_clicked()
{
    if (m_curPage <= 1)
        return;
    ui->upPage->setEnabled(false);
    m_pageTimer.start(pageChangePauseMs);
    requestPage(m_curPage - 1);
}

void WgtAlarmList::on_pBtn_goto_clicked()
{
    const int page = ui->inputPageNum->text().toInt();
    if (page <= 0 || page > m_search.totalPages() || page == m_curPage)
        return;
    ui->inputPageNum->clear();
    requestPage(page);
}

void WgtAlarmList::on_pBtn_more_clicked()
{
    if (m_search.mayHaveMore() && !m_isCountingMore)
        countAlarms(AlarmSearch::Block);
}

void WgtAlarmList::onEventListPlay(QString startTimeStr, QString endTimeStr, QString strDeviceId, QString,
                                   QString alarmType, QString)
{
    emit signalPlayClip(startTimeStr, endTimeStr, strDeviceId, alarmType.toInt(), 0);
}

void WgtAlarmList::onEventListPlayForUpdateDevice(QString startTimeStr, QString endTimeStr, QString strDeviceId,
                                                  QString, QString alarmType, QString, int curPlatform)
{
    emit signalPlayClip(startTimeStr, endTimeStr, strDeviceId, alarmType.toInt(), curPlatform);
}

void WgtAlarmList::onLoginout()
{
    QDir folder(QString::fromStdString(os::writableFolder()) + "/thumbnail");
    for (const QString &name : folder.entryList({"*.jpg"}, QDir::Files))
        folder.remove(name);
}
