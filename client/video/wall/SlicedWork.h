#pragma once

#include <QObject>

#include <functional>

// Runs `task` on the GUI thread, in a slice of a few milliseconds after which the event loop gets its turn. When all
// 64 windows change at once, the client thus keeps answering the operator. The task is dropped if `owner` is deleted
// first. GUI thread only.
void runInSlice(QObject *owner, std::function<void()> task);
