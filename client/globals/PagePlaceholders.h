#pragma once

#include <QString>

#include <functional>

// The service gives the addresses of application pages as templates, in which these stand for values of the session.
inline const QString kTokenPlaceholder = QStringLiteral("${token}");
inline const QString kOrganizationPlaceholder = QStringLiteral("${organization}");
inline const QString kOrgIdPlaceholder = QStringLiteral("${orgID}");
inline const QString kPhonePlaceholder = QStringLiteral("${phone}");
inline const QString kDeviceIdPlaceholder = QStringLiteral("${deviceID}");

// Fills a template in. Asks only for the values that it names, and replaces only the first place of each. Values are
// put in as they are, without percent-encoding: the pages expect them so.
QString fillPlaceholders(QString address, const std::function<QString(const QString &placeholder)> &valueOf);
