/*
 * Hands tasks from any number of callers to the thread that pops them, in order and under one
 * mutex. Push removes waiting starts and stops that the new task makes pointless, then wakes the
 * consumer. The atomic stop flag rises in Push and falls when Pop hands out a start, so a running
 * task can poll it without the lock.
 */
#include "TaskQueueManager.h"

#include <algorithm>

namespace {

constexpr size_t maxWaitingTasks = 100;

} // namespace

bool TaskQueueManager::Push(TaskContext task)
{
    const std::lock_guard lock(m_mutex);
    // A stop skips the limit, so the queue may exceed 100. A restart is refused while a start or
    // stop waits, which will decide the playback anyway.
    if (task.type == TaskType::Stop)
        m_stopRequest = true;
    else if (m_tasks.size() >= maxWaitingTasks || (task.type == TaskType::Restart && HasStartOrStop()))
        return false;
    m_tasks.push_back(std::move(task));
    Optimize();
    m_changed.notify_one();
    return true;
}

// A new stop replaces every waiting start and stop; a new start, the waiting start.
void TaskQueueManager::Optimize()
{
    const TaskType newest = m_tasks.back().type;
    if (newest != TaskType::Start && newest != TaskType::Stop)
        return;
    // A waiting stop survives a new start and runs before it: Stop, Start, Pause and a new Start
    // become Stop, Pause, Start.
    const auto isOvertaken = [&](const TaskContext &task) {
        if (task.type != TaskType::Start && task.type != TaskType::Restart && task.type != newest)
            return false;
        m_log.WriteLog("丢弃优化掉的任务：%d", int(task.type));
        return true;
    };
    // The range ends before the last task, which would otherwise match its own type and be
    // removed.
    m_tasks.erase(std::remove_if(m_tasks.begin(), m_tasks.end() - 1, isOvertaken), m_tasks.end() - 1);
}

bool TaskQueueManager::HasStartOrStop() const
{
    return std::any_of(m_tasks.begin(), m_tasks.end(), [](const TaskContext &task) {
        return task.type == TaskType::Start || task.type == TaskType::Stop;
    });
}

std::optional<TaskContext> TaskQueueManager::Pop()
{
    std::unique_lock lock(m_mutex);
    m_changed.wait(lock, [this] { return m_isClosed || !m_tasks.empty(); });
    // Closing wins over waiting tasks, which are never handed out.
    if (m_isClosed)
        return std::nullopt;
    TaskContext task = std::move(m_tasks.front());
    m_tasks.pop_front();
    // This cannot lose a stop: queueing one removes the starts ahead of it, so none waits behind
    // the start taken here.
    if (task.type == TaskType::Start)
        m_stopRequest = false;
    return task;
}

void TaskQueueManager::Close()
{
    const std::lock_guard lock(m_mutex);
    m_isClosed = m_stopRequest = true;
    m_changed.notify_one();
}

std::unique_lock<std::mutex> TaskQueueManager::LockIfCurrent()
{
    std::unique_lock lock(m_mutex);
    // The caller must check whether the returned lock is held. While it is, Push blocks and no
    // start or stop can slip in.
    if (m_isClosed || HasStartOrStop())
        lock.unlock();
    return lock;
}
