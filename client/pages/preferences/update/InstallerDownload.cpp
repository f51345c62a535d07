/*
 * Downloads an installer on the global thread pool, checks it and later runs it. start() resets
 * the state and hands download() to the pool, where the core's progress callback passes stops on
 * and reports percentages back to the GUI thread. When the worker returns, the watcher emits
 * finished() on the GUI thread. Only a file that passed the publisher and version check stays on
 * disk for startInstaller(), which checks it again.
 */
#include "pages/preferences/update/InstallerDownload.h"

#include "core/QvDataCore.h"
#include "globals/ClientVersion.h"

#include <Deployment/Deployment.h>
#include <PlatformInstaller/Installer.h>
#include <PlatformOs/Folders.h>
#include <Tervain/Logger.h>

#include <QCoreApplication>
#include <QFile>
#include <QPointer>
#include <QtConcurrentRun>

#include <algorithm>

namespace {

constexpr double largestInstaller = 1 << 30; // bytes

QString publisherCertificateFile()
{
    return QString::fromStdString(deployment::filePath("publisherCertificateFile"));
}

} // namespace

InstallerDownload *InstallerDownload::Instance()
{
    // The application deletes the object; the QPointer then turns null instead of dangling.
    static QPointer<InstallerDownload> instance;
    if (!instance)
        instance = new InstallerDownload(qApp);
    return instance;
}

InstallerDownload::InstallerDownload(QObject *parent) : QObject(parent)
{
    connect(&m_task, &QFutureWatcher<int>::finished, this, [this] {
        // Cleared before the signal, so that receivers may call start() or startInstaller(), which
        // both refuse while it is set.
        m_isRunning = false;
        emit finished(m_task.result());
    });
    // The application waits for the global pool before it ends.
    connect(qApp, &QCoreApplication::aboutToQuit, this, &InstallerDownload::stop);
}

InstallerDownload::~InstallerDownload()
{
    stop();
    m_task.waitForFinished();
}

QString InstallerDownload::installerPath()
{
    return QString::fromStdString(os::userDataFolder() + "/DorvikSetup");
}

bool InstallerDownload::canInstall()
{
    return installer::isPublisherValid(publisherCertificateFile());
}

void InstallerDownload::start(const QString &url)
{
    if (m_isRunning)
        return;
    m_isRunning = true;
    m_isStopRequested = m_isInstallerStarted = false;
    m_reportedPercent = -1;
    m_isTooLarge = false;
    m_path = installerPath();
    m_task.setFuture(QtConcurrent::run(this, &InstallerDownload::download, url, m_path));
    emit started();
}

int InstallerDownload::download(const QString &url, const QString &path)
{
    int status = QvDataCore::Instance()->RequestDownLoadBigFile(url.toStdString(), path.toStdString(),
                                                                onInstallerDownloadProgress, this);
    if (status < 0)
        status = NotWritten;
    // The core's code for a cancelled transfer gives way to its cause. The stop comes last, so it
    // wins even over a complete download, which is then deleted below.
    if (m_isTooLarge)
        status = TooLarge;
    if (m_isStopRequested)
        status = Stopped;
    if (status == Downloaded && !installer::isUpdate(path, publisherCertificateFile(), g_clientVersion)) {
        Log::error("InstallerDownload", "the installer lacks the publisher's signature, or is no newer version");
        status = NotVerified;
    }
    if (status != Downloaded)
        QFile::remove(path);
    Log::info("InstallerDownload", "finished with status {}", status);
    return status;
}

void InstallerDownload::onInstallerDownloadProgress(void *receiver, double total, double received)
{
    auto *job = static_cast<InstallerDownload *>(receiver);
    // The core can only cancel a transfer that has begun, so a stop is passed on from here.
    job->m_isTooLarge = std::max(total, received) > largestInstaller;
    // The larger of the two counts, so a transfer with total 0 is cancelled too once it exceeds 1
    // << 30 bytes.
    if (job->m_isStopRequested || job->m_isTooLarge)
        return QvDataCore::Instance()->CancelDownLoad();
    if (total <= 0)
        return;
    // One signal for each whole percent: 45.2 and 45.9 both give 45, and only the first is queued
    // to the object's thread.
    const double percent = received / total * 100;
    if (std::exchange(job->m_reportedPercent, int(percent)) != int(percent))
        QMetaObject::invokeMethod(
            job, [job, percent] { emit job->progressed(percent); }, Qt::QueuedConnection);
}

bool InstallerDownload::startInstaller()
{
    if (m_isRunning)
        return false;
    if (!m_isInstallerStarted)
        m_isInstallerStarted = installer::start(m_path, publisherCertificateFile(), g_clientVersion);
    if (!m_isInstallerStarted) {
        Log::error("InstallerDownload", "the installer could not be started");
        QFile::remove(m_path);
    }
    return m_isInstallerStarted;
}
