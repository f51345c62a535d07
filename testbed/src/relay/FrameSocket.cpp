/*
 * Exchanges frames with a length in front over TLS, and lets another thread interrupt the waits
 * through an event descriptor. After handshake(), the owner takes frames with read() until there
 * is none, and then waits with waitUntil() or sleepUntil(). m_isOpen links the methods: once a
 * failure clears it, reads return nothing, and writes and waits return at once. The socket has to
 * be non-blocking, or SSL_read would wait instead of returning.
 */
#include "FrameSocket.h"

#include "../Texts.h"

#include <openssl/err.h>

#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>

namespace testbed {

namespace {

// Matters for heads of more than two bytes, as two cannot announce more than 65535.
constexpr std::size_t largestFrame = 1024 * 1024;

// A client that neither reads nor finishes its handshake for this long is dropped.
constexpr std::chrono::seconds patience(60);

} // namespace

FrameSocket::FrameSocket(int socket, SSL_CTX *context)
    : m_socket(socket), m_wakeEvent(eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)), m_tls(SSL_new(context))
{
    SSL_set_fd(m_tls.get(), socket);
}

// The object owns the socket; SSL_set_fd leaves closing it to the caller.
FrameSocket::~FrameSocket()
{
    close(m_socket);
    close(m_wakeEvent);
}

bool FrameSocket::handshake()
{
    while (m_isOpen && awaitRetry(SSL_accept(m_tls.get()))) {
    }
    return m_isOpen;
}

// Returns true if the TLS call is to be repeated. False means success or failure, which m_isOpen
// tells apart.
bool FrameSocket::awaitRetry(int result)
{
    if (result > 0)
        return false;
    const int error = SSL_get_error(m_tls.get(), result);
    pollfd socket{m_socket, static_cast<short>(error == SSL_ERROR_WANT_READ ? POLLIN : POLLOUT), 0};
    // A TLS write may need to read first and the reverse, so the error decides what to wait for.
    // Running out of patience makes poll return 0 and closes the connection.
    m_isOpen = (error == SSL_ERROR_WANT_READ || error == SSL_ERROR_WANT_WRITE) &&
               ::poll(&socket, 1, std::chrono::milliseconds(patience).count()) != 0;
    // OpenSSL's error queue belongs to the thread; an entry left behind would distort the next
    // SSL_get_error, even for another connection.
    ERR_clear_error();
    return m_isOpen;
}

std::optional<std::string> FrameSocket::read()
{
    while (m_isOpen) {
        // The buffer is looked at before the socket, since one read may have brought several
        // frames. A two-byte head of 01 02 announces 258 bytes.
        if (m_received.size() >= m_headLength) {
            std::size_t length = 0;
            for (std::size_t i = 0; i < m_headLength; ++i)
                length = length << 8 | static_cast<unsigned char>(m_received[i]);
            m_isOpen = length <= largestFrame;
            if (m_received.size() >= m_headLength + length) {
                std::string body = m_received.substr(m_headLength, length);
                m_received.erase(0, m_headLength + length);
                return body;
            }
        }
        char bytes[16 * 1024];
        const int count = SSL_read(m_tls.get(), bytes, sizeof bytes);
        if (count <= 0) {
            // Wanting to read only means that nothing more has arrived yet. Anything else,
            // including the end of the connection, closes it.
            m_isOpen &= SSL_get_error(m_tls.get(), count) == SSL_ERROR_WANT_READ;
            ERR_clear_error();
            break;
        }
        m_received.append(bytes, count);
    }
    return std::nullopt;
}

void FrameSocket::write(const std::string &body)
{
    // A body that a two-byte head cannot describe is dropped, and the connection goes on.
    if (m_headLength != 2 || body.size() <= 0xFFFF)
        writeUnframed(bigEndian(body.size(), m_headLength) + body);
}

void FrameSocket::writeUnframed(const std::string &bytes)
{
    // A repeated SSL_write must get the same bytes, so they have to stay unchanged during the
    // loop.
    while (m_isOpen && !bytes.empty() &&
           awaitRetry(SSL_write(m_tls.get(), bytes.data(), static_cast<int>(bytes.size())))) {
    }
}

short FrameSocket::poll(short events, Clock::time_point time)
{
    // Rounded up, because rounding down would give a timeout of 0 just before the time and make
    // callers spin.
    const auto left = std::chrono::ceil<std::chrono::milliseconds>(time - Clock::now()).count();
    pollfd descriptors[] = {{m_socket, events, 0}, {m_wakeEvent, POLLIN, 0}};
    ::poll(descriptors, 2, static_cast<int>(std::clamp<long long>(left, 0, 60000)));
    eventfd_t count;
    // Reading resets the counter. A wake() that came before the wait is still counted, so it is
    // not lost.
    if (descriptors[1].revents)
        eventfd_read(m_wakeEvent, &count);
    return descriptors[0].revents;
}

// May return early, on data, a wake() or after a minute. Call read() until it gives nothing first:
// bytes that were already taken from the socket do not end the wait.
void FrameSocket::waitUntil(Clock::time_point time)
{
    if (m_isOpen)
        poll(POLLIN, time);
}

void FrameSocket::sleepUntil(Clock::time_point time)
{
    // Does not ask for POLLIN, as unread data would end the sleep. What remains is the other side
    // hanging up or an error, and both close the connection; a wake() just starts another round.
    while (m_isOpen && Clock::now() < time)
        m_isOpen = poll(POLLRDHUP, time) == 0;
}

void FrameSocket::wake()
{
    eventfd_write(m_wakeEvent, 1);
}

// The descriptor stays open until the end, so that its number cannot become another connection's.
void FrameSocket::hangUp()
{
    // This ends a wait in poll() on another thread. m_isOpen is left alone, and the thread that
    // uses the socket finds the end by itself.
    shutdown(m_socket, SHUT_RDWR);
}

} // namespace testbed
