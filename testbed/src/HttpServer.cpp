/*
 * Serves HTTPS on the loopback address with blocking calls and one thread for each connection. A
 * listener thread accepts clients, passes each socket through the Distance and keeps the
 * connections in a list. A connection does its handshake and then loops over requests, handing
 * them to the handler and sending either a whole reply or a stream. Threads are stopped by
 * shutting their sockets down, which wakes blocked calls, and then joining them. Pausing swaps the
 * listener for a socket that is bound but doesn't listen.
 */
#include "HttpServer.h"

#include "Distance.h"
#include "Texts.h"

// Its memory fences are for asynchronous calls, which are not used here, and ThreadSanitizer doesn't support them.
#define BOOST_ASIO_DISABLE_FENCED_BLOCK

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http.hpp>

#include <poll.h>

#include <atomic>
#include <limits>
#include <list>
#include <stdexcept>
#include <thread>

namespace testbed {

namespace {

namespace http = boost::beast::http;
namespace ssl = boost::asio::ssl;
using boost::asio::ip::tcp;
using boost::system::error_code;
using Stream = ssl::stream<tcp::socket>;

// Larger than longestTarget, so that a target that is too long can still be read and answered with
// 414. A head above this limit ends the connection without an answer.
constexpr unsigned largestHead = 32 * 1024;
constexpr unsigned longestTarget = 8000; // as usual
constexpr unsigned largestBody = 256 * 1024 * 1024;
constexpr int longestIdleMs = 60'000; // between the requests of a connection

Request received(const http::request<http::string_body> &message)
{
    const std::string target(message.target());
    const auto mark = std::min(target.find('?'), target.size());
    Request request;
    request.method = std::string(message.method_string());
    // The query is split off before decoding, so an encoded question mark stays in the path.
    // "/a/b?x=1" gives "a/b" and "x=1".
    request.path = decodePercent(target.substr(1, mark - 1));
    request.query = target.substr(std::min(mark + 1, target.size()));
    for (const auto &header : message)
        request.headers.emplace(header.name_string(), header.value());
    request.body = message.body();
    return request;
}

http::response<http::string_body> answerTo(const http::request<http::string_body> &message, const Reply &reply)
{
    http::response<http::string_body> response;
    response.result(static_cast<unsigned>(reply.status));
    response.set(http::field::content_type, reply.type);
    if (!reply.location.empty())
        response.set(http::field::location, reply.location);
    if (reply.maxAge > 0)
        response.set(http::field::cache_control, "max-age=" + std::to_string(reply.maxAge));
    // The full length is announced even when only half the body follows, or none for HEAD. A
    // cut-off body of 1000 bytes sends 500 before the connection closes, so the client gets less
    // than it was promised.
    response.content_length(reply.body.size());
    response.keep_alive(message.keep_alive() && !reply.isCutOff);
    if (message.method() != http::verb::head)
        response.body() = reply.isCutOff ? reply.body.substr(0, reply.body.size() / 2) : reply.body;
    return response;
}

tcp::acceptor listenOn(boost::asio::io_context &io, int port)
{
    if (port < 0 || port > std::numeric_limits<unsigned short>::max())
        throw std::runtime_error("there is no port " + std::to_string(port));
    const tcp::endpoint place(boost::asio::ip::address_v4::loopback(), static_cast<unsigned short>(port));
    try {
        return tcp::acceptor(io, place);
    } catch (const boost::system::system_error &error) {
        throw std::runtime_error("port " + std::to_string(port) + " cannot be had (" + error.code().message() + ")");
    }
}

// One client, served until it leaves or this object ends.
class Connection final : private ResponseBody
{
public:
    // Counts in `resumed` whether the client resumes a TLS session.
    Connection(tcp::socket socket, ssl::context &context, const HttpServer::Handler &handler, std::atomic<int> &resumed)
        : m_stream(std::move(socket), context), m_handler(handler), m_thread([this, &resumed] {
            serve(resumed);
            hangUp();
            // Set last, so that the listener only removes a connection whose thread is about to
            // end, and the join is short.
            m_isOver = true;
        })
    {
    }

    ~Connection()
    {
        hangUp();
        m_thread.join();
    }

    bool isOver() const { return m_isOver; }

private:
    void serve(std::atomic<int> &resumed)
    {
        error_code error;
        m_stream.handshake(Stream::server, error);
        if (!error && SSL_session_reused(m_stream.native_handle()))
            ++resumed;
        boost::beast::flat_buffer buffer;
        for (bool isOpen = !error; isOpen;)
            isOpen = answerNext(buffer) && hasMore();
    }

    // Clients don't pipeline, so nothing of the next request can have been read yet.
    bool hasMore()
    {
        pollfd socket{m_stream.lowest_layer().native_handle(), POLLIN, 0};
        return poll(&socket, 1, longestIdleMs) > 0;
    }

    bool answerNext(boost::beast::flat_buffer &buffer)
    {
        http::request_parser<http::string_body> parser;
        parser.header_limit(largestHead);
        parser.body_limit(largestBody);
        error_code error;
        // The head is read on its own because a client that sends "Expect: 100-continue" may hold
        // the body back until it is told to go on.
        http::read_header(m_stream, buffer, parser, error);
        if (!error && parser.get()[http::field::expect] == "100-continue")
            http::write(m_stream, http::response<http::empty_body>(http::status::continue_, 11), error);
        if (!error)
            http::read(m_stream, buffer, parser, error);
        if (error)
            return false;
        Reply reply;
        if (parser.get().target().size() > longestTarget)
            reply.status = 414;
        else
            reply = m_handler(received(parser.get()));
        if (reply.stream)
            return sendStream(reply) && parser.get().keep_alive();
        const auto response = answerTo(parser.get(), reply);
        http::write(m_stream, response, error);
        return !error && response.keep_alive();
    }

    bool sendStream(const Reply &reply)
    {
        m_isChunked = !reply.streamLength;
        const std::string framing =
            m_isChunked ? "Transfer-Encoding: chunked" : "Content-Length: " + std::to_string(*reply.streamLength);
        if (!send("HTTP/1.1 200 OK\r\nContent-Type: " + reply.type + "\r\n" + framing + "\r\n\r\n"))
            return false;
        reply.stream(*this, reply.streamFault);
        // After a cut-off this last chunk can't be sent, so the client sees that the body is
        // incomplete.
        return !m_isChunked || send("0\r\n\r\n");
    }

    bool send(const std::string &bytes)
    {
        error_code error;
        boost::asio::write(m_stream, boost::asio::buffer(bytes), error);
        return !error;
    }

    bool write(const std::string &bytes) override
    {
        if (!m_isChunked)
            return send(bytes);
        char size[20];
        std::snprintf(size, sizeof size, "%zx\r\n", bytes.size());
        // An empty chunk would mark the end of the body, so nothing is sent for empty bytes. 26
        // bytes go out as "1a", a line break, the bytes and another line break.
        return bytes.empty() || send(size + bytes + "\r\n");
    }

    bool waitUntil(std::chrono::steady_clock::time_point time) override
    {
        const auto left = std::chrono::ceil<std::chrono::milliseconds>(time - std::chrono::steady_clock::now());
        // Only the client's leaving or a hang-up wakes this, not data that arrives. A timeout
        // gives 0 and so true.
        pollfd socket{m_stream.lowest_layer().native_handle(), POLLRDHUP, 0};
        return left.count() <= 0 || poll(&socket, 1, int(left.count())) <= 0;
    }

    void cutOff() override { hangUp(); }

    // Also wakes the thread. The socket stays open until the end, so that its descriptor cannot be reused.
    void hangUp() { ::shutdown(m_stream.lowest_layer().native_handle(), SHUT_RDWR); }

    Stream m_stream;
    const HttpServer::Handler &m_handler;
    bool m_isChunked = true;
    std::atomic<bool> m_isOver{false};
    // Has to stay the last member, because the thread starts during construction and uses those
    // above. It also holds `this`, so a connection must not move, which the list guarantees.
    std::thread m_thread;
};

} // namespace

class HttpServer::Listener
{
public:
    Listener(int port, HttpServer &server) : m_server(server), m_acceptor(listenOn(m_io, port))
    {
        server.m_certify(m_tls.native_handle());
        m_thread = std::thread([this] { acceptClients(); });
    }

    ~Listener()
    {
        // Set before the shutdown, so that the loop ends when accept() fails. The connections are
        // destroyed after this join, and each joins its own thread while the TLS context still
        // exists.
        m_isEnding = true;
        ::shutdown(m_acceptor.native_handle(), SHUT_RDWR);
        m_thread.join();
    }

    int port() const { return m_acceptor.local_endpoint().port(); }

private:
    void acceptClients()
    {
        while (!m_isEnding) {
            error_code error;
            tcp::socket socket = m_acceptor.accept(error);
            // Destroying a connection joins its thread. Finished ones stay in the list until
            // accept() returns again.
            m_connections.remove_if([](const Connection &connection) { return connection.isOver(); });
            if (error)
                continue;
            socket.set_option(tcp::no_delay(true), error);
            ++m_server.m_opened;
            // release() gives up the descriptor, so that the connection alone owns the one that
            // lengthen() returns.
            tcp::socket served(m_io, tcp::v4(), m_server.m_distance.lengthen(socket.release()));
            m_connections.emplace_back(std::move(served), m_tls, m_server.m_handler, m_server.m_resumed);
        }
    }

    HttpServer &m_server;
    boost::asio::io_context m_io;
    ssl::context m_tls{ssl::context::tls_server};
    tcp::acceptor m_acceptor;
    std::atomic<bool> m_isEnding{false};
    std::list<Connection> m_connections; // of the accepting thread, and of the destructor after it
    std::thread m_thread;
};

// Keeps other programs from getting the port.
class HttpServer::Reservation
{
public:
    explicit Reservation(int port)
    {
        m_socket.open(tcp::v4());
        m_socket.set_option(tcp::acceptor::reuse_address(true));
        m_socket.bind({boost::asio::ip::address_v4::loopback(), static_cast<unsigned short>(port)});
    }

private:
    boost::asio::io_context m_io;
    tcp::acceptor m_socket{m_io};
};

// The listener uses the other members from its constructor and its threads, so it is made after
// them. m_port comes last, to learn which port was given for 0.
HttpServer::HttpServer(int port, const std::function<void(SSL_CTX *)> &certify, Distance &distance, Handler handler)
    : m_certify(certify)
    , m_distance(distance)
    , m_handler(std::move(handler))
    , m_listener(std::make_unique<Listener>(port, *this))
    , m_port(m_listener->port())
{
}

HttpServer::~HttpServer() = default;

void HttpServer::pause()
{
    // Joins the threads of all connections, so pause() must not be called on one of them, as from
    // the handler. The listener has to let go of the port before the reservation can bind it.
    m_listener.reset();
    m_reservation = std::make_unique<Reservation>(m_port);
}

void HttpServer::resume()
{
    m_reservation.reset();
    m_listener = std::make_unique<Listener>(m_port, *this);
}

} // namespace testbed
