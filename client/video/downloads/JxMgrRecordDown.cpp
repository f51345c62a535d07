#include "JxMgrRecordDown.h"

#include "core/QvDataCore.h"
#include "core/queue/Commands.h"
#include "records/DeviceFactoryType.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/tools/Background.h"
#include "video/adapters/CommandQueue.h"
#include "video/downloads/DownloadCleanup.h"

#include <Brannock/RequestTimeLimit.h>
#include <Glimmet/IJxDownload.h>
#include <Tervain/Logger.h>

#include <QDir>

#include <cstdio>

namespace {

constexpr int maxMissingSeconds = 15;
constexpr std::chrono::seconds longestRenewal(5);

} // namespace

// Shared with the queued commands, which may outlive the controller. Its public functions run on the queue's thread.
class JxMgrRecordDown::Job
{
public:
    Job(JxMgrRecordDown *controller, const JxRecordDownTask &task)
        : m_task(task)
        , m_file(QString::fromStdString(task.filePath) + ".mp4")
        , m_unfinishedFile(QString::fromStdString(task.downloadPath) + '/' +
                           workingFilePrefix(task.startTime, task.endTime, QString::fromStdString(task.deviceId)) +
                           ".mp4")
        , m_reporter(controller, task.downloadPath)
    {
    }

    void start(int run)
    {
        stop();
        m_reporter.setRun(run);
        if (isStillRecorded(QString::fromStdString(m_task.deviceId), m_task.endTime) || !renewToken())
            return m_reporter.postponed();
        const std::string url =
            JxNetManager::Instance()
                ->createPlayListUrl(QString::fromStdString(m_task.deviceId), m_task.startTime, m_task.endTime)
                .toStdString();
        // With the session's token, the key server lets protected video be decrypted.
        const std::string token = JxHttpData::Instance()->m_authorizationToken.get().toStdString();
        QDir().mkpath(QString::fromStdString(m_task.downloadPath));
        m_downloader.reset(IJxDownload::CreateDownloader(m_task.userId.c_str(), m_task.deviceId.c_str(),
                                                         m_task.computerId.c_str(), token.c_str()));
        if (!m_downloader || !claimCallback())
            return m_reporter.failed();
        m_downloader->SetCallback(onResult);
        if (m_downloader->Start(url.c_str(), qUtf8Printable(m_unfinishedFile)) != 0) {
            releaseCallback();
            m_reporter.failed();
        }
    }

    void stop()
    {
        // The downloader reports a stop as a success, so the callback is released first.
        const bool wasRunning = releaseCallback();
        if (m_downloader)
            m_downloader->Stop();
        m_downloader.reset();
        if (wasRunning)
            QFile::remove(m_unfinishedFile);
    }

    void reportProgress()
    {
        if (!m_downloader)
            return;
        const qint64 duration = m_downloader->GetValue3();
        const qint64 percent = duration > 0 ? 100 * qint64(m_downloader->GetValue2()) / duration : 0;
        // The downloader tells the average speed, which changes with each packet.
        const int speed = m_downloader->GetValue1();
        const bool isReceiving = std::exchange(m_lastSpeed, speed) != speed;
        m_reporter.progress(int(qBound<qint64>(0, percent, 99)), isReceiving ? speed : 0); // 100 means transcoding
    }

private:
    // The URL carries the session's token, and the downloader cannot renew it. A request before it can: one that every
    // playback makes, so that the service surely has it. False when the service does not respond.
    bool renewToken() const
    {
        const RequestTimeLimit limit(longestRenewal);
        std::vector<JxTimeSection> ignored;
        const int status = JxNetManager::Instance()->fetchLiveChannel(QString::fromStdString(m_task.deviceId),
                                                                      m_task.startTime, m_task.endTime, ignored);
        constexpr int noList = -1;
        return status == noList || isResponse(status);
    }

    bool claimCallback()
    {
        Job *none = nullptr;
        return s_running.compare_exchange_strong(none, this);
    }

    bool releaseCallback()
    {
        Job *self = this;
        return s_running.compare_exchange_strong(self, nullptr);
    }

    // On the downloader's thread. The job is alive, because stop() waits for that thread.
    static void onResult(int result, int, const void *)
    {
        if (result != JX_DOWNLOAD_DONE && result != JX_DOWNLOAD_FAILED)
            return;
        if (Job *job = s_running.exchange(nullptr))
            job->finish(result == JX_DOWNLOAD_DONE);
    }

    void finish(bool isDone) const
    {
        // Segments that the server refuses are skipped, so the rest of a recording may be missing. The position stays 0
        // for streams whose times start at 0.
        const int position = m_downloader->GetValue2();
        const bool isCutShort = position > 0 && position + maxMissingSeconds < m_downloader->GetValue3();
        if (isDone && !isCutShort && std::rename(qUtf8Printable(m_unfinishedFile), qUtf8Printable(m_file)) == 0)
            return m_reporter.completed({m_file});
        Log::error("JxMgrRecordDown", "{} failed at second {}", m_task.taskName, position);
        m_reporter.failed();
        QFile::remove(m_unfinishedFile);
    }

    static inline std::atomic<Job *> s_running{nullptr};

    const JxRecordDownTask m_task;
    const QString m_file;
    const QString m_unfinishedFile; // the program may be ended at any time, and a part must not pass for the recording
    Reporter m_reporter;
    std::unique_ptr<IJxDownload> m_downloader;
    int m_lastSpeed = 0;
};

JxMgrRecordDown::~JxMgrRecordDown()
{
    JxMgrRecordDown::TaskStop();
}

void JxMgrRecordDown::TaskInit(const JxRecordDownTask &task, int status)
{
    m_job = std::make_shared<Job>(this, task);

    RecordDownInfo info;
    info.productType = DEVICE_FACTORY_JX;
    info.startTime = task.startTime;
    info.endTime = task.endTime;
    info.deviceId = QString::fromStdString(task.deviceId);
    info.deviceName = QString::fromStdString(task.deviceName);
    info.taskName = QString::fromStdString(task.taskName);
    info.dirPath = QString::fromStdString(task.downloadPath);
    info.cloudDid = QString::fromStdString(task.cloudDid);
    announce(info, status);
}

int JxMgrRecordDown::TaskStart()
{
    if (!m_job)
        return -1;
    m_queue->post([job = m_job, run = beginRun()] { job->start(run); });
    return 0;
}

int JxMgrRecordDown::TaskStop()
{
    if (!m_job)
        return -1;
    endRun();
    m_queue->post([job = m_job] { job->stop(); });
    return 0;
}

void JxMgrRecordDown::reportProgress()
{
    m_queue->post([job = m_job] { job->reportProgress(); });
}

void JxMgrRecordDown::onCompleted()
{
    QvDataCore::Instance()->PushContext(
        commands::commitDownLoadRecord(m_info.deviceId, m_info.startTime, m_info.endTime), false);
}
