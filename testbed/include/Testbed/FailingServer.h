#pragma once

#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <cstdlib>
#include <list>
#include <string>
#include <thread>

namespace testbed {

// An HTTP server whose connections end in the ways in which real ones do. It closes those that begin with TLS. Needs no
// library.
class FailingServer
{
public:
    enum Failure {
        None,          // responds and keeps the connection open
        BeforeRequest, // closes connections on which it has responded before, and responds on others
        AfterHeaders,  // closes the connection at this point, like the next three
        AfterRequest,
        Reset, // after the request
        InResponse,
        Silent,        // never responds
        EndlessHeaders // sends headers until the client leaves
    };

    FailingServer()
    {
        socklen_t size = sizeof m_address;
        bind(m_socket, reinterpret_cast<const sockaddr *>(&m_address), size);
        listen(m_socket, 20);
        getsockname(m_socket, reinterpret_cast<sockaddr *>(&m_address), &size);
        m_thread = std::thread([this] {
            for (int client; (client = accept(m_socket, nullptr, nullptr)) >= 0;)
                m_clients.emplace_back([this, client] { serve(client); });
        });
    }
    ~FailingServer()
    {
        m_isEnding = true;
        shutdown(m_socket, SHUT_RDWR);
        m_thread.join();
        for (std::thread &client : m_clients)
            client.join();
        close(m_socket);
    }

    std::string url() const { return "http://127.0.0.1:" + std::to_string(ntohs(m_address.sin_port)) + "/"; }

    // What happens to all requests from now on. Counts them anew.
    void fail(Failure failure)
    {
        m_failure = failure;
        m_arrived = 0;
    }
    int arrived() const { return m_arrived; }

private:
    void serve(int client)
    {
        for (int responses = 0; respond(client, responses > 0); ++responses) {
        }
        close(client);
    }

    bool respond(int client, bool isKept)
    {
        std::string request;
        if (!receive(client, request, 0))
            return false;
        const Failure failure = m_failure;
        if (failure == BeforeRequest && isKept)
            return false; // unread data makes this a reset
        while (request.find("\r\n\r\n") == std::string::npos) {
            constexpr char tlsHandshake = 22;
            if (!receive(client, request, 4096) || request[0] == tlsHandshake)
                return false;
        }
        ++m_arrived;
        const std::size_t length = request.find("Content-Length: ");
        const std::size_t size =
            request.find("\r\n\r\n") + 4 + (length == std::string::npos ? 0 : std::atoi(request.c_str() + length + 16));
        while (failure != AfterHeaders && request.size() < size) {
            if (!receive(client, request, 4096))
                return false;
        }
        if (failure == Silent)
            receive(client, request, 0);
        if (failure == Reset) {
            const linger now{1, 0};
            setsockopt(client, SOL_SOCKET, SO_LINGER, &now, sizeof now);
        }
        if (failure == EndlessHeaders) {
            for (std::string bytes = "HTTP/1.1 200 OK\r\n"; write(client, bytes);)
                bytes = "Name: " + std::string(1000, 'a') + "\r\n";
        }
        if (failure != None && failure != BeforeRequest && failure != InResponse)
            return false;
        const std::string response = "HTTP/1.1 200 OK\r\nContent-Length: 12\r\n\r\n{\"code\":200}";
        return write(client, failure == InResponse ? response.substr(0, 45) : response) && failure != InResponse;
    }

    static bool write(int client, const std::string &bytes)
    {
        return send(client, bytes.data(), bytes.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(bytes.size());
    }

    // Waits for more and adds up to `most` bytes of it. False when the client has left.
    bool receive(int client, std::string &request, std::size_t most) const
    {
        pollfd socket{client, POLLIN, 0};
        while (poll(&socket, 1, 20) == 0) {
            if (m_isEnding)
                return false;
        }
        char bytes[4096];
        const ssize_t count = recv(client, bytes, most > 0 ? most : 1, most > 0 ? 0 : MSG_PEEK);
        if (count > 0 && most > 0)
            request.append(bytes, static_cast<std::size_t>(count));
        return count > 0;
    }

    const int m_socket = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in m_address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    std::atomic<Failure> m_failure{None};
    std::atomic<int> m_arrived{0};
    std::atomic<bool> m_isEnding{false};
    std::list<std::thread> m_clients; // of the accepting thread, and of the destructor after it
    std::thread m_thread;
};

} // namespace testbed
