/*
 * Connects the shared video wall to two signals of QvCore, so that a test can see a live view or a
 * playback start on fake players. The fakes are installed before the constructor body calls
 * initAdapters, and the destructor shuts the wall down.
 */
#pragma once

#include "core/QvCore.h"
#include "restmgr/BmsNetClient.h"
#include "video/ProxyCheckDownloadStatus.h"
#include "video/VideoManager.h"
#include "video/tests/FakePlayers.h"

// The wall, and what the main window does when a pop-up asks for the video of an alarm.
class AlarmWall
{
public:
    AlarmWall()
    {
        players->cloudSections = {{0, QDateTime::currentMSecsSinceEpoch(), 0, 0, {}, 0}};
        m_wall->initAdapters();
        const QvCore *const core = QvCore::Instance();
        QObject::connect(core, &QvCore::signalStartPreview, &m_receiver, [this](const QString &deviceId) {
            m_wall->setVideoMode(VIDEO_MODE_LIVE);
            m_wall->setWindowDevice(deviceId, VIDEO_MODE_LIVE, 0);
            m_wall->restartPreview(0);
        });
        QObject::connect(core, &QvCore::signalNeedShowPlayback, &m_receiver, [this](const QString &id, qint64 time) {
            // Made before the camera search, so that a request overtaken by a newer one during the
            // search does not start its playback.
            const RequestGuard guard(&m_receiver, m_wall->playbackRequests());
            if (BmsNetClient::searchBranchCameras(id, false) != 0 || !guard.isWanted() ||
                !ProxyCheckDownloadStatus::checkDownloadStatus())
                return;
            m_wall->setVideoMode(VIDEO_MODE_PLAYBACK);
            m_wall->startPlayback(id, QDateTime::fromMSecsSinceEpoch(time), true);
        });
    }
    ~AlarmWall() { m_wall->shutDown(); }

    const std::shared_ptr<FakePlayers> players = FakePlayers::install();

private:
    VideoManager *const m_wall = VideoManager::Instance();
    QObject m_receiver;
};
