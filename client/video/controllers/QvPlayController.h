/*
 * Carries out the commands common to live view and playback by calling the qv functions with the
 * controller of m_player. The base class is a template parameter, so one implementation overrides
 * the methods of either interface. Opening the player is left to the derived classes, which is why
 * m_player is protected; stop() closes it for both.
 */
#pragma once

#include "player/DeviceFacade.h"
#include "player/PlayerFacade.h"
#include "video/controllers/QvWindowPlayer.h"

// What live view and playback of the own family do alike. `Interface` is the abstract controller of either.
template <typename Interface>
class QvPlayController : public Interface
{
public:
    void stop() override { m_player.close(); }
    void setVolume(int volume) override { qv::SetVolume(m_player.controller(), volume); }

    QvStatus startRecord(const QString &file) override
    {
        return toStatus(qv::StartRecord(m_player.controller(), qUtf8Printable(file)));
    }

    QvStatus stopRecord() override { return toStatus(qv::StopRecord(m_player.controller())); }
    bool hasRecordingFailed() const override { return qv::HasRecordingFailed(m_player.controller()); }

    QvStatus screenShot(const QString &file) override
    {
        return toStatus(qv::GetPlayerOpenGLSnapshot(m_player.controller(), qUtf8Printable(file), nullptr));
    }

    void zoomPicture(float scale, QPoint centre) override
    {
        qv::UpdateFishEyeTouchPinch(m_player.controller(), scale, centre.x(), centre.y());
    }

    void dragPicture(QPoint from, QPoint to) override
    {
        constexpr unsigned dragEvent = 2;
        qv::UpdateFishEyeTouchEvent(m_player.controller(), dragEvent, from.x(), from.y(), to.x(), to.y());
    }

protected:
    // A QvStatus of 0 means success, so the player's true cannot be passed on as it is: it would
    // become 1.
    static QvStatus toStatus(bool success) { return success ? 0 : PLAY_ERROR_GENERAL; }

    QvWindowPlayer m_player;
};
