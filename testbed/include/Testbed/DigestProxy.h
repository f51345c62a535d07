#pragma once

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <string>
#include <thread>

namespace testbed {

// An HTTP proxy for those who log in by Digest. It responds to all requests itself. Needs no library.
class DigestProxy
{
public:
    DigestProxy()
    {
        socklen_t size = sizeof m_address;
        bind(m_socket, reinterpret_cast<const sockaddr *>(&m_address), size);
        listen(m_socket, 5);
        getsockname(m_socket, reinterpret_cast<sockaddr *>(&m_address), &size);
        m_thread = std::thread([this] {
            for (int client; (client = accept(m_socket, nullptr, nullptr)) >= 0; close(client))
                serve(client);
        });
    }
    ~DigestProxy()
    {
        shutdown(m_socket, SHUT_RDWR);
        m_thread.join();
        close(m_socket);
    }

    // With a user name and password.
    std::string url() const { return "http://lin:secret@127.0.0.1:" + std::to_string(ntohs(m_address.sin_port)); }

private:
    static void serve(int client)
    {
        char bytes[4096];
        const std::string request(bytes, std::max<ssize_t>(0, recv(client, bytes, sizeof bytes, 0)));
        const bool isLoggedIn = request.find("Proxy-Authorization: Digest username=\"lin\"") != std::string::npos;
        const std::string response =
            isLoggedIn ? "HTTP/1.1 200 OK\r\nContent-Length: 4\r\nConnection: close\r\n\r\ndone"
                       : "HTTP/1.1 407 Login\r\nProxy-Authenticate: Digest realm=\"a\", nonce=\"b\"\r\n"
                         "Content-Length: 0\r\nConnection: close\r\n\r\n";
        send(client, response.data(), response.size(), MSG_NOSIGNAL);
    }

    const int m_socket = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in m_address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
    std::thread m_thread;
};

} // namespace testbed
