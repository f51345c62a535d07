#pragma once

#include "JxPlayerLog.h"

#include <atomic>
#include <functional>
#include <optional>

enum class TaskType {
    BindWindow = 0,
    Start = 1,
    Stop = 2,
    Pause = 3,
    Resume = 4,
    SoundOn = 5,
    SoundOff = 6,
    StartRecord = 8,
    StopRecord = 9,
    SetLogPath = 10,
    StopLog = 11,
    Snapshot = 12,
    SetVolume = 13,
    SetSpeed = 14,
    SetCatchUpThreshold = 15,
    SetUserInfo = 16,
    Zoom = 17,
    Drag = 18,
    RegisterCallback = 19,
    Restart = 20, // queued by the player itself
    SetNext = 21
};

// A command, with copies of its arguments.
struct TaskContext
{
    TaskType type;
    std::function<void()> run;
};

// The commands of one player. Starts and stops that newer ones have overtaken are dropped. Thread-safe.
class TaskQueueManager
{
public:
    explicit TaskQueueManager(JxPlayerLog &log) : m_log(log) {}

    // False when 100 commands wait. A stop is always accepted.
    bool Push(TaskContext task);

    // Waits for the next command. Nothing once the queue is closed.
    std::optional<TaskContext> Pop();

    void Close();

    // Set from the moment a stop is queued until a later start is taken, so that a stop can interrupt a running start.
    const std::atomic<bool> &StopRequest() const { return m_stopRequest; }

    // Holds the queue's lock, unless the queue is closed or a start or stop waits: a status would then be outdated.
    std::unique_lock<std::mutex> LockIfCurrent();

private:
    void Optimize();
    bool HasStartOrStop() const;

    JxPlayerLog &m_log;
    std::mutex m_mutex; // guards the members below
    std::condition_variable m_changed;
    std::deque<TaskContext> m_tasks;
    bool m_isClosed = false;
    std::atomic<bool> m_stopRequest{false};
};
