/*
 * Signs small shell scripts with real keys and offers them to the installer functions, whole,
 * damaged or with other certificates. The fixture makes the keys anew for each test in a temporary
 * folder. Its helpers all write to one and the same file, so a test always works on what was
 * written last.
 */
#include <PlatformInstaller/Installer.h>

#include <QDeadlineTimer>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>
#include <QThread>

#include <gtest/gtest.h>

namespace {

// Certificates and signatures come from the openssl program.
class Installer : public testing::Test
{
protected:
    // Both certificates have the same subject and serial number and differ in their keys, so a
    // check by name alone would take one for the other.
    Installer()
    {
        for (const QString name : {"publisher", "stranger"}) {
            EXPECT_EQ(QProcess::execute("openssl", {"req", "-x509", "-newkey", "ec", "-pkeyopt", "group:P-256",
                                                    "-noenc", "-subj", "/CN=Publisher", "-set_serial", "1", "-keyout",
                                                    folder.filePath(name + ".key"), "-out", folder.filePath(name)}),
                      0);
        }
    }

    void write(const QByteArray &content)
    {
        QFile output(file);
        output.open(QIODevice::WriteOnly);
        output.write(content);
    }

    // Replaces the file, has it signed in place, and returns the bytes of the signed file.
    QByteArray signedBy(const QString &name, const QByteArray &content, const QString &version = "2.3.0")
    {
        write(content);
        EXPECT_EQ(QProcess::execute(TEST_DATA "/../sign-installer",
                                    {file, version, folder.filePath(name), folder.filePath(name + ".key")}),
                  0);
        QFile input(file);
        input.open(QIODevice::ReadOnly);
        return input.readAll();
    }

    QTemporaryDir folder;
    // A shell would split this name at the space and run `echo` after the semicolon.
    const QString file = folder.filePath("Setup; echo $x"), publisher = folder.filePath("publisher");
    const QString running = "2.2.4";
    // `exit` stops the shell before it reaches the version line and the signature behind the
    // script.
    const QByteArray script = "#!/bin/sh\ntouch started\nexit\n";
};

TEST_F(Installer, StartsASignedFile)
{
    signedBy("publisher", script);
    EXPECT_FALSE(installer::start(file, {}, running)) << "no publisher is named";
    ASSERT_TRUE(installer::start(file, publisher, running));
    // The process is detached and cannot be waited for, so its file is polled for up to 30
    // seconds. The script makes it in its working directory, which is the folder of the installer.
    for (QDeadlineTimer deadline(30000); !QFile::exists(folder.filePath("started")); QThread::msleep(10))
        ASSERT_FALSE(deadline.hasExpired());
}

TEST_F(Installer, RefusesEverythingElse)
{
    const QByteArray good = signedBy("publisher", script);
    // Cuts off the eight digits and the marker.
    const QByteArray withoutTrailer = good.chopped(16);
    const auto withLength = [&](const QByteArray &digits) { return withoutTrailer + digits + "DORVIKSG"; };
    const int versionEnd = good.indexOf("2.3.0\n") + 6;
    // The signature's true length plus the 4 bytes of "more". The trailer is thus consistent, and
    // only the end of the parsed signature gives the addition away.
    const QByteArray paddedLength = QByteArray::number(withoutTrailer.size() - versionEnd + 4).rightJustified(8, '0');
    // In the altered file, "mkdir" is as long as "touch", so all lengths stay right and the
    // signature itself has to fail.
    const std::pair<const char *, QByteArray> cases[] = {
        {"empty", {}},
        {"unsigned", script},
        {"altered", QByteArray(good).replace("touch", "mkdir")},
        {"extended at the front", "#!/bin/sh\n" + good},
        {"extended after the signature", withoutTrailer + "more" + paddedLength + "DORVIKSG"},
        {"truncated", good.chopped(1)},
        {"length beyond the file", withLength("99999999")},
        {"negative length", withLength("-0000009")},
        {"another key under the same name", signedBy("stranger", script)}};
    for (const auto &[what, content] : cases) {
        // Needed for each case, since making the last one left the stranger's file in place.
        write(content);
        EXPECT_FALSE(installer::isUpdate(file, publisher, running)) << what;
        EXPECT_FALSE(installer::start(file, publisher, running)) << what;
    }
}

TEST_F(Installer, NeedsACertificateThatIsValidToday)
{
    // The key file is PEM too, but holds no certificate.
    const QString expired = folder.filePath("expired"), damaged = folder.filePath("publisher.key");
    // The same key with an end date of yesterday: only the date can be the reason for refusal.
    ASSERT_EQ(QProcess::execute("openssl", {"x509", "-in", publisher, "-signkey", folder.filePath("publisher.key"),
                                            "-days", "-1", "-out", expired}),
              0);
    signedBy("publisher", script);
    for (const QString &certificate : {publisher, expired, damaged, folder.filePath("missing"), QString()}) {
        EXPECT_EQ(installer::isPublisherValid(certificate), certificate == publisher) << qPrintable(certificate);
        EXPECT_EQ(installer::isUpdate(file, certificate, running), certificate == publisher) << qPrintable(certificate);
    }
}

TEST_F(Installer, InstallsOnlyANewerVersion)
{
    // "2.10" is newer because 10 is above 2. "9 beta" does not count as 9, since a part that is no
    // whole number voids the version.
    const std::pair<QString, bool> cases[] = {{"2.2.5", true},  {"2.10", true}, {"2.2.4", false}, {"2.2.3", false},
                                              {"1.9.9", false}, {"", false},    {"9 beta", false}};
    for (const auto &[version, isNewer] : cases) {
        signedBy("publisher", script, version);
        EXPECT_EQ(installer::isUpdate(file, publisher, running), isNewer) << qPrintable(version);
    }
}

} // namespace
