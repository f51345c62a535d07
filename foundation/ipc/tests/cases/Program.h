#pragma once

#include "Intervals.h"

#include <QList>
#include <QString>

#include <functional>

// The test process as a user of the library; records its callbacks.
class Program
{
public:
    Program(IPC::IPC_MODULE_E role, const IPC::Intervals &intervals, int id = 0);
    ~Program();

    // Runs the event loop. False when it takes too long.
    static bool waitUntil(const std::function<bool()> &isDone);

    QList<QByteArray> messages;
    QList<int> timeouts;
    std::function<void(const QByteArray &message)> onMessage; // besides
};
