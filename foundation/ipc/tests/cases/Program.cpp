#include "Program.h"

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QTimer>

Program::Program(IPC::IPC_MODULE_E role, const IPC::Intervals &intervals, int id)
{
    IPC::initialise(role, "Dorvik", id, intervals);
    IPC::IPC_SetMsgCallback(
        [](void *user, const char *message, int) {
            auto *program = static_cast<Program *>(user);
            program->messages += message;
            if (program->onMessage)
                program->onMessage(message);
        },
        this);
    IPC::IPC_SetTimeoutCallback(
        [](void *user, int clientIndex) { static_cast<Program *>(user)->timeouts += clientIndex; }, this);
}

Program::~Program()
{
    IPC::IPC_SetMsgCallback(nullptr, nullptr);
    IPC::IPC_SetTimeoutCallback(nullptr, nullptr);
}

bool Program::waitUntil(const std::function<bool()> &isDone)
{
    const QDeadlineTimer deadline(110000);
    QTimer wake;
    wake.start(5);
    while (!isDone() && !deadline.hasExpired())
        QCoreApplication::processEvents(QEventLoop::WaitForMoreEvents);
    return isDone();
}
