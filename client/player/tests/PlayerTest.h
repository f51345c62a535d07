/*
 * Runs a player of the facade in a window of a test screen and gives tests blocking checks on it.
 * The player's status callback appends to a list under a mutex; the waiting methods poll that
 * list, or the frame number of the window, until a condition holds or 30 seconds have passed. The
 * fixture adds the player's settings file and the arithmetic that ties a time to a recorded frame.
 */
#pragma once

#include "player/DeviceFacade.h"
#include "player/PlayerFacade.h"
#include "streams/tests/CameraTest.h"

#include <Ossory/OssoryCallback.h>
#include <PlatformOs/Folders.h>
#include <TestScreen/Screen.h>

#include <QDir>
#include <QElapsedTimer>

// A player of the facade in a window of a test screen. It collects its reports.
class TestPlayer
{
public:
    struct Report
    {
        int state, status, code;
    };

    // Members are initialised in the order of their declaration, so device and window must stay
    // ahead of player, whose creation uses both. The callback keeps a raw pointer to this object
    // until the player is destroyed.
    TestPlayer(testbed::Screen &screen, const Qv_DEVICE_INFO &record, QRect place = {0, 0, 640, 360})
        : device(record)
        , window(screen.createWindow(place.x(), place.y(), place.width(), place.height()))
        , player(qv::CreatePlayer(window, &device, 0))
        , controller(qv::GetPlayerController(player))
        , m_screen(screen)
    {
        qv::SetPlayerStatusCallback(
            controller,
            [](int state, int status, int code, void *user) {
                auto *self = static_cast<TestPlayer *>(user);
                if (state == ZDR_STATE_STOPPED && status != vosk::PLAYER_STATUS_STOPPED)
                    return; // a retry is opening its source; the state changes only once that is ready
                const std::lock_guard lock(self->m_mutex);
                self->m_reports.push_back({state, status, code});
            },
            this);
    }

    ~TestPlayer() { destroy(); }

    // Leaves null in player, so that the destructor does not pass the old pointer a second time
    // after an explicit destroy().
    void destroy() { qv::DestroyPlayer(std::exchange(player, nullptr), &device); }
    qint64 millisecondsToDestroy()
    {
        QElapsedTimer elapsed;
        elapsed.start();
        destroy();
        return elapsed.elapsed();
    }

    void playLive() { EXPECT_TRUE(qv::PreparePlayer(controller, &device)); }
    int frame() const { return m_screen.frameNumber(window); }

    std::vector<Report> reports(int state) const
    {
        const std::lock_guard lock(m_mutex);
        std::vector<Report> found;
        std::copy_if(m_reports.begin(), m_reports.end(), std::back_inserter(found),
                     [&](const Report &report) { return report.state == state; });
        return found;
    }

    testing::AssertionResult reaches(int state, std::size_t times = 1) const
    {
        // The wait is over, and reports() has released the mutex, before check() locks it; one
        // thread must not lock a std::mutex twice.
        return check(QTest::qWaitFor([&] { return reports(state).size() >= times; }, 30000));
    }

    // Whether several different frames appear on the screen.
    testing::AssertionResult showsMovingPicture() const
    {
        // -1 is in the set from the start, so a size above 4 takes four other frame numbers.
        QSet<int> frames{-1};
        return check(QTest::qWaitFor([&] { return (frames << frame()).size() > 4; }, 30000));
    }

    const Qv_DEVICE_INFO device;
    const uintptr_t window;
    ZdrPlayerUse *player;
    ZdrPlayerController *const controller;

private:
    testing::AssertionResult check(bool success) const
    {
        testing::AssertionResult result(success);
        result << "reports (state/status/code):";
        const std::lock_guard lock(m_mutex);
        for (const Report &report : m_reports)
            result << ' ' << report.state << '/' << report.status << '/' << report.code;
        return result;
    }

    testbed::Screen &m_screen;
    mutable std::mutex m_mutex; // guards m_reports
    std::vector<Report> m_reports;
};

class PlayerTest : public CameraTest
{
protected:
    // Before the first player is made.
    static void setPlayTimeout(int seconds) { setPlayerSetting("PlayerPlayTimeout", seconds); }
    // Opening with WriteOnly empties the file: just the setting of the last call remains, for
    // example {"PlayerPlayTimeout": 2}.
    static void setPlayerSetting(const QByteArray &name, int value)
    {
        const QString folder = QString::fromStdString(os::writableFolder()) + "/config";
        QDir().mkpath(folder);
        QFile file(folder + "/player_config.json");
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
        file.write("{\"" + name + "\": " + QByteArray::number(value) + '}');
    }

    // The frame that the first camera recorded at a time: each camera's loop has its own phase.
    static int frameAt(qint64 time)
    {
        // Turns milliseconds into the loop into a frame index: at 25 frames per second, 2000 ms
        // would give frame 50.
        return int((time + phase) % footage::loopDuration * footage::framesPerSecond / 1000);
    }

    static qint64 keyFrameBefore(qint64 time)
    {
        // Subtracts how far the time lies within its group of pictures. A time exactly on a key
        // frame comes back unchanged.
        return time - (time + phase) % (footage::framesPerGop * 1000 / footage::framesPerSecond);
    }

    static constexpr qint64 phase = 11101 * 733 % footage::loopDuration;
    testbed::Screen screen;
};
