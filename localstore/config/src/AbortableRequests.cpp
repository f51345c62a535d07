#include <Brannock/AbortableRequests.h>

#include <algorithm>
#include <atomic>
#include <utility>

namespace {

constexpr std::chrono::milliseconds timeForLastRequests{500};

thread_local const AbortableRequests *newest = nullptr;
std::atomic<AbortableRequests::Clock::time_point> end{AbortableRequests::Clock::time_point::max()};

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
    const Clock::time_point now = Clock::now(), programEnd = end;
    const bool isProgramEnding = now >= programEnd && (sent < programEnd || now - sent > timeForLastRequests);
    return isProgramEnding || (newest && newest->m_isUnwanted());
}
