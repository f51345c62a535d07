/*
 * Tells the calling thread whether its requests are still wanted. Each thread chains its objects
 * through m_outer, with the newest in front, while one end time holds for all threads.
 */
#include <Brannock/AbortableRequests.h>

#include <algorithm>
#include <atomic>
#include <utility>

namespace {

using Clock = AbortableRequests::Clock;

thread_local std::chrono::milliseconds timeForLastRequest{500};
thread_local const AbortableRequests *newest = nullptr;
std::atomic<Clock::time_point> end{Clock::time_point::max()};

bool isProgramEnding(Clock::time_point sent)
{
    const Clock::time_point now = Clock::now(), programEnd = end;
    if (now < programEnd || sent < programEnd)
        return now >= programEnd;
    // A request sent after the end gets 500 ms. Once one exceeds this, later ones on this thread
    // get 100 ms.
    if (now - sent <= timeForLastRequest)
        return false;
    timeForLastRequest = std::chrono::milliseconds(100); // the service is silent
    return true;
}

} // namespace

AbortableRequests::AbortableRequests(std::function<bool()> isUnwanted)
    : m_isUnwanted(std::move(isUnwanted)), m_outer(std::exchange(newest, this))
{
}

AbortableRequests::~AbortableRequests()
{
    newest = m_outer;
}

void AbortableRequests::abortAll()
{
    end = std::min(end.load(), Clock::now());
}

bool AbortableRequests::areUnwanted(Clock::time_point sent)
{
    return isProgramEnding(sent) || (newest && newest->m_isUnwanted());
}
