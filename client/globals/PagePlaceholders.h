#pragma once

#include <QString>

#include <functional>

// The service sends the URLs of application pages as templates, in which these placeholders stand for session values.
inline const QString kTokenPlaceholder = QStringLiteral("${token}");
inline const QString kOrganizationPlaceholder = QStringLiteral("${organization}");
inline const QString kOrgIdPlaceholder = QStringLiteral("${orgID}");
inline const QString kPhonePlaceholder = QStringLiteral("${phone}");
inline const QString kDeviceIdPlaceholder = QStringLiteral("${deviceID}");

// Fills in a template. Only the values that it names are requested, and only the first occurrence of each is replaced.
// Values are not percent-encoded: the pages expect them raw.
QString fillPlaceholders(QString address, const std::function<QString(const QString &placeholder)> &valueOf);
