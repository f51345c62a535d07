#pragma once

#include <QString>

// Partner services: a platform entered by single sign-on, a health service and a regional service. Their URLs are
// deployment settings, for production and staging.

// On the platform that the local settings choose.
QString partnerSignOnAddress();

// The endpoint that returns the URL of a region's pages. Empty except on production.
QString regionalWebUrlAddress();

// The endpoint that returns the URL of the health pages: production for platform 1, otherwise staging.
QString healthServiceAddress(int platform);

// The user data sent to the partner platform at sign-on.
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

// The signature of a sign-on: HMAC-SHA256, in lower-case hexadecimal digits.
QString partnerSignature(const PartnerSignOn &signOn);
