/*
 * Joins base URLs from the deployment settings with fixed paths, and signs the data of a sign-on.
 * The local configuration is asked at each call whether production applies, except for the health
 * service, which goes by its argument.
 */
#include "PartnerServices.h"

#include <Brannock/QvLocalConfig.h>

#include <Deployment/Deployment.h>

#include <QMessageAuthenticationCode>

namespace {

QString address(const std::string &host, const char *path)
{
    // The host is the rest of a settings key: "staging.signOn" reads "partner.staging.signOn".
    QString address = QString::fromStdString(deployment::text("partner." + host));
    // The paths begin with a slash, so one at the end of the setting would be doubled.
    if (address.endsWith('/'))
        address.chop(1);
    return address + path;
}

bool isProduction()
{
    return localConfigInstance()->IsOnlinePlatForm();
}

} // namespace

QString partnerSignOnAddress()
{
    return isProduction() ? address("production.signOn", "/vantry/api/ssoLogin")
                          : address("staging.signOn", "/api/ssoLogin");
}

QString regionalWebUrlAddress()
{
    return isProduction() ? address("production.region", "/app/appregionconfig/getWebUrlByAreaId") : QString();
}

QString healthServiceAddress(int platform)
{
    return address(platform == 1 ? "production.health" : "staging.health", "/community-health-user/third/getUrl");
}

// The signed text starts with the short path on both platforms, although production's address has
// a longer one. Names, order and raw values all enter the hash, so any change to them gives
// another signature.
QString partnerSignature(const PartnerSignOn &signOn)
{
    // A single call fills all placeholders, so that a "%2" inside a value is not replaced.
    const QString text =
        QStringLiteral("/api/ssoLogin?ts=%1&rnd=%2&appid=%3&vantrytoken=%4&phone=%5&orgid=%6&orgname=%7&role=%8")
            .arg(signOn.time, signOn.random, g_partnerApplicationId, signOn.token, signOn.phone, signOn.organisationId,
                 signOn.organisationName, signOn.role);
    const QByteArray key = QByteArray::fromStdString(deployment::text("partner.signOnKey"));
    return QMessageAuthenticationCode::hash(text.toUtf8(), key, QCryptographicHash::Sha256).toHex();
}
