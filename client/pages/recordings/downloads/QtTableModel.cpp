#include "QtTableModel.h"

#include "core/QvCore.h"
#include "pages/recordings/downloads/StoredTasks.h"
#include "records/DeviceFactoryType.h"
#include "restmgr/RequestGuard.h"
#include "video/adapters/CommandQueue.h"
#include "video/controllers/PlayEnvironment.h"
#include "video/downloads/AbstractRecordDownController.h"
#include "video/downloads/DownloadCleanup.h"
#include "widgets/notices/CommonUi.h"

#include <Gorrin/TimeText.h>

#include <QCoreApplication>
#include <QDir>
#include <QSize>

#include <algorithm>

namespace {

using Info = RecordDownInfo;

constexpr int longestSilenceMs = 5000;

bool isRunning(const Info &task)
{
    return task.status == Info::Downloading || task.status == Info::Transcoding;
}

// After the next sign-in only a task that has failed may say so.
void setStatus(Info &task, int status)
{
    if ((task.status == Info::Failed) != (status == Info::Failed))
        storeTaskStatus(task.taskName, status);
    task.status = status;
    task.stopped = status != Info::Waiting && !isRunning(task);
}

int indexOf(const QVector<Info> &tasks, const QString &taskName)
{
    const auto found = std::find_if(tasks.begin(), tasks.end(), [&](auto &task) { return task.taskName == taskName; });
    return found == tasks.end() ? -1 : int(found - tasks.begin());
}

template <typename Predicate>
QVector<Info> takeIf(QVector<Info> &tasks, Predicate isWanted)
{
    QVector<Info> taken, left;
    for (const Info &task : qAsConst(tasks))
        (isWanted(task) ? taken : left).append(task);
    tasks = left;
    return taken;
}

} // namespace

QtTableModel::QtTableModel(QObject *parent)
    : QAbstractTableModel(parent), m_queue(AbstractRecordDownController::sharedQueue())
{
    const QvCore *core = QvCore::Instance();
    connect(core, &QvCore::signalProgress, this, &QtTableModel::slotProgress);
    connect(core, &QvCore::signalCompleted, this, &QtTableModel::slotCompleted);
    connect(core, &QvCore::signalTranscoding, this, &QtTableModel::slotTranscoding);
    connect(core, &QvCore::signalError, this, &QtTableModel::slotError);
}

bool QtTableModel::isAnyChecked(int page) const
{
    const Tasks &tasks = page == DownloadingPage ? m_downingDatas : m_completeDatas;
    return std::any_of(tasks.begin(), tasks.end(), [](const Info &task) { return task.checked; });
}

bool QtTableModel::isDownloading() const
{
    return std::any_of(m_downingDatas.begin(), m_downingDatas.end(), isRunning);
}

QVariant QtTableModel::data(const QModelIndex &index, int role) const
{
    if (!index.isValid() || index.row() >= rowCount())
        return {};
    const Info &row = task(index.row());
    const bool isFirstColumn = index.column() == 0;
    switch (role) {
    case Qt::DisplayRole:
        return isFirstColumn ? row.taskName : QVariant();
    case Qt::CheckStateRole:
        return isFirstColumn ? int(row.checked ? Qt::Checked : Qt::Unchecked) : QVariant();
    case Qt::SizeHintRole:
        return QSize(200, 60);
    case PercentRole:
        return row.percent;
    case StoppedRole:
        return row.stopped;
    default:
        return {};
    }
}

bool QtTableModel::setData(const QModelIndex &index, const QVariant &value, int role)
{
    if (!index.isValid() || index.row() >= rowCount())
        return false;
    Info &row = shown()[index.row()];
    if (role == Qt::CheckStateRole && index.column() == 0) {
        row.checked = value.toBool();
        emit signalSelect(m_dataType);
    } else if (role == StoppedRole) {
        setStopped(index.row(), value.toBool());
    } else if (role == EndRole && row.controller) {
        row.controller->TaskEnd();
    } else if (role == FinishedRole) {
        row.finished = value.toBool();
    }
    emit dataChanged(index, index);
    return true;
}

QVariant QtTableModel::headerData(int section, Qt::Orientation orientation, int role) const
{
    if (orientation == Qt::Horizontal && role == Qt::DisplayRole)
        return m_headers.value(section);
    return QAbstractTableModel::headerData(section, orientation, role);
}

// Announces the difference in length as rows at the end and the rest as changed values. Unlike a reset, that keeps
// the view's scroll position and column widths.
void QtTableModel::changeRows(const std::function<void()> &change)
{
    const Tasks before = shown();
    change();
    if (shown().size() != before.size()) {
        const Tasks after = std::exchange(shown(), before);
        const bool grows = after.size() > before.size();
        grows ? beginInsertRows({}, before.size(), after.size() - 1)
              : beginRemoveRows({}, after.size(), before.size() - 1);
        shown() = after;
        grows ? endInsertRows() : endRemoveRows();
    }
    announceValues();
}

void QtTableModel::announceValues()
{
    if (rowCount() > 0 && columnCount() > 0)
        emit dataChanged(index(0, 0), index(rowCount() - 1, columnCount() - 1));
}

// Inserts in front of the first task that has none of these statuses.
void QtTableModel::insertBehind(std::initializer_list<int> statuses, const Tasks &tasks)
{
    int row = 0;
    while (row < m_downingDatas.size() && std::count(statuses.begin(), statuses.end(), m_downingDatas[row].status))
        ++row;
    for (const Info &task : tasks)
        m_downingDatas.insert(row++, task);
}

void QtTableModel::insertCompleted(const Info &task)
{
    if (!m_completeBackup.isEmpty())
        return m_completeBackup.prepend(task);
    const QDateTime time = QDateTime::fromString(task.completeTime, Gorrin::timeFormat);
    const auto earlier = std::find_if(m_completeDatas.begin(), m_completeDatas.end(), [&](const Info &other) {
        return QDateTime::fromString(other.completeTime, Gorrin::timeFormat) < time;
    });
    m_completeDatas.insert(earlier, task);
}

void QtTableModel::setDataType(int nType)
{
    beginResetModel();
    m_dataType = nType;
    endResetModel();
}

void QtTableModel::setHorizontalHeader(QStringList headers)
{
    beginResetModel();
    m_headers = headers;
    endResetModel();
}

void QtTableModel::setDatas(QVector<RecordDownInfo> datas)
{
    changeRows([&] {
        for (const Info &task : qAsConst(datas))
            (task.finished ? m_completeDatas : m_downingDatas).prepend(task);
    });
}

void QtTableModel::AddData(RecordDownInfo data)
{
    if (data.controller)
        connect(data.controller, &AbstractRecordDownController::deferred, this, &QtTableModel::defer);
    changeRows([&] {
        if (data.status == Info::Completed)
            insertCompleted(data);
        else if (data.status == Info::Failed)
            m_downingDatas.append(data);
        else if (data.status == Info::Paused)
            insertBehind({Info::Downloading, Info::Transcoding, Info::Waiting, Info::Paused}, {data});
        else
            insertBehind({Info::Downloading, Info::Transcoding, Info::Waiting}, {data});
    });
}

void QtTableModel::clear()
{
    changeRows([&] {
        m_downingDatas.clear();
        m_completeDatas.clear();
    });
}

void QtTableModel::forget(const QString &taskName, const QString &deviceId)
{
    changeRows([&] {
        for (Tasks *list : {&m_completeDatas, &m_completeBackup})
            takeIf(*list, [&](const Info &task) { return task.taskName == taskName; });
    });
    m_resultFiles.remove(taskName);
    emit signalTaskDel(taskName, deviceId);
}

void QtTableModel::reset()
{
    m_completeBackup.clear();
    m_resultFiles.clear();
    clear();
    emit signalSelect(m_dataType);
}

void QtTableModel::slotUpdate()
{
    announceValues();
    emit signalSelect(m_dataType);
}

// One task at a time: the second family's downloads can't run side by side.
void QtTableModel::startFirstTask()
{
    if (m_downingDatas.isEmpty() || m_downingDatas.first().status != Info::Waiting)
        return;
    const auto next = std::find_if(m_downingDatas.begin(), m_downingDatas.end(), [](const Info &task) {
        return task.status == Info::Waiting && task.uploadWait.hasExpired();
    });
    if (next == m_downingDatas.end())
        return;
    std::rotate(m_downingDatas.begin(), next, next + 1);
    Info &first = m_downingDatas.first();
    setStatus(first, Info::Downloading);
    first.runStartTime = QDateTime::currentDateTime();
    first.speed = 0;
    first.dataWait.setRemainingTime(longestSilenceMs);
    const Info task = first;
    announceValues();
    QDir().mkpath(task.dirPath);
    if (!task.controller || task.controller->TaskStart() != 0)
        emit QvCore::Instance()->signalError(task.taskName);
}

void QtTableModel::setStopped(int row, bool stopped)
{
    Info &task = shown()[row];
    task.stopped = stopped;
    if (m_dataType != DownloadingPage)
        return;
    if (stopped) {
        slotPriorDefer(row, PutBack);
    } else if (task.productType == DEVICE_FACTORY_OWN && (task.token.isEmpty() || task.cloudDid.isEmpty())) {
        emit QvCore::Instance()->signalError(task.taskName);
    } else {
        setStatus(task, Info::Waiting);
        QDir().mkpath(task.dirPath);
        slotPriorDefer(row, DownloadFirst);
        announceValues();
    }
}

void QtTableModel::slotPriorDefer(int index, int opt)
{
    if (m_dataType == CompletedPage || index < 0 || index >= m_downingDatas.size() ||
        (opt == DownloadFirst && index == 0))
        return;
    Info task = m_downingDatas.takeAt(index);
    if (opt == DownloadFirst) {
        setStatus(task, Info::Waiting);
        insertBehind({Info::Downloading, Info::Transcoding}, {task});
    } else {
        setStatus(task, Info::Paused);
        insertBehind({Info::Downloading, Info::Transcoding, Info::Waiting, Info::Paused}, {task});
        if (task.controller)
            task.controller->TaskPause();
    }
    announceValues();
}

void QtTableModel::StartAll()
{
    if (m_dataType != CompletedPage)
        start([](const Info &task) { return task.checked && !isRunning(task); });
}

void QtTableModel::startStopped(const QStringList &taskNames)
{
    start([&](const Info &task) { return task.stopped && taskNames.contains(task.taskName); });
}

void QtTableModel::start(const Predicate &isWanted)
{
    Tasks tasks = takeIf(m_downingDatas, isWanted);
    for (Info &task : tasks)
        setStatus(task, Info::Waiting);
    insertBehind({Info::Downloading, Info::Transcoding, Info::Waiting}, tasks);
    announceValues();
}

void QtTableModel::StopAll()
{
    if (m_dataType != CompletedPage)
        pause([](const Info &task) {
            return task.checked && (!isRunning(task) || task.productType == DEVICE_FACTORY_OWN);
        });
}

bool QtTableModel::pauseStarted()
{
    return pause([](const Info &task) { return task.status == Info::Waiting || isRunning(task); });
}

bool QtTableModel::pause(const Predicate &isWanted)
{
    const Tasks before = takeIf(m_downingDatas, isWanted);
    Tasks paused = before;
    for (Info &task : paused)
        setStatus(task, Info::Paused);
    insertBehind({Info::Downloading, Info::Transcoding, Info::Waiting}, paused);
    announceValues();
    for (const Info &task : before) {
        if (isRunning(task) && task.controller)
            task.controller->TaskPause();
    }
    return !before.isEmpty();
}

void QtTableModel::Search(QString search)
{
    changeRows([&] {
        if (!m_completeBackup.isEmpty()) {
            // The shown tasks are copies, and only these were ticked and unticked during the search.
            for (const Info &task : qAsConst(m_completeDatas)) {
                if (const int row = indexOf(m_completeBackup, task.taskName); row >= 0)
                    m_completeBackup[row].checked = task.checked;
            }
            m_completeDatas = std::exchange(m_completeBackup, {});
        }
        if (search.isEmpty())
            return;
        m_completeBackup = m_completeDatas;
        takeIf(m_completeDatas, [&](const Info &task) { return !task.taskName.contains(search); });
    });
    emit signalSelect(m_dataType);
}

void QtTableModel::slotProgress(QString taskName, int percent, int speed)
{
    for (Info &task : m_downingDatas) {
        if (task.taskName == taskName) {
            task.percent = qBound(0, percent, 100);
            if (speed > 0)
                task.dataWait.setRemainingTime(longestSilenceMs);
            if (speed > 0 || task.dataWait.hasExpired())
                task.speed = speed;
        }
    }
    announceValues();
}

void QtTableModel::slotTranscoding(QString taskName, int percent)
{
    const int row = indexOf(m_downingDatas, taskName);
    if (row < 0)
        return;
    m_downingDatas[row].transcodePercent = percent;
    m_downingDatas[row].status = Info::Transcoding;
    announceValues();
}

void QtTableModel::slotCompleted(QString taskName, QStringList fileName)
{
    const int row = indexOf(m_downingDatas, taskName);
    if (row < 0)
        return;
    m_resultFiles[taskName] = fileName;
    changeRows([&] {
        Info task = m_downingDatas.takeAt(row);
        setStatus(task, Info::Completed);
        task.percent = 100;
        task.finished = true;
        task.checked = false;
        task.completeTime = QDateTime::currentDateTime().toString(Gorrin::timeFormat);
        task.controller = nullptr; // the window releases it
        insertCompleted(task);
    });
    emit signalSelect(m_dataType);
}

void QtTableModel::slotError(QString taskName)
{
    if (const int row = indexOf(m_downingDatas, taskName); row >= 0) {
        Info task = m_downingDatas.takeAt(row);
        setStatus(task, Info::Failed);
        task.isDiskFull = task.controller && task.controller->info().isDiskFull;
        m_downingDatas.append(task);
    }
    announceValues();
}

// Only this task's service may be away, so the others get their turn.
void QtTableModel::defer(const QString &taskName)
{
    if (const int row = indexOf(m_downingDatas, taskName); row >= 0) {
        Info task = m_downingDatas.takeAt(row);
        setStatus(task, Info::Waiting);
        task.uploadWait.setRemainingTime(playEnvironment().retryDelay);
        insertBehind({Info::Downloading, Info::Transcoding, Info::Waiting}, {task});
    }
    announceValues();
}

void QtTableModel::slotItemSelect(int index)
{
    if (index != 0)
        return;
    // The header's box shows whether any task is checked, and a click inverts what it shows.
    const bool checkAll = !isAnyChecked(m_dataType);
    for (Info &task : shown())
        task.checked = checkAll;
    slotUpdate();
}

bool QtTableModel::confirmDeletion()
{
    const RequestGuard guard(this);
    return ShowMessageBox(MessageWarning, {}, tr("确认删除该下载？"), nullptr) == MessageConfirmed && guard.isWanted();
}

void QtTableModel::CleanAll()
{
    if (m_dataType != DownloadingPage || !m_downingDatas.isEmpty())
        askAndDelete([](const Info &task) { return task.checked; });
}

void QtTableModel::slotItemDel(QString taskName, QString)
{
    askAndDelete([&](const Info &task) { return task.taskName == taskName; });
}

// A download that is completed while the question is open stays: its file may be what the operator was waiting for.
void QtTableModel::askAndDelete(const Predicate &isWanted)
{
    const auto count = [&] { return std::count_if(shown().begin(), shown().end(), isWanted); };
    const auto countBefore = count();
    if (!confirmDeletion())
        return;
    if (count() < countBefore)
        ShowToast(ToastDone, tr("A download has been completed meanwhile and was not deleted"), nullptr, 5);
    deleteTasks(isWanted);
}

void QtTableModel::deleteTasks(const Predicate &isWanted)
{
    Tasks deleted;
    changeRows([&] { deleted = takeIf(shown(), isWanted); });
    for (const Info &task : qAsConst(deleted)) {
        if (const int row = indexOf(m_completeBackup, task.taskName); row >= 0)
            m_completeBackup.remove(row);
        if (isRunning(task) && task.controller)
            task.controller->TaskStop();

        // Queued behind the stop, so that nothing writes to the files any more.
        m_queue->post([task, results = m_resultFiles.take(task.taskName), model = QPointer(this)] {
            if (!removeTaskFiles(task, results))
                return;
            QMetaObject::invokeMethod(qApp, [model, folder = task.dirPath] {
                if (model)
                    emit model->signalDirDel(folder);
            });
        });
        emit signalTaskDel(task.taskName, task.deviceId);
    }
    emit signalSelect(m_dataType);
}
