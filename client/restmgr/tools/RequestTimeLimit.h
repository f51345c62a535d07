#pragma once

#include <Brannock/AbortableRequests.h>

#include <QDeadlineTimer>

#include <chrono>

// For requests that are useful, but not worth a long wait. As long as such an object exists, the requests of its thread
// fail once the time is over.
class RequestTimeLimit : private AbortableRequests
{
public:
    explicit RequestTimeLimit(std::chrono::milliseconds limit = std::chrono::seconds(1))
        : AbortableRequests([deadline = QDeadlineTimer(limit)] { return deadline.hasExpired(); })
    {
    }
};
