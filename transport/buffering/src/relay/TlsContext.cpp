#include "relay/TlsContext.h"

#include "common/Log.h"

#include <Corvane/Types.h>

#include <wolfssl/options.h>

#include <wolfssl/ssl.h>

#include <mutex>

namespace KESH {

namespace {

constexpr char cipherList[] = "ECDHE-ECDSA-AES128-GCM-SHA256:ECDHE-RSA-AES128-GCM-SHA256:ECDHE-ECDSA-AES128-SHA256:"
                              "ECDHE-RSA-AES128-SHA256:ECDHE-ECDSA-AES256-GCM-SHA384:ECDHE-RSA-AES256-GCM-SHA384";

constexpr unsigned sessionLifetime = 3600; // seconds; the relay may end one earlier
constexpr std::size_t mostSessions = 100;

} // namespace

TlsContext::TlsContext(std::string certificateFile) : m_certificateFile(std::move(certificateFile))
{
    static const int initialised = wolfSSL_Init();
    m_context = initialised == WOLFSSL_SUCCESS ? wolfSSL_CTX_new(wolfTLSv1_2_client_method()) : nullptr;
}

TlsContext::~TlsContext()
{
    wolfSSL_CTX_free(m_context);
}

std::shared_ptr<TlsContext> TlsContext::forCertificateFile(const std::string &path, int &error)
{
    static std::mutex mutex; // guards `latest`
    static auto &latest = *new std::weak_ptr<TlsContext>;

    const std::lock_guard lock(mutex);
    std::shared_ptr<TlsContext> context = latest.lock();
    if (context && context->m_certificateFile == path)
        return context;

    context.reset(new TlsContext(path));
    if (!context->get() || wolfSSL_CTX_set_cipher_list(context->get(), cipherList) != WOLFSSL_SUCCESS) {
        CORVANE_LOG("please check why ctx cannot be created.\n");
        error = ERR_NO_TLS_CONTEXT;
        return nullptr;
    }
    wolfSSL_CTX_set_verify(context->get(), WOLFSSL_VERIFY_PEER, nullptr);
    if (wolfSSL_CTX_load_verify_locations(context->get(), path.c_str(), nullptr) != WOLFSSL_SUCCESS) {
        CORVANE_LOG("(%s) wolfssl verify cert failed.\n", path.c_str());
        error = ERR_LOAD_CERTIFICATES;
        return nullptr;
    }
    wolfSSL_CTX_UseSessionTicket(context->get());
    wolfSSL_CTX_set_timeout(context->get(), sessionLifetime);
    latest = context;
    return context;
}

bool TlsContext::resumeSession(WOLFSSL *connection, const std::string &relay)
{
    const std::lock_guard lock(m_mutex);
    const auto session = m_sessions.find(relay);
    return session != m_sessions.end() && wolfSSL_set_session(connection, session->second.get()) == WOLFSSL_SUCCESS;
}

void TlsContext::rememberSession(WOLFSSL *connection, const std::string &relay)
{
    Session session(wolfSSL_get1_session(connection), wolfSSL_SESSION_free);
    if (!session)
        return;
    const std::lock_guard lock(m_mutex);
    if (m_sessions.size() >= mostSessions)
        m_sessions.clear();
    m_sessions.insert_or_assign(relay, std::move(session));
}

void TlsContext::forgetSession(const std::string &relay)
{
    const std::lock_guard lock(m_mutex);
    m_sessions.erase(relay);
}

} // namespace KESH
