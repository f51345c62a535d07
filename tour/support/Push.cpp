#include "support/Push.h"

#include "support/WholeClient.h"

#include <restmgr/BmsNetClient.h>

#include <PlatformOs/Folders.h>
#include <PlatformOs/Processes.h>

#include <QJsonObject>

#include <unistd.h>

namespace tour {

namespace {

std::unique_ptr<testbed::PushService> started;

} // namespace

// The relay program reads the settings when it starts, so the port can still be added.
void startPushService()
{
    started = std::make_unique<testbed::PushService>(service(), 0);
    started->addToSettings();
}

testbed::PushService &pushService()
{
    return *started;
}

void signInWithRelay(User &user)
{
    user.waitUntil("no relay program is logged in", [] { return started->loginCount() == 0; });
    signIn(user);
    user.waitUntil("the relay program has logged in", [] { return started->loginCount() > 0; });
}

int relayProcess()
{
    for (const int id : os::processesOf("Kilbury")) {
        std::string status;
        if (os::readFile("/proc/" + std::to_string(id) + "/status", status) &&
            status.find("PPid:\t" + std::to_string(getpid()) + "\n") != std::string::npos)
            return id;
    }
    return 0;
}

void push(const char *code, const char *camera)
{
    // Not on the GUI thread, where the message could open a dialog inside the event loop of this request.
    QJsonObject reply;
    BmsNetClient::httpRequest(BmsNetClient::PostJson, "testbed/push", {{"code", code}, {"camera", camera}}, reply);
}

} // namespace tour
