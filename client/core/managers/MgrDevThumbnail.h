#pragma once

#include <QObject>
#include <QThreadPool>

#include <atomic>

class RequestGuard;

// Fetches the preview images of devices into their registry records, three at a time, and announces each through
// QvDataCore::signalUpdateThumbnail. Any thread may request one.
class MgrDevThumbnail : public QObject
{
    Q_OBJECT

public:
    explicit MgrDevThumbnail(QObject *parent = nullptr);
    ~MgrDevThumbnail() override;

    // Returns at once. A failed request is repeated after a second, at most ten times for a device.
    void RequestThumbnail(QString deviceId);

    // Drops what is waiting, waits for the running requests and accepts no new ones.
    void stop();

private:
    void startTask(const QString &deviceId, const RequestGuard &guard);
    void runTask(const QString &deviceId, const RequestGuard &guard);

    QThreadPool m_pool;
    std::atomic<bool> m_isStopped{false};
};
