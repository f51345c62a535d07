#pragma once

#include <Deployment/Deployment.h>

#include <openssl/ssl.h>

namespace deployment {

// An OpenSSL client context that verifies servers against the system's CAs and the deployment's extra one. Null on
// failure. Inline, so that only its users link OpenSSL.
inline SSL_CTX *createTlsContext()
{
    SSL_CTX *context = SSL_CTX_new(TLS_client_method());
    if (!context)
        return nullptr;
    SSL_CTX_set_min_proto_version(context, TLS1_2_VERSION);
    SSL_CTX_set_verify(context, SSL_VERIFY_PEER, nullptr);
    SSL_CTX_set_default_verify_paths(context);
    if (const std::string file = extraCertificateFile(); !file.empty())
        SSL_CTX_load_verify_file(context, file.c_str());
    return context;
}

} // namespace deployment
