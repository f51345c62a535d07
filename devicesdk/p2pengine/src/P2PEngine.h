#pragma once

#include <Sorrin/IP2PEngine.h>

namespace zarn {

class P2PEngine;

// What the transport's callbacks get, and find the engine by.
struct EngineClient : KESHP2P::_KESHP2PClient
{
    std::atomic<P2PEngine *> owner{nullptr}; // null while the engine does not run
};

class P2PEngine final : public IP2PEngine
{
public:
    P2PEngine();
    ~P2PEngine() { Uninit(); }

    int Init(const std::string &stunHost, int stunPort, const std::string &relayHost, int relayPort) override;
    void Uninit() override;
    signed char HandleSignal(unsigned char signalType, const char *data, int length) override;
    std::shared_ptr<P2PNewChannel> CreateChannel(const std::string &localId, const std::string &peerId,
                                                 void *context) override;
    std::shared_ptr<P2PNewChannel> CreateChannel(const std::string &localId, const std::string &peerId) override;
    void UpdateIceInfo(std::string &iceInfo) override;

    // The transport's events, on its thread.
    void OnChannelStatus(const std::string &channelId, unsigned char status);
    void OnRtt(const std::string &channelId, int milliseconds);
    void OnSessionStatus(const std::string &channelId, const KESHP2P::_p2pSessionId &id, unsigned char status);
    void OnRecv(const std::string &channelId, KESHP2P::_p2pSessionId &id, const unsigned char *data, unsigned length);
    // Returns -1 when there is nobody to send the message.
    signed char OnSignalMsg(const std::string &fromId, const std::string &toId, unsigned char signalType,
                            const char *data, int length);

private:
    // Not locked when a callback would have to wait for another thread that starts or ends the engine.
    std::unique_lock<std::mutex> lockRunning();
    void destroyClient();
    std::shared_ptr<P2PNewChannel> findChannel(const std::string &channelId);
    void addPeersChannel(const std::string &channelId, const std::string &connectType);
    void removeChannel(const std::string &channelId, unsigned char status);
    void removeAllChannels();
    void reportEnd(const std::shared_ptr<P2PNewChannel> &channel, const std::shared_ptr<_P2PSessionInfo> &session,
                   unsigned char status);

    EngineClient m_client;
    std::mutex m_running; // held by Init() and Uninit()

    std::mutex m_lock; // guards m_channels
    std::map<std::string, std::shared_ptr<P2PNewChannel>> m_channels;
};

} // namespace zarn
