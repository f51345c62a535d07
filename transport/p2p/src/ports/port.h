#pragma once

#include "base/thread.h"
#include "net/asyncPacketSocket.h"
#include "net/networkManager.h"
#include "ports/candidate.h"
#include "stun/stunMessage.h"

#include <optional>

namespace KESHP2P {

class connection;

// Where a remote candidate was learned.
enum candidateOrigin { ORIGIN_THIS_PORT, ORIGIN_OTHER_PORT, ORIGIN_SIGNALLING };

// One local endpoint: it produces candidates, owns the connections that start from it and answers the peer's pings.
// Ten seconds after `start` it deletes itself as soon as it has no connections. Used on its own thread only.
class port : public KESHBase::messageHandler, public sigslot::hasSlots
{
public:
    port(KESHBase::thread &thread, std::string type, const KESHBase::network &network);
    ~port() override;

    virtual void prepareAddress() = 0;
    virtual connection *createConnection(const candidate &remote, candidateOrigin origin) = 0;
    // `payload` is false for STUN traffic.
    virtual int sendTo(const char *data, std::size_t size, const socketAddress &address, bool payload) = 0;
    virtual int setOption(int option, int value) = 0;
    virtual int getError() const = 0;

    KESHBase::thread &getThread() const { return m_thread; }
    const std::string &type() const { return m_type; }
    const KESHBase::network &getNetwork() const { return m_network; }
    const std::string &usernameFragment() const { return m_usernameFragment; }
    const std::vector<candidate> &candidates() const { return m_candidates; }
    std::vector<connection *> connections() const;
    connection *getConnection(const socketAddress &address) const;
    std::string toString() const { return "port[:" + m_type + ":" + m_network.toString() + "]"; }
    void setPreference(float preference) { m_preference = preference; }
    void setGeneration(std::uint32_t generation) { m_generation = generation; }

    void start();
    void onMessage(KESHBase::message *msg) override;

    void dispatchPacket(const char *data, std::size_t size, const socketAddress &source);
    // False when the datagram is not STUN. A STUN message that is refused here leaves `message` empty.
    bool getStunMessage(const char *data, std::size_t size, const socketAddress &source,
                        std::optional<stunMessage> &message, std::string &remoteUsername);
    void sendBindingResponse(const stunMessage &request, const socketAddress &address);
    void sendBindingErrorResponse(const stunMessage &request, const socketAddress &address, stunError code);

    // Null for protocols other than UDP, and when the system has no socket to give.
    std::unique_ptr<KESHBase::asyncPacketSocket> createPacketSocket(protocolType protocol, int family);

    sigslot::signal<port *> signalAddressReady;
    sigslot::signal<port *> signalAddressError;
    sigslot::signal<port *, connection *> signalConnectionCreated;
    sigslot::signal<port *, const socketAddress &, const stunMessage &, const std::string &> signalUnknownAddress;
    sigslot::signal<port *> signalDestroyed;

protected:
    void addAddress(const socketAddress &address, const std::string &protocol, bool final);
    connection *addConnection(connection *added);

private:
    enum { MSG_PORT_EXPIRED = 1, MSG_DELETE_PORT = 2 };
    enum lifetimeState { LIFETIME_NEW, LIFETIME_STARTED, LIFETIME_EXPIRED, LIFETIME_ENDED };

    void onReadPacket(const char *data, std::size_t size, const socketAddress &source);
    bool checkResponse(const stunMessage &response, const std::string &username);
    void onConnectionDestroyed(connection *destroyed);
    void destroy();

    lifetimeState m_lifetimeState = LIFETIME_NEW;
    std::uint32_t m_generation = 0;
    float m_preference = -1;
    KESHBase::thread &m_thread;
    const std::string m_type;
    const KESHBase::network &m_network;
    const std::string m_usernameFragment;
    const std::string m_password;
    std::vector<candidate> m_candidates;
    std::map<socketAddress, connection *> m_connections; // by remote address; a dead one deletes itself
};

} // namespace KESHP2P
