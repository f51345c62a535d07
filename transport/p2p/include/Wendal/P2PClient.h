#pragma once

#include <Wendal/Export.h>

#include <cstdint>
#include <string>

// Peer-to-peer transport. A client opens channels (one reliable connection to one peer, across NAT where needed) and
// sessions inside them (independent byte streams). The library does not talk to the signalling service: outgoing
// messages leave through the signal handler and incoming ones enter through handleP2PSignal.
//
//     createP2PClient, initP2PClient, setP2PSignalHandler, the four callbacks, startP2PClient
//     createP2PChannel -> CHANNEL_CREATE_OK -> createP2PSession -> SESSION_CREATE_OK -> sendSessionData
//     destroyP2PSession, destroyP2PChannel, stopP2PClient, destroyP2PClient
//
// Every function may be called from any thread. Those that return signed char give 0 for success and -1 for failure.
// Callbacks run on the library's two threads and must return promptly. The round-trip callback and link-type changes
// come from the network thread, which must not call stopP2PClient.
namespace KESHP2P {

// Owned by the caller. Its address is passed to every callback; a copy works with every function.
struct _KESHP2PClient
{
    void *client = nullptr;
};

// Invalid when either field is zero. Once the session or its channel is destroyed, functions give -1 for it.
struct _p2pSessionId
{
    void *session = nullptr;
    std::uint32_t id = 0;
};

struct _channelInfo
{
    std::string channelId;
    std::string localId;
    std::string peerId;
    std::string localNatType;
    std::string peerNatType;
    std::string connInfo; // describes the connection in use
    std::int32_t rtt = 0; // milliseconds, -1 before the first measurement
};

struct _uint8Array
{
    unsigned char *data = nullptr;
    std::uint32_t length = 0;
};

// Accepted by createP2PChannel and not used.
struct _p2pAddressInfo
{
    std::int32_t port = 0;
    std::string address;
};

// Never filled.
struct _KESHP2PChanInfo
{
};

WENDAL_API extern const unsigned char P2P_LOG_DEBUG;
WENDAL_API extern const unsigned char P2P_LOG_TRACE;
WENDAL_API extern const unsigned char P2P_LOG_INFO;
WENDAL_API extern const unsigned char P2P_LOG_NOTICE;
WENDAL_API extern const unsigned char P2P_LOG_WARNING;
WENDAL_API extern const unsigned char P2P_LOG_ERROR;
WENDAL_API extern const unsigned char P2P_LOG_FATAL_ERROR;

// The high nibble of a channel status byte. After CHANNEL_CLOSED or CHANNEL_CREATE_FAILED call destroyP2PChannel.
WENDAL_API extern const unsigned char CHANNEL_UNKNOW; // only the link type changed
WENDAL_API extern const unsigned char CHANNEL_NEW;    // a channel opened by the peer is connected
WENDAL_API extern const unsigned char CHANNEL_CREATE_OK;
WENDAL_API extern const unsigned char CHANNEL_CREATE_FAILED;
WENDAL_API extern const unsigned char CHANNEL_CLOSED;

// The low nibble of a channel status byte: the link type, filled while the channel is connected.
WENDAL_API extern const unsigned char CHANNAL_TYPE_UNKNOWN;
WENDAL_API extern const unsigned char CHANNAL_TYPE_DIRECT;
WENDAL_API extern const unsigned char CHANNAL_TYPE_RETURN; // through the relay server
WENDAL_API extern const unsigned char CHANNAL_TYPE_DIRECT_LOCAL;

WENDAL_API extern const unsigned char SESSION_UNKNOW;
WENDAL_API extern const unsigned char SESSION_NEW; // a session opened by the peer is ready
WENDAL_API extern const unsigned char SESSION_CREATE_OK;
WENDAL_API extern const unsigned char SESSION_CREATE_FAILED;
WENDAL_API extern const unsigned char SESSION_CLOSED;

// Which links a session may send over.
WENDAL_API extern const unsigned char SESSION_ONLY_DIRECT;
WENDAL_API extern const unsigned char SESSION_ONLY_RETURN; // behaves like SESSION_NO_LIMIT
WENDAL_API extern const unsigned char SESSION_NO_LIMIT;

// Signal types.
WENDAL_API extern const unsigned char THROUGH_NAT_INFO; // negotiation with a peer
WENDAL_API extern const unsigned char CHANNEL_TYPE;     // accepted and dropped
WENDAL_API extern const unsigned char GET_SERVER;       // STUN and relay server list, addressed to "server"

// Delivers a JSON text to the peer or service named by `to`; a negative result means that it was not sent.
// Messages, received data and session ids are valid only during the call.
using P2PSignalHandler = signed char (*)(_KESHP2PClient *client, unsigned char type, const std::string &from,
                                         const std::string &to, _uint8Array *message, int);
using P2PChanStatusCb = void (*)(_KESHP2PClient *client, const std::string &channelId, unsigned char status);
using P2PChanRTTCb = void (*)(_KESHP2PClient *client, const std::string &channelId, int rttMs);
using P2PSessionStatusCb = void (*)(_KESHP2PClient *client, const std::string &channelId, _p2pSessionId &session,
                                    unsigned char status);
using P2PSessionRecvCb = void (*)(_KESHP2PClient *client, const std::string &channelId, _p2pSessionId &session,
                                  const unsigned char *data, unsigned int length);
// Runs under the log's lock, so it must not call into the library.
using KESHP2PLogCb = void (*)(int level, char *text, unsigned short length);

WENDAL_API signed char createP2PClient(_KESHP2PClient *client, short maxChannels, unsigned char);
// Hosts are IP literals; ports below 1 mean 19302 and 5000. A STUN server on the loopback interface can only serve
// peers on this machine, so such a client uses that interface alone.
WENDAL_API signed char initP2PClient(_KESHP2PClient *client, const std::string &stunHost, int stunPort,
                                     const std::string &returnHost, int returnPort);
WENDAL_API signed char startP2PClient(_KESHP2PClient *client);
// With `destroyChannels` it waits for the library's threads: hold no lock that a callback takes.
WENDAL_API signed char stopP2PClient(_KESHP2PClient *client, bool destroyChannels);
WENDAL_API signed char destroyP2PClient(_KESHP2PClient *client);

// Needs an initialised client; replaces an earlier handler.
WENDAL_API signed char setP2PSignalHandler(_KESHP2PClient *client, P2PSignalHandler handler);
WENDAL_API signed char handleP2PSignal(_KESHP2PClient *client, unsigned char type, unsigned char *data,
                                       unsigned int length);

// Each can be set once.
WENDAL_API signed char setP2PChanStatusCb(_KESHP2PClient *client, P2PChanStatusCb callback);
WENDAL_API signed char setP2PChanRTTCb(_KESHP2PClient *client, P2PChanRTTCb callback);
WENDAL_API signed char setP2PSessionStatusCb(_KESHP2PClient *client, P2PSessionStatusCb callback);
WENDAL_API signed char setP2PSessionRecvCb(_KESHP2PClient *client, P2PSessionRecvCb callback);

// Returns at once; the outcome arrives through the channel status callback.
WENDAL_API signed char createP2PChannel(_KESHP2PClient *client, const std::string &localId, const std::string &peerId,
                                        _p2pAddressInfo *, int timeoutMs, std::string &channelId);
// An unknown channel id succeeds and changes nothing, here and in setP2PChanMaxSession.
WENDAL_API signed char getChannelInfo(_KESHP2PClient *client, const std::string &channelId, _channelInfo &info);
WENDAL_API signed char setP2PChanMaxSession(_KESHP2PClient *client, const std::string &channelId,
                                            unsigned char maximum);
// Always fails.
WENDAL_API signed char getP2PChanInfo(_KESHP2PClient *client, const std::string &channelId, _KESHP2PChanInfo *info);
WENDAL_API signed char destroyP2PChannel(_KESHP2PClient *client, const std::string &channelId);

// Returns at once; the outcome arrives through the session status callback.
WENDAL_API signed char createP2PSession(_KESHP2PClient *client, const std::string &channelId, _uint8Array *,
                                        unsigned char limitMode, _p2pSessionId &session);
WENDAL_API signed char getChannelInfo(_KESHP2PClient *client, _p2pSessionId &session, _channelInfo &info);
// Returns the number of bytes accepted, which is below `length` when the time ran out or the session is not
// established; -1 when the channel is not connected, -2 when the session's limit mode forbids the current link, -3
// when the session closed as the call began. `encrypt` covers the first 128 bytes, and only on the opening side.
WENDAL_API int sendSessionData(_KESHP2PClient *client, _p2pSessionId &session, unsigned char *data, unsigned int length,
                               bool encrypt, int timeoutMs);
// Clears `session`.
WENDAL_API signed char destroyP2PSession(_KESHP2PClient *client, _p2pSessionId &session);

// The log is shared by all clients. Without a callback its lines go to standard output.
WENDAL_API void setKESHP2PLevel(unsigned char level);
WENDAL_API void setKESHP2PLogCb(KESHP2PLogCb callback);
WENDAL_API void resetKESHP2PLogModule(const char *name, unsigned short length);
WENDAL_API void initKESHP2PLogParams();
WENDAL_API void destoryKESHP2PLogParams();

} // namespace KESHP2P
