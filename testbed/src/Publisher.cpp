#include "Publisher.h"

#include "Authority.h"

#include <openssl/cms.h>

#include <cstdio>

namespace testbed {

Publisher::Publisher()
    : m_key(EVP_EC_gen("P-256")), m_certificate(blankCertificate("Dorvik local test publisher", m_key.get()))
{
    X509_set_issuer_name(m_certificate.get(), X509_get_subject_name(m_certificate.get()));
    X509_sign(m_certificate.get(), m_key.get(), EVP_sha256());
}

void Publisher::saveCertificate(const std::string &file) const
{
    writeCertificate(file, m_certificate.get());
}

std::string Publisher::sign(std::string executable, const std::string &version) const
{
    executable += "\nDORVIK-VERSION " + version + "\n";
    const OpenSslPointer<BIO, BIO_free> content(BIO_new_mem_buf(executable.data(), int(executable.size())));
    const OpenSslPointer<CMS_ContentInfo, CMS_ContentInfo_free> signature(
        CMS_sign(m_certificate.get(), m_key.get(), nullptr, content.get(), CMS_BINARY | CMS_DETACHED));
    std::string der(i2d_CMS_ContentInfo(signature.get(), nullptr), '\0');
    auto *output = reinterpret_cast<unsigned char *>(der.data());
    i2d_CMS_ContentInfo(signature.get(), &output);

    char trailer[32];
    std::snprintf(trailer, sizeof trailer, "%08zuDORVIKSG", der.size());
    return executable + der + trailer;
}

} // namespace testbed
