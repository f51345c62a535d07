#pragma once

#include "relay/RelayLocator.h"

struct WOLFSSL;
struct sockaddr;

namespace KESH {

class TlsContext;

// The socket and the TLS session of one relay connection, both non-blocking. Used on the session thread only. Functions
// that return an int give 0 or a TcpBufferError; each wait ends when the session stops.
class RelayLink
{
public:
    struct Transfer
    {
        enum Outcome { Done, WantRead, WantWrite, Closed, Failed };
        Outcome outcome;
        std::size_t count = 0; // when done
        int tlsError = 0;
    };

    RelayLink(const SessionContext &session, const RelayLocator &locator);
    ~RelayLink();

    // Tries both address families, in the order that suits the network.
    int connect(const RelayAddress &address);
    // After connect() to the same address. The relay must present a certificate for its certifiedName(). When it
    // refuses to resume an earlier TLS session, this connects again.
    int BuildSslConnectToServer(const std::string &certificateFile, const RelayAddress &address, bool mayResume = true);
    void ShutDownConnect();

    // Exactly that many bytes before the deadline, for the connect exchange.
    bool NonBlockingSSLRead(char *buffer, std::size_t size, Millis deadline);
    bool NonBlockingSSLWrite(std::string_view bytes, Millis deadline);

    // Without waiting. A write that is not done must be repeated with the same bytes.
    Transfer read(char *buffer, std::size_t size);
    Transfer write(std::string_view bytes);

    int socket() const { return m_sock; }
    const std::string &connectedAddress() const { return m_connectedAddress; }
    // The errno of the failure that ended the connection; 0 when the system reported none.
    int systemError() const { return m_systemError; }

private:
    int BuildConnectIPv4(const RelayAddress &address, Millis timeout);
    int BuildConnectIPv6(const RelayAddress &address, Millis timeout);
    bool createSocket(int family);
    int connectSocket(const sockaddr *address, unsigned size, Millis timeout);
    Transfer outcomeOf(int result);
    bool awaitRetry(const Transfer &transfer, const char *direction, Millis deadline);

    const SessionContext &m_session;
    const RelayLocator &m_locator;
    std::shared_ptr<TlsContext> m_tlsContext;
    WOLFSSL *m_ssl = nullptr;
    int m_sock = -1;
    int m_systemError = 0;
    std::string m_connectedAddress;
};

} // namespace KESH
