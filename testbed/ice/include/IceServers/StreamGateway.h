#pragma once

#include <IceServers/Export.h>

#include <memory>

namespace testbed {

// The TCP or TLS listener of a relay, on a free port of 127.0.0.1. It speaks the stream framing of RFC 5766 and passes
// each connection on to the relay's UDP port as a client of its own. Destroying it closes the connections.
class ICESERVERS_API StreamGateway
{
public:
    enum Protocol { Tcp, Tls, TlsWithWrongCertificate };

    StreamGateway(int relayPort, Protocol protocol);
    ~StreamGateway();

    int port() const;

private:
    struct Parts;
    std::unique_ptr<Parts> m_parts;
};

} // namespace testbed
