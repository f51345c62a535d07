#pragma once

#include <QAbstractNativeEventFilter>
#include <QWindow>

#include <condition_variable>
#include <mutex>

namespace tour {

// Answers when the program has handled a message, and with it all that the display had told it before: events come
// in order. Lives on the GUI thread; a person sends the messages and waits.
class Echo : public QAbstractNativeEventFilter
{
public:
    Echo();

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
