/*
 * Gives each test a real VideoManager whose devices and players are fakes, and takes the part of
 * the window that starts previews. The fakes go in first, then the constructor sets short or long
 * delays and registers five devices, and SetUp creates the adapters. Tests start cameras with
 * play() and then wait with ASSERT_EVENTUALLY, since the status changes later. The manager and the
 * play environment are shared, so the destructor shuts them down for the next test.
 */
#pragma once

#include "core/tests/Printing.h"
#include "video/tests/FakePlayers.h"

#include <cloudapi/facade/TokenStore.h>
#include <core/QvCore.h>
#include <core/QvDataCore.h>
#include <globals/GlobalObj.h>
#include <video/VideoManager.h>
#include <video/adapters/VideoCtrlAdapter.h>

#include <QSignalSpy>
#include <QTest>

#include <gtest/gtest.h>

// Qt events are processed while it waits, for at most 20 seconds. A failed ASSERT_TRUE returns
// from the function around it, so this works only in functions that return void.
#define ASSERT_EVENTUALLY(...) ASSERT_TRUE(QTest::qWaitFor([&] { return bool(__VA_ARGS__); }, 20'000)) << #__VA_ARGS__

// A wall with fake players, and a stand-in for the main window's preview queue.
class WallTest : public testing::Test
{
protected:
    WallTest()
    {
        // Ordinary retries come at once, while an outage retry lies beyond the 20 seconds of a
        // wait. A test that needs it sooner shortens the delay itself.
        playEnvironment().retryDelay = std::chrono::milliseconds(10);
        playEnvironment().outageRetryDelay = std::chrono::minutes(1);
        playEnvironment().positionInterval = std::chrono::milliseconds(5);
        playEnvironment().longestCardPause = std::chrono::minutes(1);
        playEnvironment().uploadLimit = std::chrono::minutes(2);
        qv::SetCurUserId("7");
        GlobalObj::Instance()->InitTables();
        for (const char *id : {"a", "b", "c", "d", "e"})
            FakePlayers::addDevice(id);
        QObject::connect(&manager, &VideoManager::signalRetryPreview,
                         [this](const QString &id, int index) { play(id, index); });
    }

    void SetUp() override { manager.initAdapters(); }

    ~WallTest() override
    {
        // Held calls are let go first, so that the shutdown need not wait for one.
        players->hangAt({});
        manager.shutDown();
        releaseSharedObjects();
    }

    int play(const QString &id, int index = -1)
    {
        // With index -1 the manager chooses the window. If the result is -1 too, nothing is
        // started. Otherwise the window must know its device before the preview restarts.
        index = manager.attachDevice(id, index);
        if (index != -1) {
            manager.setWindowDevice(id, VIDEO_MODE_LIVE, index);
            manager.restartPreview(index);
        }
        return index;
    }

    VideoCtrlAdapter &window(int index) { return *manager.getVideoCtrlAdapter(index); }

    PLAY_STATUS_E status(int index, int mode = VIDEO_MODE_LIVE)
    {
        return window(index).playState(mode).controls.playStatus;
    }

    bool shows(int index, const QString &id)
    {
        // The status alone would not do: after a swap both windows may play, but with each other's
        // camera.
        return status(index) == PLAY_STATUS_PLAYING && window(index).getDeviceId(VIDEO_MODE_LIVE) == id;
    }

    // Takes the data core's queued records; each is named by its event id, or else by its type.
    QStringList takeRecords()
    {
        for (int index = 0; index < g_wallWindowCount; ++index)
            window(index).removeListener(nullptr); // waits for a status change that is being recorded
        QStringList names;
        for (QVariantMap record; QvDataCore::Instance()->PopContext(record);)
            names << record.value("eventId", record["type"]).toString();
        return names;
    }

    static QList<int> firstArguments(const QSignalSpy &spy)
    {
        QList<int> values;
        for (const QVariantList &arguments : spy)
            values << arguments[0].toInt();
        return values;
    }

    // Members are initialised in this order, so the fakes are installed before the manager is
    // first asked for.
    const std::shared_ptr<FakePlayers> players = FakePlayers::install();
    VideoManager &manager = *VideoManager::Instance();
};
