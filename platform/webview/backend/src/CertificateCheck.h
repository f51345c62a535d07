#pragma once

#include <QList>
#include <QSslCertificate>

#include <string>
#include <vector>

namespace webview {

// Whether one of the CAs in these PEM files vouches for this server. Checks chain, validity, purpose, key strength and
// host, since the engine reports a single error for all of them. `chain` starts with the server's certificate.
bool isCertified(const QList<QSslCertificate> &chain, const QString &host,
                 const std::vector<std::string> &authorityFiles);

} // namespace webview
