/*
 * Passes the commands that do not depend on the mode to one JxWindowPlayer. Derived classes open
 * their streams on the same player, and override what needs more, as JxPlaybackController does
 * with stop().
 */
#pragma once

#include "video/controllers/JxWindowPlayer.h"

// What live view and playback of the second family do alike. `Interface` is the abstract controller of either.
template <typename Interface>
class JxPlayController : public Interface
{
public:
    void stop() override { m_player.close(); }
    void setVolume(int volume) override { m_player.setVolume(volume); }
    QvStatus startRecord(const QString &file) override { return toStatus(m_player.startRecord(file)); }
    QvStatus stopRecord() override { return toStatus(m_player.stopRecord()); }
    bool hasRecordingFailed() const override { return m_player.hasRecordingFailed(); }
    QvStatus screenShot(const QString &file) override { return toStatus(m_player.saveSnapshot(file)); }
    // The centre is not used; the player gets only the scale.
    void zoomPicture(float scale, QPoint) override { m_player.zoomTo(scale); }
    void dragPicture(QPoint from, QPoint to) override { m_player.player()->Drag(from.x(), from.y(), to.x(), to.y()); }

protected:
    // The player tells only success or failure, so every failure becomes the general error.
    static QvStatus toStatus(bool success) { return success ? 0 : PLAY_ERROR_GENERAL; }

    JxWindowPlayer m_player;
};
