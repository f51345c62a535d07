#include "restmgr/tools/Background.h"

#include "restmgr/RequestGuard.h"

#include <QEventLoop>
#include <QFutureWatcher>
#include <QtConcurrentRun>

namespace {

QFuture<void> start(std::function<void()> task)
{
    return QtConcurrent::run([guard = RequestGuard(), task = std::move(task)] {
        if (guard.isWanted())
            task();
    });
}

} // namespace

void runInBackground(std::function<void()> task)
{
    start(std::move(task));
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
