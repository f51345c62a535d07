// Before Qt, whose word "slots" they use as a name.
#include <cert.h>
#include <certdb.h>
#include <nss.h>
#include <pk11pub.h>

#include "EngineTrust.h"

#include <Deployment/Deployment.h>
#include <Testbed/Service.h>

#include <QSslCertificate>
#include <QTemporaryDir>

#include <gtest/gtest.h>

TEST(EngineTrust, LeavesADistrustedCaAsTheUsersBrowsersHaveIt)
{
    const testbed::Service service;
    const std::string file = deployment::extraCertificateFile();
    const QTemporaryDir database;
    ASSERT_EQ(NSS_InitReadWrite(("sql:" + database.path()).toUtf8()), SECSuccess);
    PK11SlotInfo *const slot = PK11_GetInternalKeySlot();
    ASSERT_EQ(PK11_InitPin(slot, nullptr, ""), SECSuccess);
    QByteArray der = QSslCertificate::fromPath(QString::fromStdString(file)).at(0).toDer();
    CERTCertificate *const authority = CERT_DecodeCertFromPackage(der.data(), der.size());
    ASSERT_EQ(PK11_ImportCert(slot, authority, CK_INVALID_HANDLE, "authority", PR_FALSE), SECSuccess);
    CERTCertTrust distrust{CERTDB_TERMINAL_RECORD, 0, 0};
    ASSERT_EQ(CERT_ChangeCertTrust(CERT_GetDefaultCertDB(), authority, &distrust), SECSuccess);

    webview::trustAuthorities(file);
    CERTCertTrust trust{};
    EXPECT_EQ(CERT_GetCertTrust(authority, &trust), SECSuccess);
    EXPECT_EQ(trust.sslFlags, unsigned(CERTDB_TERMINAL_RECORD));
}
