#pragma once

#include <memory>
#include <string>

struct WOLFSSL_CTX;

namespace KESH {

// The TLS 1.2 client settings and the CAs of one certificate file. Loading the CAs is slow, so all sessions that exist
// at the same time share one context.
class TlsContext
{
public:
    // Null on failure, with the TcpBufferError in `error`.
    static std::shared_ptr<TlsContext> forCertificateFile(const std::string &path, int &error);

    ~TlsContext();
    TlsContext(const TlsContext &) = delete;
    TlsContext &operator=(const TlsContext &) = delete;

    WOLFSSL_CTX *get() const { return m_context; }

private:
    explicit TlsContext(std::string certificateFile);

    const std::string m_certificateFile;
    WOLFSSL_CTX *m_context;
};

} // namespace KESH
