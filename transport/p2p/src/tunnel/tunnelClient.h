#pragma once

#include "allocator/basicPortAllocator.h"
#include "tunnel/signalTask.h"
#include "tunnel/tunnelChannel.h"

#include <set>

namespace KESHP2P {

// The object behind a _KESHP2PClient. Its main thread runs signalling, channels and sessions; its worker thread runs
// the sockets and the pseudo-TCP timers. The public functions may be called from any thread.
class tunnelClient : public sessionClient, public KESHBase::messageHandler
{
public:
    struct sessionReference
    {
        std::shared_ptr<tunnelChannel> channel;
        std::shared_ptr<tunnelSession> stream;
    };

    tunnelClient(_KESHP2PClient *record, std::size_t maxChannels);
    // Not on one of the client's own threads.
    ~tunnelClient() override;

    bool initTunnelClient(const std::string &stunHost, int stunPort, const std::string &returnHost, int returnPort);
    void startTunnelClient();
    bool stopTunnelClient(bool destroyChannels);
    bool isInitialised() const { return m_state != STATE_CREATED; }
    bool isOwnThread() const { return m_mainThread.isCurrent() || m_workerThread.isCurrent(); }

    bool handleSignal(unsigned char type, std::string_view text);

    // Returns the channel id, empty on failure.
    std::string createTunnel(const std::string &localId, const std::string &peerId, int timeoutMs);
    bool destroyChannel(const std::string &channelId);
    std::shared_ptr<tunnelChannel> findChannel(const std::string &channelId);
    bool isOverChannelLimit();
    void chanStatusHandler(const std::string &channelId, unsigned char status, unsigned char linkType,
                           bool createdLocally);

    bool createSession(const std::string &channelId, unsigned char limitMode, _p2pSessionId &handle);
    // Both pointers are null when the session no longer exists.
    sessionReference findSession(const _p2pSessionId &handle);

    clientCallbacks callbacks;

private:
    enum clientState { STATE_CREATED, STATE_INITIALISED, STATE_STARTED };
    enum {
        MSG_CREATE_CHANNEL = 1,
        MSG_DESTROY_CHANNEL,
        MSG_DESTROY_ALL,
        MSG_REQUEST_SERVERS,
        MSG_SERVER_REPLY,
        MSG_SERVER_TIMEOUT
    };

    struct tunnelData
    {
        std::string localId, peerId, channelId;
        int timeoutMs;
    };

    bool checkStarted() const;
    std::size_t channelCount() const { return m_channels.size() + m_requestedChannels.size(); }

    // On the main thread.
    void onMessage(KESHBase::message *msg) override;
    void onCreateChannel(session *created, bool incoming) override;
    void onDestroyChannel(session *destroyed) override;
    void openChannel(const tunnelData &request);
    void closeChannel(const std::string &channelId);
    void destroyTunnel();
    void getIceServerInfo();
    void handerICEServerInfo(const Json::Value &reply);
    int applyServerList(const Json::Value &reply);

    const std::size_t m_maxChannels;
    KESHBase::thread m_mainThread{nullptr, "WDP2P_MAIN_THRD"};
    KESHBase::thread m_workerThread{nullptr, "WDP2P_WORK_THRD"};
    int m_serverRetryCount = 0;

    // Set once, before the state leaves STATE_CREATED.
    KESHBase::networkManager m_networkManager;
    std::unique_ptr<basicPortAllocator> m_allocator;
    std::unique_ptr<sessionManager> m_sessionManager;
    std::unique_ptr<signalTask> m_signalTask;

    std::mutex m_channelLock; // guards the two containers and changes of the state
    std::atomic<clientState> m_state{STATE_CREATED};
    std::map<std::string, std::shared_ptr<tunnelChannel>> m_channels;
    std::set<std::string> m_requestedChannels; // handed out, but not yet opened by the main thread
};

} // namespace KESHP2P
