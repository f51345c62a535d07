#pragma once

#include "OpenSslPointer.h"

#include <Testbed/Service.h>

#include <openssl/evp.h>
#include <openssl/ssl.h>
#include <openssl/x509.h>

#include <string>

namespace testbed {

// Valid for a year. It lacks the issuer, the extensions and the signature.
OpenSslPointer<X509, X509_free> blankCertificate(const std::string &name, EVP_PKEY *key);

// As PEM. Throws std::runtime_error when the file cannot be written.
void writeCertificate(const std::string &file, X509 *certificate);

// The test CA of this machine's services. It can certify only "localhost", names below it and 127.0.0.1. Its private
// key is beside its certificate, as "authority-key.pem".
class Authority
{
public:
    // Makes both files anew when one is missing, damaged or about to expire, also when several programs start at
    // once. Throws std::runtime_error when they cannot be written.
    explicit Authority(const std::string &certificateFile);

    // Gives a server a certificate for each host name that clients use. The CA must outlive the server.
    void certify(SSL_CTX *server) const;

    // A certificate for "localhost" alone. wolfSSL, which the relay's clients use, checks an IP address in a
    // certificate against the CA's permitted DNS names and rejects it.
    void certifyWithoutAddress(SSL_CTX *server) const;

    ServerIdentity serverIdentity() const;

private:
    using Certificate = OpenSslPointer<X509, X509_free>;
    using Key = OpenSslPointer<EVP_PKEY, EVP_PKEY_free>;

    bool load(const std::string &certificateFile, const std::string &keyFile);
    void make(const std::string &certificateFile, const std::string &keyFile);
    Certificate certificateFor(const std::string &name, const char *moreNames = ",IP:127.0.0.1") const;
    static int chooseCertificate(SSL *connection, int *alert, void *authority);

    Certificate m_certificate;
    Key m_key;
    Key m_serverKey;
};

} // namespace testbed
