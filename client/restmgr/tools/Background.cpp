#include "restmgr/tools/Background.h"

#include "cloudapi/transport/ReplyStatus.h"
#include "restmgr/RequestGuard.h"

#include <QCoreApplication>
#include <QEventLoop>
#include <QFutureWatcher>
#include <QTimer>
#include <QtConcurrentRun>

#include <algorithm>

namespace {

constexpr std::chrono::seconds shortestPause(10), longestPause(60);

QFuture<void> start(std::function<void()> task)
{
    return QtConcurrent::run([guard = RequestGuard(), task = std::move(task)] {
        if (guard.isWanted())
            task();
    });
}

void retryAfter(std::chrono::seconds pause, const RequestGuard &guard, std::function<bool()> task)
{
    runAfter(pause, guard, [pause, guard, task = std::move(task)] {
        runInBackground([pause, guard, task] {
            if (!task())
                retryAfter(std::min(2 * pause, longestPause), guard, task);
        });
    });
}

} // namespace

void runInBackground(std::function<void()> task)
{
    start(std::move(task));
}

void loadUntilDone(std::function<bool()> task)
{
    loadUntilDone(RequestGuard(), std::move(task));
}

void loadUntilDone(const RequestGuard &guard, std::function<bool()> task)
{
    runInBackground([guard, task = std::move(task)] {
        if (guard.isWanted() && !task())
            retryInBackground(guard, task);
    });
}

void retryInBackground(const RequestGuard &guard, std::function<bool()> task)
{
    retryAfter(shortestPause, guard, std::move(task));
}

bool isResponse(int status)
{
    // The clients in cloudapi add ServiceCode to the service's code. The others don't, and their network errors are
    // smaller than 500.
    const bool isFromCloudapi = status > iot::ServiceCode / 2;
    const int code = isFromCloudapi ? status - iot::ServiceCode : status;
    const bool isRefusal = isFromCloudapi ? code > 0 && status != iot::UnreadableReply : code >= 500;
    constexpr int failedService = 5; // as in 503
    return status == 0 || (isRefusal && code / 100 != failedService);
}

void runAfter(std::chrono::seconds pause, const RequestGuard &guard, std::function<void()> task)
{
    QMetaObject::invokeMethod(qApp, [pause, guard, task = std::move(task)] { // where a timer gets its events
        // A coarse timer may fire too early.
        QTimer::singleShot(pause, Qt::PreciseTimer, qApp, [guard, task] {
            if (guard.isWanted())
                task();
        });
    });
}

void waitForBackground(std::function<void()> task)
{
    QEventLoop loop;
    QFutureWatcher<void> watcher;
    QObject::connect(&watcher, &QFutureWatcherBase::finished, &loop, &QEventLoop::quit);
    watcher.setFuture(start(std::move(task)));
    loop.exec();
    watcher.waitForFinished(); // the loop also ends when the application quits
}
