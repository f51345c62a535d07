#include "StoredTasks.h"

#include "cloudapi/facade/TokenStore.h"
#include "core/requests/CameraLookup.h"
#include "pages/recordings/downloads/DownloadCredentials.h"
#include "records/DeviceInfo.h"
#include "records/ModelDeviceInfo.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/RequestGuard.h"
#include "video/downloads/MgrRecordDown.h"

#include <Pennock/Pennock.h>

#include <QDebug>
#include <QDir>

#include <map>
#include <optional>

namespace {

using Camera = std::shared_ptr<ModelDeviceInfo>;

const char timeFormat[] = "yyyyMMddhhmmsszzz";

// A row's "deviceId" is "<device id>^_^<share id>^_^<start>^_^<end>". Its other times are local ones, so they are wrong
// once the time zone has changed; but older rows have no others.
const char keySeparator[] = "^_^";

qint64 timeOf(const StruRecordDown &row, int section, const QString &localTime)
{
    const qint64 time = row.deviceId.section(keySeparator, section, section).toLongLong();
    return time != 0 ? time : QDateTime::fromString(localTime, timeFormat).toMSecsSinceEpoch();
}

qint64 startTimeOf(const StruRecordDown &row)
{
    return timeOf(row, 2, row.startTime);
}

qint64 endTimeOf(const StruRecordDown &row)
{
    return timeOf(row, 3, row.endTime);
}

QString deviceIdOf(const StruRecordDown &row)
{
    return row.deviceId.section(keySeparator, 0, 0);
}

std::vector<StruRecordDown> storedRows()
{
    std::vector<StruRecordDown> rows;
    Pennock::Instance()->QueryTaskRecordDown(qv::GetCurUserId(), rows);
    return rows;
}

RecordDownInfo completedTask(const StruRecordDown &row)
{
    RecordDownInfo task;
    task.finished = true;
    task.percent = 100;
    task.status = RecordDownInfo::Completed;
    task.productType = row.productType;
    task.startTime = startTimeOf(row);
    task.endTime = endTimeOf(row);
    task.deviceId = deviceIdOf(row);
    task.taskName = row.taskName;
    task.dirPath = row.dirPath;
    task.completeTime = row.updatetime;
    return task;
}

// Null when the user has no such camera any more, nothing when the service did not tell. The row's branch may be a
// former one of the camera.
std::optional<Camera> findCamera(const StruRecordDown &row)
{
    Camera camera;
    if (row.productType == DEVICE_FACTORY_OWN && BmsNetClient::fetchCloudIdByMacId(deviceIdOf(row), camera))
        return camera;
    bool isUnknown = false;
    camera = fetchCameraBySerialNo(deviceIdOf(row), &isUnknown);
    return camera || isUnknown ? std::optional(camera) : std::nullopt;
}

std::optional<TaskInfo> unfinishedTask(const StruRecordDown &row, const ModelDeviceInfo &camera,
                                       DownloadCredentials &credentials)
{
    const QString deviceId = deviceIdOf(row);
    const QString shareId = camera.shareId.isEmpty() ? row.deviceId.section(keySeparator, 1, 1) : camera.shareId;
    const QString branchId = camera.branchId.isEmpty() ? row.brandId : camera.branchId;
    const QString cloudId = camera.cloudId.isEmpty() ? credentials.getCloudDid(branchId, deviceId) : camera.cloudId;
    const bool needsToken = row.productType == DEVICE_FACTORY_OWN;
    const QString token = needsToken ? credentials.getToken(deviceId, shareId) : QString();
    if (needsToken && (token.isEmpty() || cloudId.isEmpty())) {
        qDebug() << "loadStoredTasks" << deviceId << row.deviceId << row.taskName;
        return std::nullopt;
    }
    TaskInfo task;
    task.deviceId = deviceId.toStdString();
    task.cloudDid = cloudId.toStdString();
    task.token = token.toStdString();
    task.downloadPath = row.dirPath.toStdString();
    task.name = row.deviceName.toStdString();
    task.startTime = startTimeOf(row);
    task.endTime = endTimeOf(row);
    return task;
}

// The local times in a task's name change with the time zone. The new name may be that of another piece, whose row and
// file must stay.
void storeCurrentName(StruRecordDown row, TaskInfo &task)
{
    const QString former = row.taskName;
    const auto updateName = [&] {
        row.taskName = AbstractRecordDownController::taskNameOf(row.deviceName, task.startTime, task.endTime);
    };
    updateName();
    if (row.taskName == former)
        return;
    const std::vector<StruRecordDown> rows = storedRows();
    const auto isTaken = [&](const StruRecordDown &other) { return other.taskName == row.taskName; };
    while (std::any_of(rows.begin(), rows.end(), isTaken)) {
        row.deviceName += '_';
        updateName();
    }
    if (!Pennock::Instance()->InsertTaskRecordDown(row))
        return;
    task.name = row.deviceName.toStdString();
    Pennock::Instance()->DeleteTaskRecordDown(row.userId, former);
}

void takeProgress(TaskInfo &task, const std::vector<TaskInfo> &begun)
{
    for (const TaskInfo &other : begun) {
        if (other.deviceId == task.deviceId && other.startTime == task.startTime && other.endTime == task.endTime &&
            other.progress >= task.progress) {
            task.progress = other.progress;
            task.downloadParam = other.downloadParam;
        }
    }
}

} // namespace

bool storeTask(const TaskInfo &task, const DeviceInfo &device)
{
    StruRecordDown row;
    row.userId = qv::GetCurUserId();
    row.deviceName = QString::fromStdString(task.name);
    row.taskName = AbstractRecordDownController::taskNameOf(row.deviceName, task.startTime, task.endTime);
    row.brandId = device.getBranchId();
    row.deviceId = QStringList{QString::fromStdString(task.deviceId), device.getShareId(),
                               QString::number(task.startTime), QString::number(task.endTime)}
                       .join(keySeparator);
    row.startTime = QDateTime::fromMSecsSinceEpoch(task.startTime).toString(timeFormat);
    row.endTime = QDateTime::fromMSecsSinceEpoch(task.endTime).toString(timeFormat);
    row.dirPath = QString::fromStdString(task.downloadPath);
    row.productType = device.getType();
    row.status = RecordDownInfo::Waiting;
    return Pennock::Instance()->InsertTaskRecordDown(row);
}

void storeTaskStatus(const QString &taskName, int status)
{
    StruRecordDown row;
    row.userId = qv::GetCurUserId();
    row.taskName = taskName;
    row.status = status;
    Pennock::Instance()->UpdateTaskRecordDown(row);
}

QStringList storedTaskNames()
{
    QStringList names;
    for (const StruRecordDown &row : storedRows())
        names << row.taskName;
    return names;
}

QString folderOfCompletedTask(const QString &taskName)
{
    for (const StruRecordDown &row : storedRows()) {
        if (row.taskName == taskName && row.status == RecordDownInfo::Completed)
            return row.dirPath;
    }
    return {};
}

bool isCompletedElsewhere(const QString &taskName, const QString &folder)
{
    const auto hasFiles = [&](const QString &taskFolder) {
        if (QFileInfo(taskFolder).path() != QFileInfo(folder).path())
            return false;
        const QStringList names = QDir(taskFolder).entryList(QDir::Files);
        return std::any_of(names.begin(), names.end(), [&](const QString &name) { return name.startsWith(taskName); });
    };
    const std::vector<StruRecordDown> rows = storedRows();
    return std::any_of(rows.begin(), rows.end(), [&](const StruRecordDown &row) {
        return row.taskName == taskName && row.status == RecordDownInfo::Completed && !hasFiles(row.dirPath);
    });
}

bool isUsedByOtherDevice(const QString &deviceId, const QString &folder, const QStringList &taskNames)
{
    const std::vector<StruRecordDown> rows = storedRows();
    return std::any_of(rows.begin(), rows.end(), [&](const StruRecordDown &row) {
        return deviceIdOf(row) != deviceId && (row.dirPath == folder || taskNames.contains(row.taskName));
    });
}

StoredTasks loadStoredTasks(const QStringList &busyFolders, DownloadCredentials &credentials, const RequestGuard &guard)
{
    StoredTasks stored;
    std::map<QString, std::vector<TaskInfo>> begunByFolder;
    std::map<QString, std::optional<Camera>> cameras;
    for (const StruRecordDown &row : storedRows()) {
        if (!guard.isWanted())
            break;
        QDir().mkpath(row.dirPath);
        if (!busyFolders.contains(row.dirPath) && begunByFolder.count(row.dirPath) == 0)
            begunByFolder[row.dirPath] = MgrRecordDown::GetUnfinishedTasks(row.dirPath.toStdString());
        if (row.status == RecordDownInfo::Completed) {
            stored.completed.push_back(completedTask(row));
            continue;
        }
        if (!row.deviceId.contains(keySeparator) || deviceIdOf(row).isEmpty())
            continue;
        const auto [entry, isNew] = cameras.try_emplace(deviceIdOf(row));
        if (isNew) // a failed look-up isn't repeated, as it may have waited long
            entry->second = findCamera(row);
        const std::optional<Camera> &camera = entry->second;
        if (camera && !*camera)
            continue;
        if (auto task = camera ? unfinishedTask(row, **camera, credentials) : std::nullopt) {
            storeCurrentName(row, *task);
            takeProgress(*task, begunByFolder[row.dirPath]);
            stored.unfinished.push_back({*task, row.productType, row.status == RecordDownInfo::Failed});
        } else {
            stored.isComplete = false;
        }
    }
    return stored;
}
