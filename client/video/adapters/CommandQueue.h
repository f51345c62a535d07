#pragma once

#include <chrono>
#include <functional>
#include <memory>

// Runs commands one after another on a thread of its own, which starts with the first command. A command may run a
// nested event loop without the next one starting inside it. Any thread may post.
class CommandQueue
{
public:
    using Command = std::function<void()>;

    explicit CommandQueue(const char *threadName);
    ~CommandQueue();

    void post(Command command, std::chrono::milliseconds delay = {});

    // Returns when the commands that are due have run. Must not be called by a command.
    void waitUntilIdle();

    // Takes no more commands and drops delayed ones. The others still run, then `last`; the call does not wait for
    // them. `last` is dropped if the thread never started.
    void close(Command last = {});

    // Joins the threads of all closed queues. False if one is still busy at the end of the time.
    static bool joinClosed(std::chrono::milliseconds timeLimit);

private:
    struct Shared;
    const std::shared_ptr<Shared> m_shared;
};
