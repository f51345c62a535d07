#pragma once

#include <functional>

class RequestGuard;

// Starts a request on the global thread pool. It is dropped if the user signs out before its turn.
void runInBackground(std::function<void()> task);

// For what a failure would leave wrong until the next sign-in: repeats the request after ten seconds, later once a
// minute, until it returns true or the user signs out.
void loadUntilDone(std::function<bool()> task);

// The same, but also ends when `guard` does. For a request that the operator can make again during an outage, the guard
// is that of a RequestSeries, so that only the latest is repeated.
void loadUntilDone(const RequestGuard &guard, std::function<bool()> task);

// The same after a first attempt on the caller's own thread. `guard` was created before that.
void retryInBackground(const RequestGuard &guard, std::function<bool()> task);

// Like runInBackground, but handles events until the task has finished. Check a RequestGuard afterwards.
void waitForBackground(std::function<void()> task);
