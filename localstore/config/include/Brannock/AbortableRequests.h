#pragma once

#include <Brannock/Export.h>

#include <chrono>
#include <functional>

// Keeps a thread from waiting for responses that nobody needs any more. As long as such an object exists, the requests
// of its thread fail soon after `isUnwanted` returns true. Of several objects the newest decides.
//
//     const AbortableRequests requests([&] { return hasAnotherCameraBeenChosen(); });
//     const LiveSource source = refreshDevice(id);
class BRANNOCK_API AbortableRequests
{
public:
    using Clock = std::chrono::steady_clock;

    explicit AbortableRequests(std::function<bool()> isUnwanted);
    ~AbortableRequests();
    AbortableRequests(const AbortableRequests &) = delete;
    AbortableRequests &operator=(const AbortableRequests &) = delete;

    // The program is about to end: the running requests of all threads fail. Later ones, which may stop a camera, fail
    // after half a second; once a thread has had such a failure, its next ones fail sooner.
    static void abortAll();

    // For those who send requests: whether nobody needs the response to this thread's request of that time.
    static bool areUnwanted(Clock::time_point sent);

protected:
    // What the object that decided before this one says.
    bool isOuterUnwanted() const { return m_outer && m_outer->m_isUnwanted(); }

private:
    const std::function<bool()> m_isUnwanted;
    const AbortableRequests *const m_outer;
};
