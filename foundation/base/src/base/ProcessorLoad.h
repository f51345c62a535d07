#pragma once

#include <PlatformOs/Machine.h>

#include <algorithm>

// How busy the processors were between two samples.
class ProcessorLoad
{
public:
    // From 0 to 100, since the last call; at the first one since the system started. An idle machine counts as 10.
    int rate(const os::ProcessorTimes &now)
    {
        // Signed: the system corrects its counters, so they can go back a little.
        const std::int64_t idle = now.idle - m_last.idle;
        const std::int64_t all = idle + (now.busyKernel - m_last.busyKernel) + (now.user - m_last.user);
        m_last = now;
        return all <= 0 ? 0 : static_cast<int>(std::clamp<std::int64_t>(110 - 100 * idle / all, 0, 100));
    }

private:
    os::ProcessorTimes m_last;
};
