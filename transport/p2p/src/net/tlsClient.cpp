#include "net/tlsClient.h"

#include "base/log.h"

#include <Deployment/Deployment.h>

#include <openssl/err.h>
#include <openssl/ssl.h>

namespace KESHBase {

namespace {

// Null on failure.
SSL_CTX *createTlsContext()
{
    SSL_CTX *context = SSL_CTX_new(TLS_client_method());
    if (!context)
        return nullptr;
    SSL_CTX_set_min_proto_version(context, TLS1_2_VERSION);
    SSL_CTX_set_verify(context, SSL_VERIFY_PEER, nullptr);
    SSL_CTX_set_default_verify_paths(context);
    if (const std::string file = deployment::extraCertificateFile(); !file.empty())
        SSL_CTX_load_verify_file(context, file.c_str());
    return context;
}

SSL *createTlsConnection(const IPAddress &server)
{
    static SSL_CTX *const context = createTlsContext();
    SSL *connection = SSL_new(context);
    if (!connection || !X509_VERIFY_PARAM_set1_ip_asc(SSL_get0_param(connection), server.toString().c_str())) {
        SSL_free(connection);
        return nullptr;
    }
    SSL_set_bio(connection, BIO_new(BIO_s_mem()), BIO_new(BIO_s_mem()));
    SSL_set_connect_state(connection);
    return connection;
}

} // namespace

tlsClient::tlsClient(const IPAddress &server) : m_connection(createTlsConnection(server)) {}

tlsClient::~tlsClient()
{
    SSL_free(m_connection);
}

bool tlsClient::isEstablished() const
{
    return m_connection && SSL_is_init_finished(m_connection);
}

bool tlsClient::receive(std::string_view encrypted, std::string &plain)
{
    if (!m_connection)
        return false;
    BIO_write(SSL_get_rbio(m_connection), encrypted.data(), static_cast<int>(encrypted.size()));
    ERR_clear_error();
    char buffer[16384];
    int count;
    while ((count = SSL_read(m_connection, buffer, sizeof buffer)) > 0)
        plain.append(buffer, count);
    if (SSL_get_error(m_connection, count) == SSL_ERROR_WANT_READ)
        return true;
    if (const long verdict = SSL_get_verify_result(m_connection); verdict != X509_V_OK)
        P2P_LOG(ERROR, "server certificate refused: %s", X509_verify_cert_error_string(verdict));
    return false;
}

bool tlsClient::send(std::string_view plain)
{
    return m_connection && SSL_write(m_connection, plain.data(), static_cast<int>(plain.size())) > 0;
}

std::string tlsClient::takeOutput()
{
    if (!m_connection)
        return {};
    BIO *pending = SSL_get_wbio(m_connection);
    std::string output(BIO_ctrl_pending(pending), 0);
    BIO_read(pending, output.data(), static_cast<int>(output.size()));
    return output;
}

} // namespace KESHBase
