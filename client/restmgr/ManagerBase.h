#pragma once

#include <QObject>

#include <memory>

class QThread;

// An object that works on a thread of its own: once it is started, its slots run there.
// A class that derives from it calls stop first in its destructor, as one of its slots may be running.
class ManagerBase : public QObject
{
    Q_OBJECT

public:
    explicit ManagerBase(QObject *parent = nullptr);
    ~ManagerBase() override;

    void start(); // called on the thread on which the object was made; it must have no parent

    // Ends the thread permanently and waits for it. Called on that thread itself, it only asks it to end.
    void stop();

private:
    std::unique_ptr<QThread> m_thread;
};
