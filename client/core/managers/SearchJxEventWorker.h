#pragma once

#include "globals/VideoTypes.h"

#include <QObject>

#include <atomic>
#include <vector>

// Collects the alarm events of a second-family device for the playback timeline. Its owner moves it to a worker thread.
// Times are milliseconds since the epoch.
class SearchJxEventWorker : public QObject
{
    Q_OBJECT

public:
    explicit SearchJxEventWorker(QObject *parent = nullptr);

    // Appends the period's events to `regions`, page by page; a failed request ends the search with what it has.
    // Without `force` it goes on only while the period lies within the slot's latest search. With it any thread may
    // call.
    void searchJxEventList(QString deviceId, qint64 startTime, qint64 endTime, QString alarmTypes,
                           std::vector<SPECIFIC_REGION> *regions, bool force);

    // No result is announced from now on. Any thread may call.
    void stopNotifying() { m_notifies = false; }

signals:
    void signalSearchJxEventListFinish(std::vector<SPECIFIC_REGION> vtEventList);

public slots:
    // A later call can start while this one waits for a response; then only the later result is announced.
    void onSearchJxEventListBegin(QString deviceId, qlonglong startTime, qlonglong endTime);

private:
    QString m_deviceId;
    qint64 m_startTime = 0;
    qint64 m_endTime = 0;
    std::atomic<bool> m_notifies{true};
};
