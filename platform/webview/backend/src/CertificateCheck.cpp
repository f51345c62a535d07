/*
 * Repeats the check of a server's certificate with OpenSSL against the given CA files alone. The
 * chain is converted from Qt's form, the expected purpose, strength and host are set, and a single
 * verification then decides. Each failure on the way there means no.
 */
#include "CertificateCheck.h"

#include <QScopeGuard>

#include <openssl/x509v3.h>

namespace webview {

bool isCertified(const QList<QSslCertificate> &chain, const QString &host,
                 const std::vector<std::string> &authorityFiles)
{
    if (chain.isEmpty() || host.isEmpty())
        return false;

    X509_STORE *store = X509_STORE_new();
    X509_STORE_CTX *check = X509_STORE_CTX_new();
    STACK_OF(X509) *certificates = sk_X509_new_null();
    // Copies the pointers and frees them on every return, the context before the store and
    // certificates it refers to.
    const auto release = qScopeGuard([=] {
        X509_STORE_CTX_free(check);
        sk_X509_pop_free(certificates, X509_free);
        X509_STORE_free(store);
    });

    for (const QSslCertificate &certificate : chain) {
        const QByteArray der = certificate.toDer();
        // d2i_X509 advances this pointer.
        auto *bytes = reinterpret_cast<const unsigned char *>(der.constData());
        X509 *parsed = d2i_X509(nullptr, &bytes, der.size());
        if (!parsed)
            return false;
        // The stack owns the certificate from here on.
        sk_X509_push(certificates, parsed);
    }
    for (const std::string &file : authorityFiles) {
        if (!file.empty())
            X509_STORE_load_file(store, file.c_str()); // a failure only leaves its CAs untrusted
    }
    // The first certificate is the one to verify; the others only help to build a path to a CA in
    // the store.
    if (X509_STORE_CTX_init(check, store, sk_X509_value(certificates, 0), certificates) != 1 ||
        X509_STORE_CTX_set_purpose(check, X509_PURPOSE_SSL_SERVER) != 1)
        return false;

    X509_VERIFY_PARAM *expected = X509_STORE_CTX_get0_param(check);
    X509_VERIFY_PARAM_set_auth_level(expected, 2); // as for the client's other connections: no SHA-1, no short keys
    const QByteArray name = host.toLatin1();
    if (X509_VERIFY_PARAM_set1_ip_asc(expected, name.constData()) != 1 &&
        X509_VERIFY_PARAM_set1_host(expected, name.constData(), name.size()) != 1)
        return false;
    return X509_verify_cert(check) == 1;
}

} // namespace webview
