#pragma once

#include "video/adapters/PlaySession.h"
#include "video/controllers/AbstractPreviewController.h"
#include "video/controllers/PlayService.h"

#include <map>

// The live view of one window: refreshes the device and starts its player. A device that was played a while ago starts
// with what is known of it, and is refreshed meanwhile. After a failure the view tries again a few times, then once a
// minute, so that the wall comes back by itself after an outage.
class LiveSession : public PlaySession
{
public:
    LiveSession(int windowIndex, bool isOnWall, std::shared_ptr<ListenerList> listeners);

    // Holds the device without starting it.
    void attach(const QString &deviceId) { hold(deviceId); }

    // Refreshes a device ahead of its start, which then uses the result. A newer call replaces one that has not begun.
    void refresh(const QString &deviceId, bool skipQuery);

    void start(const QString &deviceId);
    void keepAlive();
    void close() override;

    // After several failures, or for a device that is offline or off, a view tries again only once a minute. This makes
    // it try at once.
    void startAgainAfterFailures();

    // At once, whatever the view does at the moment. Unlike start(), this keeps the sound and only interrupts a
    // recording.
    void startAgain();

    // The state changes at once, the result is reported to the listeners.
    void setTalk(bool start);

    void changePtz(PTZ_DIRECTION direction, bool pressed, bool isShortClick);

    // Ends talk and a PTZ move, for an operator who turns to another window.
    void endInteraction();

    void setVideoQuality(VIDEO_QUALITY quality);

private:
    void handlePlayerStatus(PLAY_STATUS_E status, int code) override;
    void restartPlayer() override;
    void aboutToClosePlayer() override { stopTalkAndPtz(); }
    void releaseControllers() override { m_controllers.clear(); }

    // Runs a command with the started controller, if there is one.
    void withController(std::function<void(AbstractPreviewController &)> command);
    AbstractPreviewController *controller() const { return static_cast<AbstractPreviewController *>(m_player); }

    LiveSource fetchSource(const QString &deviceId);

    // Ends a view that has begun with outdated knowledge, as its start would have done.
    void checkSource(const QString &deviceId);
    void fail(int code);
    void retryAfter(std::chrono::milliseconds delay, Command retry);
    void restartIfBack();
    bool changeTalkState(bool start);
    void switchTalk(bool start, bool isLate = false);
    void endTalk();
    void breakOffTalk(QvStatus reason); // tells the listeners why it ends

    // Looks every second whether the talk can go on, and ends it when the microphone has been unplugged or the camera
    // talks with another client.
    void watchTalk(int talkNumber);
    void endPtzMove();
    void stopTalkAndPtz();

    CommandQueue m_checkQueue{"video-details"};
    std::atomic<int> m_refreshNumber{0};
    std::atomic<int> m_qualityNumber{0};

    // Worker only.
    std::map<PlayerFamily, std::unique_ptr<AbstractPreviewController>> m_controllers;
    struct Refreshed
    {
        QString deviceId;
        LiveSource source;
        QElapsedTimer age;
    };
    std::optional<Refreshed> m_refreshed;
    QString m_doubtfulDevice; // what is known of it has not led to a picture
    int m_retryCount = 0;
    int m_retryNumber = 0;
    std::optional<int> m_retry; // the number of the retry that is scheduled
    bool m_isTalking = false;
    int m_talkNumber = 0;
    PTZ_DIRECTION m_ptzDirection = PTZ_NONE;
};
