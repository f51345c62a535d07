#pragma once

#include "ports/port.h"
#include "relay/channelTable.h"

#include <deque>

namespace KESHP2P {

class relayEntry;

struct protocolAddress
{
    socketAddress address;
    protocolType protocol = PROTO_UDP;
};

// How a relay port presents itself to its servers.
struct relayAccount
{
    std::string username;
    std::string password;
    std::string extension1 = {};
    std::string extension2 = {};
    std::string cookie = {};
    stunFraming framing = FRAMING_RFC5389; // TURN; classic framing selects the older relay protocol
};

// What the current server has granted; it is reset when that server is given up. Times are seconds.
struct relayAllocation
{
    bool allocated = false;
    std::string realm;
    std::string nonce;
    std::string integrityKey;
    std::uint32_t lifetime = 900;
    std::int64_t refreshDue = 0;
    bool refreshPending = false;
};

// A port whose address lies on a relay server, for peers that cannot be reached directly.
class relayPort : public port
{
public:
    relayPort(KESHBase::thread &thread, const KESHBase::network &network, const socketAddress &localAddress,
              relayAccount account);
    ~relayPort() override;

    void addServerAddress(const protocolAddress &server);

    void prepareAddress() override;
    connection *createConnection(const candidate &remote, candidateOrigin origin) override;
    int sendTo(const char *data, std::size_t size, const socketAddress &address, bool payload) override;
    int setOption(int option, int value) override;
    int getError() const override { return m_error; }

private:
    friend class relayEntry;
    friend class relayRequest;

    bool usesTurn() const { return m_account.framing == FRAMING_RFC5389; }
    relayEntry *entryFor(const socketAddress &address, bool payload);
    void addExternalAddress(const protocolAddress &external);
    void setReady();

    const socketAddress m_localAddress;
    relayAccount m_account;
    std::deque<protocolAddress> m_serverAddresses;
    bool m_ready = false;
    int m_error = 0;
    std::vector<std::pair<int, int>> m_socketOptions;
    relayAllocation m_allocation;
    channelTable m_channels;
    std::vector<std::unique_ptr<relayEntry>> m_entries;
};

} // namespace KESHP2P
