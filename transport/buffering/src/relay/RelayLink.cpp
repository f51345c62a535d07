/*
 * Opens the TCP connection to a relay, runs the TLS handshake over it with wolfSSL and moves bytes
 * without blocking. connect() comes first, then BuildSslConnectToServer(), then reads and writes;
 * ShutDownConnect() has to end one connection before the next begins, because m_sock and m_ssl are
 * simply overwritten. outcomeOf() sorts each wolfSSL result into a Transfer, which tells the
 * caller whether to go on, wait for the socket or give up.
 */
#include "relay/RelayLink.h"

#include "common/Network.h"
#include "relay/TlsContext.h"

#include <wolfssl/options.h>

#include <wolfssl/error-ssl.h>
#include <wolfssl/ssl.h>
#include <wolfssl/wolfcrypt/ecc.h>

#include <arpa/inet.h>
#include <netinet/tcp.h>
#include <poll.h>
#include <unistd.h>

#include <cstring>

namespace KESH {

namespace {

constexpr Millis connectTimeout = 10000;

// While there is another address to try: IPv4 after IPv6, whose packets vanish in some networks, or that of a lookup
// after a remembered one. Players wait only 10 s for the first frame.
constexpr Millis firstConnectTimeout = 3000;

constexpr Millis handshakeTimeout = 10000;

// Without it Linux retransmits to a dead peer for a quarter of an hour.
constexpr unsigned unacknowledgedDataTimeout = 20000;

// During a handshake wolfSSL fills 4 MB of elliptic-curve tables for the calling thread, and never frees them itself.
struct CurveTablesGuard
{
    ~CurveTablesGuard()
    {
#ifdef FP_ECC
        wc_ecc_fp_free();
#endif
    }
};

bool isPort(int port)
{
    return port > 0 && port <= 0xFFFF;
}

} // namespace

RelayLink::RelayLink(const SessionContext &session, const RelayLocator &locator)
    : m_session(session), m_locator(locator)
{
}

RelayLink::~RelayLink()
{
    ShutDownConnect();
}

int RelayLink::connect(const RelayAddress &address)
{
    m_connectedAddress.clear();
    m_systemError = 0;
    NetworkEnvironment environment;
    bool isIPv6First = false;
    Network::GetInstance().GetNetWorkStatus(environment, isIPv6First, [this] { return m_session.isStopping(); });
    // The flag counts only where both families work; an IPv6-only network starts with IPv6
    // regardless.
    isIPv6First = environment == NetworkEnvironment::IPv6 || (environment == NetworkEnvironment::Both && isIPv6First);

    const Millis timeout = address.mayBeOutdated ? firstConnectTimeout : connectTimeout;
    const bool hasIPv4 = !address.ipv4.empty() && !IsIPv6Address(address.ipv4);
    // With a fresh address of both families and IPv6 first, IPv6 gets 3 s and IPv4 then 10 s; a
    // remembered address gets 3 s for each.
    const int first = isIPv6First ? BuildConnectIPv6(address, hasIPv4 ? firstConnectTimeout : timeout)
                                  : BuildConnectIPv4(address, timeout);
    if (first == 0)
        return 0;
    // A failed attempt may leave its socket open, and the second attempt would overwrite m_sock
    // and leak it.
    ShutDownConnect();
    const int second = isIPv6First ? BuildConnectIPv4(address, timeout) : BuildConnectIPv6(address, timeout);
    if (second == 0)
        return 0;
    ShutDownConnect();
    // That the relay has no IPv6 address says nothing about why its IPv4 address failed.
    return second == ERR_NO_IPV6_ADDRESS ? first : second;
}

bool RelayLink::createSocket(int family)
{
    m_sock = ::socket(family, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, IPPROTO_TCP);
    if (m_sock < 0) {
        m_systemError = errno;
        return false;
    }
    const int on = 1;
    setsockopt(m_sock, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
    setsockopt(m_sock, IPPROTO_TCP, TCP_USER_TIMEOUT, &unacknowledgedDataTimeout, sizeof unacknowledgedDataTimeout);
    return true;
}

int RelayLink::BuildConnectIPv4(const RelayAddress &address, Millis timeout)
{
    if (!createSocket(AF_INET)) {
        SESSION_LOG(m_session, "please check socket error.\n");
        return ERR_CREATE_SOCKET;
    }
    SESSION_LOG(m_session, "create the m_sock %d and TCP_NODELAY = %d.\n", m_sock, 1);
    const std::string numeric = ResolveHostName(address.ipv4, [this] { return m_session.isStopping(); });
    sockaddr_in target{};
    target.sin_family = AF_INET;
    target.sin_port = htons(address.port);
    // The range check on the int is needed because htons() takes 16 bits: 65979 would wrap to port
    // 443.
    if (inet_pton(AF_INET, numeric.c_str(), &target.sin_addr) != 1 || !isPort(address.port)) {
        SESSION_LOG(m_session, "cannot parse server name.\n");
        return ERR_RESOLVE;
    }
    SESSION_LOG(m_session, "start connect relay: %s:%d\n", numeric.c_str(), address.port);
    m_connectedAddress = numeric;
    return connectSocket(reinterpret_cast<const sockaddr *>(&target), sizeof target, timeout);
}

int RelayLink::BuildConnectIPv6(const RelayAddress &address, Millis timeout)
{
    // The ipv4 field may itself hold an IPv6 literal, which serves when ipv6 has none.
    const std::string &literal = IsIPv6Address(address.ipv6) ? address.ipv6 : address.ipv4;
    sockaddr_in6 target{};
    target.sin6_family = AF_INET6;
    target.sin6_port = htons(address.port);
    if (inet_pton(AF_INET6, literal.c_str(), &target.sin6_addr) != 1 || !isPort(address.port)) {
        SESSION_LOG(m_session, "invalid ipv6 address\n");
        return ERR_NO_IPV6_ADDRESS;
    }
    if (!createSocket(AF_INET6)) {
        SESSION_LOG(m_session, "create ipv6 socket error\n");
        return ERR_CREATE_SOCKET;
    }
    SESSION_LOG(m_session, "create m_sock %d, relay ipv4 addr:%s, ipv6 addr:%s, port=%d.\n", m_sock,
                address.ipv4.c_str(), address.ipv6.c_str(), address.port);
    m_connectedAddress = literal;
    SESSION_LOG(m_session, "start to connect relay:%s:%d\n", literal.c_str(), address.port);
    // Every failure in here, even a stop or a time-out, reaches the caller as ERR_CONNECT, while
    // the IPv4 path passes the exact code on.
    if (connectSocket(reinterpret_cast<const sockaddr *>(&target), sizeof target, timeout) != 0) {
        SESSION_LOG(m_session, "connect relay server failed, errno:%d[%s]\n", m_systemError,
                    std::strerror(m_systemError));
        return ERR_CONNECT;
    }
    SESSION_LOG(m_session, "server connected\n");
    return 0;
}

// Starts a non-blocking connect and waits until the kernel reports its result, the deadline passes
// or the session stops. On failure the socket stays open for ShutDownConnect() to close.
int RelayLink::connectSocket(const sockaddr *address, unsigned size, Millis timeout)
{
    if (m_session.isStopping())
        return ERR_FAILED;
    const Millis deadline = GetTickMs() + timeout;
    int error = ::connect(m_sock, address, size) == 0 ? 0 : errno;
    while (error == EINPROGRESS) {
        if (m_session.isStopping())
            return ERR_FAILED;
        if (GetTickMs() >= deadline) {
            SESSION_LOG(m_session, "out of loops in connect server!\n");
            return ERR_CONNECT_TIMEOUT;
        }
        const int events = m_session.wait(deadline - GetTickMs(), m_sock, POLLOUT);
        if (events < 0) {
            m_systemError = errno;
            SESSION_LOG(m_session, "select error, %s\n", std::strerror(m_systemError));
            return ERR_CONNECT_WAIT;
        }
        socklen_t length = sizeof error;
        // A writable socket only means that the attempt has ended. SO_ERROR tells how: 0 for
        // connected, else an errno, and either ends the loop. When wait() returns 0, error stays
        // EINPROGRESS and the stop and the deadline are checked again.
        if (events > 0 && getsockopt(m_sock, SOL_SOCKET, SO_ERROR, &error, &length) != 0)
            error = errno;
    }
    m_systemError = error;
    if (error != 0) {
        SESSION_LOG(m_session, "getsockopt SO_ERROR of SOL_SOCKET not zero!\n");
        return ERR_SOCKET_ERROR;
    }
    SESSION_LOG(m_session, "connect successfully!\n");
    return 0;
}

// Drives the handshake on the connected socket until it succeeds, fails or runs out of time. m_ssl
// must be null on entry. Failure can leave the TLS session and the socket in place, so the caller
// has to call ShutDownConnect().
int RelayLink::BuildSslConnectToServer(const std::string &certificateFile, const RelayAddress &address, bool mayResume)
{
    const std::string name = address.certifiedName();
    const CurveTablesGuard freeTables;
    int error = 0;
    // The context is kept across reconnects, so once it exists a different certificateFile in a
    // later call has no effect.
    if (!m_tlsContext && !(m_tlsContext = TlsContext::forCertificateFile(certificateFile, error)))
        return error;
    m_ssl = wolfSSL_new(m_tlsContext->get());
    // Both steps have to precede the handshake: the first makes wolfSSL match the relay's
    // certificate against the name, the second sends the name to the relay. SNI carries host names
    // only, so an IP address skips it.
    const auto expectName = [&] {
        return wolfSSL_check_domain_name(m_ssl, name.c_str()) == WOLFSSL_SUCCESS &&
               (IsIPAddress(name) ||
                wolfSSL_UseSNI(m_ssl, WOLFSSL_SNI_HOST_NAME, name.data(), name.size()) == WOLFSSL_SUCCESS);
    };
    if (!m_ssl || !expectName()) {
        SESSION_LOG(m_session, "please check why ssl cannot be created.\n");
        return ERR_CREATE_TLS;
    }
    if (wolfSSL_set_fd(m_ssl, m_sock) != WOLFSSL_SUCCESS) {
        SESSION_LOG(m_session, "Attach to Line fail!\n");
        return ERR_ATTACH_TLS;
    }
    // Without this flag a write to a connection that the relay has closed would raise SIGPIPE,
    // which ends the process by default.
    wolfSSL_SetIOWriteFlags(m_ssl, MSG_NOSIGNAL);
    // Address, port and name together form the key under which a TLS session is remembered,
    // resumed and forgotten.
    const std::string relay = m_connectedAddress + ' ' + std::to_string(address.port) + ' ' + name;
    const bool isResuming = mayResume && m_tlsContext->resumeSession(m_ssl, relay);

    const Millis deadline = GetTickMs() + handshakeTimeout;
    while (!m_session.isStopping() && GetTickMs() < deadline) {
        errno = 0;
        const Transfer step = outcomeOf(wolfSSL_connect(m_ssl));
        if (step.outcome == Transfer::Done) {
            SESSION_LOG(m_session, "ssl connected, resumed:%d\n", wolfSSL_session_reused(m_ssl));
            m_tlsContext->rememberSession(m_ssl, relay);
            return 0;
        }
        if (step.outcome != Transfer::WantRead && step.outcome != Transfer::WantWrite) {
            SESSION_LOG(m_session, "cannot connect ssl,ret:%d  errno:%d\n", step.tlsError, m_systemError);
            if (isResuming) { // wolfSSL fails when the relay no longer knows the session
                m_tlsContext->forgetSession(relay);
                ShutDownConnect();
                const int error = connect(address);
                // The failed handshake has spent the old connection, hence the new one. Passing
                // false keeps isResuming false in the nested call, which limits this to one retry.
                return error != 0 ? error : BuildSslConnectToServer(certificateFile, address, false);
            }
            if (step.tlsError == DOMAIN_NAME_MISMATCH)
                SESSION_LOG(m_session, "the relay's certificate does not name %s\n", name.c_str());
            return ERR_TLS_HANDSHAKE;
        }
        // The handshake changes direction, so the wait follows what wolfSSL asked for; polling for
        // POLLOUT while it wants data would return at once and spin.
        m_session.wait(deadline - GetTickMs(), m_sock, step.outcome == Transfer::WantRead ? POLLIN : POLLOUT);
    }
    SESSION_LOG(m_session, "cannot connect ssl, time out!\n");
    return ERR_TLS_HANDSHAKE;
}

void RelayLink::ShutDownConnect()
{
    // TLS goes first, because its close notification still needs the socket. Resetting both
    // members lets the destructor call this again without effect.
    if (m_ssl) {
        // One try: it sends our close notification, and the relay's is not worth waiting for.
        const int result = wolfSSL_shutdown(m_ssl);
        SESSION_LOG(m_session, " shutdown m_ssl returns %d\n", result);
        wolfSSL_free(m_ssl);
        m_ssl = nullptr;
        wolfSSL_ERR_clear_error();
    }
    if (m_sock >= 0) {
        shutdown(m_sock, SHUT_RDWR);
        const int result = close(m_sock);
        SESSION_LOG(m_session, " close m_sock[%d] with ret %d...\n", m_sock, result);
        m_sock = -1;
    }
}

// Expects errno to be 0 before the wolfSSL call, so that a leftover value is not taken for the
// cause of this failure. It is saved first here, since wolfSSL_get_error() may change it.
RelayLink::Transfer RelayLink::outcomeOf(int result)
{
    if (result > 0)
        return {Transfer::Done, static_cast<std::size_t>(result)};
    const int systemError = errno;
    const int error = wolfSSL_get_error(m_ssl, result);
    if (error == WOLFSSL_ERROR_WANT_READ)
        return {Transfer::WantRead};
    if (error == WOLFSSL_ERROR_WANT_WRITE)
        return {Transfer::WantWrite};
    // EAGAIN only says that the non-blocking socket had nothing to give or take, so it does not
    // count as the cause.
    m_systemError = systemError == EAGAIN ? 0 : systemError;
    return {error == WOLFSSL_ERROR_ZERO_RETURN ? Transfer::Closed : Transfer::Failed, 0, error};
}

RelayLink::Transfer RelayLink::read(char *buffer, std::size_t size)
{
    errno = 0;
    return outcomeOf(wolfSSL_read(m_ssl, buffer, static_cast<int>(size)));
}

RelayLink::Transfer RelayLink::write(std::string_view bytes)
{
    errno = 0;
    return outcomeOf(wolfSSL_write(m_ssl, bytes.data(), static_cast<int>(bytes.size())));
}

// Decides after an unfinished transfer whether to try again. The wait comes last in the chain, so
// it runs only when no reason to give up was found. True does not promise that the socket is
// ready: the repeated transfer may end up here again.
bool RelayLink::awaitRetry(const Transfer &transfer, const char *direction, Millis deadline)
{
    if (m_session.isStopping())
        return false;
    if (transfer.outcome == Transfer::Closed)
        SESSION_LOG(m_session, "SSL_ERROR_ZERO_RETURN!\n");
    else if (transfer.outcome == Transfer::Failed)
        SESSION_LOG(m_session, "other error of SSL_%s, %d!\n", direction, transfer.tlsError);
    else if (GetTickMs() >= deadline)
        SESSION_LOG(m_session, "non-blocking %s time out!\n", direction);
    else if (m_locator.isAddressUpdated())
        SESSION_LOG(m_session, "relay ip change, reconnect quickly!!! \n");
    else if (m_session.wait(deadline - GetTickMs(), m_sock, transfer.outcome == Transfer::WantRead ? POLLIN : POLLOUT) <
             0)
        SESSION_LOG(m_session, "non-blocking select error!\n");
    else
        return true;
    return false;
}

bool RelayLink::NonBlockingSSLRead(char *buffer, std::size_t size, Millis deadline)
{
    if (!m_ssl) {
        SESSION_LOG(m_session, "clear text is unsupported!\n");
        return false;
    }
    // A transfer that is not done has count 0, so only received bytes move the position: 4 bytes
    // arriving as 1 and 3 take two successful reads.
    for (std::size_t done = 0; done < size;) {
        const Transfer transfer = read(buffer + done, size - done);
        if (transfer.outcome != Transfer::Done && !awaitRetry(transfer, "read", deadline))
            return false;
        done += transfer.count;
    }
    return true;
}

bool RelayLink::NonBlockingSSLWrite(std::string_view bytes, Millis deadline)
{
    if (!m_ssl) {
        SESSION_LOG(m_session, "clear text is unsupported!\n");
        return false;
    }
    while (!bytes.empty()) {
        const Transfer transfer = write(bytes);
        if (transfer.outcome != Transfer::Done && !awaitRetry(transfer, "write", deadline))
            return false;
        // An unfinished write removes nothing, so the next pass offers the same bytes, as wolfSSL
        // requires.
        bytes.remove_prefix(transfer.count);
    }
    return true;
}

} // namespace KESH
