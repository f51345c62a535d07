#include "HttpClient.h"

#include "Crypto.h"

#include <Deployment/TlsContext.h>

#include <openssl/err.h>
#include <openssl/ssl.h>

#include <netdb.h>
#include <poll.h>
#include <signal.h>
#include <strings.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>

namespace zeddon {
namespace {

using Clock = std::chrono::steady_clock;
using namespace std::chrono_literals;

constexpr auto connectTimeout = 15s;
constexpr auto sendTimeout = 15s;
constexpr auto readTimeout = 20s;
constexpr auto responseTimeout = 60s;
constexpr size_t maxCallerLines = 23;
constexpr size_t maxCallerLineLength = 509;

// OpenSSL writes to the socket without MSG_NOSIGNAL.
class SigpipeBlocker
{
public:
    SigpipeBlocker()
    {
        sigemptyset(&m_signals);
        sigaddset(&m_signals, SIGPIPE);
        pthread_sigmask(SIG_BLOCK, &m_signals, &m_previous);
    }

    ~SigpipeBlocker()
    {
        const timespec noWait{};
        sigtimedwait(&m_signals, nullptr, &noWait);
        pthread_sigmask(SIG_SETMASK, &m_previous, nullptr);
    }

private:
    sigset_t m_signals, m_previous;
};

// A non-blocking socket, with or without TLS, behind blocking calls that have deadlines.
class Connection
{
public:
    ~Connection()
    {
        if (m_tls && SSL_is_init_finished(m_tls.get()) && SSL_shutdown(m_tls.get()) < 0)
            ERR_print_errors_fp(stderr);
        ERR_clear_error();
        if (m_socket >= 0)
            close(m_socket);
    }

    bool open(const Endpoint &endpoint)
    {
        return connectTo(endpoint) && (!endpoint.usesTls || startTls(endpoint.host));
    }

    bool write(std::string_view bytes)
    {
        const auto deadline = Clock::now() + sendTimeout;
        while (!bytes.empty()) {
            const int sent = retry(POLLOUT, deadline, [&] {
                return m_tls ? SSL_write(m_tls.get(), bytes.data(), int(bytes.size()))
                             : int(send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL));
            });
            if (sent <= 0)
                return false;
            bytes.remove_prefix(sent);
        }
        return true;
    }

    // Appends to `bytes`. False at the end of the stream, after an error and at the deadline.
    bool read(std::string &bytes, Clock::time_point deadline)
    {
        char buffer[16384];
        const int count = retry(POLLIN, deadline, [&] {
            return m_tls ? SSL_read(m_tls.get(), buffer, sizeof buffer) : int(recv(m_socket, buffer, sizeof buffer, 0));
        });
        bytes.append(buffer, std::max(count, 0));
        return count > 0;
    }

private:
    bool connectTo(const Endpoint &endpoint)
    {
        addrinfo hints{}, *found = nullptr;
        hints.ai_family = AF_INET;
        hints.ai_socktype = SOCK_STREAM;
        if (getaddrinfo(endpoint.host.c_str(), std::to_string(endpoint.port).c_str(), &hints, &found) != 0)
            return false;
        const Owned<addrinfo, freeaddrinfo> address(found);

        m_socket = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
        const int on = 1;
        if (m_socket < 0 || setsockopt(m_socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on) != 0 ||
            (connect(m_socket, address->ai_addr, address->ai_addrlen) != 0 && errno != EINPROGRESS))
            return false;
        int error = 0;
        socklen_t size = sizeof error;
        return waitFor(POLLOUT, Clock::now() + connectTimeout) &&
               getsockopt(m_socket, SOL_SOCKET, SO_ERROR, &error, &size) == 0 && error == 0;
    }

    bool startTls(const std::string &host)
    {
        // Shared by all requests, as loading the system's CAs takes longer than a request.
        static SSL_CTX *const context = deployment::createTlsContext();
        m_tls.reset(context ? SSL_new(context) : nullptr);
        return m_tls && SSL_set_fd(m_tls.get(), m_socket) == 1 &&
               SSL_set_tlsext_host_name(m_tls.get(), host.c_str()) == 1 &&
               SSL_set1_host(m_tls.get(), host.c_str()) == 1 &&
               retry(POLLIN, Clock::now() + readTimeout, [this] { return SSL_connect(m_tls.get()); }) == 1;
    }

    // Repeats an operation for as long as it would block.
    template <typename Operation>
    int retry(short event, Clock::time_point deadline, Operation operation)
    {
        for (;;) {
            ERR_clear_error();
            const int result = operation();
            if (result > 0)
                return result;
            if (m_tls) {
                const int error = SSL_get_error(m_tls.get(), result);
                if (error != SSL_ERROR_WANT_READ && error != SSL_ERROR_WANT_WRITE)
                    return -1;
                event = error == SSL_ERROR_WANT_READ ? POLLIN : POLLOUT;
            } else if (result == 0 || (errno != EAGAIN && errno != EINTR)) {
                return -1;
            }
            if (!waitFor(event, deadline))
                return -1;
        }
    }

    bool waitFor(short event, Clock::time_point deadline) const
    {
        pollfd watched{m_socket, event, 0};
        for (;;) {
            const auto left = std::chrono::ceil<std::chrono::milliseconds>(deadline - Clock::now()).count();
            const int ready = left > 0 ? poll(&watched, 1, int(left)) : 0;
            if (ready >= 0 || errno != EINTR)
                return ready > 0;
        }
    }

    int m_socket = -1;
    Owned<SSL, SSL_free> m_tls;
};

std::optional<http_message> read_stream(Connection &connection)
{
    const auto deadline = Clock::now() + responseTimeout;
    std::string bytes;
    std::optional<http_message> response;
    while (!(response && response->isComplete) &&
           connection.read(bytes, std::min(deadline, Clock::now() + readTimeout))) {
        if (bytes.size() > maxResponseSize)
            return std::nullopt;
        response = parse_http_response(bytes);
    }
    return response;
}

} // namespace

std::string gen_socket_data(const Endpoint &endpoint, const http_message &request)
{
    std::vector<std::string> lines = {"POST " + endpoint.path + " HTTP/1.1",
                                      "Host: " + endpoint.host + ":" + std::to_string(endpoint.port),
                                      "Accept: */*",
                                      std::string("User-Agent: ") + sdkVersion,
                                      "Content-Type: application/json",
                                      "Connection: close"};
    const size_t defaultCount = lines.size();
    for (const std::string &line : request.headerLines) {
        if (line.empty() || line.size() > maxCallerLineLength)
            continue;
        const std::string name = line.substr(0, line.find(':'));
        const auto defaultsEnd = lines.begin() + defaultCount;
        const auto replaced = std::find_if(lines.begin(), defaultsEnd, [&](const std::string &each) {
            return strncasecmp(each.c_str(), name.c_str(), name.size()) == 0;
        });
        if (replaced != defaultsEnd)
            *replaced = line;
        else if (lines.size() < defaultCount + maxCallerLines)
            lines.push_back(line);
    }

    std::string bytes;
    for (const std::string &line : lines)
        bytes += line + "\r\n";
    // The key server expects an empty line after the body, which Content-Length does not count.
    return bytes + "Content-Length: " + std::to_string(request.body.size()) + "\r\n\r\n" + request.body + "\r\n\r\n";
}

std::optional<http_message> post(const Endpoint &endpoint, const http_message &request)
{
    const SigpipeBlocker blocker;
    Connection connection;
    if (endpoint.host.empty() || !connection.open(endpoint) || !connection.write(gen_socket_data(endpoint, request)))
        return std::nullopt;
    return read_stream(connection);
}

} // namespace zeddon
