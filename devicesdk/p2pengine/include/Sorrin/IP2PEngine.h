#pragma once

#include <Sorrin/P2PNewChannel.h>

#include <functional>
#include <list>
#include <memory>
#include <string>

namespace zarn {

// Peer-to-peer channels and the sessions in them, over the transport library Wendal. There is one engine in a process.
//
//     IP2PEngine *engine = IP2PEngine::Instance();
//     engine->SetSendSignalCb(...); // delivers a message to another peer, whose host calls HandleSignal() with it
//     engine->SetUpdateIce(...);    // fills in the list of STUN and relay servers
//     engine->SetOnConnected(...);  // a session that was opened here is ready
//     engine->SetOnAccept(...);     // a peer has opened a session
//     engine->SetOnClose(...);
//     engine->Init(stunHost, 0, relayHost, 0);
//     auto channel = engine->CreateChannel("me", "camera"); // its first session opens by itself
//     ...
//     engine->Uninit();
//
// Set the callbacks before Init(). They run on the transport's thread, without a lock, and should return soon: nothing
// arrives meanwhile. They may call every function. The other functions may be called from any thread.
//
// The engine holds a channel until it fails or closes; it lives on as long as the host holds it as well. Everything
// that is passed in is copied.
//
// The engine writes a log to ./log/p2pEngine.log.
class SORRIN_API IP2PEngine
{
public:
    // `channel` points to a P2PNewChannel and `session` to a _P2PSessionInfo.
    using SessionCallback = std::function<void(std::shared_ptr<void> channel, std::shared_ptr<void> session,
                                               const std::string &localId, const std::string &peerId)>;
    using SignalCallback = std::function<void(const std::string &fromId, const std::string &toId,
                                              unsigned char signalType, const char *data, int length)>;
    using IceCallback = std::function<void(std::string &iceInfo)>;

    // The engine lives until the process exits.
    static IP2PEngine *Instance();

    // Each call adds a callback. They are called in this order.
    void SetOnAccept(SessionCallback callback);
    void SetOnConnected(SessionCallback callback);
    // The session has failed, or it or its channel has closed. Also called when a channel cannot be opened, with a
    // session that never existed.
    void SetOnClose(SessionCallback callback);

    // Both replace an earlier callback.
    void SetSendSignalCb(SignalCallback callback);
    void SetUpdateIce(IceCallback callback);

    // Hosts are IP addresses; ports below 1 mean 19302 and 5000. Returns 0, also when the engine runs already, and -1
    // for a failure.
    virtual int Init(const std::string &stunHost, int stunPort, const std::string &relayHost, int relayPort) = 0;

    // Closes all channels, without callbacks for them, and waits for callbacks that are under way: hold no lock that
    // they take.
    virtual void Uninit() = 0;

    // Takes a message that another peer's engine has handed to its host. Returns 0, or -1 for a message that is not
    // JSON or while the engine does not run.
    virtual signed char HandleSignal(unsigned char signalType, const char *data, int length) = 0;

    // Begins to open a channel, which may take 30 seconds. Returns null for an empty id or while the engine does not
    // run.
    virtual std::shared_ptr<P2PNewChannel> CreateChannel(const std::string &localId, const std::string &peerId,
                                                         void *context) = 0;
    virtual std::shared_ptr<P2PNewChannel> CreateChannel(const std::string &localId, const std::string &peerId) = 0;

    // Replaces the list of STUN and relay servers, a JSON text.
    virtual void UpdateIceInfo(std::string &iceInfo) = 0;

protected:
    ~IP2PEngine() = default;

    std::list<SessionCallback> m_onAccept, m_onConnected, m_onClose;
    SignalCallback m_sendSignal;
    IceCallback m_updateIce;
};

} // namespace zarn
