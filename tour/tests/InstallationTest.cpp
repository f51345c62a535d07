// Installs the client where its users cannot write, and operates it there by keyboard.

#include "support/Desktop.h"
#include "support/Gui.h"

#include <PushService/PushService.h>
#include <Testbed/Service.h>

#include <QCoreApplication>
#include <QDirIterator>
#include <QJsonDocument>
#include <QJsonObject>
#include <QProcess>
#include <QScopeGuard>
#include <QTemporaryDir>

#include <gtest/gtest.h>
#include <unistd.h>

#include <thread>

#define XK_MISCELLANY
#include <X11/keysymdef.h>

namespace {

using namespace std::chrono_literals;

// The condition is tried at once and then about every 20 ms. The limit of 60 seconds is looked at
// only after a failed try, so a late success still counts.
template <class Condition>
void waitUntil(const char *expectation, Condition holds)
{
    for (const auto limit = std::chrono::steady_clock::now() + 60s; !holds(); std::this_thread::sleep_for(20ms)) {
        if (std::chrono::steady_clock::now() > limit)
            throw tour::TestError(std::string("It was expected that ") + expectation + '.');
    }
}

// A program that cannot be started or crashes fails too, since execute() then returns a negative
// number.
void run(const QString &program, const QStringList &arguments)
{
    if (QProcess::execute(program, arguments) != 0)
        throw tour::TestError((program + ' ' + arguments.join(' ') + " has failed.").toStdString());
}

// A file that cannot be opened reads as an empty one; the checks of the logs below rely on it.
QByteArray contentOf(const QString &path)
{
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

void write(const QString &path, const QByteArray &content)
{
    QFile file(path);
    if (!file.open(QIODevice::WriteOnly) || file.write(content) != content.size())
        throw tour::TestError(path.toStdString() + " cannot be written.");
}

// Somebody who has an account on this machine, and has named the service in their own settings. Only root can act for
// others; without it the users differ by their home folders alone.
class User
{
public:
    User(int id, const QString &home, const testbed::PushService &push) : m_home(home)
    {
        const QString settings = m_home + "/.local/share/OrvaneNew/config/";
        QDir().mkpath(settings);
        QDir().mkpath(m_home + "/runtime");
        // A runtime folder has to belong to its user alone, so others get no rights to it.
        QFile::setPermissions(m_home + "/runtime", QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);

        const QString usual = qEnvironmentVariable("DORVIK_DEPLOYMENT");
        QJsonObject deployment = QJsonDocument::fromJson(contentOf(usual)).object();
        // The certificate is copied beside the settings and named by a relative path, so the user
        // needs no access to the original.
        write(settings + "authority.pem", contentOf(deployment["extraCertificateFile"].toString()));
        deployment["extraCertificateFile"] = "authority.pem";
        deployment["push"] = QJsonObject{{"production", "localhost:" + QString::number(push.port())}};
        write(settings + "deployment.json", QJsonDocument(deployment).toJson());

        // Comes after all writing, so that the files just made are handed over as well. Without
        // root, m_command stays empty and the client runs as the present user.
        if (geteuid() == 0) {
            const QString user = QString::number(id);
            run("chown", {"-R", user + ':' + user, m_home});
            m_command = QStringList{"setpriv", "--reuid", user, "--regid", user, "--clear-groups"};
        }
    }

    ~User()
    {
        // env and setpriv replace themselves with the program they start, so this does not stop at
        // a wrapper.
        m_client.kill();
        m_client.waitForFinished();
    }

    void start(const QString &program)
    {
        // Only what is named here reaches the client. DORVIK_DEPLOYMENT is left out, so the client
        // has to find the settings in the user's home.
        QStringList environment{"HOME=" + m_home, "XDG_RUNTIME_DIR=" + m_home + "/runtime", "LANG=C.UTF-8"};
        for (const char *variable : {"DISPLAY", "PATH", "DBUS_SESSION_BUS_ADDRESS", "ASAN_OPTIONS"})
            environment << QString("%1=%2").arg(variable, qEnvironmentVariable(variable));
        m_client.setProcessChannelMode(QProcess::ForwardedChannels);
        m_client.start("env", QStringList("-i") + environment + m_command + QStringList(program));
    }

    // No event loop runs here, so state() alone would not notice the end; waitForFinished(0) looks
    // for it without waiting.
    bool isRunning() { return !m_client.waitForFinished(0) && m_client.state() == QProcess::Running; }
    QByteArray file(const char *name) const { return contentOf(m_home + "/.local/share/OrvaneNew/" + name); }

private:
    const QString m_home;
    QStringList m_command;
    QProcess m_client;
};

// All keys go down before the first comes up, so {XK_Shift_L, XK_Tab} arrives as Shift+Tab.
void press(tour::Desktop &desktop, std::initializer_list<unsigned long> keys)
{
    for (const unsigned long key : keys)
        desktop.pressKey(key);
    for (const unsigned long key : keys)
        desktop.releaseKey(key);
}

void type(tour::Desktop &desktop, const char *digits)
{
    // The key symbols of digits equal their character codes, so '1' is 0x31 in both.
    for (; *digits; ++digits)
        press(desktop, {static_cast<unsigned char>(*digits)});
}

// The sign-in window is white there, the empty desktop black.
bool isWindowPainted(tour::Desktop &desktop)
{
    const QPoint rightOfCentre = desktop.screen().center() + QPoint(340, 0);
    return qGray(desktop.screenshot({rightOfCentre, QSize(1, 1)}).pixel(0, 0)) > 200;
}

} // namespace

TEST(Installation, ServesSeveralUsersWhoCannotWriteThere)
{
    // Starts this program again on a virtual desktop and lets the exit code decide. The inner run
    // must find the variable set, or it would start another.
    if (!qEnvironmentVariableIsSet("DORVIK_VIRTUAL_DESKTOP")) {
        run(VIRTUAL_DESKTOP, {QCoreApplication::applicationFilePath()});
        return;
    }

    testbed::Service service;
    const testbed::PushService push(service, 0);
    QTemporaryDir folder;
    // QTemporaryDir admits only its owner, but the two users have to pass through it.
    run("chmod", {"755", folder.path()});

    // Somewhere else than where it was installed, since folders get moved.
    // Naming the component, which is that of everything, leaves the list of what the developer has installed alone.
    run("env", {"LC_ALL=C", CMAKE, "--install", BUILD_FOLDER, "--prefix", folder.filePath("first"), "--component",
                "Unspecified"});
    const QString installed = folder.filePath("installed"), program = installed + "/bin/Dorvik";
    ASSERT_TRUE(QDir().rename(folder.filePath("first"), installed));
    run("chmod", {"-R", "a-w", installed});
    // Runs before the temporary folder is removed, which could fail while its contents are
    // read-only. It does not use run(), whose exception must not leave a destructor.
    const auto release = qScopeGuard([&] { QProcess::execute("chmod", {"-R", "u+w", installed}); });
    EXPECT_TRUE(contentOf(installed + "/lib/dorvik/config/appconfig.ini").contains("english"));
    run("desktop-file-validate", {installed + "/share/applications/dorvik.desktop"});
#ifndef __SANITIZE_ADDRESS__ // that build has debug information, which names the folder
    for (QDirIterator files(installed, QDir::Files, QDirIterator::Subdirectories); files.hasNext();)
        EXPECT_FALSE(contentOf(files.next()).contains(BUILD_FOLDER)) << files.filePath().toStdString();
    run(CHECK_PACKAGES, {installed + "/lib/dorvik"});
#endif

    // Declared after the folder and the services, so the clients are killed before these go.
    User first(65533, folder.filePath("one"), push), second(65534, folder.filePath("two"), push);
    tour::Desktop desktop;
    first.start(program);
    waitUntil("the sign-in window opens", [&] { return isWindowPainted(desktop); });
    desktop.awaitWindowManager();
    type(desktop, "13800000001");
    press(desktop, {XK_Tab});
    type(desktop, "246810");
    press(desktop, {XK_Tab}); // to the button that sends a code
    press(desktop, {XK_Tab}); // to the agreement
    press(desktop, {' '});
    press(desktop, {XK_Shift_L, XK_Tab}); // to the button that signs in
    press(desktop, {' '});
    waitUntil("the user signs in, and the relay program too", [&] { return push.loginCount() == 1; });
    EXPECT_FALSE(first.file("log/Dorvik/Dorvik.log").isEmpty());

    // Others could write there, but the client does not.
    run("chmod", {"-R", "a+w", installed});
    const char *const firstRequest = "service/platform/global/address";
    // The first client may have made this request too, so only a further one shows that the second
    // has started.
    const size_t before = service.requests(firstRequest).size();
    second.start(program);
    waitUntil("a second user's client starts", [&] { return service.requests(firstRequest).size() > before; });
    EXPECT_FALSE(second.file("log/Dorvik/Dorvik.log").isEmpty());
    EXPECT_FALSE(QFile::exists(installed + "/lib/dorvik/log"));
    EXPECT_TRUE(first.isRunning());
    // The second user has not signed in, so the one login is still the first user's.
    EXPECT_EQ(push.loginCount(), 1);
}
