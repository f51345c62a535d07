#include "Crypto.h"

#include <Testbed/Service.h>
#include <Zeddon/Zeddon.h>

#include <gtest/gtest.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>

#include <netinet/in.h>
#include <unistd.h>

#include <csignal>
#include <cstring>
#include <thread>

using namespace std::chrono_literals;
using zeddon::Owned;

namespace {

const std::string statusLine = "HTTP/1.1 200 OK\r\n";

std::string replyWithCode(int code)
{
    return R"({"header":{"resultcode":)" + std::to_string(code) + R"(,"systemtime":"20240506070809"}})";
}

// A key server that sends prepared bytes, with the testbed's certificate for "localhost". It is also a proxy to itself.
class KeyServer : public testing::Test
{
protected:
    ~KeyServer() override { close(m_listener); }

    void start(const std::string &host, int environment = 0)
    {
        std::signal(SIGPIPE, SIG_IGN);
        sockaddr_in address{AF_INET, 0, {htonl(INADDR_LOOPBACK)}, {}};
        socklen_t size = sizeof address;
        ASSERT_EQ(bind(m_listener, reinterpret_cast<sockaddr *>(&address), size), 0);
        ASSERT_EQ(listen(m_listener, 1), 0);
        getsockname(m_listener, reinterpret_cast<sockaddr *>(&address), &size);
        port = std::to_string(ntohs(address.sin_port));
        m_service.emplace(R"({"keyServer":{"environment":)" + std::to_string(environment) + R"(,"host":"https://)" +
                          host + ":" + port + R"(/"}})");

        const testbed::ServerIdentity identity = m_service->serverIdentity();
        const Owned<BIO, BIO_free> certificatePem(BIO_new_mem_buf(identity.certificate.c_str(), -1)),
            keyPem(BIO_new_mem_buf(identity.privateKey.c_str(), -1));
        const Owned<X509, X509_free> certificate(PEM_read_bio_X509(certificatePem.get(), nullptr, nullptr, nullptr));
        const Owned<EVP_PKEY, EVP_PKEY_free> key(PEM_read_bio_PrivateKey(keyPem.get(), nullptr, nullptr, nullptr));
        ASSERT_EQ(SSL_CTX_use_cert_and_key(m_context.get(), certificate.get(), key.get(), nullptr, 1), 1);
    }

    // Fetches a key while the server sends the pieces, with a pause after each. Only the client closes the connection.
    int fetch(const std::vector<std::string> &pieces)
    {
        std::thread server([&] {
            const int connection = accept(m_listener, nullptr, nullptr);
            const Owned<SSL, SSL_free> tls(SSL_new(m_context.get()));
            SSL_set_fd(tls.get(), connection);
            char buffer[16384];
            if (recv(connection, buffer, 1, MSG_PEEK) == 1 && buffer[0] == 'C') {
                proxyRequest.assign(buffer, recv(connection, buffer, sizeof buffer, 0));
                send(connection, "HTTP/1.1 200 OK\r\n\r\n", 19, 0);
            }
            const int size = SSL_accept(tls.get()) == 1 ? SSL_read(tls.get(), buffer, sizeof buffer) : 0;
            if (size > 0) {
                request.assign(buffer, size);
                for (const std::string &piece : pieces) {
                    SSL_write(tls.get(), piece.data(), int(piece.size()));
                    std::this_thread::sleep_for(200ms);
                }
                SSL_read(tls.get(), buffer, sizeof buffer);
            }
            close(connection);
        });
        const int result = zeddon_init("1", "camera", nullptr);
        server.join();
        return result;
    }

    int fetchWithBody(const std::string &body)
    {
        return fetch({statusLine + "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body});
    }

    std::string port, proxyRequest, request;

private:
    const int m_listener = socket(AF_INET, SOCK_STREAM, 0);
    const Owned<SSL_CTX, SSL_CTX_free> m_context{SSL_CTX_new(TLS_server_method())};
    std::optional<testbed::Service> m_service;
};

TEST_F(KeyServer, AReplyWithoutAKeyNeverReadsAsSuccess)
{
    start("localhost");
    for (const int code : {0, 100, 200, 210})
        EXPECT_EQ(fetchWithBody(replyWithCode(code)), ZEDDON_ERR_RESPONSE) << code;
    EXPECT_EQ(fetchWithBody(replyWithCode(403)), 403);
    EXPECT_EQ(zeddon_is_inited("1", "camera", nullptr), ZEDDON_ERR_NOT_INITED);
}

TEST_F(KeyServer, WaitsForTheRestOfASlowReply)
{
    start("localhost", 4);
    const std::string body = replyWithCode(403), first = body.substr(0, 51), second = body.substr(51);
    ASSERT_LT(second.size(), 10u);
    EXPECT_EQ(fetch({statusLine + "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + first, second}), 403);
    EXPECT_EQ(fetch({statusLine + "Transfer-Encoding: chunked\r\n\r\n33\r\n" + first + "\r",
                     "\n" + std::to_string(second.size()) + "\r\n" + second + "\r\n0\r\n\r\n"}),
              403);
    EXPECT_EQ(request.substr(0, request.find('\r')), "POST /iot/snapshot/zeddon/raw HTTP/1.1");
}

TEST_F(KeyServer, GivesUpOnAnEndlessBodyAndOnSilence)
{
    start("localhost");
    EXPECT_EQ(fetch({statusLine + "\r\n" + replyWithCode(403) + std::string(2 << 20, ' ')}), ZEDDON_ERR_NETWORK);
    EXPECT_EQ(fetch({}), ZEDDON_ERR_NETWORK);
}

TEST_F(KeyServer, NeedsACertificateForItsName)
{
    start("other.localhost"); // resolves to the loopback address
    EXPECT_EQ(fetchWithBody(replyWithCode(403)), ZEDDON_ERR_NETWORK);
    EXPECT_EQ(request, "");
}

TEST_F(KeyServer, GetsTheSameRequestThroughAProxy)
{
    start("localhost");
    for (const std::string &proxy : {std::string(), "http://127.0.0.1:" + port}) {
        setenv("https_proxy", proxy.c_str(), 1);
        EXPECT_EQ(fetchWithBody(replyWithCode(403)), 403);
        const size_t body = std::min(request.find("{\"data\":\""), request.size());
        const size_t uncounted = std::strlen("\r\n\r\n");
        EXPECT_EQ(request.substr(0, body),
                  "POST /iot/zeddon/raw HTTP/1.1\r\nHost: localhost:" + port +
                      "\r\nAccept: */*\r\nUser-Agent: ZEDDON_WINDOWSV1.0.4.2_PRODUCT_IPV4\r\n"
                      "Content-Type: application/json\r\nConnection: close\r\nContent-Length: " +
                      std::to_string(request.size() - body - uncounted) + "\r\n\r\n");
        EXPECT_EQ(request.substr(request.size() - uncounted - 2), "\"}\r\n\r\n");
        EXPECT_EQ(proxyRequest.substr(0, proxyRequest.find(' ')), proxy.empty() ? "" : "CONNECT");
    }
}

} // namespace
