#pragma once

#include <IceServers/Export.h>

#include <memory>
#include <string>

namespace testbed {

// The STUN server and the relay (TURN) server of the peer-to-peer transport, on 127.0.0.1. They share no code with
// the client. The relay checks the account "peerToPeer.relayUser" of the deployment's settings.
class ICESERVERS_API IceServers
{
public:
    static constexpr int usualStunPort = 19302, usualRelayPort = 5000;

    struct RelayCounts
    {
        int challenges = 0; // responses 401 and 438
        int allocations = 0;
        int refreshes = 0;
        int releases = 0;
        int channelBinds = 0;
        long relayedDatagrams = 0;
    };

    // Port 0 stands for any free port.
    explicit IceServers(int stunPort = 0, int relayPort = 0);
    ~IceServers();

    // 0 when the wanted port is in use.
    int stunPort() const;
    int relayPort() const;

    // The signalling service's reply to a request for servers.
    std::string serverList() const;

    RelayCounts relayCounts() const;
    // The longest lifetime that the relay grants from now on.
    void setRelayLifetime(int seconds);
    // The next authenticated request is refused with 438.
    void expireNonce();

private:
    struct Parts;
    std::unique_ptr<Parts> m_parts;
};

} // namespace testbed
