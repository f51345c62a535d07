#pragma once

#include "video/controllers/AbstractPlaybackController.h"
#include "video/controllers/QvPlayController.h"

// Playback of the own device families, from the cloud or the memory card.
class QvPlaybackController : public QvPlayController<AbstractPlaybackController>
{
public:
    QvStatus play(const PlayTarget &target, VIEW_TIMELINE_TYPE_E source, const SPECIFIC_REGION &section,
                  qint64 from) override;
    bool pause() override;
    bool resume() override;
    bool setPlaybackSpeed(VIDEO_SPEED speed) override;
    qint64 currentTime() const override;
    QvStatus loadCardSections(const PlayTarget &target, qint64 start, qint64 end,
                              std::vector<SPECIFIC_REGION> &sections) override;

    bool startSave(const QString &file, qint64 start, qint64 end, SaveReports reports) override
    {
        return m_player.startSave(file, start, end, std::move(reports));
    }
    void stopSave() override { qv::StopPlayBackDownload(m_player.controller()); }

private:
    bool m_isPaused = false;
};
