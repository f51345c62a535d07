// The time from asking for a live view to its first picture on the screen: relay lookup, TLS handshake, buffering and
// decoding. It should be below 500 ms, also for the first one after a sign-in.

#include "core/QvDataCore.h"
#include "player/PlayerFacade.h"
#include "player/PlayerModule.h"
#include "records/Qv_DEVICE_INFO.h"

#include <Brannock/CurlConnection.h>
#include <Pennock/TextField.h>
#include <PlatformDisplay/Libraries.h>
#include <TestScreen/Screen.h>
#include <Testbed/Relay.h>
#include <Testbed/Service.h>

#include <QCoreApplication>
#include <QElapsedTimer>
#include <QTemporaryDir>
#include <QThread>

#include <benchmark/benchmark.h>

namespace {

constexpr int limitMs = 10000;

void firstPicture(benchmark::State &state)
{
    static const QTemporaryDir folder;
    for (const char *variable : {"XDG_DATA_HOME", "DORVIK_WRITABLE_FOLDER"})
        qputenv(variable, folder.path().toUtf8());
    int argumentCount = 0;
    const QCoreApplication application(argumentCount, nullptr);
    testbed::Service service;
    testbed::Screen screen;
    InitializeCurl();
    QvDataCore::Instance()->InitializePlayerSDK(0, 0);

    // What the client does at its start and at the sign-in.
    display::loadLibraries();
    QvPlayerEnv user;
    user.virtualUserName = user.virtualUserId = "13800000001";
    user.virtualToken = service.openSession();
    qv::InitializePlayerEnv(user);
    service.relay().waitForFrames("", testbed::RelayFrame::Connect);

    Qv_DEVICE_INFO camera;
    setText(camera.deviceId, "WW24011101");
    setText(camera.detail.token, QByteArray::fromStdString(service.openSession()));
    for (auto _ : state) {
        const uintptr_t window = screen.createWindow(0, 0, 640, 360);
        QElapsedTimer elapsed;
        elapsed.start();
        ZdrPlayerUse *const player = qv::CreatePlayer(window, &camera, 0);
        qv::PreparePlayer(qv::GetPlayerController(player), &camera);
        while (screen.frameNumber(window) < 0 && !elapsed.hasExpired(limitMs))
            QThread::msleep(5);
        state.SetIterationTime(elapsed.elapsed() / 1000.0);
        if (!state.counters.count("first, ms"))
            state.counters["first, ms"] = double(elapsed.elapsed());
        const bool hasFailed = elapsed.hasExpired(limitMs);
        qv::DestroyPlayer(player, &camera);
        screen.destroy(window);
        if (hasFailed) {
            state.SkipWithError("no picture appeared");
            break;
        }
    }
    qv::UninitializePlayerSDK();
    UnInitializeCurl();
}

} // namespace

// A fixed count, so that the function runs once: a process can have only one service.
BENCHMARK(firstPicture)->UseManualTime()->Iterations(20)->Unit(benchmark::kMillisecond);
