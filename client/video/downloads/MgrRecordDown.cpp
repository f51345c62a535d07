/*
 * Drives one recording download through a command queue. TaskInit builds a Job that holds the
 * downloader and its reporter, and the start, stop and end calls post commands that capture that
 * shared Job. The downloader answers through the Job's callbacks, which pass the outcome to the
 * reporter. Without a Job, those three calls return -1 and post nothing, so TaskInit has to come
 * first.
 */
#include "MgrRecordDown.h"

#include "core/QvDataCore.h"
#include "core/queue/Commands.h"
#include "records/DeviceFactoryType.h"
#include "video/adapters/CommandQueue.h"
#include "video/downloads/DownloadCleanup.h"

#include <Gorrin/TimeText.h>

#include <QDir>

// Shared with the queued commands, which may outlive the controller.
struct MgrRecordDown::Job final : ZdrMp4DownloadCallback
{
    Job(MgrRecordDown *controller, const TaskInfo &task)
        : reporter(controller, task.downloadPath), percent(task.progress), download(ZdrMp4Download::Create(task, this))
    {
    }

    void OnDownloadError(int, const std::string &) override { reporter.failed(); }
    // Only stored here; reportProgress() posts the command that reads it and passes it on.
    void OnDownloadProgress(int newPercent) override { percent = newPercent; }
    void OnDownloadState(int percent) override { reporter.transcoding(percent); }
    void OnDownloadCompleted(int, const std::vector<std::string> &files) override
    {
        QStringList names;
        for (const std::string &file : files)
            names << QString::fromStdString(file);
        reporter.completed(names);
    }

    // Declared before the downloader, which receives this object as its callback while it is being
    // created: the reporter and the percentage already exist if it calls back at once.
    Reporter reporter;
    std::atomic<int> percent;
    const std::shared_ptr<ZdrMp4Download> download;
};

MgrRecordDown::~MgrRecordDown()
{
    MgrRecordDown::TaskStop();
}

void MgrRecordDown::TaskInit(const TaskInfo &task, int status, int flag)
{
    // The percentage starts from task.progress, so a restored task does not fall back to zero.
    if (status != RecordDownInfo::Completed && flag == 0)
        m_job = std::make_shared<Job>(this, task);

    RecordDownInfo info;
    info.productType = DEVICE_FACTORY_OWN;
    info.percent = task.progress;
    info.startTime = task.startTime;
    info.endTime = task.endTime;
    info.deviceId = QString::fromStdString(task.deviceId);
    info.deviceName = QString::fromStdString(task.name);
    info.taskName = taskNameOf(info.deviceName, task.startTime, task.endTime);
    info.dirPath = QString::fromStdString(task.downloadPath);
    info.token = QString::fromStdString(task.token);
    info.cloudDid = QString::fromStdString(task.cloudDid);
    announce(info, status);
}

int MgrRecordDown::TaskStart()
{
    if (!m_job)
        return -1;
    // The command captures copies and not the controller. beginRun() is evaluated now, at posting,
    // whereas the reporter takes over the new run only when the command executes.
    m_queue->post([job = m_job, run = beginRun(), info = m_info] {
        job->reporter.setRun(run);
        if (isStillRecorded(info.deviceId, info.endTime))
            return job->reporter.postponed();
        // The deletion of another task may have removed the folder while this command waited.
        QDir().mkpath(info.dirPath);
        // Zero reports nothing here, since the callbacks tell the rest. A silent service postpones
        // the task instead of failing it.
        const int status = job->download->Start();
        if (status == ZdrMp4Download::NoResponse)
            job->reporter.postponed();
        else if (status != 0)
            job->reporter.failed();
    });
    return 0;
}

int MgrRecordDown::TaskStop()
{
    if (!m_job)
        return -1;
    // The run ends at once, while the downloader stops only when its command is executed.
    endRun();
    m_queue->post([job = m_job] { job->download->Stop(); });
    return 0;
}

int MgrRecordDown::TaskEnd()
{
    if (!m_job)
        return -1;
    endRun();
    m_queue->post([job = m_job, info = m_info] {
        job->download->Clean();
        removeWorkingFiles(info); // those of a restored task that has not run yet
    });
    return 0;
}

// The downloader itself reports nothing while its service is silent.
void MgrRecordDown::reportProgress()
{
    m_queue->post([job = m_job] { job->reporter.progress(job->percent, job->download->GetDownloadSpeed()); });
}

void MgrRecordDown::onCompleted()
{
    TaskEnd(); // an attempt that was given up early may have left working files
    const QString start = Gorrin::timeText(m_info.startTime), end = Gorrin::timeText(m_info.endTime);
    QvDataCore::Instance()->PushContext(commands::commitDownLoadRecord(m_info.deviceId, start, end), false);
}
