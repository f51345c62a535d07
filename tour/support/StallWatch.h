#pragma once

#include "support/Gui.h"

#include <QElapsedTimer>
#include <QTimer>

#include <algorithm>
#include <memory>

namespace tour {

// Measures the longest time for which the GUI thread handles no timer.
class StallWatch
{
public:
    StallWatch()
    {
        inGui([this] {
            m_timer = std::make_unique<QTimer>();
            m_timer->callOnTimeout([this] { m_longest = std::max(m_longest, m_sinceTick.restart()); });
            m_timer->start(10);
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
    std::unique_ptr<QTimer> m_timer;
    QElapsedTimer m_sinceTick;
    qint64 m_longest = 0;
};

} // namespace tour
