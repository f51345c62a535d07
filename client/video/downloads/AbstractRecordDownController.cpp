#include "AbstractRecordDownController.h"

#include "core/QvCore.h"
#include "video/adapters/CommandQueue.h"
#include "video/adapters/DeviceFacts.h"
#include "video/controllers/UploadDelay.h"

#include <Brannock/RequestTimeLimit.h>

#include <QCoreApplication>
#include <QFileInfo>
#include <QStorageInfo>

#include <algorithm>

namespace {

constexpr qint64 sizeOfLargeRawFile = 16 << 20; // which a download deletes when it could not write all of it

bool isDiskFull(QString folder)
{
    while (!QFileInfo::exists(folder) && folder.contains('/')) // it could not be created
        folder.truncate(folder.lastIndexOf('/'));
    const QStorageInfo disk(folder);
    return disk.isValid() && disk.bytesAvailable() < sizeOfLargeRawFile;
}

} // namespace

AbstractRecordDownController::AbstractRecordDownController(QObject *parent) : QObject(parent)
{
    connect(&m_progressTimer, &QTimer::timeout, this,
            [this] { isRunning() ? reportProgress() : m_progressTimer.stop(); });
}

int AbstractRecordDownController::beginRun()
{
    m_progressTimer.start(500);
    return m_currentRun = ++m_runCount;
}

QString AbstractRecordDownController::taskNameOf(const QString &name, qint64 startTime, qint64 endTime)
{
    const auto text = [](qint64 time) { return QDateTime::fromMSecsSinceEpoch(time).toString("yyyyMMddhhmmss"); };
    return QString("%1-%2-%3").arg(name, text(startTime), text(endTime));
}

std::shared_ptr<CommandQueue> AbstractRecordDownController::sharedQueue()
{
    static std::weak_ptr<CommandQueue> current;
    std::shared_ptr<CommandQueue> queue = current.lock();
    if (!queue)
        current = queue = std::make_shared<CommandQueue>("downloads");
    return queue;
}

void AbstractRecordDownController::announce(const RecordDownInfo &info, int status)
{
    m_info = info;
    m_info.status = status;
    m_info.finished = status == RecordDownInfo::Completed;
    m_info.stopped = status != RecordDownInfo::Waiting;
    m_info.runStartTime = QDateTime::currentDateTime();
    const qint64 limit = playEnvironment().uploadLimit.count();
    m_info.uploadWait.setRemainingTime(
        qBound<qint64>(0, info.endTime + limit - QDateTime::currentMSecsSinceEpoch(), limit));
    m_info.controller = this;
    emit QvCore::Instance()->signalErrorTaskCreate(m_info, true);
}

bool AbstractRecordDownController::isStillRecorded(const QString &deviceId, qint64 endTime)
{
    if (QDateTime::currentMSecsSinceEpoch() > endTime + longestUploadDelay().count())
        return false;
    const RequestTimeLimit limit(std::chrono::seconds(5));
    PlayService &service = *playEnvironment().service;
    service.lookUpIfUnknown(deviceId);
    const qint64 tolerance = std::chrono::milliseconds(clockTolerance).count();
    const Recordings found = service.loadCloudRecordings(deviceId, endTime, endTime + tolerance);
    const bool hasEnd = std::any_of(found.sections.begin(), found.sections.end(),
                                    [&](auto &section) { return section.endTime >= endTime; });
    if (found.status != 0 || hasEnd)
        return false;
    // The record may be hours old. The same request would wake a camera of the second family.
    if (isOwnFamily(deviceFacts(deviceId).family))
        service.refreshDevice(deviceId, false);
    return deviceFacts(deviceId).isAwake;
}

void AbstractRecordDownController::Reporter::post(std::function<void(AbstractRecordDownController &)> report) const
{
    QMetaObject::invokeMethod(
        qApp,
        [controller = m_controller, run = m_run.load(), report = std::move(report)] {
            if (controller && controller->m_currentRun == run)
                report(*controller);
        },
        Qt::QueuedConnection);
}

void AbstractRecordDownController::Reporter::progress(int percent, int speed) const
{
    post([=](auto &task) { emit QvCore::Instance()->signalProgress(task.m_info.taskName, percent, speed); });
}

void AbstractRecordDownController::Reporter::transcoding(int percent) const
{
    post([=](auto &task) { emit QvCore::Instance()->signalTranscoding(task.m_info.taskName, percent); });
}

void AbstractRecordDownController::Reporter::failed() const
{
    post([isFull = isDiskFull(m_folder)](AbstractRecordDownController &task) {
        task.endRun();
        task.m_info.isDiskFull = isFull;
        emit QvCore::Instance()->signalError(task.m_info.taskName);
    });
}

// Not a failure: a short outage would use up the whole list, one task after the other.
void AbstractRecordDownController::Reporter::postponed() const
{
    post([](AbstractRecordDownController &task) {
        task.endRun();
        emit task.deferred(task.m_info.taskName);
    });
}

void AbstractRecordDownController::Reporter::completed(const QStringList &files) const
{
    QMetaObject::invokeMethod(
        qApp,
        [task = m_controller, files] {
            if (!task)
                return;
            task->endRun();
            task->onCompleted();
            emit QvCore::Instance()->signalCompleted(task->m_info.taskName, files);
        },
        Qt::QueuedConnection);
}
