#pragma once

#include <Brannock/Export.h>

#include <functional>

// Keeps a thread from waiting for responses that nobody needs any more. As long as such an object exists, the requests
// of its thread fail within a second once `isUnwanted` returns true.
//
//     const AbortableRequests requests([&] { return hasAnotherCameraBeenChosen(); });
//     const LiveSource source = refreshDevice(id);
class BRANNOCK_API AbortableRequests
{
public:
    explicit AbortableRequests(std::function<bool()> isUnwanted);
    ~AbortableRequests();
    AbortableRequests(const AbortableRequests &) = delete;
    AbortableRequests &operator=(const AbortableRequests &) = delete;

    // For those who send requests.
    static bool exist(); // on this thread
    static bool areUnwanted();

private:
    const std::function<bool()> m_isUnwanted;
};
