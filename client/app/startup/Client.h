#pragma once

#include <memory>

class QvApplication;

// The client as a program: one per process, on the main thread. The tour starts it the same way as `main` does.
class Client
{
public:
    // Sets up the log, HTTP, crash dumps and the application object.
    Client(int &argc, char **argv);
    ~Client();

    // Starts the core, shows the sign-in window and runs the event loop. Returns 0 at once if a client already runs.
    int run();

private:
    // What needs the network or can wait until the operator sees the sign-in window.
    void finishStart();

    std::unique_ptr<QvApplication> m_application;
};
