#pragma once

#include "net/IPAddress.h"

#include <openssl/types.h>

#include <string>
#include <string_view>

namespace KESHBase {

// The client side of one TLS connection, without a socket: its owner moves the bytes. The server needs a certificate
// for its IP address from a CA of the system or of the deployment.
class tlsClient
{
public:
    explicit tlsClient(const IPAddress &server);
    ~tlsClient();
    tlsClient(const tlsClient &) = delete;
    tlsClient &operator=(const tlsClient &) = delete;

    bool isEstablished() const;
    // Advances the handshake and appends what can be decrypted to `plain`. False when the connection is over.
    bool receive(std::string_view encrypted, std::string &plain);
    bool send(std::string_view plain);
    // What `receive` and `send` have produced for the server.
    std::string takeOutput();

private:
    SSL *m_connection;
};

} // namespace KESHBase
