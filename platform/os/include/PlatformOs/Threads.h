#pragma once

#include <PlatformOs/Export.h>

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

// Starts a thread that is prepared in this way.
template <typename Function>
std::thread startThread(std::string name, Function function)
{
    return std::thread([name = std::move(name), function = std::move(function)]() mutable {
        prepareThread(name);
        function();
    });
}

} // namespace os
