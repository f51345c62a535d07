#pragma once

#include "core/QvCore.h"
#include "restmgr/BmsNetClient.h"
#include "video/VideoManager.h"
#include "video/tests/FakePlayers.h"

// The wall, and what the main window does when a pop-up asks for the video of an alarm.
class AlarmWall
{
public:
    AlarmWall()
    {
        m_wall->initAdapters();
        const QvCore *const core = QvCore::Instance();
        QObject::connect(core, &QvCore::signalStartPreview, &m_receiver, [this](const QString &deviceId) {
            m_wall->setVideoMode(VIDEO_MODE_LIVE);
            m_wall->setWindowDevice(deviceId, VIDEO_MODE_LIVE, 0);
        });
        QObject::connect(core, &QvCore::signalNeedShowPlayback, &m_receiver, [this](const QString &id, qint64 time) {
            if (BmsNetClient::searchBranchCameras(id, false) != 0)
                return;
            m_wall->setVideoMode(VIDEO_MODE_PLAYBACK);
            m_wall->startPlayback(id, QDateTime::fromMSecsSinceEpoch(time), true);
        });
    }
    ~AlarmWall() { m_wall->shutDown(); }

private:
    const std::shared_ptr<FakePlayers> m_players = FakePlayers::install();
    VideoManager *const m_wall = VideoManager::Instance();
    QObject m_receiver;
};
