/*
 * Checks how logs and crash dumps are packed and uploaded, against the test service of
 * ApplicationTest. Each test writes its files below the writable folder, may queue faults at the
 * service, calls a function of logarchives, and compares the requests that arrived with the files
 * that are left. The fixture signs in first and lets the thread pool finish, so that a test begins
 * with a quiet service.
 */
#include "app/tests/ApplicationTest.h"

#include "app/mainwindow/LogArchives.h"
#include "records/JsonValues.h"

#include <Pennock/Folders.h>
#include <PlatformOs/Folders.h>

#include <QDir>
#include <QProcess>
#include <QTemporaryDir>

#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

class LogArchives : public ApplicationTest
{
protected:
    LogArchives()
    {
        signIn();
        // Work that the sign-in has put into the pool must be over here, else its requests could
        // use up the faults that a test adds.
        QThreadPool::globalInstance()->waitForDone();
    }

    static QString write(const char *name, const std::string &content)
    {
        const QString path = QString::fromStdString(os::writableFolder()) + '/' + name;
        QDir().mkpath(QFileInfo(path).path());
        os::replaceFile(path.toStdString(), content);
        return path;
    }

    // An independent reader: "name=content" of each file.
    static std::string unzip(const QString &archive)
    {
        // Lists the files at the top of the archive, sorted by name, so a.log comes before d.dmp,
        // and a file packed with its folder would be missing from the result.
        const QTemporaryDir folder;
        QProcess::execute("cmake", {"-E", "chdir", folder.path(), "cmake", "-E", "tar", "xf", archive});
        std::string files;
        for (const QString &name : QDir(folder.path()).entryList(QDir::Files)) {
            std::string content;
            os::readFile(folder.filePath(name).toStdString(), content);
            files += name.toStdString() + '=' + content + '\n';
        }
        return files;
    }
};

} // namespace

TEST_F(LogArchives, FeedbackGetsEachLogAndDumpThatHasContent)
{
    const QString log = write("log/Dorvik/old days/a.log", "first");
    write("log/Dorvik/b.txt", "no log");
    write("log/Kilbury/c.log", "");
    write("dump/d.dmp", "crash");
    // Spoils the answer to the first upload, so a.log has to go out twice: 2 files make 3 uploads.
    // b.txt is no log and c.log is empty, so neither is sent.
    service.addFault("v1/file/upload", {testbed::Fault::NotJson});
    logarchives::uploadForFeedback(77, RequestGuard());

    const auto uploads = service.requests("v1/file/upload");
    ASSERT_EQ(uploads.size(), 3u);
    EXPECT_THAT(uploads[1].body, HasSubstr("a.log.zip"));
    EXPECT_THAT(uploads[2].body, HasSubstr("d.dmp.zip"));
    const auto notes = service.requests("ms/v1/feedback/updateLogUrl");
    ASSERT_EQ(notes.size(), 1u);
    const QJsonObject note = JsonObjectFromString(notes[0].body.c_str());
    EXPECT_EQ(GetJsonInt(note, "id"), 77);
    EXPECT_EQ(GetJsonString(note, "logUrl").split(',').size(), 2);
    EXPECT_TRUE(QFile::exists(log));
    EXPECT_TRUE(QDir(qv::GetAppDataPath().c_str()).entryList({"feedback*"}).isEmpty());
}

TEST_F(LogArchives, FeedbackIsNotSentInTheNextUsersSession)
{
    write("log/Dorvik/a.log", "first");
    // Taken before the user changes, so it still stands for the first session when the upload gets
    // it after the second sign-in.
    const RequestGuard firstSession;
    emit QvCore::Instance()->signalShowLoginWiget({});
    signIn("13800000002");
    logarchives::uploadForFeedback(77, firstSession);
    EXPECT_TRUE(service.requests("v1/file/upload").empty());
    EXPECT_TRUE(service.requests("ms/v1/feedback/updateLogUrl").empty());
}

TEST_F(LogArchives, ACrashReportIsKeptUntilItIsUploaded)
{
    const QDir outbox(QString::fromStdString(qv::GetAppDataPath() + "/crash-reports"));
    const QString log = write("log/Dorvik/a.log", "first");
    const QString dump = write("dump/d.dmp", "crash");
    // Makes the first upload fail, which is why the archive is still in the outbox afterwards.
    service.addFault("", {testbed::Fault::Moved});
    logarchives::uploadCrashReports("op/ 01");

    const QStringList archives = outbox.entryList(QDir::Files | QDir::Hidden);
    ASSERT_EQ(archives.size(), 1);
    // The slash and the space of "op/ 01" must not get into the file name, which begins with op01.
    EXPECT_THAT(archives[0].toStdString(), testing::MatchesRegex(R"(op01-[0-9]{8}-[0-9]{6}-.*\.zip)"));
    EXPECT_EQ(unzip(outbox.filePath(archives[0])), "a.log=first\nd.dmp=crash\n");
    EXPECT_TRUE(QFile::exists(log));
    EXPECT_FALSE(QFile::exists(dump));

    // No fault is left for this call, so it empties the outbox, including what the first call left
    // there.
    logarchives::uploadCrashReports("op01");
    EXPECT_TRUE(outbox.isEmpty());
}

TEST_F(LogArchives, CrashReportsThatCannotBeSentDoNotPileUp)
{
    const QDir outbox(QString::fromStdString(qv::GetAppDataPath() + "/crash-reports"));
    outbox.mkpath(".");
    for (const char *name : {"a.zip", "b.zip", "c.zip"}) {
        QFile archive(outbox.filePath(name));
        // 40 << 20 bytes are 40 MiB, so the three archives claim 120 MiB, and 80 MiB may stay when
        // sending fails.
        ASSERT_TRUE(archive.open(QIODevice::WriteOnly) && archive.resize(40 << 20)); // takes no space on the disk
    }
    service.addFault("", {testbed::Fault::Moved});
    logarchives::uploadCrashReports("op01");
    EXPECT_EQ(outbox.entryList(QDir::Files).size(), 2);
}
