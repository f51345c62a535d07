#pragma once

#include <Gorrin/RunGuard.h>

#include <QLocalServer>

// Lets only one client of a user run. A later one has the first bring up its window, and ends.
class SingleClient : public QObject
{
    Q_OBJECT

public:
    // Waits for a former client that is just closing. False when it keeps running.
    bool start();

signals:
    void startedAgain(); // by the operator, who expects to see a window

private:
    void listen();
    void answer();

    Gorrin::RunGuard m_guard{"Orvane"};
    QLocalServer m_server;
};
