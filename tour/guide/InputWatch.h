#pragma once

#include <QEvent>
#include <QObject>
#include <QPoint>

#include <condition_variable>
#include <map>
#include <mutex>

namespace tour {

// Sees which input has reached the program's windows, so that a person can go on as soon as it has arrived.
// Lives on the GUI thread; others may ask and wait.
class InputWatch : public QObject
{
public:
    InputWatch();

    int count(QEvent::Type type) const;

    // False when that many did not arrive in time.
    bool awaitCount(QEvent::Type type, int count) const;
    bool awaitPointer(QPoint place) const;

protected:
    bool eventFilter(QObject *receiver, QEvent *event) override;

private:
    mutable std::mutex m_mutex; // guards what follows
    mutable std::condition_variable m_arrived;
    mutable std::map<QEvent::Type, int> m_counts;
    QPoint m_pointer;
};

} // namespace tour
