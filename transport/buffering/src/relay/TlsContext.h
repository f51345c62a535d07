#pragma once

#include <map>
#include <memory>
#include <mutex>
#include <string>

struct WOLFSSL;
struct WOLFSSL_CTX;
struct WOLFSSL_SESSION;

namespace KESH {

// The TLS 1.2 client settings and the CAs of one certificate file. Loading the CAs is slow, so all sessions that exist
// at the same time share one context. It also remembers the TLS sessions of the relays: a connection that resumes one
// takes a round trip less.
class TlsContext
{
public:
    // Null on failure, with the TcpBufferError in `error`.
    static std::shared_ptr<TlsContext> forCertificateFile(const std::string &path, int &error);

    ~TlsContext();
    TlsContext(const TlsContext &) = delete;
    TlsContext &operator=(const TlsContext &) = delete;

    WOLFSSL_CTX *get() const { return m_context; }

    // `relay` is the address and port together with the name that the certificate was checked for: a relay that resumes
    // a session does not show its certificate again. Returns false when there is no session to resume.
    bool resumeSession(WOLFSSL *connection, const std::string &relay);
    void rememberSession(WOLFSSL *connection, const std::string &relay);
    void forgetSession(const std::string &relay);

private:
    explicit TlsContext(std::string certificateFile);

    const std::string m_certificateFile;
    WOLFSSL_CTX *m_context;

    using Session = std::unique_ptr<WOLFSSL_SESSION, void (*)(WOLFSSL_SESSION *)>;
    std::mutex m_mutex; // guards the sessions
    std::map<std::string, Session> m_sessions;
};

} // namespace KESH
