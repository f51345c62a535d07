#pragma once

#include <functional>

// Starts a request on the global thread pool. It is dropped if the user signs out before its turn.
void runInBackground(std::function<void()> task);

// The same, but handles events until the task has finished. Check a RequestGuard afterwards.
void waitForBackground(std::function<void()> task);
