// The real client with 64 live windows, and the testbed in another process, against decoding the same clips with
// libavcodec alone. The reported time is the processor time of this process for one second of the wall.
// With POLLING_SWITCHES=200 in the environment, a polling plan follows, which prints what the process holds as it goes.

#include "../ClientDriver.h"

#include <cloudapi/facade/TokenStore.h>
#include <core/QvCore.h>
#include <restmgr/BmsNetClient.h>
#include <video/VideoManager.h>
#include <video/VideoPollManager.h>
#include <video/adapters/VideoCtrlAdapter.h>
#include <video/layouts/ScreenSplitMgr.h>

#include <Footage/BareDecoding.h>
#include <Footage/Footage.h>
#include <Pennock/Pennock.h>
#include <Pennock/TextField.h>
#include <PlatformDisplay/VideoWindow.h>
#include <PlatformOs/Folders.h>
#include <TestScreen/Screen.h>

#include <QApplication>
#include <QElapsedTimer>
#include <QJsonArray>
#include <QScreen>
#include <QTemporaryDir>
#include <QTimer>

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <filesystem>
#include <thread>

using namespace driver;

namespace {

constexpr int windowCount = 64;
constexpr int measuredSeconds = 20;

double processStatus(const std::string &field)
{
    std::string status;
    os::readFile("/proc/self/status", status);
    return std::stod(status.substr(status.find(field + ':') + field.size() + 1));
}

double peakMegabytes()
{
    return processStatus("VmHWM") / 1024;
}

// Saves an 8 x 8 layout with a generated camera in each window, which the next sign-in restores.
void saveFullWall()
{
    ScreenSplitMgr *const layouts = VideoManager::GetInstance()->getScreenSplitMgr();
    ScreenLayout layout = ScreenLayout::grid(8, 8);
    layout.mode = 201;
    layout.name = "All";
    layouts->ReloadCustomLayouts({});
    layouts->saveCustomLayout(layout);
    layouts->chooseSplitMode(201);

    QJsonObject cameras;
    BmsNetClient::fetchCamerasBySerials({}, {}, cameras);
    const QJsonArray list = cameras["resultList"].toArray();
    for (int index = 0; index < windowCount; ++index) {
        const QJsonObject camera = list[list.size() - windowCount + index].toObject();
        StruPlayDeviceInfo window;
        window.windowIndex = index;
        window.splitMode = window.currentSplitMode = 201;
        setText(window.deviceId, camera["mac"].toString().toUtf8());
        setText(window.brandId, camera["branchId"].toString().toUtf8());
        setText(window.userId, qv::GetCurUserId());
        Pennock::GetInstance()->InsertPlayDeviceInfo(window);
    }
}

int playingWindows()
{
    int count = 0;
    for (int index = 0; index < windowCount; ++index) {
        PlayControlState state;
        VideoManager::GetInstance()->getVideoCtrlAdapter(index)->getPlayControlState(0, state);
        count += state.playStatus == PLAY_STATUS_PLAYING;
    }
    return count;
}

// The longest time for which the GUI thread does not come to its timers while `action` runs, in milliseconds.
template <typename Action>
double longestStall(Action action)
{
    std::unique_ptr<QTimer> timer;
    QElapsedTimer sinceTick;
    qint64 longest = 0;
    inGui([&] {
        timer = std::make_unique<QTimer>();
        timer->callOnTimeout([&] { longest = std::max(longest, sinceTick.restart()); });
        timer->start(5ms);
        sinceTick.start();
    });
    action();
    inGui([&] { timer.reset(); });
    return double(longest);
}

void poll(const QVector<QString> &deviceIds, int switchCount)
{
    VideoPollManager *const polling = VideoPollManager::GetInstance();
    QObject receiver;
    std::atomic<int> finishedSwitches = 0;
    QObject::connect(
        polling, &VideoPollManager::signalUpdatePollState, &receiver,
        [&](bool hasFinished) { finishedSwitches += hasFinished; }, Qt::DirectConnection);
    inGui([&] { polling->startDevicePoll(deviceIds, 3600, "benchmark"); });
    for (int done = 1; done <= switchCount; ++done) {
        waitUntil("the end of a switch", [&] { return finishedSwitches >= done; });
        if (done % 20 == 0) {
            const struct mallinfo2 heap = mallinfo2();
            const auto descriptors = std::filesystem::directory_iterator("/proc/self/fd");
            std::printf("switch %d: %d playing, %.0f MB resident, %zu MB of heap, %.0f threads, %td descriptors\n",
                        done, playingWindows(), processStatus("VmRSS") / 1024, (heap.uordblks + heap.hblkhd) >> 20,
                        processStatus("Threads"), std::distance(descriptors, {}));
            std::fflush(stdout);
        }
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
    QMetaObject::invokeMethod(qApp, [] { emit QvCore::GetInstance()->signalKickout(); });

    waitUntil("the sign-in window", [] { return visibleWidget("m_pBtnLogin"); });
    QElapsedTimer sinceSignIn;
    sinceSignIn.start();
    signIn();
    state.counters["stall at start, ms"] =
        longestStall([] { waitUntil("64 playing windows", [] { return playingWindows() == windowCount; }); });
    state.counters["all playing, s"] = sinceSignIn.elapsed() / 1000.0;

    std::this_thread::sleep_for(3s); // the players catch up with the live edge
    const uint64_t framesBefore = display::shownFrameCount();
    const double processorBefore = processorSeconds();
    state.counters["stall, ms"] = longestStall([] { std::this_thread::sleep_for(measuredSeconds * 1s); });
    state.SetIterationTime((processorSeconds() - processorBefore) / measuredSeconds);
    state.counters["shown, %"] = 100.0 * double(display::shownFrameCount() - framesBefore) /
                                 (windowCount * measuredSeconds * footage::framesPerSecond);
    state.counters["peak MB"] = peakMegabytes();

    QVector<QString> deviceIds;
    for (int index = 0; index < windowCount; ++index)
        deviceIds.append(VideoManager::GetInstance()->getVideoCtrlAdapter(index)->playState(VIDEO_MODE_LIVE).deviceId);
    state.counters["stall at stop, ms"] = longestStall([] {
        inGui([] { VideoManager::GetInstance()->stopAllPreview(); });
        std::this_thread::sleep_for(3s);
    });
    if (const int switchCount = qEnvironmentVariableIntValue("POLLING_SWITCHES"))
        poll(deviceIds, switchCount);
}

void ours(benchmark::State &state)
{
    static const QTemporaryDir home;
    startService(home, windowCount);
    static const testbed::Screen screen;
    for ([[maybe_unused]] auto _ : state)
        runClient([&] { measureWall(state); });
}

void plain(benchmark::State &state)
{
    for ([[maybe_unused]] auto _ : state) {
        const double before = processorSeconds();
        footage::decodeInRealTime(windowCount, measuredSeconds);
        state.SetIterationTime((processorSeconds() - before) / measuredSeconds);
    }
    state.counters["peak MB"] = peakMegabytes();
}

} // namespace

BENCHMARK(plain)->Name("Wall/plain")->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(ours)->Name("Wall/ours")->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
