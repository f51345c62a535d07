// Creating tasks from a request, and restoring them after a sign-in.

#include "WgtRecordDown.h"

#include "core/QvCore.h"
#include "core/QvDataCore.h"
#include "pages/recordings/downloads/DownloadCredentials.h"
#include "pages/recordings/downloads/DownloadForm.h"
#include "pages/recordings/downloads/QtTableModel.h"
#include "records/DeviceMgr.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/tools/Background.h"
#include "restmgr/tools/ComputerId.h"
#include "video/VideoManager.h"
#include "video/adapters/CommandQueue.h"
#include "video/adapters/DeviceFacts.h"
#include "video/adapters/VideoCtrlAdapter.h"
#include "video/downloads/DownloadRequest.h"
#include "video/downloads/JxMgrRecordDown.h"
#include "video/downloads/MgrRecordDown.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <Brannock/QvLocalConfig.h>

#include <QCoreApplication>
#include <QDir>
#include <QRegularExpression>
#include <QStackedWidget>
#include <QtConcurrentRun>

namespace {

enum PrepareStatus { RestoreStarted = 0, RestoreFinished = 1 };

struct Piece
{
    qint64 start, end;
};

QString taskNameOf(const TaskInfo &task)
{
    return AbstractRecordDownController::taskNameOf(QString::fromStdString(task.name), task.startTime, task.endTime);
}

// Only the playback window knows which pieces have recordings, and only for the device that it plays.
std::vector<Piece> piecesWithRecordings(const QString &deviceId, qint64 start, qint64 end)
{
    const auto playback = VideoManager::Instance()->getVideoCtrlAdapter(0);
    const bool isKnown = playback && playback->getDeviceId(VIDEO_MODE_PLAYBACK) == deviceId;
    std::vector<Piece> pieces;
    for (qint64 from = start; from < end; from += TaskInfo::maxLength) {
        const qint64 to = std::min<qint64>(from + TaskInfo::maxLength, end);
        if (!isKnown || playback->hasRecordInRange(from, to))
            pieces.push_back({from, to});
    }
    return pieces;
}

QStringList taskNamesOf(const QString &name, const std::vector<Piece> &pieces)
{
    QStringList taskNames;
    for (const Piece &piece : pieces)
        taskNames << AbstractRecordDownController::taskNameOf(name, piece.start, piece.end);
    return taskNames;
}

QString folderOf(const QString &savePath, const QString &name, Piece request)
{
    const QString base = savePath.isEmpty() ? QString::fromStdString(localConfigInstance()->GetRecordPath()) : savePath;
    QString folder = QString("%1/%2/%3")
                         .arg(base, JxHttpData::Instance()->m_phone.get(),
                              AbstractRecordDownController::taskNameOf(name, request.start, request.end));
    return QDir::cleanPath(QDir(folder.replace('\\', '/')).absolutePath());
}

// The device's name as it appears in file names. Two cameras may have the same name.
QString fileNameOf(const QString &deviceId, const QString &savePath, Piece request, const std::vector<Piece> &pieces)
{
    const QRegularExpression unsafe(R"([/\\:*?"<>|\x00-\x1F\x7F])"); // the ones that USB sticks refuse, too
    const QString fullName = DeviceMgr::Instance()->GetDevice(deviceId)->getDeviceName().remove(unsafe);
    const QString zone = zoneInFileName(deviceId, request.start);
    const QString rest = zone + AbstractRecordDownController::taskNameOf({}, request.start, request.end);
    const QString name = fitIntoFileName(fullName, rest) + zone;
    if (!isUsedByOtherDevice(deviceId, folderOf(savePath, name, request), taskNamesOf(name, pieces)))
        return name;
    const QString id = '_' + QString(deviceId).remove(unsafe);
    return fitIntoFileName(fullName, rest + id) + id + zone;
}

JxRecordDownTask secondFamilyTask(const TaskInfo &piece)
{
    JxRecordDownTask task;
    task.userId = QvDataCore::Instance()->getUserId().toStdString();
    task.computerId = GetComputerId().toStdString();
    task.deviceId = piece.deviceId;
    task.deviceName = piece.name;
    task.cloudDid = piece.cloudDid;
    task.downloadPath = piece.downloadPath;
    task.taskName = taskNameOf(piece).toStdString();
    task.startTime = piece.startTime;
    task.endTime = piece.endTime;
    task.filePath = task.downloadPath + '/' + task.taskName;
    return task;
}

void showDownloadIndication()
{
    if (const auto playback = VideoManager::Instance()->getVideoCtrlAdapter(0))
        playback->updateDownloadVideoStatus(false, 0, playback->getWindowIndex());
}

} // namespace

void WgtRecordDown::onCreateDownloadTask(QString deviceId, qulonglong startTime, qulonglong endTime, QString savePath)
{
    if (!checkDownloadRight())
        return;
    const auto device = DeviceMgr::Instance()->GetDevice(deviceId);
    if (!canDownload(device->getType()))
        return ShowErrorTip(tr("The recordings of this device cannot be downloaded"), nullptr);
    const Piece request{qint64(startTime), qint64(endTime)};
    const std::vector<Piece> pieces = piecesWithRecordings(deviceId, request.start, request.end);
    if (pieces.empty())
        return ShowErrorTip(tr("所选时间段无录像"), nullptr);

    const QString name = fileNameOf(deviceId, savePath, request, pieces);
    const QString folder = folderOf(savePath, name, request);
    if (repeatTasks(taskNamesOf(name, pieces), folder)) {
        ShowToast(ToastDone, tr("The recording is in the download list already"), nullptr);
        return showDownloadIndication();
    }

    TaskInfo task;
    task.deviceId = deviceId.toStdString();
    task.downloadPath = folder.toStdString();
    task.name = name.toStdString();
    const RequestGuard guard(this);
    const bool canStart = addCredentials(task, *device);
    if (!guard.isWanted())
        return;
    if (!canStart)
        return ShowErrorTip(tr("The download could not be saved"), nullptr);

    bool isListed = true;
    for (const Piece &piece : pieces) {
        task.startTime = piece.start;
        task.endTime = piece.end;
        const QString taskName = taskNameOf(task), formerFolder = folderOfCompletedTask(taskName);
        // This folder is named after the whole period.
        if (!formerFolder.isEmpty() && (formerFolder != folder || isCompletedElsewhere(taskName, folder)))
            m_model->forget(taskName, deviceId);
        DownFourHourMp4(task);
        isListed &= hasTask(taskName);
    }
    if (isListed)
        showDownloadIndication();
    else
        ShowErrorTip(tr("The download could not be saved"), nullptr);
}

bool WgtRecordDown::repeatTasks(const QStringList &taskNames, const QString &folder)
{
    m_model->startStopped(taskNames);
    return std::all_of(taskNames.begin(), taskNames.end(), [&](const QString &taskName) {
        return hasTask(taskName) && !isCompletedElsewhere(taskName, folder);
    });
}

bool WgtRecordDown::addCredentials(TaskInfo &task, const DeviceInfo &device)
{
    const RequestGuard guard(this);
    const QString deviceId = QString::fromStdString(task.deviceId);
    const bool needsToken = device.getType() == DEVICE_FACTORY_OWN;
    QString cloudId = device.getCloudId(), token = device.getToken();
    if (cloudId.isEmpty() && !device.getBranchId().isEmpty())
        cloudId = getCloudDid(device.getBranchId(), deviceId);
    if (guard.isWanted() && token.isEmpty() && needsToken)
        token = getToken(deviceId, device.getShareId());
    task.cloudDid = cloudId.toStdString();
    task.token = token.toStdString();
    return !needsToken || !(token.isEmpty() || cloudId.isEmpty());
}

void WgtRecordDown::DownFourHourMp4(TaskInfo taskinfo)
{
    const auto device = DeviceMgr::Instance()->GetDevice(QString::fromStdString(taskinfo.deviceId));
    if (hasTask(taskNameOf(taskinfo)) || !storeTask(taskinfo, *device))
        return;
    slotTaskDir(QString::fromStdString(taskinfo.downloadPath));
    createController(taskinfo, device->getType(), RecordDownInfo::Waiting);
    startTaskTimer();
}

// Stored tasks are listed only from the first visit of the page, and a new task would overwrite a completed one's file.
bool WgtRecordDown::hasTask(const QString &taskName) const
{
    return m_taskNames.contains(taskName) || !folderOfCompletedTask(taskName).isEmpty();
}

void WgtRecordDown::createController(const TaskInfo &task, int family, int status)
{
    m_taskNames << taskNameOf(task);
    if (family == DEVICE_FACTORY_OWN)
        (new MgrRecordDown(this))->TaskInit(task, status, 0);
    else if (family == DEVICE_FACTORY_JX)
        (new JxMgrRecordDown(this))->TaskInit(secondFamilyTask(task), status);
}

void WgtRecordDown::TaskInit()
{
    restore(false);
}

void WgtRecordDown::restore(bool isRepeated)
{
    startTaskTimer();
    const RequestGuard guard(this, m_restores);
    const auto inGui = [guard](std::function<void()> step) {
        QMetaObject::invokeMethod(qApp, [guard, step] {
            if (guard.isWanted())
                step();
        });
    };
    QtConcurrent::run([=, busyFolders = m_dirList, credentials = m_credentials, queue = m_queue] {
        if (!isRepeated)
            inGui([] { emit QvCore::Instance()->signalRecordPrepare(RestoreStarted); });
        queue->waitUntilIdle(); // a download of the previous sign-in may still be stopping
        inGui([this, isRepeated, stored = loadStoredTasks(busyFolders, *credentials, guard)] {
            m_restored = stored;
            if (isRepeated) // the page is in use already
                return addRestoredTasks();
            emit QvCore::Instance()->signalRecordPrepare(RestoreFinished);
            emit signalFinishInit();
        });
    });
}

void WgtRecordDown::slotRecordPrepare(int nStatus)
{
    if (nStatus == RestoreStarted) {
        ui->stackedWidget->setCurrentWidget(ui->pagePrepare);
        m_restoring = std::make_unique<LoadingSign>(tr("下载列表加载中......"), ui->pagePrepare);
    } else if (nStatus == RestoreFinished) {
        m_restoring.reset();
        ui->stackedWidget->setCurrentWidget(ui->pageCompeleted);
        addRestoredTasks();
    }
}

// Tasks that were created since the sign-in are listed already, and others may have been deleted during the look-ups.
void WgtRecordDown::addRestoredTasks()
{
    const StoredTasks stored = std::exchange(m_restored, {});
    m_lacksTasks = !stored.isComplete;
    ui->tableView->setIncomplete(m_lacksTasks);
    const auto isMissing = [this, storedNames = storedTaskNames()](const QString &taskName) {
        return storedNames.contains(taskName) && !m_taskNames.contains(taskName);
    };
    for (const RecordDownInfo &task : stored.completed) {
        if (isMissing(task.taskName)) {
            m_taskNames << task.taskName;
            emit QvCore::Instance()->signalErrorTaskCreate(task, true);
        }
    }
    for (const auto &[task, family, hasFailed] : stored.unfinished) {
        if (isMissing(taskNameOf(task))) {
            slotTaskDir(QString::fromStdString(task.downloadPath));
            createController(task, family, hasFailed ? RecordDownInfo::Failed : RecordDownInfo::Paused);
        }
    }
}

void WgtRecordDown::slotErrorTaskCreate(RecordDownInfo downinfo, bool)
{
    m_model->AddData(downinfo);
}

void WgtRecordDown::slotTaskDel(QString taskName, QString)
{
    m_taskNames.removeOne(taskName);
    releaseController(taskName);
}

void WgtRecordDown::slotTaskDir(QString dir)
{
    if (!m_dirList.contains(dir))
        m_dirList << dir;
}

void WgtRecordDown::slotDirDel(QString dir)
{
    m_dirList.removeOne(dir);
}

QString WgtRecordDown::getToken(QString deviceId, QString shareId)
{
    QString token;
    waitForBackground([&, credentials = m_credentials] { token = credentials->getToken(deviceId, shareId); });
    return token;
}

QString WgtRecordDown::getCloudDid(QString branchId, QString deviceId)
{
    QString cloudId;
    waitForBackground([&, credentials = m_credentials] { cloudId = credentials->getCloudDid(branchId, deviceId); });
    return cloudId;
}
