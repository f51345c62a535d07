#pragma once

#include <chrono>
#include <functional>

class RequestGuard;

// Starts a request on the global thread pool. It is dropped if the user signs out before its turn.
void runInBackground(std::function<void()> task);

// For what a failure would leave wrong until the next sign-in: repeats the request after ten seconds, later once a
// minute, until it returns true or the user signs out. A refusal is a response, too: see isResponse.
void loadUntilDone(std::function<bool()> task);

// The same, but also ends when `guard` does. For a request that the operator can make again during an outage, the guard
// is that of a RequestSeries, so that only the latest is repeated.
void loadUntilDone(const RequestGuard &guard, std::function<bool()> task);

// The same after a first attempt on the caller's own thread. `guard` was created before that.
void retryInBackground(const RequestGuard &guard, std::function<bool()> task);

// Whether a service has responded, be it with a refusal, and did not fail itself. Otherwise the failure is temporary.
// `status` is what an operation of any REST client has returned.
bool isResponse(int status);

// Runs `task` on the GUI thread after a pause, unless the guard has ended by then.
void runAfter(std::chrono::seconds pause, const RequestGuard &guard, std::function<void()> task);

// Like runInBackground, but handles events until the task has finished. Check a RequestGuard afterwards.
void waitForBackground(std::function<void()> task);
