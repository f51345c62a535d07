#pragma once

#include "../OpenSslPointer.h"

#include <openssl/ssl.h>

#include <chrono>
#include <optional>
#include <string>

namespace testbed {

// The server's end of a TLS connection that carries length-prefixed frames. One thread uses it; any thread may call
// wake() and hangUp().
class FrameSocket
{
public:
    using Clock = std::chrono::steady_clock;

    // Owns `socket` from now on.
    FrameSocket(int socket, SSL_CTX *context);
    ~FrameSocket();

    bool handshake();
    bool isOpen() const { return m_isOpen; }
    void setHeadLength(std::size_t bytes) { m_headLength = bytes; }

    // The body of the next frame, if it has arrived completely.
    std::optional<std::string> read();
    // A body that the prefix cannot announce is left out.
    void write(const std::string &body);
    void writeUnframed(const std::string &bytes);

    // Returns when bytes arrive, at wake(), or at that time.
    void waitUntil(Clock::time_point time);
    // The same without looking at what arrives.
    void sleepUntil(Clock::time_point time);
    void wake();
    void hangUp();

private:
    short poll(short events, Clock::time_point time);
    bool awaitRetry(int result);

    const int m_socket;
    const int m_wakeEvent;
    OpenSslPointer<SSL, SSL_free> m_tls;
    bool m_isOpen = true;
    std::size_t m_headLength = 4;
    std::string m_received;
};

} // namespace testbed
