#pragma once

#include <QString>

// The services of partners: a platform that people enter by single sign-on, a health service and a regional one. Where
// they are says the deployment, separately for production and staging.

// On the platform that the local settings choose.
QString partnerSignOnAddress();

// Tells the address of a region's pages. Only production has it: elsewhere the address is empty.
QString regionalWebUrlAddress();

// Tells the address of the health pages: 1 asks on production, any other platform on staging.
QString healthServiceAddress(int platform);

// What the partner platform is told about a person who signs on.
struct PartnerSignOn
{
    QString time;   // in milliseconds since the epoch
    QString random; // one digit
    QString token;
    QString phone; // enciphered
    QString organisationId;
    QString organisationName;
    QString role;
};

inline const QString g_partnerApplicationId = QStringLiteral("vantry");

// Proves that a sign-on comes from us: HMAC-SHA256, in lower-case hexadecimal digits.
QString partnerSignature(const PartnerSignOn &signOn);
