#pragma once

#include "relay/SessionContext.h"

namespace KESH {

struct RelayAddress
{
    std::string ipv4; // either may be a host name or a literal
    std::string ipv6;
    int port = 0;
    std::string domainName;     // empty when the lookup gave none
    bool mayBeOutdated = false; // remembered by the client: when it fails, a lookup tells whether it has changed

    // What the relay's certificate must name: the domain, the host if it has a name, or the deployment's setting.
    // Only without all of these is it the bare address.
    std::string certifiedName() const;
};

// Knows where the session connects next, and when: the relay address, its lookup through the client, and the wait
// between two attempts. The client's threads update it; only the session thread calls the blocking functions.
class RelayLocator
{
public:
    explicit RelayLocator(SessionContext &session);

    // Takes the addresses of the connection record.
    void initialise(const ConnectParams &params);
    RelayAddress address() const;

    void UpdateLoginParam(const ConnectUpdate &update);
    // With port -1, `text` is the response to the lookup.
    void UpdateRelayAddress(const std::string &text, int port);
    void TryReconnect();
    // True from an update until the session acts on it: the current connection leads to the wrong relay.
    bool isAddressUpdated() const { return m_isAddressUpdated; }

    // Makes sure that an address is known: 0, ERR_LOOKUP_TIMEOUT, ERR_LOOKUP_RESPONSE or -1.
    int ConnectLookupServer();
    // The address for the attempt that begins now.
    RelayAddress beginAttempt();
    // The next attempt starts with a lookup, unless an update is pending.
    void attemptFailed();
    void attemptSucceeded();
    // A request to reconnect that arrives while connected has no effect.
    void dropReconnectRequest() { m_shouldExitSleep = false; }
    void waitBeforeReconnect();

private:
    static constexpr Millis shortReconnectWait = 3000;

    bool usesAssignment() const;
    Json::Value lookupRequest() const;
    int awaitLookupResponse(Millis start);
    int GetConnectedIP(const std::string &response);
    void reportLookup(Millis startTime, int status) const;

    SessionContext &m_session;
    std::atomic<bool> m_isAddressUpdated{false};
    std::atomic<bool> m_shouldExitSleep{false};
    std::atomic<Millis> m_reconnectWait{shortReconnectWait};
    bool m_isLookupDue = false; // at once; of the session thread

    mutable std::mutex m_mutex; // guards the two below, and the setting of m_isAddressUpdated
    RelayAddress m_address;
    std::string m_lookupResponse;
};

} // namespace KESH
