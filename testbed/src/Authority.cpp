/*
 * Keeps a small certificate authority on disk and issues server certificates from it in memory.
 * The constructor loads the authority's certificate and key or makes both, under a lock that
 * programs share. certificateFor then signs a certificate for one name, always for the same server
 * key, which is new in each Authority and isn't saved here. Servers get one for "localhost" at the
 * start, and chooseCertificate issues others during the TLS handshake, when a client asks for a
 * name below it.
 */
#include "Authority.h"

#include <PlatformOs/Folders.h>
#include <PlatformOs/InstanceLock.h>

#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/x509v3.h>

#include <chrono>
#include <filesystem>
#include <stdexcept>
#include <thread>

namespace testbed {

namespace {

using Bio = OpenSslPointer<BIO, BIO_free>;
constexpr long day = 24 * 60 * 60;

// Held while the files are checked and written, which takes milliseconds; a hung holder is not waited for.
class Turn
{
public:
    // Tries up to 5000 times with pauses of a millisecond, so for five seconds or a little more,
    // and then goes on without the lock.
    Turn()
    {
        for (int waited = 0; waited < 5000 && !m_lock.tryLock(); ++waited)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }

private:
    os::InstanceLock m_lock{"testbed-authority"};
};

// Lets `write` fill a memory buffer. The text belongs to the buffer, so it is copied before the
// buffer is freed.
template <typename Write>
std::string pem(Write write)
{
    const Bio bio(BIO_new(BIO_s_mem()));
    write(bio.get());
    char *text = nullptr;
    const long length = BIO_get_mem_data(bio.get(), &text);
    return std::string(text, length);
}

// The value is in the syntax of OpenSSL's configuration files. The context supplies what it refers
// to: "hash" needs the certificate's own public key, "keyid" the issuer's key identifier. The
// certificate stores a copy, so the extension is freed here.
void addExtension(X509 *certificate, X509 *issuer, int kind, const std::string &value)
{
    X509V3_CTX context;
    X509V3_set_ctx(&context, issuer, certificate, nullptr, nullptr, 0);
    const OpenSslPointer<X509_EXTENSION, X509_EXTENSION_free> extension(
        X509V3_EXT_conf_nid(nullptr, &context, kind, value.c_str()));
    if (!extension || X509_add_ext(certificate, extension.get(), -1) != 1)
        throw std::logic_error("no certificate can hold: " + value);
}

void save(const std::string &file, const std::string &content, unsigned mode)
{
    if (!os::replaceFile(file, content, mode))
        throw std::runtime_error(file + " cannot be written");
}

} // namespace

OpenSslPointer<X509, X509_free> blankCertificate(const std::string &name, EVP_PKEY *key)
{
    OpenSslPointer<X509, X509_free> certificate(X509_new());
    X509_set_version(certificate.get(), X509_VERSION_3);
    // Issuer and serial number together identify a certificate, so those of one issuer need
    // different numbers.
    std::uint32_t number = 0;
    RAND_bytes(reinterpret_cast<unsigned char *>(&number), sizeof number);
    ASN1_INTEGER_set_uint64(X509_get_serialNumber(certificate.get()), number);
    // Starting a day early lets clients accept it whose clocks are slow by less than that.
    X509_gmtime_adj(X509_getm_notBefore(certificate.get()), -day);
    X509_gmtime_adj(X509_getm_notAfter(certificate.get()), 365 * day);
    X509_NAME_add_entry_by_txt(X509_get_subject_name(certificate.get()), "CN", MBSTRING_UTF8,
                               reinterpret_cast<const unsigned char *>(name.c_str()), -1, -1, 0);
    X509_set_pubkey(certificate.get(), key);
    return certificate;
}

void writeCertificate(const std::string &file, X509 *certificate)
{
    save(file, pem([&](BIO *bio) { PEM_write_bio_X509(bio, certificate); }), 0644);
}

Authority::Authority(const std::string &certificateFile) : m_serverKey(EVP_EC_gen("P-256"))
{
    if (certificateFile.empty())
        throw std::runtime_error("the settings name no \"extraCertificateFile\" by which clients could trust it");
    const std::filesystem::path folder = std::filesystem::path(certificateFile).parent_path();
    const std::string keyFile = folder / "authority-key.pem";
    // Taken before the files are read, so that a program that had to wait finds the pair that the
    // other one has just written, and loads it instead of replacing it.
    const Turn turn;
    if (load(certificateFile, keyFile))
        return;
    if (!os::makeFolder(folder))
        throw std::runtime_error(folder.string() + " cannot be made");
    make(certificateFile, keyFile);
}

// May leave the members half filled when it returns false; make then replaces both.
bool Authority::load(const std::string &certificateFile, const std::string &keyFile)
{
    const Bio certificate(BIO_new_file(certificateFile.c_str(), "r"));
    const Bio key(BIO_new_file(keyFile.c_str(), "r"));
    if (!certificate || !key)
        return false;
    m_certificate.reset(PEM_read_bio_X509(certificate.get(), nullptr, nullptr, nullptr));
    m_key.reset(PEM_read_bio_PrivateKey(key.get(), nullptr, nullptr, nullptr));
    // The certificate must last 30 more days. As it is made for 365, it is replaced from about day
    // 335 on. An unreadable date compares as 0 and counts as expired.
    std::time_t soon = std::time(nullptr) + 30 * day;
    // The key check finds a certificate and a key that come from different runs.
    return m_certificate && m_key && X509_check_private_key(m_certificate.get(), m_key.get()) == 1 &&
           X509_cmp_time(X509_get0_notAfter(m_certificate.get()), &soon) > 0;
}

void Authority::make(const std::string &certificateFile, const std::string &keyFile)
{
    m_key.reset(EVP_EC_gen("P-256"));
    m_certificate = blankCertificate("Dorvik local test authority", m_key.get());
    X509 *certificate = m_certificate.get();
    // The issuer is the certificate's own subject, which makes it a root.
    X509_set_issuer_name(certificate, X509_get_subject_name(certificate));
    addExtension(certificate, certificate, NID_basic_constraints, "critical,CA:TRUE");
    addExtension(certificate, certificate, NID_key_usage, "critical,keyCertSign");
    // certificateFor copies this identifier into the certificates it issues, so it must be there
    // before them.
    addExtension(certificate, certificate, NID_subject_key_identifier, "hash");
    addExtension(certificate, certificate, NID_name_constraints,
                 "critical,permitted;DNS:localhost,permitted;IP:127.0.0.1/255.255.255.255");
    // The signature covers the names and extensions, so it comes last.
    X509_sign(certificate, m_key.get(), EVP_sha256());

    // Only the owner may read the key, while clients of any user may read the certificate. If the
    // program stops between the two writes, load finds a missing or unmatched certificate and both
    // are made again.
    save(keyFile,
         pem([&](BIO *bio) { PEM_write_bio_PrivateKey(bio, m_key.get(), nullptr, nullptr, 0, nullptr, nullptr); }),
         0600);
    writeCertificate(certificateFile, certificate);
}

Authority::Certificate Authority::certificateFor(const std::string &name, const char *moreNames) const
{
    Certificate certificate = blankCertificate(name, m_serverKey.get());
    X509_set_issuer_name(certificate.get(), X509_get_subject_name(m_certificate.get()));
    addExtension(certificate.get(), m_certificate.get(), NID_authority_key_identifier, "keyid");
    addExtension(certificate.get(), m_certificate.get(), NID_ext_key_usage, "serverAuth");
    addExtension(certificate.get(), m_certificate.get(), NID_subject_alt_name, "DNS:" + name + moreNames);
    X509_sign(certificate.get(), m_key.get(), EVP_sha256());
    return certificate;
}

void Authority::certify(SSL_CTX *server) const
{
    // The context takes its own reference, so the temporary certificate may go. This one serves
    // clients that name no host, or a host that chooseCertificate doesn't know.
    SSL_CTX_use_certificate(server, certificateFor("localhost").get());
    SSL_CTX_use_PrivateKey(server, m_serverKey.get());
    SSL_CTX_set_tlsext_servername_callback(server, chooseCertificate);
    SSL_CTX_set_tlsext_servername_arg(server, const_cast<Authority *>(this));
}

void Authority::certifyWithoutAddress(SSL_CTX *server) const
{
    SSL_CTX_use_certificate(server, certificateFor("localhost", "").get());
    SSL_CTX_use_PrivateKey(server, m_serverKey.get());
}

ServerIdentity Authority::serverIdentity() const
{
    return {pem([&](BIO *bio) { PEM_write_bio_X509(bio, certificateFor("localhost").get()); }), pem([&](BIO *bio) {
                PEM_write_bio_PrivateKey(bio, m_serverKey.get(), nullptr, nullptr, 0, nullptr, nullptr);
            })};
}

// A storage bucket has a name of its own, "logs.localhost", and clients accept no wildcard for "*.localhost".
int Authority::chooseCertificate(SSL *connection, int *, void *authority)
{
    // Null when the client sent no host name, as when it connects to an IP address.
    const char *asked = SSL_get_servername(connection, TLSEXT_NAMETYPE_host_name);
    const std::string name = asked ? asked : "", ending = ".localhost";
    // "logs.localhost" passes. "localhost" and ".localhost" are too short, and capitals or commas
    // are refused, since the name goes into the text of an extension.
    const bool isBelowLocalhost = name.size() > ending.size() &&
                                  name.compare(name.size() - ending.size(), ending.size(), ending) == 0 &&
                                  name.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789.-") == std::string::npos;
    // Only the certificate changes. The private key from the context still fits, because all
    // certificates share it.
    if (isBelowLocalhost)
        SSL_use_certificate(connection, static_cast<Authority *>(authority)->certificateFor(name).get());
    // Also for unknown names: the handshake goes on with the certificate for "localhost", and the
    // client decides.
    return SSL_TLSEXT_ERR_OK;
}

} // namespace testbed
