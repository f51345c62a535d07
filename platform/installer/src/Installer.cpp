/*
 * Decides whether a file may run as an update, and runs it. The file is read from its end: the
 * trailer gives the length of the signature, and that gives the place where the signed content
 * stops. The version is taken from this content and compared with the running one. start() goes
 * through isUpdate() before it touches the file's permissions or launches it.
 */
#include <PlatformInstaller/Installer.h>

#include <QFileInfo>
#include <QProcess>
#include <QScopeGuard>

#include <openssl/cms.h>
#include <openssl/err.h>
#include <openssl/pem.h>

#include <algorithm>
#include <limits>
#include <memory>
#include <vector>

namespace installer {

namespace {

constexpr char versionLine[] = "\nDORVIK-VERSION ";
constexpr char marker[] = "DORVIKSG";
constexpr int lengthDigits = 8;
// 8 digits and 8 letters make 16 bytes; sizeof also counts the closing null of the marker.
constexpr int trailerSize = lengthDigits + sizeof marker - 1;

template <typename T>
auto own(T *object, void (*release)(T *))
{
    return std::unique_ptr<T, void (*)(T *)>(object, release);
}

// Null without one.
auto readCertificate(const QString &file)
{
    const auto pem = own(BIO_new_file(QFile::encodeName(file), "r"), BIO_vfree);
    return own(pem ? PEM_read_bio_X509(pem.get(), nullptr, nullptr, nullptr) : nullptr, X509_free);
}

// The signature must directly follow the content in memory, with `signatureSize` readable bytes.
bool verify(const uchar *content, int contentSize, int signatureSize, X509 *publisher)
{
    const uchar *der = content + contentSize;
    const auto signature = own(d2i_CMS_ContentInfo(nullptr, &der, signatureSize), CMS_ContentInfo_free);
    // Parsing moves `der` to the end of the signature, so a difference means that the stated
    // length covers other bytes too. A signature that is not detached would carry content of its
    // own.
    if (!signature || der != content + contentSize + signatureSize || CMS_is_detached(signature.get()) != 1)
        return false;

    // The publisher is the only accepted signer and the only trust anchor, whoever issued its certificate.
    const auto signers = own<STACK_OF(X509)>(sk_X509_new_null(), [](STACK_OF(X509) * list) { sk_X509_free(list); });
    // The list takes no reference of its own, hence sk_X509_free, which leaves the certificate to
    // the caller.
    sk_X509_push(signers.get(), publisher);
    const auto anchors = own(X509_STORE_new(), X509_STORE_free);
    X509_STORE_add_cert(anchors.get(), publisher);
    // Without this flag, a certificate issued by another would need a chain up to a self-signed
    // root.
    X509_STORE_set_flags(anchors.get(), X509_V_FLAG_PARTIAL_CHAIN);
    X509_STORE_set_purpose(anchors.get(), X509_PURPOSE_ANY);

    const auto bytes = own(BIO_new_mem_buf(content, contentSize), BIO_vfree);
    // CMS_BINARY hashes the bytes without changing line ends. CMS_NOINTERN ignores certificates
    // inside the signature when looking for the signer.
    return CMS_verify(signature.get(), signers.get(), anchors.get(), bytes.get(), nullptr, CMS_BINARY | CMS_NOINTERN) ==
           1;
}

// Empty unless the last line names a version.
QString versionAtEnd(const uchar *content, int contentSize)
{
    const int longestLine = 64;
    const int size = std::min(contentSize, longestLine);
    const QByteArray end(reinterpret_cast<const char *>(content) + contentSize - size, size);
    const int start = end.lastIndexOf(versionLine);
    // The prefix has 16 characters, so "\nDORVIK-VERSION 2.3.0\n" leaves "2.3.0\n", trimmed to
    // "2.3.0".
    return start < 0 ? QString() : QString::fromLatin1(end.mid(start + int(sizeof versionLine) - 1).trimmed());
}

// None for a text that is no version. With optimisation by GCC 12, copies of a QVersionNumber are empty.
std::vector<int> numbersOf(const QString &version)
{
    // Vectors compare number by number: {2, 10} is above {2, 2, 4}, though as text "2.10" is below
    // "2.2.4". An empty one is above nothing, so a file without a proper version is refused.
    std::vector<int> numbers;
    for (const QString &part : version.split('.')) {
        bool isNumber = false;
        numbers.push_back(part.toInt(&isNumber));
        if (!isNumber)
            return {};
    }
    return numbers;
}

} // namespace

bool isPublisherValid(const QString &publisherCertificateFile)
{
    const auto clearErrors = qScopeGuard(ERR_clear_error);
    const auto publisher = readCertificate(publisherCertificateFile);
    return publisher &&
           X509_cmp_timeframe(nullptr, X509_get0_notBefore(publisher.get()), X509_get0_notAfter(publisher.get())) == 0;
}

bool isUpdate(const QString &file, const QString &publisherCertificateFile, const QString &runningVersion)
{
    // Errors left in the queue would be taken for those of this thread's next TLS call.
    const auto clearErrors = qScopeGuard(ERR_clear_error);
    const auto publisher = readCertificate(publisherCertificateFile);

    QFile input(file);
    if (!publisher || !input.open(QIODevice::ReadOnly))
        return false;
    const qint64 size = input.size();
    // The mapping lasts as long as `input` is open. The upper limit lets the sizes below fit into
    // an int.
    const uchar *bytes = size > trailerSize && size <= std::numeric_limits<int>::max() ? input.map(0, size) : nullptr;
    if (!bytes)
        return false;

    const QByteArray trailer(reinterpret_cast<const char *>(bytes) + size - trailerSize, trailerSize);
    const int signatureSize = trailer.left(lengthDigits).toInt();
    // With 1000 bytes and the digits "00000200", the content has 1000 - 16 - 200 = 784 bytes.
    // Digits that are no number count as 0.
    const qint64 contentSize = size - trailerSize - signatureSize;
    // The order matters: the sizes are checked before verify() reads by them, and the version
    // counts only once the signature over it holds.
    return trailer.endsWith(marker) && signatureSize > 0 && contentSize > 0 &&
           verify(bytes, int(contentSize), signatureSize, publisher.get()) &&
           numbersOf(versionAtEnd(bytes, int(contentSize))) > numbersOf(runningVersion);
}

bool start(const QString &file, const QString &publisherCertificateFile, const QString &runningVersion)
{
    const QFileInfo info(file);
    return info.isAbsolute() && isUpdate(file, publisherCertificateFile, runningVersion) &&
           QFile::setPermissions(file, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner) &&
           QProcess::startDetached(file, {}, info.absolutePath());
}

} // namespace installer
