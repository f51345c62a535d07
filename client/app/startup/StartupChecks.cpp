/*
 * Describes the build and the computer for the log, and compares the system clock with the network
 * time. The description is gathered in the calling thread. The clock check blocks while it waits
 * for the server, so it runs in the thread pool and comes back to the application's thread just
 * for the message box.
 */
#include "app/startup/StartupChecks.h"

#include "app/startup/webTimeGetter.h"
#include "globals/ClientVersion.h"
#include "records/JsonValues.h"
#include "widgets/notices/CommonUi.h"

#include <Pennock/Folders.h>
#include <PlatformOs/Folders.h>
#include <Tervain/Logger.h>
#include <Tervain/SystemInfo.h>

#include <QCoreApplication>
#include <QDateTime>
#include <QLocale>
#include <QThreadPool>

namespace {

constexpr qint64 toleratedSeconds = 60; // that the system clock may be off

std::string versionLine()
{
    // The compiler pads a day below 10 with a space, as in "Jan  5 2024"; simplified() removes it
    // so that "d" matches, and the result is "2024-01-05". The month names are English whatever
    // the user's language is.
    const QDate date = QLocale(QLocale::English).toDate(QString(__DATE__).simplified(), "MMM d yyyy");
    std::string line =
        QString("%1  %2  version: %3").arg(date.toString("yyyy-MM-dd"), __TIME__, g_clientVersion).toStdString();
    // Without this file the line simply ends after the version.
    if (std::string revision; os::readFile(qv::GetModulePath() + "/config/gitversion.ini", revision))
        line += " gitVersion: " + revision;
    return line;
}

} // namespace

QJsonObject describeComputer()
{
    SystemInfoDetail system;
    Base::GetSystemInfoDetail(system);
    QJsonObject description{{"OSName", system.OSName.c_str()},   {"OSVersion", system.OSVersion.c_str()},
                            {"OSBit", system.OSBit.c_str()},     {"CPUFrequency", system.CPUFrequency.c_str()},
                            {"CPUType", system.CPUType.c_str()}, {"MemoryInfo", system.MemoryInfo.c_str()}};

    std::vector<AdapterInfoDetail> adapters;
    Base::GetAdapterInfoDetail(adapters);
    int number = 0;
    for (const AdapterInfoDetail &adapter : adapters) {
        // Numbers from 1 keep the keys apart; otherwise a second adapter would overwrite the
        // first.
        const QString suffix = '_' + QString::number(++number);
        description["DedicatedSystemMemory" + suffix] = adapter.DedicatedSystemMemory.c_str();
        description["DedicatedVideoMemory" + suffix] = adapter.DedicatedVideoMemory.c_str();
        description["SharedSystemMemory" + suffix] = adapter.SharedSystemMemory.c_str();
        description["Description" + suffix] = adapter.Description.c_str();
    }
    return description;
}

void appVersionTolog()
{
    Log::info("appVersionTolog", "APP Build Time: {}", versionLine());
    Log::info("appVersionTolog", "User System info: {}",
              JsonObjectToString(describeComputer(), QJsonDocument::Compact).toStdString());
}

void CheckSystemTime()
{
    QThreadPool::globalInstance()->start([] {
        const qint64 networkTime = webTimeGetter().getWebTime();
        // No warning without a network time. A difference of 59 seconds passes and one of 60
        // warns, whether the clock is fast or slow.
        if (networkTime == -1 || qAbs(networkTime - QDateTime::currentSecsSinceEpoch()) < toleratedSeconds)
            return;
        // Widgets may be used only in the application's thread. The call is queued there, and the
        // pool thread does not wait for the box to be closed.
        QMetaObject::invokeMethod(qApp, [] {
            ShowMessageBox(
                MessageWarning, QObject::tr("Tips"),
                QObject::tr("The system time does not match the web time. Please modify your pc system time!"), nullptr,
                false);
        });
    });
}
