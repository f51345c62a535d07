#pragma once

#include "globals/VideoTypes.h"
#include "restmgr/RequestGuard.h"

#include <Tervain/Singleton.h>

#include <QObject>
#include <QTimer>
#include <QVector>

#include <atomic>

// Cycles the devices of a polling plan through the video wall, a page at a time. Used on the GUI thread; isPolling and
// isPaused may be called on any.
class VideoPollManager : public QObject, public Base::CSingleton<VideoPollManager>
{
    Q_OBJECT

public:
    VideoPollManager();

    bool isPolling() const { return m_state != Stopped; }
    bool isPaused() const { return m_state == Paused; }
    QString getPollingId() const { return m_pollingId; }

    void startDevicePoll(const QVector<QString> &deviceIds, int intervalSeconds, const QString &pollId);

    // For who has started a plan with the first cameras and learns more about it. What plays goes on if it still
    // belongs to the plan. Check the guard before: it ends with the plan.
    void changePlan(const QVector<QString> &deviceIds, const QString &pollId);
    void setInterval(int seconds);
    RequestGuard planGuard() const { return m_plan; }

    void pausePoll();
    void resumePoll();
    void stopPoll();

public slots:
    void showPreviousPage();
    void showNextPage();
    void onUpdatePollInterval(POLL_TIME_E interval);

signals:
    void signalUpadtePollTimeInterval(int seconds);

    // False when a switch of devices begins, true when it ends.
    void signalUpdatePollState(bool enable);

    // The plan fits on one page, so there is nothing to page through or to pause.
    void signalFibiddenPoll();

private:
    enum State { Running = 0, Paused = 1, Stopped = 2 };

    void showPage(int firstDevice);
    void fillPage();
    void checkSwitch();
    void finishSwitch();
    void onLayoutChange();
    bool isSwitching() const { return m_switchLimit.isActive(); }
    bool showsAllDevices() const;

    std::atomic<State> m_state{Stopped};
    RequestSeries m_plans;
    RequestGuard m_plan;
    QString m_pollingId;
    QVector<QString> m_deviceIds;
    int m_formerLayout = 0; // the user's, which comes back after the plan
    int m_planLayout = 0;
    int m_firstShown = 0;
    int m_shownCount = 0;
    QTimer m_pageTimer{this};
    QTimer m_switchLimit{this};
};
