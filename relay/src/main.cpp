// Kilbury: receives the push service's messages for the client, which starts it with one argument:
//     {"online":true,"processId":0,"processName":"Dorvik","userName":"13800000000"}

#include "PushRelay.h"

#include <Gorrin/RunGuard.h>
#include <Tervain/CaptureDump.h>
#include <Tervain/Logger.h>
#include <Wexholm/IPC.h>

#include <QCoreApplication>
#include <QDeadlineTimer>
#include <QJsonDocument>
#include <QJsonObject>
#include <QThread>

#include <cstdio>

namespace {

enum ExitCode { ClientHasGone = 0, AlreadyRunning = 1, WrongArgument = 2 };

// After a restart the killed predecessor may still be ending.
bool becomeOnlyInstance(Gorrin::RunGuard &guard)
{
    for (const QDeadlineTimer deadline(3000); !guard.tryToRun(); QThread::msleep(50)) {
        if (deadline.hasExpired())
            return false;
    }
    return true;
}

// Nothing needs a clean exit: the client stops this program by killing it, too.
void exitWithoutClient(void *, int)
{
    Log::info("exitWithoutClient", "the client has gone");
    std::_Exit(ClientHasGone);
}

} // namespace

int main(int argc, char **argv)
{
    const QJsonObject argument = argc == 2 ? QJsonDocument::fromJson(argv[1]).object() : QJsonObject();
    const QString clientName = argument["processName"].toString();
    const int clientIndex = argument["processId"].toInt();
    if (clientName.isEmpty()) {
        std::fputs("The client starts Kilbury, with one argument: a JSON object with \"processName\".\n", stderr);
        return WrongArgument;
    }

    Gorrin::RunGuard guard("GrpcProc");
    if (!becomeOnlyInstance(guard))
        return AlreadyRunning;
    BramwickInitialize("");
    Base::CCaptureDump::GetInstance()->StartGenerateMiniDump();

    QCoreApplication application(argc, argv);
    IPC::IPC_Init(IPC::IPC_MODULE_CHILD, clientName.toStdString(), clientIndex);
    IPC::IPC_SetTimeoutCallback(exitWithoutClient, nullptr);
    const PushRelay relay(clientIndex, argument["userName"].toString(), argument["online"].toBool());
    return QCoreApplication::exec();
}
