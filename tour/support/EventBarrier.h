#pragma once

#include <QAbstractNativeEventFilter>
#include <QWindow>

#include <condition_variable>
#include <mutex>

namespace tour {

// Confirms that the program has handled an X message, and therefore all earlier events. Lives on the GUI thread; a
// User sends the messages and waits.
class EventBarrier : public QAbstractNativeEventFilter
{
public:
    EventBarrier();

    // Where the messages go.
    WId address() const { return m_address; }

    // False when the answer does not come in time.
    bool await(int message);

    bool nativeEventFilter(const QByteArray &kind, void *event, long *result) override;

private:
    QWindow m_window;
    const WId m_address;
    std::mutex m_mutex; // guards m_latest
    std::condition_variable m_heard;
    int m_latest = 0;
};

} // namespace tour
