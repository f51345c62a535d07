/*
 * Forwards the core's calls to the player SDK and the connectivity monitor and keeps no state of
 * its own; start() sets the log levels before it initialises the SDK.
 */
#include "core/upcalls/PlayerModule.h"

#include "player/PlayerModule.h"
#include "streams/QvNetworkManager.h"

namespace playermodule {

void start(int playerLogLevel, int bufferLogLevel, int environment)
{
    qv::SetPlayerSdkLogLevel(playerLogLevel, bufferLogLevel, 0);
    qv::InitializePlayerSDK(environment);
}

void setEnvironment(const QvPlayerEnv &env)
{
    qv::InitializePlayerEnv(env);
}

void startConnectivityMonitor()
{
    QvNetworkManager::InitializeObject();
}

bool isConnectedToInternet()
{
    return QvNetworkManager::IsConnectToInternet();
}

} // namespace playermodule
