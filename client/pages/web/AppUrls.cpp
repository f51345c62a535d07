#include "pages/web/AppUrls.h"

#include "core/QvDataCore.h"
#include "globals/PagePlaceholders.h"
#include "records/JsonValues.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/tools/ComputerId.h"
#include "restmgr/tools/RsaEncryption.h"

#include <Deployment/Deployment.h>

#include <QUrl>

namespace {

QString requestPartnerToken(const QString &itemCode)
{
    QJsonObject data;
    BmsNetClient::fetchThirdSsoToken(itemCode, data);
    return GetJsonString(data, "thirdSsoToken");
}

} // namespace

QString replaceUrlParams(const QString &url, const QString &itemCode, bool isPartner)
{
    return fillPlaceholders(url, [&](const QString &placeholder) -> QString {
        if (placeholder == kTokenPlaceholder)
            return isPartner ? requestPartnerToken(itemCode) : QString(JxHttpData::Instance()->m_authorizationToken);
        if (placeholder == kOrganizationPlaceholder)
            return QvDataCore::Instance()->GetOrgLocation();
        if (placeholder == kOrgIdPlaceholder)
            return QvDataCore::Instance()->GetManagerOrgId();
        if (placeholder == kPhonePlaceholder)
            return JxHttpData::Instance()->m_phone;
        return GetComputerId();
    });
}

QString encryptThirdSsoParam(const QString &url)
{
    const int queryStart = url.indexOf('?') + 1;
    if (queryStart == 0)
        return url;
    QVariantMap pairs;
    for (const QString &pair : url.mid(queryStart).split('&'))
        pairs[pair.section('=', 0, 0)] = pair.section('=', 1); // Base64 values end in "="
    const std::string cipher = RsaEncryptByPublicKey(JsonFromVariantMap(pairs, QJsonDocument::Compact).toStdString(),
                                                     deployment::text("partner.applicationPublicKey"));
    return url.left(queryStart) + "param=" + QUrl::toPercentEncoding(QString::fromStdString(cipher));
}
