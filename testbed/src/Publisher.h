#pragma once

#include "OpenSslPointer.h"

#include <openssl/evp.h>
#include <openssl/x509.h>

#include <string>

namespace testbed {

// Signs installers. Its key is new at each start and is never written.
class Publisher
{
public:
    Publisher();

    // Throws std::runtime_error when the file cannot be written.
    void saveCertificate(const std::string &file) const;

    // The executable with its version and signature, in the format of <PlatformInstaller/Installer.h>.
    std::string sign(std::string executable, const std::string &version) const;

private:
    OpenSslPointer<EVP_PKEY, EVP_PKEY_free> m_key;
    OpenSslPointer<X509, X509_free> m_certificate;
};

} // namespace testbed
