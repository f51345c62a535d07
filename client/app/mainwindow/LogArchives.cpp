/*
 * Collects logs and dumps, packs them with minizip and uploads the archives. The feedback path
 * packs one file at a time into a temporary folder, gathers the URLs and attaches them to the
 * record. The crash path packs everything into one archive in a lasting outbox and then tries to
 * send whatever the outbox holds. Both build on filesBelow and pack, and originals or archives are
 * removed only after the step that replaces them has succeeded.
 */
#include "app/mainwindow/LogArchives.h"

#include "records/JsonValues.h"
#include "restmgr/FileNetClient.h"
#include "restmgr/JxNetManager.h"

#include <Pennock/Folders.h>
#include <PlatformOs/Folders.h>
#include <PlatformOs/LimitedFolder.h>
#include <Tervain/Logger.h>

#include <QDateTime>
#include <QDirIterator>
#include <QRegularExpression>
#include <QTemporaryDir>

#include <minizip/zip.h>

#include <atomic>

namespace logarchives {

namespace {

constexpr auto crashBucket = "qe-varto";
constexpr int uploadAttempts = 5;
// 100 << 20 is 104857600 bytes.
constexpr std::uint64_t maxUnsentBytes = 100 << 20;

QString writable(const char *subFolder)
{
    return QString::fromStdString(os::writableFolder()) + '/' + subFolder;
}

QString dataFolder()
{
    return QString::fromStdString(qv::GetAppDataPath());
}

// Searches subfolders as well but leaves out symbolic links. A folder that does not exist gives an
// empty list.
QFileInfoList filesBelow(const QString &folder)
{
    QFileInfoList files;
    for (QDirIterator entry(folder, QDir::Files | QDir::NoSymLinks, QDirIterator::Subdirectories); entry.hasNext();)
        files << QFileInfo(entry.next());
    return files;
}

bool addToArchive(zipFile archive, const QFileInfo &file)
{
    QFile source(file.filePath());
    if (!source.open(QIODevice::ReadOnly))
        return false;
    const QDate date = file.lastModified().date();
    const QTime time = file.lastModified().time();
    zip_fileinfo info{};
    info.tmz_date.tm_year = date.year();
    // minizip counts months from 0 while QDate counts from 1, so January is stored as 0.
    info.tmz_date.tm_mon = date.month() - 1;
    info.tmz_date.tm_mday = date.day();
    info.tmz_date.tm_hour = time.hour();
    info.tmz_date.tm_min = time.minute();
    info.tmz_date.tm_sec = time.second();
    if (zipOpenNewFileInZip(archive, qUtf8Printable(file.fileName()), &info, nullptr, 0, nullptr, 0, nullptr,
                            Z_DEFLATED, Z_DEFAULT_COMPRESSION) != ZIP_OK)
        return false;

    bool isWritten = true;
    // Reads in blocks of 64 KiB, so a large dump is never held in memory whole. An empty block
    // means the end or a read error; source.error() tells them apart below.
    for (QByteArray block; isWritten && !(block = source.read(1 << 16)).isEmpty();)
        isWritten = zipWriteInFileInZip(archive, block.constData(), block.size()) == ZIP_OK;
    // The close comes first in the condition so that the entry is closed even after a failed
    // write.
    return zipCloseFileInZip(archive) == ZIP_OK && isWritten && source.error() == QFile::NoError;
}

// The archive holds the files without their folders. A failure leaves no archive.
bool pack(const QFileInfoList &files, const QString &archivePath)
{
    const zipFile archive = zipOpen(qUtf8Printable(archivePath), APPEND_STATUS_CREATE);
    // Stops at the first file that can't be added, as an incomplete archive is discarded anyway.
    bool isPacked = archive && std::all_of(files.begin(), files.end(),
                                           [=](const QFileInfo &file) { return addToArchive(archive, file); });
    // Needed after a failure too, to release the handle before the file is removed. It also writes
    // the archive's directory, so an error here makes the archive useless.
    if (archive && zipClose(archive, nullptr) != ZIP_OK)
        isPacked = false;

    if (isPacked) {
        Log::info("logarchives::pack", "Dump and log file compression success, {}", archivePath.toStdString());
    } else {
        Log::info("logarchives::pack", "Compression file failed: {}", archivePath.toStdString());
        QFile::remove(archivePath);
    }
    return isPacked;
}

// Returns the archive's URL; empty when the upload failed.
QString upload(const QString &archivePath, const RequestGuard &guard)
{
    QString url;
    // Up to five attempts without a pause. They end at the first URL, or as soon as the session is
    // over.
    for (int attempt = 0; attempt < uploadAttempts && url.isEmpty() && guard.isWanted(); ++attempt) {
        QJsonObject reply;
        FileNetClient::uploadFile(archivePath, reply);
        url = GetJsonString(GetJsonObject(reply, "data"), "downloadUrl");
    }
    return url;
}

// "<user>-20240102-030405-<build>.zip"
QString crashArchiveName(const QString &userName)
{
    std::string build;
    os::readFile(os::programFolder() + "/config/gitversion.ini", build);
    // Drops all characters outside the set, including slashes and the line end of the version
    // file: a build of "1.2+a" with a line end becomes "1.2a". The result is thus one plain file
    // name.
    return QString("%1-%2-%3.zip")
        .arg(userName, QDateTime::currentDateTime().toString("yyyyMMdd-hhmmss"), QString::fromStdString(build))
        .remove(QRegularExpression("[^A-Za-z0-9._-]"));
}

} // namespace

void uploadForFeedback(int feedbackId, const RequestGuard &guard)
{
    // The folder and the archives in it are deleted when the function returns, on every path.
    const QTemporaryDir staging(dataFolder() + "/feedback-XXXXXX");
    if (!staging.isValid())
        return Log::warn("logarchives::uploadForFeedback", "{}", staging.errorString().toStdString());

    QStringList urls;
    for (const QFileInfo &file :
         filesBelow(writable("log/Kilbury")) + filesBelow(writable("log/Dorvik")) + filesBelow(writable("dump"))) {
        const QString archive = staging.filePath(file.fileName() + ".zip");
        // Empty files are only logged, and files other than .log and .dmp are passed over.
        if (file.size() == 0)
            Log::info("logarchives::uploadForFeedback", "{} size is 0 or cannot be fetched",
                      file.filePath().toStdString());
        else if ((file.suffix() == "log" || file.suffix() == "dmp") && pack({file}, archive))
            urls << upload(archive, guard);
        // Leaving here also skips updateLogUrl, so a session that has ended attaches nothing, even
        // if some files were already uploaded.
        if (!guard.isWanted())
            return;
    }
    // Failed uploads left empty strings, which would put gaps into the comma-separated list.
    urls.removeAll({});
    if (urls.isEmpty())
        return;
    Log::info("logarchives::uploadForFeedback", "Log and dump file download url: {}", urls.join(',').toStdString());
    FileNetClient::updateLogUrl(urls.join(','), feedbackId);
}

void uploadCrashReports(const QString &userName)
{
    // The upload of an earlier sign-in may still run.
    static std::atomic<bool> isRunning{false};
    // exchange sets the flag and returns its old value in one step, so of two simultaneous calls
    // only one goes on.
    if (isRunning.exchange(true))
        return;

    const QDir outbox(dataFolder() + "/crash-reports");
    // The list is taken once and used for both packing and deleting. A dump written in the
    // meantime is not in it and waits for the next call.
    const QFileInfoList dumps = filesBelow(writable("dump"));
    // The logs stay where they are: the programs are writing to them.
    if (!dumps.isEmpty() && outbox.mkpath(".") &&
        pack(dumps + filesBelow(writable("log")), outbox.filePath(crashArchiveName(userName)))) {
        // Reached only when the archive is complete; otherwise the dumps stay and are packed at
        // the next call.
        for (const QFileInfo &dump : dumps)
            QFile::remove(dump.filePath());
    }
    // Runs before the upload and even without new dumps, so that the outbox stays limited while
    // uploads keep failing.
    os::removeOldFiles(outbox.path().toStdString(), ".zip", maxUnsentBytes);

    JxNetManager *storage = JxNetManager::Instance();
    // Includes archives left by earlier calls, not just the one packed now.
    for (const QFileInfo &archive : filesBelow(outbox.path())) {
        if (!storage->findBucket(crashBucket)) {
            Log::info("logarchives::uploadCrashReports", "Bucket does not exist");
            // Without the bucket no archive can be stored, so the rest are kept for the next call.
            break;
        }
        if (storage->uploadDumpFile(crashBucket, archive.filePath()))
            QFile::remove(archive.filePath());
    }
    // Every path after the exchange has to come through here. A return added in between would turn
    // all later calls away until the program restarts.
    isRunning = false;
}

} // namespace logarchives
