/*
 * Plays cloud sections from a URL, and card recordings from a live address after telling the
 * camera where to start. play() chooses between them and sets the state that the other commands
 * rely on.
 */
#pragma once

#include "video/controllers/AbstractPlaybackController.h"
#include "video/controllers/JxPlayController.h"

// The playback of cameras of families 2 and 3. The player cannot seek, so every seek opens a new stream.
class JxPlaybackController : public JxPlayController<AbstractPlaybackController>
{
public:
    QvStatus play(const PlayTarget &target, VIEW_TIMELINE_TYPE_E source, const SPECIFIC_REGION &section,
                  qint64 from) override;
    void prepareNext(const SPECIFIC_REGION &section) override;
    void stop() override;

    bool pause() override;
    bool resume() override;
    bool setPlaybackSpeed(VIDEO_SPEED speed) override;
    qint64 currentTime() const override;

    QvStatus loadCardSections(const PlayTarget &target, qint64 start, qint64 end,
                              std::vector<SPECIFIC_REGION> &sections) override;
    std::function<bool()> keepAliveRequest() const override;

private:
    QvStatus playCard(qint64 from);
    QString cloudUrl(const SPECIFIC_REGION &section, qint64 from) const;

    PlayTarget m_target;
    bool m_usesCard = false;
    // The player's position is added to this to give the time.
    qint64 m_streamStart = 0;
    qint64 m_sectionEnd = 0;
    // Kept for resuming from the card, which opens a new stream.
    float m_speed = 1;
};
