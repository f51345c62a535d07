#pragma once

#include "records/RecordDownInfo.h"

#include <QObject>
#include <QPointer>
#include <QStringList>
#include <QTimer>

#include <atomic>
#include <functional>
#include <memory>

class CommandQueue;

// Runs one download of a cloud recording, and reports it by task name through the signals of QvCore. GUI thread only.
// No operation blocks: they return 0 once the command is queued, or -1 when the task has no downloader. Destroying a
// controller stops its download.
class AbstractRecordDownController : public QObject
{
    Q_OBJECT

public:
    explicit AbstractRecordDownController(QObject *parent = nullptr);

    virtual int TaskStart() = 0;
    virtual int TaskStop() = 0;
    virtual int TaskPause() = 0;
    virtual int TaskResume() = 0;
    virtual int TaskEnd() = 0; // stops, and deletes what has been downloaded so far

    const RecordDownInfo &info() const { return m_info; }

    // "<name>-<start>-<end>", which is also the name of the MP4 file.
    static QString taskNameOf(const QString &name, qint64 startTime, qint64 endTime);

    // All downloads are started and stopped on this one thread, so a command that is posted after a stop runs when
    // that download has closed its files. The queue lives as long as somebody holds it.
    static std::shared_ptr<CommandQueue> sharedQueue();

signals:
    void deferred(const QString &taskName); // it can't run now, so it has to be started again later

protected:
    // Passes the reports of a downloader's threads to its controller, which may be gone by then. Those of a run that
    // has been stopped are dropped, except for its completion.
    class Reporter
    {
    public:
        Reporter(AbstractRecordDownController *controller, const std::string &folder)
            : m_controller(controller), m_folder(QString::fromStdString(folder))
        {
        }

        void setRun(int run) { m_run = run; }
        void progress(int percent, int speed) const;
        void transcoding(int percent) const;
        void failed() const;    // call it before the task's files are deleted, or a full disk no longer looks full
        void postponed() const; // it can't run now, which is no failure
        void completed(const QStringList &files) const;

    private:
        void post(std::function<void(AbstractRecordDownController &)> report) const;

        const QPointer<AbstractRecordDownController> m_controller;
        const QString m_folder;
        std::atomic<int> m_run{0};
    };

    // Completes `info` and sends it to the download page.
    void announce(const RecordDownInfo &info, int status);

    // Whether the cloud may still get the end of a period: a camera with a slow clock records it minutes after this
    // computer's clock has passed it. One that is offline or asleep records nothing more. Asks the service, so it is
    // for the queue's thread.
    static bool isStillRecorded(const QString &deviceId, qint64 endTime);

    int beginRun();
    void endRun() { m_currentRun = 0; }
    bool isRunning() const { return m_currentRun != 0; }

    // Called every half second during a run, and before its completion is reported.
    virtual void reportProgress() {}
    virtual void onCompleted() {}

    const std::shared_ptr<CommandQueue> m_queue = sharedQueue();
    RecordDownInfo m_info;

private:
    QTimer m_progressTimer;
    int m_runCount = 0;
    int m_currentRun = 0;
};
