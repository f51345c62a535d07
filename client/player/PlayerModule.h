#pragma once

#include "core/QvPlayerEnv.h"

// The start and end of the player module. Players are made with the functions of PlayerFacade.h.
namespace qv {

// The stream buffer's level counts only before InitializePlayerSDK, the players' level for players created later.
void SetPlayerSdkLogLevel(int playerLogLevel, int tcpBufferLogLevel, int reservedLevel);

// Starts the stream buffer. `environment`: 0 production, 1 staging, 2 and 3 the same overseas.
void InitializePlayerSDK(int environment);

// Called with empty texts at start-up and with the account's after each sign-in, which connects the websocket session.
void InitializePlayerEnv(QvPlayerEnv env);

// Ends all sessions. The stream buffer stays initialised.
void UninitializePlayerSDK();

// One IPv4 address each: that of the deployment's host, or its fall-back address.
std::string GetStunServerList();
std::string GetRelayServerList();

// The first IPv4 address followed by CR LF; empty when none is found within a second.
std::string ResolveFirstAddress(const std::string &host);

using AddressTable = char[100][100];
bool ResolveHostAddresses(const char *host, AddressTable &addresses, int &count);

} // namespace qv
