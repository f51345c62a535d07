#pragma once

#include <udt_trans/Export.h>

// Sessions with devices. A session has up to 256 independent channels, each a stream of bytes in both directions.
//
// Handles are numbers above 0. Any thread may call any function, and several may use a session at once. Unless it says
// otherwise, a function returns 0, or -1 after a failure.
extern "C" {

// Called on a thread of the session: with 1 when the session is up, and with 0 when it is lost. It must not close the
// session.
typedef void (*UDTT_SessionState)(int reserved, void *userData, int state);

UDT_TRANS_API int UDTT_Init(int reserved);

// Closes all sessions.
UDT_TRANS_API int UDTT_DeInit(void);

// For all sessions that are connected from now on.
UDT_TRANS_API int UDTT_SetCallBack(UDTT_SessionState callback);

// Writes the names of the devices with an open session, a line for each, as far as they fit.
UDT_TRANS_API int UDTT_GetDevList(char *buffer, int size);

// Sessions belong to a peer.
UDT_TRANS_API int UDTT_CreatePeer(int *peer, int reserved);

// Its sessions should be closed before.
UDT_TRANS_API int UDTT_DestoryPeer(int peer);

// An address is "host:port", or "host" for the usual port. The device's name has up to 63 characters. Waits for the
// connection, at most 2 seconds for each address.
UDT_TRANS_API int UDTT_Connect(int peer, const char *deviceName, const char *serverAddress, int *session);

// Tries the direct address first. The ports are for addresses without one, and 0 is the usual port. The local address
// is not used.
UDT_TRANS_API int UDTT_Connect_Fast_EX(int peer, const char *deviceName, const char *directAddress, int directPort,
                                       const char *serverAddress, int serverPort, const char *localAddress,
                                       int localPort, int *session);

// Due once for each session. No state is reported before.
UDT_TRANS_API int UDTT_SetSessionCallback_UserData(int session, void *userData);

// Ends what other threads do with the session. No state is reported afterwards.
UDT_TRANS_API int UDTT_Session_Close(int session);

// Channel 0 is always on. Switching a channel off drops what waits to be read, and wakes who waits for it.
UDT_TRANS_API int UDTT_Session_Channel_ON(int session, int channel);
UDT_TRANS_API int UDTT_Session_Channel_OFF(int session, int channel);

// Returns how many bytes were read. It waits for the first, but no longer than a tenth of a second, and returns 0 then.
// -1: the channel is off or has ended.
UDT_TRANS_API int UDTT_Session_ReadData(int session, void *buffer, int length, int channel);

// Sends everything and returns `length`, or -1. Does not mix with what other threads write.
UDT_TRANS_API int UDTT_Session_WriteData(int session, const void *buffer, int length, int channel);
}
