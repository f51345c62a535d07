#pragma once

#include "video/controllers/AbstractPlayController.h"

#include <Glimmet/IJxPlayer.h>

#include <condition_variable>
#include <memory>
#include <mutex>

// The second family's player of one window. It waits for the queued commands where the window needs their outcome, and
// translates the player's status codes. Called on the window's worker thread.
class JxWindowPlayer
{
public:
    // Ends the previous play first.
    QvStatus open(const PlayTarget &target, const QString &url, bool isPlayback);
    void close();

    // What follows in a recording, and its position in that.
    void setNext(const QString &url, qint64 position);

    // Null before the first play.
    IJxPlayer *player() const { return m_player.get(); }
    bool hasPicture() const;

    void setVolume(int volume);
    void setSpeed(float speed);
    void zoomTo(float scale);
    bool startRecord(const QString &file);
    bool stopRecord();
    bool hasRecordingFailed() const;
    bool saveSnapshot(const QString &file);

private:
    void identify(const PlayTarget &target, bool isPlayback);
    void onStatus(int code);

    // Runs a command that the player always answers. Returns that status, or 0 after a time-out.
    int awaitAnswer(const std::function<void()> &command);
    bool waitForQueuedCommands();

    mutable std::mutex m_mutex; // guards the next seven members against the player's threads
    std::function<void(PLAY_STATUS_E, int)> m_report;
    std::function<void()> m_reportNextSection;
    std::function<void()> m_reportSlowLine;
    int m_answer = 0;
    bool m_hasPicture = false;
    bool m_isRecordingStarting = false;
    bool m_hasRecordingFailed = false;
    std::condition_variable m_answered;

    int m_volume = 0;
    float m_speed = 1;
    std::unique_ptr<IJxPlayer> m_player; // last, as its threads use the members above
};
