// Before Qt, whose word "slots" they use as a name.
#include <cert.h>
#include <certdb.h>
#include <nss.h>

#include "EngineTrust.h"

#include <QDir>
#include <QSslCertificate>

namespace webview {

namespace {

// The engine opens the same database, unless that is done already. It is the one that the user's browsers share.
void openDatabase()
{
    const QString folder = QDir::homePath() + "/.pki/nssdb";
    QDir().mkpath(folder);
    if (NSS_InitReadWrite(("sql:" + folder).toUtf8()) != SECSuccess)
        NSS_NoDB_Init(nullptr);
}

} // namespace

void trustAuthorities(const std::string &file)
{
    if (file.empty())
        return;
    if (!NSS_IsInitialized())
        openDatabase();
    CERTCertDBHandle *const database = CERT_GetDefaultCertDB();
    for (const QSslCertificate &authority : QSslCertificate::fromPath(QString::fromStdString(file))) {
        QByteArray der = authority.toDer();
        SECItem item{siDERCertBuffer, reinterpret_cast<unsigned char *>(der.data()), unsigned(der.size())};
        CERTCertTrust trust{CERTDB_VALID_CA | CERTDB_TRUSTED_CA, 0, 0};
        // It stays in memory for as long as somebody has it: it is never released.
        CERTCertificate *const certificate = CERT_NewTempCertificate(database, &item, nullptr, PR_FALSE, PR_TRUE);
        // What the user's browsers think of a CA that they know would be changed in the database, too.
        if (certificate && !certificate->isperm)
            CERT_ChangeCertTrust(database, certificate, &trust);
    }
}

} // namespace webview
