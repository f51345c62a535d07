#include "SlicedWork.h"

#include <QDeadlineTimer>
#include <QPointer>
#include <QTimer>

#include <deque>

namespace {

constexpr std::chrono::milliseconds sliceLength{4};

struct Task
{
    QPointer<QObject> owner;
    std::function<void()> run;
};

std::deque<Task> waitingTasks;

void runSlice();

void runSoon()
{
    // Not 0: that would be a posted event, and run before the input and the timers that are waiting.
    QTimer::singleShot(1, runSlice);
}

void runSlice()
{
    for (const QDeadlineTimer end(sliceLength, Qt::PreciseTimer); !waitingTasks.empty() && !end.hasExpired();) {
        const Task task = std::move(waitingTasks.front());
        waitingTasks.pop_front();
        if (task.owner)
            task.run();
    }
    if (!waitingTasks.empty())
        runSoon();
}

} // namespace

void runInSlice(QObject *owner, std::function<void()> task)
{
    if (waitingTasks.empty())
        runSoon();
    waitingTasks.push_back({owner, std::move(task)});
}
