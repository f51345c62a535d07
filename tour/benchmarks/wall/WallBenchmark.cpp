// The real client with 64 live windows, and the testbed in another process, against decoding the same clips with
// libavcodec alone. The reported time is the processor time of this process for one second of the wall.
// Two rows have what real cameras send, 1080p25 and 4K25.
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
#include <streams/ZdrSessionManager.h>
#include <streams/ZdrTcpbufferSession.h>
#include <video/VideoManager.h>
#include <video/VideoPollManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <Footage/BareDecoding.h>
#include <Footage/Footage.h>
#include <PlatformDisplay/VideoWindow.h>
#include <PlatformOs/Processes.h>
#include <TestScreen/Screen.h>

#include <QApplication>
#include <QDateTime>
#include <QDir>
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

// Signs in to a wall that plays one generated camera in each window.
void openWall(benchmark::UserCounters &counters, int columns)
{
    signIn();
    waitUntil("the end of the sign-in", [] { return *qv::GetCurUserId() && !QApplication::activeModalWidget(); });
    std::this_thread::sleep_for(3s); // the main window restores the saved windows, of which there are none yet
    inGui([=] {
        visibleWidget("Orvane")->setGeometry(qApp->primaryScreen()->geometry());
        saveFullWall(columns);
    });
    std::this_thread::sleep_for(3s); // the core stores the layout in the background
    QMetaObject::invokeMethod(qApp, [] { emit QvCore::Instance()->signalKickout(); });

    waitUntil("the sign-in window", [] { return visibleWidget("m_pBtnLogin"); });
    QElapsedTimer sinceSignIn;
    sinceSignIn.start();
    counters["stall at start, ms"] = longestStall("Start", [=] {
        signIn();
        waitUntil("playing windows", [=] { return playingWindows() == columns * columns; });
    });
    counters["all playing, s"] = sinceSignIn.elapsed() / 1000.0;
}

void measureWall(benchmark::State &state)
{
    openWall(state.counters, 8);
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

// How many seconds pass from the arrival of a frame until it is on the screen.
double playerDelay(const testbed::Screen &screen, int windows)
{
    double sum = 0;
    int count = 0;
    for (int index = 0; index < windows; ++index) {
        const PlayState state = VideoManager::Instance()->getVideoCtrlAdapter(index)->playState(VIDEO_MODE_LIVE);
        const auto session =
            qv::GetSessionManager()->FindSession((state.deviceId + "_w" + QString::number(index)).toStdString());
        const int shown = screen.frameNumber(state.windows.ownFamily);
        if (shown < 0 || !session)
            continue;
        const qint64 id = state.deviceId.midRef(3).toLongLong(); // see the testbed's CameraMedia
        const int newest = int((session->getDeviceTime() + id * 733 % footage::loopDuration) % footage::loopDuration *
                               footage::framesPerSecond / 1000);
        sum += double((newest - shown + footage::framesPerLoop) % footage::framesPerLoop) / footage::framesPerSecond;
        ++count;
    }
    return count ? sum / count : -1;
}

struct LargeVideo
{
    const char *clip;
    footage::Quality quality;
    int columns;
};
constexpr LargeVideo fullHd{"1080p25", footage::Quality::FullHd, 8}, ultraHd{"4K25", footage::Quality::UltraHd, 4};

// The wall itself has been measured before, so this looks only at the video.
void measureLargeVideo(benchmark::UserCounters &counters, const testbed::Screen &screen, const LargeVideo &video)
{
    openWall(counters, video.columns);
    std::this_thread::sleep_for(5s); // the players catch up with the live edge
    const int windows = video.columns * video.columns;
    const uint64_t framesBefore = display::shownFrameCount();
    const double processorBefore = processorSeconds();
    double delay = 0;
    for (int second = 0; second < measuredSeconds; ++second) {
        std::this_thread::sleep_for(1s);
        delay += playerDelay(screen, windows) / measuredSeconds;
    }
    counters["processor, s/s"] = (processorSeconds() - processorBefore) / measuredSeconds;
    counters["frames/s"] = double(display::shownFrameCount() - framesBefore) / measuredSeconds / windows;
    counters["arrival to screen, s"] = delay;
    counters["peak MB"] = peakMegabytes();
}

// A process can run the client only once, so each of these has its own. They must come before the one that runs it
// here.
void largeVideo(benchmark::State &state, const LargeVideo &video)
{
    footage::video(footage::Scene::Entrance, video.quality); // may have to be encoded
    for ([[maybe_unused]] auto _ : state) {
        int results[2];
        if (pipe(results) != 0)
            return state.SkipWithError("there is no pipe");
        std::fflush(nullptr);
        const pid_t client = fork();
        if (client == 0) {
            benchmark::UserCounters counters;
            {
                const QTemporaryDir home;
                QDir(home.path()).mkdir("config");
                QFile settings(home.filePath("config/player_config.json"));
                settings.open(QIODevice::WriteOnly);
                settings.write(R"({"AutoHDSD": 0})");
                settings.close();
                startService(home, video.columns * video.columns, {},
                             std::string(R"({"labels": [1], "attributes": {"1042": {"value": 1}}, "clip": ")") +
                                 video.clip + R"("})");
                const testbed::Screen screen;
                os::StartedProgram windowManager;
                windowManager.start({"openbox"});
                runClient([&] { measureLargeVideo(counters, screen, video); });
            }
            QByteArray text;
            for (const auto &[name, counter] : counters)
                text += QByteArray::fromStdString(name) + '=' + QByteArray::number(counter.value) + '\n';
            _exit(write(results[1], text.data(), text.size()) != text.size());
        }
        close(results[1]);
        QFile output;
        output.open(results[0], QIODevice::ReadOnly, QFile::AutoCloseHandle);
        for (const QByteArray &line : output.readAll().split('\n')) {
            if (const int at = line.indexOf('='); at > 0)
                state.counters[line.left(at).toStdString()] = line.mid(at + 1).toDouble();
        }
        int status = 0;
        if (client < 0 || waitpid(client, &status, 0) != client || status != 0)
            return state.SkipWithError("the client failed");
        state.SetIterationTime(state.counters["processor, s/s"]);
        state.counters.erase("processor, s/s");
    }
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
BENCHMARK_CAPTURE(largeVideo, , fullHd)
    ->Name("Wall/64 of 1080p25")
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(largeVideo, , ultraHd)
    ->Name("Wall/16 of 4K25")
    ->UseManualTime()
    ->Iterations(1)
    ->Unit(benchmark::kMillisecond);
BENCHMARK(ours)->Name("Wall/ours")->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
