#pragma once

#include "support/Gui.h"

#include <QElapsedTimer>
#include <QTimer>

#include <algorithm>
#include <fstream>
#include <memory>
#include <utility>

namespace tour {

// Measures the longest time for which the GUI thread handles no timer, but not how long it waits for a processor.
class StallWatch
{
public:
    StallWatch()
    {
        inGui([this] {
            m_timer = std::make_unique<QTimer>();
            m_timer->callOnTimeout([this] {
                const qint64 waited = waitedForProcessor();
                m_longest = std::max(m_longest, m_sinceTick.restart() - (waited - std::exchange(m_waited, waited)));
            });
            m_timer->start(10);
            m_waited = waitedForProcessor();
            m_sinceTick.start();
        });
    }
    ~StallWatch()
    {
        inGui([this] { m_timer.reset(); });
    }

    qint64 longest() const
    {
        return inGui([this] { return m_longest; });
    }

private:
    // Of this thread, in milliseconds.
    static qint64 waitedForProcessor()
    {
        long long running = 0, waiting = 0;
        std::ifstream("/proc/thread-self/schedstat") >> running >> waiting;
        return waiting / 1'000'000;
    }

    std::unique_ptr<QTimer> m_timer;
    QElapsedTimer m_sinceTick;
    qint64 m_waited = 0;
    qint64 m_longest = 0;
};

} // namespace tour
