#pragma once

#include <PlatformOs/Export.h>

#include <functional>
#include <memory>
#include <string>
#include <thread>
#include <utility>

namespace os {

// Names the calling thread for debuggers (the first 15 characters count) and gives it an alternate signal stack, so
// that even a stack overflow leaves a crash report. For the start of a thread that somebody else creates, such as a
// QThread.
PLATFORMOS_API void prepareThread(const std::string &name);

// Gives the threads that start from now on 2 MB of stack in place of 8. The system library keeps 40 MB of stacks for
// new threads; it unmaps the others one by one, and whoever starts a thread meanwhile waits.
PLATFORMOS_API void useSmallStacks();

// Starts a thread as soon as the system has room for one more. Throws std::system_error if it has none for two seconds.
PLATFORMOS_API std::thread startWhenPossible(const std::function<void()> &function);

// Starts a thread that is prepared in this way. Most callers can do nothing about a failure, which ends the program, so
// a shortage that passes, as when a whole wall of players is replaced, must not cause one.
template <typename Function>
std::thread startThread(std::string name, Function function)
{
    struct Task
    {
        std::string name;
        Function function;
    };
    auto task = std::make_unique<Task>(Task{std::move(name), std::move(function)});
    std::thread thread = startWhenPossible([started = task.get()] {
        const std::unique_ptr<Task> own(started);
        prepareThread(own->name);
        own->function();
    });
    task.release(); // the thread deletes it
    return thread;
}

} // namespace os
