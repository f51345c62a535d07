/*
 * Keeps the full wall busy for a given time, and searches the logs afterwards. While a second
 * thread pushes alarms through the testbed, the calling thread opens pages and dialogs, waits
 * until the windows play again and prints the resource use. A shared atomic flag ends the alarms.
 */
#include "Endurance.h"

#include "../ClientDriver.h"
#include "../ResourceUse.h"
#include "WallSteps.h"

#include <app/mainwindow/Orvane.h>
#include <app/titlebar/menus/WgtBigScreenSetting.h>
#include <restmgr/BmsNetClient.h>

#include <QElapsedTimer>
#include <QFileInfo>
#include <QJsonObject>
#include <QProcess>

using namespace driver;

namespace wall {

namespace {

void pushAlarm(int number)
{
    // The kinds repeat after ten: numbers 0 and 10 send the first, 13 the elevator alarm.
    const QVariantMap alarms[] = {
        {{"code", "NOTIFY_DEVICE_ALARM"}}, {{"code", "NOTIFY_DEVICE_ALARM"}, {"camera", "WW24014006"}},
        {{"code", "ONE_CLICK_ALARM"}},     {{"code", "ELEVATOR_ELECRIC_CAR_ALARM"}},
        {{"code", "HIGH_THROW_ALARM"}},    {{"code", "FAMILY_CARE_ALARM"}},
        {{"code", "FACE_DETECT_ALARM"}},   {{"code", "HEALTH_CODE_ALARM"}},
        {{"code", "NOTIFY_OSD_SET"}},      {{"code", "K4"}}};
    QJsonObject reply;
    BmsNetClient::httpRequest(BmsNetClient::PostJson, "testbed/push", alarms[number % std::size(alarms)], reply);
}

void closeDialogs()
{
    inGui([] {
        for (QWidget *window : QApplication::topLevelWidgets()) {
            if (window->isVisible() && window != g_pMainWindow)
                window->close();
        }
    });
}

// The pages that have no button in the title bar.
void visitMenuPages()
{
    const std::function<void()> visits[] = {
        [] { g_pMainWindow->slotShowBigScreen(WgtBigScreenSetting::PartyScreen); },
        [] { g_pMainWindow->slotShowBigScreen(WgtBigScreenSetting::FireControlScreen); },
        [] { g_pMainWindow->slotRecordDown(); },
        [] { g_pMainWindow->slotUserManual(); },
        [] { g_pMainWindow->slotShowFeedback(); },
        [] { g_pMainWindow->slotShowEventList(1); },
        [] { g_pMainWindow->slotShowPathSettingWnd(); },
    };
    for (const auto &visit : visits) {
        // Queued when called from another thread, so a dialog that blocks inside its slot does not
        // keep this thread from closing it.
        QMetaObject::invokeMethod(qApp, visit);
        std::this_thread::sleep_for(3s);
        closeDialogs();
    }
}

} // namespace

void endure(int minutes)
{
    std::atomic<bool> isOver = false;
    const int alarmsPerSecond = qEnvironmentVariableIntValue("ALARMS_PER_SECOND");
    // 20 a second gives 50 ms; unset or zero gives 2 s. The time of the push itself comes on top.
    const auto pause = alarmsPerSecond > 0 ? 1000ms / alarmsPerSecond : 2s;
    std::thread alarms([&] {
        for (int number = 0; !isOver; ++number) {
            pushAlarm(number);
            std::this_thread::sleep_for(pause);
        }
    });
    QElapsedTimer clock;
    clock.start();
    // Checked between rounds only: the 27 page visits of a round take at least 81 s, so even one
    // minute runs over.
    while (clock.elapsed() < minutes * 60'000) {
        visitPages();
        visitMenuPages();
        visitPages();
        waitUntil("64 playing windows", [] { return playingWindows() == windowCount; });
        printResourceUse("minute " + std::to_string(clock.elapsed() / 60'000));
    }
    // Must precede the join, which would otherwise never return.
    isOver = true;
    alarms.join();
}

int countLeaks(const QString &folder, const QString &secretsFile)
{
    QProcess search;
    // Each line of the secrets file is a literal text to be found as a whole word. The file itself
    // is excluded, as it would match its own lines.
    search.start("grep",
                 {"-rFwI", "--exclude=" + secretsFile.section('/', -1), "--include=*.log*", "-f", secretsFile, folder});
    search.waitForFinished(-1);
    // grep exits with 1 when nothing matches, which counts as 0 lines and not as a failure.
    if (QFileInfo(secretsFile).size() == 0 || search.exitCode() > 1)
        return -1; // nothing to search for, or no search
    const QByteArray lines = search.readAllStandardOutput();
    std::printf("%s", lines.left(20'000).constData());
    return lines.count('\n');
}

} // namespace wall
