#pragma once

#include <QObject>

#include <memory>

class JxThread;

// A timer that counts on a thread of its own. Its signal is emitted on the thread that the timer lives in.
class JxTimer : public QObject
{
    Q_OBJECT

public:
    JxTimer();
    ~JxTimer() override;

    // Replaces the interval that is being counted, if any.
    void startTimer(int milliseconds, bool singleShot);
    void stopTimer();

signals:
    void signaltimeout();

private:
    std::unique_ptr<JxThread> m_thread;
    int m_run = 0; // timeouts of an earlier run may still be in the event queue
};
