#pragma once

#include <Wexholm/IPC.h>

#include <chrono>

namespace IPC {

// Host and child must agree: a child sends its heartbeat more often than the host checks for it. The end of the host
// needs no interval: its children lose their connection.
struct Intervals
{
    std::chrono::milliseconds heartbeat{20000};
    std::chrono::milliseconds supervision{30000};
    std::chrono::milliseconds connecting{30000}; // time allowed for a started program to connect
};

// What IPC_Init does, with intervals that tests can wait for.
void initialise(IPC_MODULE_E role, const QString &name, int id, const Intervals &intervals);

} // namespace IPC
