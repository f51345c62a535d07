#include <udt_trans/PlainNetwork.h>

#include <gtest/gtest.h>

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <string>
#include <thread>

namespace {

// Sends one response to each connection.
class Server
{
public:
    explicit Server(std::string response) : m_socket(socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof address;
        auto *name = reinterpret_cast<sockaddr *>(&address);
        EXPECT_EQ(bind(m_socket, name, size), 0);
        EXPECT_EQ(listen(m_socket, 1), 0);
        getsockname(m_socket, name, &size);
        port = ntohs(address.sin_port);
        m_thread = std::thread([this, response] {
            for (int client; (client = accept(m_socket, nullptr, nullptr)) >= 0; close(client)) {
                char request[1000];
                if (recv(client, request, sizeof request, 0) > 0)
                    send(client, response.data(), response.size(), MSG_NOSIGNAL);
            }
        });
    }

    ~Server()
    {
        shutdown(m_socket, SHUT_RDWR);
        m_thread.join();
        close(m_socket);
    }

    std::string url() const { return "http://127.0.0.1:" + std::to_string(port) + "/path"; }

    int port = 0;

private:
    const int m_socket;
    std::thread m_thread;
};

} // namespace

TEST(PlainNetwork, CutsAResponseThatIsTooLong)
{
    const Server server("HTTP/1.1 200 OK\r\nConnection: close\r\n\r\n" + std::string(5000, 'x'));
    char response[1024] = {};
    EXPECT_EQ(http_get(server.url().c_str(), response), 0);
    EXPECT_EQ(response, std::string(1023, 'x'));
}

TEST(PlainNetwork, ConnectsToAServer)
{
    int port = 0;
    {
        const Server server("good day");
        port = server.port;
        const int socket = connect_http_server("127.0.0.1", port, "");
        ASSERT_NE(socket, -1);
        char text[8];
        EXPECT_EQ(send(socket, "hello", 5, 0), 5);
        EXPECT_EQ(recv(socket, text, sizeof text, MSG_WAITALL), 8);
        close(socket);
    }
    EXPECT_EQ(connect_http_server("127.0.0.1", port, ""), -1);
    char response[1024] = {};
    EXPECT_EQ(http_get(("http://127.0.0.1:" + std::to_string(port)).c_str(), response), -1);
}

TEST(PlainNetwork, CreatesASocketAnywhere)
{
    const int socket = socket_create(6, "0.0.0.0", 0, 0, 1);
    EXPECT_NE(socket, -1);
    close(socket);
    EXPECT_EQ(socket_create(6, "nowhere", 0, 0, 1), -1);
}
