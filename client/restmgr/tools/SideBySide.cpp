/*
 * Runs numbered requests on several threads while the calling thread hands over their results in
 * order. Workers draw indexes from a shared counter and record each outcome under a mutex; the
 * caller waits for the next index in line and delivers it. A failure, an ended guard or an abort
 * on the calling side ends the work of both, and the threads are joined before the result is
 * returned, because they use the local variables of run().
 */
#include "restmgr/tools/SideBySide.h"

#include <Brannock/AbortableRequests.h>
#include <PlatformOs/Threads.h>

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>

namespace {

constexpr int mostAtOnce = 6; // the service has other clients, too
constexpr std::chrono::milliseconds checkInterval(100);

bool run(const RequestGuard &guard, int count, int atOnce, const std::function<bool(int)> &request,
         const std::function<void(int)> &deliver)
{
    std::mutex mutex; // guards `hasSucceeded`
    std::condition_variable change;
    // The elements of a vector<bool> share their bytes, so even writes to different indexes need
    // the mutex.
    std::vector<bool> hasSucceeded(count);
    std::atomic<int> next{0};
    std::atomic<bool> isOver{false};

    const auto work = [&] {
        const AbortableRequests requests([&] { return isOver || !guard.isWanted(); });
        // The atomic increment gives each index to one worker only. The counter may pass `count`,
        // since every worker that runs dry draws one index too many.
        for (int index = next++; index < count && !isOver && guard.isWanted(); index = next++) {
            const bool isSuccess = request(index);
            const std::lock_guard lock(mutex);
            if (isSuccess)
                hasSucceeded[index] = true;
            else
                isOver = true;
            change.notify_one();
        }
    };
    std::vector<std::thread> threads;
    for (int i = 0; i < std::min(count, atOnce); ++i)
        threads.push_back(os::startThread("requests", work));

    const auto start = AbortableRequests::Clock::now();
    int delivered = 0;
    for (std::unique_lock lock(mutex); delivered < count;) {
        // Nobody notifies `change` when the guard ends, so the wait is cut short every 100 ms to
        // look at it.
        const bool isNext = change.wait_for(lock, checkInterval, [&] { return isOver || hasSucceeded[delivered]; });
        if (isOver || !guard.isWanted() || AbortableRequests::areUnwanted(start))
            break;
        if (!isNext)
            continue;
        // Without the lock, workers can record their results while a slow `deliver` runs.
        lock.unlock();
        if (deliver)
            deliver(delivered);
        ++delivered;
        lock.lock();
    }
    // Has to come before the joins: after a break, workers would otherwise go on drawing indexes.
    isOver = true;
    for (std::thread &thread : threads)
        thread.join();
    // The guard may have ended during the last delivery. With a count of 0 it alone decides.
    return delivered == count && guard.isWanted();
}

} // namespace

bool requestSideBySide(const RequestGuard &guard, int count, const std::function<bool(int)> &request,
                       const std::function<void(int)> &deliver)
{
    return run(guard, count, mostAtOnce, request, deliver);
}

bool requestSideBySide(const RequestGuard &guard, const std::vector<std::function<bool()>> &requests)
{
    const int count = int(requests.size());
    return run(guard, count, count, [&](int index) { return requests[index](); }, {});
}

void runSideBySide(const RequestGuard &guard, const std::vector<std::function<void()>> &requests)
{
    const int count = int(requests.size());
    // The comma operator makes each request count as a success, so none of them stops the others.
    run(guard, count, count, [&](int index) { return requests[index](), true; }, {});
}
