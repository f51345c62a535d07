// The real client with 64 live windows, and the testbed in another process, against decoding the same clips with
// libavcodec alone. The reported time is the processor time of this process for one second of the wall.
// Two longer runs may follow, which print what the client holds as they go: with POLLING_SWITCHES=200 in the
// environment a polling plan of 16 windows, with ENDURANCE_MINUTES=30 alarms and page changes around the full wall,
// with ALARMS_PER_SECOND=20 in place of one in two seconds. The latter ends with a search for secrets in the logs.

#include "../ClientDriver.h"
#include "../ResourceUse.h"
#include "../StallWatch.h"
#include "Endurance.h"
#include "WallSteps.h"

#include <cloudapi/facade/TokenStore.h>
#include <core/QvCore.h>
#include <video/VideoManager.h>
#include <video/VideoPollManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <Footage/BareDecoding.h>
#include <Footage/Footage.h>
#include <PlatformDisplay/VideoWindow.h>
#include <PlatformOs/Processes.h>
#include <TestScreen/Screen.h>

#include <QApplication>
#include <QScreen>
#include <QTemporaryDir>
#include <QTimer>

#include <benchmark/benchmark.h>

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

using namespace driver;
using namespace wall;

namespace {

constexpr int measuredSeconds = 20;

int enduranceMinutes()
{
    return qEnvironmentVariableIntValue("ENDURANCE_MINUTES");
}

double peakMegabytes()
{
    return processStatus("self", "VmHWM") / 1024;
}

void poll(const QVector<QString> &deviceIds, int switchCount)
{
    VideoPollManager *const polling = VideoPollManager::Instance();
    QObject receiver;
    std::atomic<int> finishedSwitches = 0;
    QObject::connect(
        polling, &VideoPollManager::signalUpdatePollState, &receiver,
        [&](bool hasFinished) { finishedSwitches += hasFinished; }, Qt::DirectConnection);
    inGui([&] { polling->startDevicePoll(deviceIds, 3600, "benchmark"); });
    for (int done = 1; done <= switchCount; ++done) {
        waitUntil("the end of a switch", [&] { return finishedSwitches >= done; });
        if (done % 20 == 0)
            printResourceUse("switch " + std::to_string(done));
        inGui([&] { polling->showNextPage(); });
    }
    inGui([&] { polling->stopPoll(); });
}

void measureWall(benchmark::State &state)
{
    signIn();
    waitUntil("the end of the sign-in", [] { return *qv::GetCurUserId() && !QApplication::activeModalWidget(); });
    std::this_thread::sleep_for(3s); // the main window restores the saved windows, of which there are none yet
    inGui([] {
        visibleWidget("Orvane")->setGeometry(qApp->primaryScreen()->geometry());
        saveFullWall();
    });
    std::this_thread::sleep_for(3s); // the core stores the layout in the background
    QMetaObject::invokeMethod(qApp, [] { emit QvCore::Instance()->signalKickout(); });

    waitUntil("the sign-in window", [] { return visibleWidget("m_pBtnLogin"); });
    QElapsedTimer sinceSignIn;
    sinceSignIn.start();
    state.counters["stall at start, ms"] = longestStall("Start", [] {
        signIn();
        waitUntil("64 playing windows", [] { return playingWindows() == windowCount; });
    });
    state.counters["all playing, s"] = sinceSignIn.elapsed() / 1000.0;

    std::this_thread::sleep_for(3s); // the players catch up with the live edge
    const uint64_t framesBefore = display::shownFrameCount();
    const double processorBefore = processorSeconds();
    std::this_thread::sleep_for(measuredSeconds * 1s);
    state.SetIterationTime((processorSeconds() - processorBefore) / measuredSeconds);
    state.counters["shown, %"] = 100.0 * double(display::shownFrameCount() - framesBefore) /
                                 (windowCount * measuredSeconds * footage::framesPerSecond);
    state.counters["peak MB"] = peakMegabytes();

    // Not while the processor time is measured, of which the watch takes some itself.
    state.counters["stall, ms"] = longestStall("Playing", [] { std::this_thread::sleep_for(measuredSeconds * 1s); });
    state.counters["stall at layouts, ms"] = longestStall("Layouts", [] {
        changeLayout(2, 4);
        changeLayout(fullLayout, windowCount);
    });
    state.counters["stall at full screen, ms"] = longestStall("Full screen", switchFullScreenOnAndOff);
    state.counters["stall at pages, ms"] = longestStall("Pages", visitPages);

    if (const int minutes = enduranceMinutes())
        endure(minutes);

    QVector<QString> deviceIds;
    for (int index = 0; index < windowCount; ++index)
        deviceIds.append(VideoManager::Instance()->getVideoCtrlAdapter(index)->playState(VIDEO_MODE_LIVE).deviceId);
    state.counters["stall at stop, ms"] = longestStall("Stop", [] {
        inGui([] { VideoManager::Instance()->stopAllPreview(); });
        std::this_thread::sleep_for(3s);
    });
    if (const int switchCount = qEnvironmentVariableIntValue("POLLING_SWITCHES"))
        poll(deviceIds, switchCount);
    printLongStalls();
}

void ours(benchmark::State &state)
{
    static const QTemporaryDir home;
    const QString secrets = home.filePath("secrets"), errors = home.filePath("errors.log");
    startService(home, windowCount, enduranceMinutes() ? secrets : QString());
    static const testbed::Screen screen;
    static os::StartedProgram windowManager; // without one, Qt needs far more round trips to the X server
    windowManager.start({"openbox"});
    if (enduranceMinutes()) { // with the players' log
        qputenv("DORVIK_ENGINE_TRACE", "1");
        if (!std::freopen(qPrintable(errors), "a", stderr))
            std::abort();
    }
    for ([[maybe_unused]] auto _ : state)
        runClient([&] { measureWall(state); });
    if (enduranceMinutes())
        state.counters["secrets in logs"] = countLeaks(home.path(), secrets);
}

// In a process of its own, so that the client starts with fresh memory.
void plain(benchmark::State &state)
{
    rusage use = {};
    for ([[maybe_unused]] auto _ : state) {
        const pid_t decoding = fork();
        if (!decoding) {
            footage::decodeInRealTime(windowCount, measuredSeconds);
            _exit(0);
        }
        int status = 0;
        if (decoding < 0 || wait4(decoding, &status, 0, &use) != decoding || status)
            return state.SkipWithError("decoding failed");
        const auto seconds = [](const timeval &time) { return double(time.tv_sec) + double(time.tv_usec) / 1e6; };
        state.SetIterationTime((seconds(use.ru_utime) + seconds(use.ru_stime)) / measuredSeconds);
    }
    state.counters["peak MB"] = double(use.ru_maxrss) / 1024;
}

} // namespace

BENCHMARK(plain)->Name("Wall/plain")->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(ours)->Name("Wall/ours")->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
