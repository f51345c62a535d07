#pragma once

#include <QList>
#include <QSslCertificate>

namespace webview {

// Whether the deployment's extra CA vouches for this server. Checks chain, validity, purpose and host, since the engine
// reports a single error for all of them. `chain` starts with the server's certificate.
bool isCertifiedByExtraAuthority(const QList<QSslCertificate> &chain, const QString &host);

} // namespace webview
