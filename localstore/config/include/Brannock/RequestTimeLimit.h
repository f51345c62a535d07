#pragma once

#include <Brannock/AbortableRequests.h>

// For requests that are useful, but not worth a long wait. As long as such an object exists, the requests of its thread
// fail once the time is over, or when nobody needs them any more.
class RequestTimeLimit : private AbortableRequests
{
public:
    explicit RequestTimeLimit(std::chrono::milliseconds limit = std::chrono::seconds(1))
        : AbortableRequests([this, end = Clock::now() + limit] { return Clock::now() >= end || isOuterUnwanted(); })
    {
    }
};
