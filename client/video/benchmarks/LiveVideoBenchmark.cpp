// How late live views are: on any line, after the client was held up, and with cameras whose clocks are not quite
// right. The pictures' delay is measured on the screen, against what the cameras see at that moment. Each row prints it
// every five seconds.
//
// The service can run in another network namespace, with any line in between. Both need the same LIVE_VIDEO_FOLDER:
//     LiveVideoBenchmarks --benchmark_filter=service        runs it until it is killed
//     LiveVideoBenchmarks --benchmark_filter=line
// With LIVE_VIDEO_MINUTES=60 there is a row that watches for so long how the delay grows.
// LIVE_VIDEO_CLIP may be 1080p25, 4K25 or, for standard quality, 360p15; LIVE_VIDEO_VIEWS is the number of views.

#include "core/QvDataCore.h"
#include "player/DeviceFacade.h"
#include "player/PlayerFacade.h"
#include "player/PlayerModule.h"
#include "records/Qv_DEVICE_INFO.h"

#include <Brannock/CurlConnection.h>
#include <Drosk/AudioRenderInterface.h>
#include <Pennock/TextField.h>
#include <PlatformDisplay/Libraries.h>
#include <PlatformDisplay/VideoWindow.h>
#include <TestScreen/Screen.h>
#include <Testbed/Service.h>

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <benchmark/benchmark.h>

#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cmath>
#include <csignal>
#include <deque>
#include <thread>

namespace {

using namespace std::chrono_literals;
using Clock = std::chrono::steady_clock;

// Measures live-view delay by comparing the frame numbers read from a test screen, and the beeps
// in the sound output, with the positions that the players report. Each measurement runs in a
// forked process, where Client starts the views and prints a row at a time. Unless
// LIVE_VIDEO_FOLDER is set, Client also forks a process that serves the cameras; the two meet
// through a token file in a common folder. The forks come before the application and the SDK
// start, and the views go before the SDK is shut down.
constexpr int cameraIds[] = {11201, 11202, 11203, 11205, 11101, 11102, 11103, 11104};

struct Cameras
{
    std::vector<double> clockSpeeds = {1}; // of the first camera, the second and so on, from the beginning again
    std::string clip = qEnvironmentVariable("LIVE_VIDEO_CLIP").toStdString();
    bool isHighQuality = true;
};

// An unset, unreadable or non-positive number gives four views. A larger one than there are ids is
// cut to eight, because each view takes its own entry of cameraIds.
int viewCount()
{
    const int chosen = qEnvironmentVariableIntValue("LIVE_VIDEO_VIEWS");
    return chosen > 0 ? std::min<int>(chosen, std::size(cameraIds)) : 4;
}

// Service and views both build the serial here, so that they mean the same camera: 11201 gives
// WW24011201.
std::string serialOf(int id)
{
    return "WW240" + std::to_string(id);
}

// Changes only the calling process, so a client with a shared service folder still keeps its own
// data in its temporary folder.
void useFolder(const QString &folder)
{
    for (const char *variable : {"HOME", "XDG_DATA_HOME", "DORVIK_WRITABLE_FOLDER"})
        qputenv(variable, folder.toUtf8());
}

// Leaves a token for the client in the folder. Ends with the process.
[[noreturn]] void serve(const QString &folder, const Cameras &cameras)
{
    useFolder(folder);
    testbed::Service service;
    for (size_t index = 0; index < std::size(cameraIds); ++index) {
        const int id = cameraIds[index];
        // The object stays open until changeCamera is called below, so that members can be
        // appended. With the speeds 1, 1.0001 and 0.9999 the fourth camera gets 1 again; six
        // decimals keep such small differences.
        QString patch =
            QString(R"({"clockSpeed": %1)").arg(cameras.clockSpeeds[index % cameras.clockSpeeds.size()], 0, 'f', 6);
        if (!cameras.clip.empty())
            patch += QString(R"(, "labels": [1], "clip": "%1")").arg(cameras.clip.c_str());
        if (cameras.isHighQuality && cameras.clip != "360p15")
            patch += R"(, "attributes": {"1042": {"value": 1}})";
        service.changeCamera(serialOf(id), (patch + '}').toStdString());
    }
    // Clients wait until a file named token can be opened, so it gets that name only when it has
    // been written and closed. Otherwise a client could read half a token.
    QFile token(folder + "/token.new");
    token.open(QIODevice::WriteOnly);
    token.write(service.openSession().c_str());
    token.close();
    token.rename(folder + "/token");
    for (;;)
        pause();
}

// Notes in the sound callback when a beep starts and how often the sound breaks off. The public
// members are atomic because the measuring code reads them while sound plays.
class BeepListener : public vosk::IAudioPlayCallback
{
public:
    int OnAudioPlayed(const std::uint8_t *data, int length) override
    {
        const auto *samples = reinterpret_cast<const std::int16_t *>(data);
        const auto isLoud = [](int sample) { return std::abs(sample) > 3000; };
        const bool isBlockSilent = std::all_of(samples, samples + length / 2, [](int sample) { return sample == 0; });
        // Counts changes from sound to silence, so a silence of ten blocks is one gap, and the
        // silence before the first sound is none. The exchange must stand on the left, or blocks
        // with sound would not be remembered.
        gaps += !std::exchange(m_isSilent, isBlockSilent) && isBlockSilent;
        const bool isBlockLoud = std::any_of(samples, samples + length / 2, isLoud);
        // Later blocks of the same beep must not move its time, hence the second of distance. The
        // block is taken as 80 ms of sound starting now: with 1280 bytes, a first loud sample at
        // 320 adds 40 ms.
        if (isBlockLoud && Clock::now() - lastBeep.load() > 1s)
            lastBeep =
                Clock::now() + 80ms * (std::find_if(samples, samples + length / 2, isLoud) - samples) * 2 / length;
        return 0;
    }
    int OnAudioOutputRelease() override { return 0; }

    std::atomic<int> gaps{0};
    // Before the first beep this is the clock's epoch, which drift() drops as too far from a key
    // frame.
    std::atomic<Clock::time_point> lastBeep{Clock::time_point()};

private:
    bool m_isSilent = true;
};

// One player with its tile on the test screen, four to a row: index 5 is at (480, 270). It must
// stay where it was built, since the player's callback holds its address.
struct View
{
    View(testbed::Screen &onScreen, int index, const QByteArray &token)
        : screen(onScreen)
        , id(cameraIds[index])
        , window(screen.createWindow(index % 4 * 480, index / 4 * 270, 480, 270))
    {
        setText(device.deviceId, QByteArray::fromStdString(serialOf(id)));
        setText(device.detail.token, token);
        setText(device.sessionTag, "w" + QByteArray::number(index));
        player = qv::CreatePlayer(window, &device, index);
        controller = qv::GetPlayerController(player);
        // Set before the player is prepared, so that the first frame cannot be missed. The
        // callback has no captures, so the view comes back through the last argument.
        qv::SetFirstFrameCallback(
            controller, [](int width, int, void *self) { static_cast<View *>(self)->width = width; }, this);
        qv::PreparePlayer(controller, &device);
    }
    ~View() { qv::DestroyPlayer(player, &device); }

    // How old the newest video is that has arrived, in seconds. The cameras' clocks are set wrong on purpose, see the
    // testbed's Clock.h; and its relay begins with a key frame that may be two seconds old, without catching up.
    double lineDelay() const
    {
        // Odd ids have clocks four minutes slow, even ones five minutes fast. A position 1500 ms
        // behind the camera's own time gives 1.5.
        const qint64 cameraTime = QDateTime::currentMSecsSinceEpoch() + (id % 2 ? -4 : 5) * 60000;
        return double(cameraTime - qv::GetCurrentPlaybackTime(controller)) / 1000;
    }

    // How much older the picture on the screen is.
    double playerDelay() const
    {
        const int shown = screen.frameNumber(window);
        const qint64 arrived = qv::GetCurrentPlaybackTime(controller);
        // The clip repeats, and each camera starts at another place in it, so the position is
        // shifted by the id before it is reduced to a frame of the loop.
        const int newest = int((arrived + id * 733) % footage::loopDuration * footage::framesPerSecond / 1000);
        // Takes the difference around the end of the loop. Newest 3 and shown two before the end
        // make 5 frames; newest 10 and shown 12 make -2. Up to five frames ahead count as
        // negative, anything further as late.
        const int frames = (newest - shown + footage::framesPerLoop + 5) % footage::framesPerLoop - 5;
        return shown < 0 ? -1 : double(frames) / footage::framesPerSecond;
    }

    testbed::Screen &screen;
    const int id;
    const uintptr_t window;
    Qv_DEVICE_INFO device;
    ZdrPlayerUse *player = nullptr;
    ZdrPlayerController *controller = nullptr;
    std::atomic<int> width{0};
};

class Client
{
public:
    // Returns when all players have been prepared, and waits without limit for the service's
    // token. With a shared folder nothing is forked and the cameras argument is not used.
    explicit Client(const Cameras &cameras)
    {
        const QString shared = qEnvironmentVariable("LIVE_VIDEO_FOLDER");
        const QString serviceFolder = shared.isEmpty() ? m_folder.path() : shared;
        if (shared.isEmpty()) {
            std::fflush(nullptr);
            // Forked before the application and the SDK exist, since a child gets only the calling
            // thread and would inherit their state half alive.
            m_service = fork();
            if (m_service == 0) {
                // The service never ends by itself. This ends it also when the client crashes or
                // leaves through _exit, where the destructor does not run.
                prctl(PR_SET_PDEATHSIG, SIGKILL);
                serve(serviceFolder, cameras);
            }
        }
        QFile file(serviceFolder + "/token");
        while (!file.open(QIODevice::ReadOnly))
            std::this_thread::sleep_for(100ms);
        m_token = file.readAll();
        useFolder(m_folder.path());
        qputenv("DORVIK_DEPLOYMENT", (serviceFolder + "/testbed/deployment.json").toUtf8());
        m_application.emplace(m_argumentCount, nullptr);
        screen.emplace();
        InitializeCurl();
        QvDataCore::Instance()->InitializePlayerSDK(0, 0);
        display::loadLibraries();
        QvPlayerEnv user;
        user.virtualUserName = user.virtualUserId = "13800000001";
        user.virtualToken = m_token.toStdString();
        qv::InitializePlayerEnv(user);
        for (int index = 0; index < viewCount(); ++index)
            views.emplace_back(*screen, index, m_token);
    }

    ~Client()
    {
        // The views destroy their players, which must happen while the SDK is still initialized.
        views.clear();
        qv::UninitializePlayerSDK();
        UnInitializeCurl();
        // Stays -1 when the service is shared, which is then left running. Waiting for an own
        // service makes sure that it is gone before m_folder removes its files.
        if (m_service > 0) {
            kill(m_service, SIGKILL);
            waitpid(m_service, nullptr, 0);
        }
    }

    // Prints the delays every five seconds.
    void watch(int seconds)
    {
        // watch(60) prints twelve rows. It takes somewhat longer than a minute, because the
        // samples add 65 ms per view to each row.
        for (int second = 5; second <= seconds; second += 5) {
            std::this_thread::sleep_for(5s);
            // The time since the client was constructed, including the wait for the service, not
            // the sum of the rows.
            std::printf("%4lld s: line", (long long)((Clock::now() - m_start) / 1s));
            for (const View &view : views)
                std::printf(" %.1f", view.lineDelay());
            std::printf(" s, player");
            for (const View &view : views) {
                double sum = 0;
                // Five samples spread over 65 ms, since a single one could fall just before or
                // just after a change of frame.
                for (int i = 0; i < 5; ++i, std::this_thread::sleep_for(13ms))
                    sum += view.playerDelay();
                std::printf(" %.2f", sum / 5);
            }
            const uint64_t shown = display::shownFrameCount();
            // The counter covers all views and never restarts, so the row shows the increase since
            // the last one per view: 500 new frames in four views are 125.0.
            std::printf(" s; %.1f frames, width %d\n",
                        double(shown - std::exchange(shownFrames, shown)) / double(views.size()),
                        views.front().width.load());
            std::fflush(stdout);
        }
    }

    std::optional<testbed::Screen> screen;
    std::deque<View> views;
    uint64_t shownFrames = 0;

private:
    const QTemporaryDir m_folder;
    pid_t m_service = -1;
    QByteArray m_token;
    // A member because QCoreApplication keeps a reference to it. It is declared before
    // m_application, so it outlives it.
    int m_argumentCount = 0;
    std::optional<QCoreApplication> m_application;
    const Clock::time_point m_start = Clock::now();
};

// A process can start the client only once.
template <typename Measure>
void inOwnProcess(benchmark::State &state, Measure measure)
{
    for ([[maybe_unused]] auto _ : state) {
        // Output still in the buffer would be copied into the child and printed twice.
        std::fflush(nullptr);
        const pid_t child = fork();
        if (child == 0) {
            measure();
            std::fflush(nullptr);
            // Leaves without the exit handlers and static destructors that belong to the parent,
            // and therefore needs the flush before it.
            _exit(0);
        }
        int status = 0;
        // The status is not 0 after a crash either, so a signal that ends the child also fails the
        // row.
        if (child < 0 || waitpid(child, &status, 0) != child || status != 0)
            state.SkipWithError("it failed");
    }
}

// What the line allows, and how long the other quality takes to appear.
void line(benchmark::State &state)
{
    inOwnProcess(state, [] {
        Client client({});
        client.watch(60);
        // All views are compared with the width of the first, which works because they show the
        // same clip in the same quality.
        const int width = client.views.front().width;
        const auto start = Clock::now();
        for (View &view : client.views) {
            if (!qv::setDeviceVideoClarity(&view.device, 0))
                std::printf("the quality of %d was not changed\n", view.id);
        }
        const auto isChanged = [&](const View &view) { return view.width != width; };
        // Without a change in every view it gives up after 90 s, and the printed time is then
        // about that long.
        while (!std::all_of(client.views.begin(), client.views.end(), isChanged) && Clock::now() < start + 90s)
            std::this_thread::sleep_for(20ms);
        std::printf("the other quality shows after %.1f s\n", double((Clock::now() - start) / 1ms) / 1000);
        client.watch(20);
    });
}

// For six seconds the client gets a twentieth of its processor time.
void holdUp(benchmark::State &state)
{
    inOwnProcess(state, [] {
        Client client({});
        client.watch(10);
        std::fflush(nullptr);
        // Taken before the fork, since the child would get its own id.
        const pid_t self = getpid();
        if (fork() == 0) {
            // Each round stops the client for 190 ms and lets it run for 10, so it gets 10 of 200
            // ms. The end is checked only after SIGCONT, so the client is never left stopped. The
            // service runs on meanwhile.
            for (const auto end = Clock::now() + 6s; Clock::now() < end; std::this_thread::sleep_for(10ms)) {
                kill(self, SIGSTOP);
                std::this_thread::sleep_for(190ms);
                kill(self, SIGCONT);
            }
            _exit(0);
        }
        // The service may be a child too, but it does not end by itself, so this waits for the
        // process that sent the signals.
        wait(nullptr);
        std::printf("held up for 6 s\n");
        client.watch(30);
    });
}

// Checks how the player copes with a camera whose clock runs at another speed, by the gaps in the
// sound and by the distance between each key frame on the screen and the beep near it.
void drift(benchmark::State &state, double clockSpeed)
{
    inOwnProcess(state, [=] {
        Cameras cameras;
        cameras.clockSpeeds = {clockSpeed};
        cameras.isHighQuality = false;
        Client client(cameras);
        client.watch(5);
        View &view = client.views.front();
        BeepListener listener;
        void *output = nullptr;
        qv::GetAudioOutputHandle(view.controller, &output);
        qv::SetVolume(view.controller, 100);
        static_cast<vosk::IVoskAudioRenderInterface *>(output)->RegisterPlayCallback(&listener);
        std::this_thread::sleep_for(5s);
        // Gaps from the first five seconds, while the sound settles, do not count.
        listener.gaps = 0;
        double worst = 0, sum = 0;
        int count = 0, previous = -1;
        Clock::time_point lastKeyFrame{};
        for (const auto end = Clock::now() + 120s; Clock::now() < end; std::this_thread::sleep_for(3ms)) {
            const int frame = client.screen->frameNumber(view.window);
            // A key frame is noticed as a step into another group: with 50 frames per group, 49 to
            // 50 is a step from 0 to 1. Without a readable number before or now, nothing is
            // noticed.
            if (frame >= 0 && previous >= 0 && frame / footage::framesPerGop != previous / footage::framesPerGop)
                lastKeyFrame = Clock::now();
            previous = frame;
            const Clock::time_point beep = listener.lastBeep;
            // Half a second passes before the comparison, so that a beep that comes after its
            // picture is found as well.
            if (lastKeyFrame == Clock::time_point() || Clock::now() - lastKeyFrame < 500ms)
                continue;
            const double distance = double((lastKeyFrame - beep) / 1ms);
            // Each key frame is used once, also when it is dropped below for having no beep within
            // 700 ms.
            lastKeyFrame = {};
            if (std::fabs(distance) > 700)
                continue;
            sum += distance;
            ++count;
            worst = std::max(worst, std::fabs(distance));
        }
        // The listener is destroyed before the client, so the output must not call it any more.
        static_cast<vosk::IVoskAudioRenderInterface *>(output)->RegisterPlayCallback(nullptr);
        std::printf("clock speed %.3f: %d gaps in the sound within 120 s; the picture is %.0f ms later than the sound, "
                    "at most %.0f ms apart\n",
                    clockSpeed, listener.gaps.load(), sum / std::max(count, 1), worst);
        client.watch(5);
    });
}

// Every minute, how late each view is: on average and at most within two seconds, and how much older the video arrives
// than in the beginning. All but the first three views play their sound.
void forLong(benchmark::State &state, int minutes)
{
    inOwnProcess(state, [=] {
        Cameras cameras;
        cameras.clip = "1080p25";
        cameras.clockSpeeds = {1, 1.0001, 0.9999};
        Client client(cameras);
        std::this_thread::sleep_for(10s);
        // The outputs keep pointers to the listeners, and a deque does not move its elements when
        // it grows at the end.
        std::deque<BeepListener> listeners;
        for (size_t index = 3; index < client.views.size(); ++index) {
            void *output = nullptr;
            qv::GetAudioOutputHandle(client.views[index].controller, &output);
            qv::SetVolume(client.views[index].controller, 100);
            if (output)
                static_cast<vosk::IVoskAudioRenderInterface *>(output)->RegisterPlayCallback(&listeners.emplace_back());
        }
        const auto start = Clock::now();
        std::vector<double> firstLine;
        for (const View &view : client.views)
            firstLine.push_back(view.lineDelay());
        for (int minute = 0; minute <= minutes; ++minute) {
            // Waits for a fixed time, so that the two seconds of sampling do not add up over the
            // rows. Minute 0 is measured at once, so 60 minutes give 61 rows.
            std::this_thread::sleep_until(start + minute * 1min);
            std::vector<double> sums(client.views.size()), worst(client.views.size());
            constexpr int samples = 50;
            for (int i = 0; i < samples; ++i, std::this_thread::sleep_for(40ms)) {
                for (size_t index = 0; index < sums.size(); ++index) {
                    const double delay = client.views[index].playerDelay();
                    sums[index] += delay;
                    worst[index] = std::max(worst[index], delay);
                }
            }
            const double elapsed = std::chrono::duration<double>(Clock::now() - start).count();
            std::printf("%3d min:", minute);
            for (size_t index = 0; index < sums.size(); ++index) {
                // A fast clock puts later times on the video, which makes the line look quicker.
                // At 1.0001 that is 0.36 s after an hour, which is added back.
                const double gained = elapsed * (cameras.clockSpeeds[index % 3] - 1);
                std::printf("  %.2f (%.2f) %+.2f", sums[index] / samples, worst[index],
                            client.views[index].lineDelay() - firstLine[index] + gained);
            }
            const uint64_t shown = display::shownFrameCount();
            std::printf(" s; %.0f frames; gaps in the sound",
                        double(shown - std::exchange(client.shownFrames, shown)) / double(client.views.size()));
            for (const BeepListener &listener : listeners)
                std::printf(" %d", listener.gaps.load());
            std::printf("\n");
            std::fflush(stdout);
        }
        _exit(0); // the listeners are in use
    });
}

// Runs in the benchmark's own process and never returns from the first round.
void service(benchmark::State &state)
{
    for ([[maybe_unused]] auto _ : state)
        serve(qEnvironmentVariable("LIVE_VIDEO_FOLDER"), {});
}

const int registration = [] {
    const auto add = [](const char *name, auto function) {
        // One iteration, since a run takes minutes and prints its own results; the library would
        // otherwise choose the number.
        benchmark::RegisterBenchmark(name, function)->Iterations(1)->Unit(benchmark::kSecond);
    };
    // Registered before the others and without an end, so a filter is needed to get past it.
    if (getenv("LIVE_VIDEO_FOLDER"))
        add("LiveVideo/service", service);
    if (const int minutes = qEnvironmentVariableIntValue("LIVE_VIDEO_MINUTES"))
        add("LiveVideo/for long", [=](benchmark::State &state) { forLong(state, minutes); });
    add("LiveVideo/line", line);
    add("LiveVideo/hold-up", holdUp);
    // One percent is 1.2 s over the 120 s that drift() measures.
    for (const double speed : {1.01, 0.99})
        add(speed > 1 ? "LiveVideo/fast clock" : "LiveVideo/slow clock",
            [=](benchmark::State &state) { drift(state, speed); });
    return 0;
}();

} // namespace
