#include <IceServers/StreamGateway.h>

#include "../../src/Authority.h"
#include "StunPacket.h"

#include <Deployment/Deployment.h>
#include <IceServers/UdpLoop.h>
#include <PlatformOs/Threads.h>

#include <openssl/ssl.h>

#include <poll.h>
#include <unistd.h>

#include <csignal>
#include <vector>

namespace testbed {

namespace {

using Stream = OpenSslPointer<BIO, BIO_free_all>;

bool isChannelData(std::string_view packet)
{
    return fromBigEndian(packet.substr(0, 2)) >= 0x4000;
}

bool readMore(BIO *stream, std::string &packet, std::size_t count)
{
    for (packet.resize(packet.size() + count); count > 0;) {
        const int got = BIO_read(stream, packet.data() + packet.size() - count, static_cast<int>(count));
        if (got <= 0)
            return false;
        count -= got;
    }
    return true;
}

bool passToRelay(BIO *stream, int relay)
{
    std::string packet, padding;
    if (!readMore(stream, packet, 4))
        return false;
    const std::size_t length = fromBigEndian(packet.substr(2, 2));
    if (!readMore(stream, packet, isChannelData(packet) ? length : 16 + length) ||
        !readMore(stream, padding, -length % 4))
        return false;
    send(relay, packet.data(), packet.size(), 0);
    return true;
}

bool passToClient(int relay, BIO *stream)
{
    char datagram[65536];
    const ssize_t size = recv(relay, datagram, sizeof datagram, 0);
    if (size < 4)
        return false;
    std::string packet(datagram, size);
    if (isChannelData(packet))
        packet.replace(2, 2, bigEndian(size - 4, 2)).append(-packet.size() % 4, 0);
    // In two pieces, so that clients have to reassemble.
    return BIO_write(stream, packet.data(), 3) > 0 &&
           BIO_write(stream, packet.data() + 3, static_cast<int>(packet.size() - 3)) > 0;
}

void serve(int client, SSL_CTX *tls, int relayPort)
{
    sigset_t brokenPipe;
    sigemptyset(&brokenPipe);
    sigaddset(&brokenPipe, SIGPIPE);
    pthread_sigmask(SIG_BLOCK, &brokenPipe, nullptr);

    BIO *plain = BIO_new_socket(client, BIO_NOCLOSE);
    const Stream stream(tls ? BIO_push(BIO_new_ssl(tls, 0), plain) : plain);
    const sockaddr_in address = UdpLoop::loopback(relayPort);
    const int relay = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    for (bool open = connect(relay, reinterpret_cast<const sockaddr *>(&address), sizeof address) == 0; open;) {
        const bool isBuffered = BIO_pending(stream.get()) > 0;
        pollfd watched[] = {{client, POLLIN, 0}, {relay, POLLIN, 0}};
        poll(watched, 2, isBuffered ? 0 : -1);
        if (isBuffered || watched[0].revents)
            open = passToRelay(stream.get(), relay);
        if (open && watched[1].revents)
            open = passToClient(relay, stream.get());
    }
    close(relay);
    shutdown(client, SHUT_RDWR);
}

} // namespace

struct StreamGateway::Parts
{
    void acceptClients(int relayPort)
    {
        for (int client; (client = accept4(listener, nullptr, nullptr, SOCK_CLOEXEC)) >= 0;) {
            clients.emplace_back(client, os::startThread("testbed-stream", [this, client, relayPort] {
                                     serve(client, tls.get(), relayPort);
                                 }));
        }
    }

    std::optional<Authority> authority;
    OpenSslPointer<SSL_CTX, SSL_CTX_free> tls;
    const int listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int port = 0;
    std::thread acceptor;
    std::vector<std::pair<int, std::thread>> clients; // the acceptor's until it is joined
};

StreamGateway::StreamGateway(int relayPort, Protocol protocol) : m_parts(std::make_unique<Parts>())
{
    Parts &parts = *m_parts;
    if (protocol != Tcp) {
        parts.authority.emplace(deployment::filePath("extraCertificateFile"));
        parts.tls.reset(SSL_CTX_new(TLS_server_method()));
        if (protocol == Tls)
            parts.authority->certify(parts.tls.get());
        else
            parts.authority->certifyWithoutAddress(parts.tls.get());
    }
    sockaddr_in address = UdpLoop::loopback(0);
    socklen_t size = sizeof address;
    auto *generic = reinterpret_cast<sockaddr *>(&address);
    if (bind(parts.listener, generic, size) == 0 && listen(parts.listener, SOMAXCONN) == 0 &&
        getsockname(parts.listener, generic, &size) == 0)
        parts.port = ntohs(address.sin_port);
    parts.acceptor = os::startThread("testbed-accept", [&parts, relayPort] { parts.acceptClients(relayPort); });
}

StreamGateway::~StreamGateway()
{
    shutdown(m_parts->listener, SHUT_RDWR);
    m_parts->acceptor.join();
    close(m_parts->listener);
    for (auto &[client, thread] : m_parts->clients) {
        shutdown(client, SHUT_RDWR);
        thread.join();
        close(client);
    }
}

int StreamGateway::port() const
{
    return m_parts->port;
}

} // namespace testbed
