// How long the operator waits for the sign-in window (at most three times as long as for a bare Qt window) and for the
// main window (at most a second), and what the signed-in client costs while idle (under 1% of a core).

#include "../ClientDriver.h"

#include <cloudapi/facade/TokenStore.h>

#include <TestScreen/Screen.h>

#include <QElapsedTimer>
#include <QProcess>

#include <benchmark/benchmark.h>
#include <xcb/xcb.h>

#include <optional>
#include <utility>

using namespace driver;

namespace {

constexpr int idleSeconds = 20;

void prepareDesktop()
{
    static const QTemporaryDir home;
    if (static bool isPrepared = false; std::exchange(isPrepared, true))
        return;
    startService(home, 40);
    static const testbed::Screen screen;
    qputenv("QT_QPA_PLATFORM", "xcb");
    qputenv("QT_XCB_GL_INTEGRATION", "none"); // the baseline gets the client's advantage too
}

// The middle of the screen, which is black while no window has painted it.
class ScreenCentre
{
public:
    ~ScreenCentre() { xcb_disconnect(m_connection); }

    void waitUntilPainted(bool painted) const
    {
        for (const QDeadlineTimer deadline(30s); isPainted() != painted; std::this_thread::sleep_for(1ms)) {
            if (deadline.hasExpired())
                qFatal("The screen has not changed.");
        }
    }

private:
    bool isPainted() const
    {
        const xcb_screen_t *screen = xcb_setup_roots_iterator(xcb_get_setup(m_connection)).data;
        const auto request = xcb_get_image(m_connection, XCB_IMAGE_FORMAT_Z_PIXMAP, screen->root,
                                           screen->width_in_pixels / 2, screen->height_in_pixels / 2, 1, 1, ~0u);
        const QScopedPointer<xcb_get_image_reply_t, QScopedPointerPodDeleter> image(
            xcb_get_image_reply(m_connection, request, nullptr));
        const uint8_t *pixel = image ? xcb_get_image_data(image.get()) : nullptr;
        return pixel && (pixel[0] || pixel[1] || pixel[2]);
    }

    xcb_connection_t *const m_connection = xcb_connect(nullptr, nullptr);
};

void firstWindow(benchmark::State &state, const char *program)
{
    prepareDesktop();
    const ScreenCentre centre;
    for ([[maybe_unused]] auto _ : state) {
        QProcess process;
        process.setStandardOutputFile(QProcess::nullDevice());
        QElapsedTimer sinceStart;
        sinceStart.start();
        process.start(program, QStringList());
        centre.waitUntilPainted(true);
        state.SetIterationTime(sinceStart.nsecsElapsed() / 1e9);
        process.kill();
        process.waitForFinished();
        centre.waitUntilPainted(false);
    }
}

// Measures from the click on the sign-in button, request included, to the end of the main window's first paint.
class SignInClock : public QObject
{
public:
    std::optional<double> seconds;

    void attach()
    {
        qApp->installEventFilter(this);
        connect(static_cast<QAbstractButton *>(visibleWidget("m_pBtnLogin")), &QAbstractButton::released, this,
                [this] { m_sinceClick.start(); });
    }

protected:
    bool eventFilter(QObject *watched, QEvent *event) override
    {
        if (event->type() == QEvent::Paint && watched->objectName() == "Orvane") {
            qApp->removeEventFilter(this);
            QMetaObject::invokeMethod(
                this, [this] { seconds = m_sinceClick.nsecsElapsed() / 1e9; }, Qt::QueuedConnection);
        }
        return false;
    }

private:
    QElapsedTimer m_sinceClick;
};

void measureSignIn(benchmark::State &state)
{
    SignInClock *clock = nullptr;
    waitUntil("the sign-in window", [] { return visibleWidget("m_pBtnLogin"); });
    inGui([&] {
        clock = new SignInClock;
        clock->setParent(qApp);
        clock->attach();
    });
    signIn();
    waitUntil("the main window to be painted", [&] { return clock->seconds.has_value(); });
    state.SetIterationTime(*clock->seconds);

    waitUntil("the end of the sign-in", [] { return *qv::GetCurUserId() && !QApplication::activeModalWidget(); });
    std::this_thread::sleep_for(10s); // pages and thumbnails load in the background
    const double before = processorSeconds();
    std::this_thread::sleep_for(idleSeconds * 1s);
    state.counters["idle, % of a core"] = 100 * (processorSeconds() - before) / idleSeconds;
}

void mainWindow(benchmark::State &state)
{
    prepareDesktop();
    for ([[maybe_unused]] auto _ : state)
        runClient([&] { measureSignIn(state); });
}

void timeOnce(benchmark::internal::Benchmark *benchmark)
{
    benchmark->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);
}

void takeMedian(benchmark::internal::Benchmark *benchmark)
{
    benchmark->Apply(timeOnce)->Repetitions(9)->DisplayAggregatesOnly();
}

} // namespace

BENCHMARK_CAPTURE(firstWindow, plain, BARE_WINDOW)->Name("Startup/plain")->Apply(takeMedian);
BENCHMARK_CAPTURE(firstWindow, ours, CLIENT)->Name("Startup/ours")->Apply(takeMedian);
BENCHMARK(mainWindow)->Name("Startup/mainWindow")->Apply(timeOnce);
