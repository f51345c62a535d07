#pragma once

// Runs the whole client inside a benchmark program, and operates it from another thread.

#include <app/startup/Client.h>

#include <PushService/PushService.h>
#include <Testbed/Service.h>

#include <QAbstractButton>
#include <QApplication>
#include <QDeadlineTimer>
#include <QJsonArray>
#include <QJsonDocument>
#include <QLineEdit>
#include <QTemporaryDir>

#include <unistd.h>

#include <ctime>
#include <thread>

namespace driver {

using namespace std::chrono_literals;

inline double processorSeconds()
{
    return double(std::clock()) / CLOCKS_PER_SEC;
}

// Starts the testbed in a child process, which ends with this one, and points the settings at it. All its cameras get
// the members of `cameraPatch`, a JSON object. A `secretsFile` gets the tokens, passwords and keys that it issues and
// receives.
inline void startService(const QTemporaryDir &home, int moreCameras, const QString &secretsFile = {},
                         const std::string &cameraPatch = {})
{
    for (const char *variable :
         {"HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_RUNTIME_DIR", "DORVIK_WRITABLE_FOLDER"})
        qputenv(variable, home.path().toUtf8());
    qputenv("DBUS_SESSION_BUS_ADDRESS", "disabled:"); // otherwise libraries would start a bus of their own
    int ready[2], lifeline[2];
    char byte = 0;
    if (pipe(ready) != 0 || pipe(lifeline) != 0)
        std::abort();
    if (fork() == 0) {
        close(lifeline[1]);
        if (!secretsFile.isEmpty())
            qputenv("TESTBED_SECRETS", secretsFile.toUtf8());
        testbed::Service service;
        const testbed::PushService push(service, 0);
        push.addToSettings();
        service.generate(4, moreCameras);
        const QJsonDocument cameras = QJsonDocument::fromJson(service.storedCameras().c_str());
        for (int index = 0; !cameraPatch.empty() && index < cameras.array().size(); ++index)
            service.changeCamera(cameras[index]["deviceId"].toString().toStdString(), cameraPatch);
        _exit(write(ready[1], &byte, 1) != 1 || read(lifeline[0], &byte, 1) != 0);
    }
    close(ready[1]);
    if (read(ready[0], &byte, 1) != 1)
        std::abort();
    qputenv("DORVIK_DEPLOYMENT", home.filePath("testbed/deployment.json").toUtf8());
}

template <typename Task>
void inGui(Task task)
{
    QMetaObject::invokeMethod(qApp, task, Qt::BlockingQueuedConnection);
}

template <typename Condition>
void waitUntil(const char *what, Condition condition)
{
    bool isMet = false;
    for (const QDeadlineTimer deadline(60s); !isMet; std::this_thread::sleep_for(20ms)) {
        if (deadline.hasExpired())
            qFatal("Waited in vain for %s.", what);
        inGui([&] { isMet = condition(); });
    }
}

inline QWidget *visibleWidget(const char *name)
{
    for (QWidget *widget : QApplication::allWidgets()) {
        if (widget->objectName() == name && widget->isVisible())
            return widget;
    }
    return nullptr;
}

inline void signIn()
{
    waitUntil("the sign-in window", [] { return visibleWidget("m_pBtnLogin"); });
    inGui([] {
        static_cast<QLineEdit *>(visibleWidget("lineEdit_Tel"))->setText("13800000001");
        static_cast<QLineEdit *>(visibleWidget("lineEdit_VerCode"))->setText("246810");
        if (auto *agreement = static_cast<QAbstractButton *>(visibleWidget("pBtn_Agree")); !agreement->isChecked())
            agreement->click();
        static_cast<QAbstractButton *>(visibleWidget("m_pBtnLogin"))->animateClick(0);
    });
    waitUntil("the main window", [] { return visibleWidget("Orvane") && !visibleWidget("m_pBtnLogin"); });
}

// Runs the client on this thread until `user`, on a thread of its own, has returned. Possible once per process.
template <typename User>
void runClient(User user)
{
    static int argumentCount = 1;
    static char name[] = "Dorvik", *arguments[] = {name, nullptr};
    Client client(argumentCount, arguments);
    std::thread thread([&] {
        user();
        QMetaObject::invokeMethod(qApp, [] { QCoreApplication::exit(); });
    });
    client.run();
    thread.join();
}

} // namespace driver
