/*
 * Runs posted commands in order of their due time on one thread per queue. post sorts them into a
 * map under a mutex and starts the thread when needed; run takes them out through next and
 * executes them without the lock. The thread shares ownership of the queue's state, so it can
 * finish after the CommandQueue is gone. close hands the thread to a global list, from which
 * joinClosed collects it.
 */
#include "CommandQueue.h"

#include <PlatformOs/Threads.h>

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QThread>

#include <condition_variable>
#include <future>
#include <list>
#include <map>
#include <mutex>

using Clock = std::chrono::steady_clock;

namespace {

// The threads of closed queues, until they have finished.
struct ClosedThreads
{
    std::mutex mutex; // guards threads
    std::list<std::unique_ptr<QThread>> threads;

    void add(std::unique_ptr<QThread> thread)
    {
        const std::lock_guard lock(mutex);
        // Clears out finished threads so that the list does not grow. The wait makes sure that a
        // thread has fully ended before its QThread is deleted.
        threads.remove_if([](const auto &closed) { return closed->isFinished() && closed->wait(); });
        threads.push_back(std::move(thread));
    }

    // Takes the thread off the list so that the caller can wait for it without holding the mutex.
    std::unique_ptr<QThread> take()
    {
        const std::lock_guard lock(mutex);
        if (threads.empty())
            return nullptr;
        auto thread = std::move(threads.front());
        threads.pop_front();
        return thread;
    }
};

ClosedThreads &closedThreads()
{
    static auto *const threads = new ClosedThreads; // never destroyed, since a thread may still be running at exit
    return *threads;
}

} // namespace

struct CommandQueue::Shared
{
    const char *threadName = nullptr;

    std::mutex mutex; // guards the members below
    std::condition_variable changed;
    std::multimap<Clock::time_point, Command> commands; // by due time, then in order of posting
    std::unique_ptr<QThread> thread;
    bool closed = false;

    // Waits for the next command that is due. Empty when the queue is closed and has run out.
    Command next()
    {
        std::unique_lock lock(mutex);
        while (commands.empty() || commands.begin()->first > Clock::now()) {
            // The time is copied because the wait releases the mutex, and close may erase the
            // entry meanwhile.
            if (!commands.empty())
                changed.wait_until(lock, Clock::time_point(commands.begin()->first));
            else if (closed)
                return {};
            else
                changed.wait(lock);
        }
        return std::move(commands.extract(commands.begin()).mapped());
    }

    void run()
    {
        os::prepareThread(threadName);
        // An empty command ends the thread, so post must not be given one.
        while (const Command command = next()) {
            command();
            // No event loop runs between commands, so objects that a command passed to deleteLater
            // are deleted here.
            QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
        }
    }
};

CommandQueue::CommandQueue(const char *threadName) : m_shared(std::make_shared<Shared>())
{
    m_shared->threadName = threadName;
}

CommandQueue::~CommandQueue()
{
    close();
}

void CommandQueue::post(Command command, std::chrono::milliseconds delay)
{
    const std::lock_guard lock(m_shared->mutex);
    if (m_shared->closed)
        return;
    m_shared->commands.emplace(Clock::now() + delay, std::move(command));
    if (!m_shared->thread) {
        // The thread's copy of m_shared and the thread inside it keep each other alive until close
        // moves the thread out.
        m_shared->thread.reset(QThread::create([shared = m_shared] { shared->run(); }));
        m_shared->thread->start();
    }
    m_shared->changed.notify_one();
}

void CommandQueue::waitUntilIdle()
{
    // The future also becomes ready when a closed queue drops the command.
    auto reached = std::make_shared<std::promise<void>>();
    const std::future<void> future = reached->get_future();
    // The command gets the only reference. With another one kept here, a dropped command would not
    // end the wait.
    post([reached = std::move(reached)] { reached->set_value(); });
    future.wait();
}

void CommandQueue::close(Command last)
{
    std::unique_ptr<QThread> thread;
    {
        const std::lock_guard lock(m_shared->mutex);
        m_shared->closed = true;
        thread = std::move(m_shared->thread);
        if (!thread)
            return;
        auto &commands = m_shared->commands;
        const auto now = Clock::now();
        // At a time of 100 ms, commands due at 90 and 100 stay and one due at 300 goes. `last` is
        // then inserted at 100, behind its equals.
        commands.erase(commands.upper_bound(now), commands.end());
        if (last)
            commands.emplace(now, std::move(last));
        m_shared->changed.notify_one();
    }
    closedThreads().add(std::move(thread));
}

bool CommandQueue::joinClosed(std::chrono::milliseconds timeLimit)
{
    // One deadline for all threads: if the first takes 2 of 3 seconds, 1 is left for the others.
    const QDeadlineTimer deadline(timeLimit);
    while (auto thread = closedThreads().take()) {
        if (!thread->wait(deadline)) {
            // Back on the list, since deleting a running QThread would abort the program.
            closedThreads().add(std::move(thread));
            return false;
        }
    }
    return true;
}
