#pragma once

#include <Testbed/Service.h>

#include <openssl/types.h>

#include <atomic>
#include <functional>
#include <memory>
#include <optional>
#include <string>

namespace testbed {

class Distance;

// The body of a response that is sent while it is made. The calls return false once the client has left.
class ResponseBody
{
public:
    virtual bool write(const std::string &bytes) = 0;
    virtual bool waitUntil(std::chrono::steady_clock::time_point time) = 0;
    bool waitFor(std::chrono::milliseconds time) { return waitUntil(std::chrono::steady_clock::now() + time); }
    virtual void cutOff() = 0;

protected:
    ~ResponseBody() = default;
};

struct Reply
{
    int status = 200;
    std::string type = "application/json";
    std::string body;
    std::string location;  // the target of a redirect
    int maxAge = 0;        // for how many seconds clients may keep it
    bool isCutOff = false; // the connection ends in the middle of the body

    // Takes the place of `body`. It is called with `streamFault`, and without the service's lock.
    std::function<void(ResponseBody &, const std::optional<Fault> &)> stream;
    std::optional<Fault> streamFault;
    std::optional<std::size_t> streamLength; // without it the stream is sent in chunks
};

// HTTPS on 127.0.0.1. Each connection has a thread of its own, on which it calls the handler.
class HttpServer
{
public:
    using Handler = std::function<Reply(const Request &)>;

    // Port 0 stands for any free one. Throws std::runtime_error when the port cannot be had.
    HttpServer(int port, const std::function<void(SSL_CTX *)> &certify, Distance &distance, Handler handler);
    ~HttpServer();

    int port() const { return m_port; }

    // Since the start.
    Service::Connections connections() const { return {m_opened, m_resumed}; }

    // Until resume(), connections are refused and the open ones end. The port stays reserved.
    void pause();
    void resume();

private:
    class Listener;
    class Reservation;

    const std::function<void(SSL_CTX *)> m_certify;
    Distance &m_distance;
    const Handler m_handler;
    std::atomic<int> m_opened{0}, m_resumed{0};
    std::unique_ptr<Listener> m_listener;
    std::unique_ptr<Reservation> m_reservation;
    const int m_port;
};

} // namespace testbed
