#include "core/bridges/PlayerModule.h"

namespace playermodule {

// PLACEHOLDER: qv::SetPlayerSdkLogLevel(playerLogLevel, bufferLogLevel, 0), then qv::InitializePlayerSDK(environment).
void start(int, int, int) {}

// PLACEHOLDER: qv::InitializePlayerEnv(env).
void setEnvironment(const QvPlayerEnv &) {}

// PLACEHOLDER: QvNetworkManager::InitializeObject().
void startConnectivityMonitor() {}

// PLACEHOLDER: QvNetworkManager::IsConnectToInternet().
bool isConnectedToInternet()
{
    return true;
}

} // namespace playermodule
