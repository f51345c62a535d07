#pragma once

struct QvPlayerEnv;

// What the core needs of the player module and of the stream layer's connectivity monitor, which lie above it.
namespace playermodule {

// `environment`: 0 production, 1 staging, 2 and 3 the same overseas.
void start(int playerLogLevel, int bufferLogLevel, int environment);
void setEnvironment(const QvPlayerEnv &env);

void startConnectivityMonitor();
bool isConnectedToInternet();

} // namespace playermodule
