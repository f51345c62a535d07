/*
 * Carries tasks from other threads to the GUI thread. Each task is queued in the inbox together
 * with one posted event, and each event runs one task. becomeGuiThread() has to come first, as the
 * inbox belongs to the thread that creates it.
 */
#include "support/Gui.h"

#include <QCoreApplication>
#include <QEvent>
#include <QThread>

#include <gtest/gtest.h>

#include <climits>
#include <cstdlib>
#include <iostream>
#include <mutex>
#include <queue>

namespace tour {

namespace {

// Lives on the GUI thread and runs there what others hand to it.
class Inbox : public QObject
{
public:
    void add(std::function<void()> task)
    {
        {
            const std::lock_guard lock(m_mutex);
            m_tasks.push(std::move(task));
        }
        // Posted after the push, so the queue has a task for each event. The lowest priority lets
        // other posted events go first.
        QCoreApplication::postEvent(this, new QEvent(QEvent::User), INT_MIN);
    }

protected:
    void customEvent(QEvent *) override
    {
        std::unique_lock lock(m_mutex);
        const auto task = std::move(m_tasks.front());
        m_tasks.pop();
        // The task may open a dialog whose event loop runs the next task from here, which would
        // block on a held lock.
        lock.unlock();
        task();
    }

private:
    std::mutex m_mutex; // guards m_tasks
    std::queue<std::function<void()>> m_tasks;
};

Inbox *inbox = nullptr;

} // namespace

void becomeGuiThread()
{
    inbox = new Inbox; // outlives the application object
}

void postToGui(std::function<void()> task)
{
    // Queuing would make inGui() wait for its own thread.
    if (QThread::currentThread() == inbox->thread())
        task();
    else
        inbox->add(std::move(task));
}

void giveUpOnGui()
{
    ADD_FAILURE() << "The program hangs: its windows have not reacted for " << (2 * timeout).count() << " seconds.";
    std::cout.flush();
    // Skips destructors and exit handlers, which might wait for the hung thread; hence the flush
    // before.
    std::_Exit(EXIT_FAILURE);
}

} // namespace tour
