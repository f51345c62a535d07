#include "app/mainwindow/PageUrls.h"

#include "app/mainwindow/QvPostFieldOutputArchive.h"
#include "app/titlebar/menus/WgtBigScreenSetting.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/text/Coordinates.h"
#include "cloudapi/text/Encoding.h"
#include "core/QvDataCore.h"
#include "globals/ClientVersion.h"
#include "records/JsonValues.h"
#include "records/JxPermissionsManager.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/ThirdNetClient.h"
#include "restmgr/tools/ComputerId.h"

#include <Brannock/H5Url.h>
#include <Brannock/QvHostConfig.h>
#include <Brannock/QvLocalConfig.h>
#include <Deployment/Deployment.h>

#include <QUrl>

#include <sstream>

namespace pageurls {

namespace {

using Fields = std::vector<std::pair<const char *, QString>>;

const JxHttpData &session()
{
    return *JxHttpData::Instance();
}

const QvDataCore &data()
{
    return *QvDataCore::Instance();
}

bool isProduction()
{
    return localConfigInstance()->IsOnlinePlatForm();
}

QString host(const std::string &name)
{
    return QString::fromStdString(
        deployment::text((isProduction() ? "webPages.production." : "webPages.staging.") + name));
}

QString servicePage(qv::_H5URL_TYPE_E page, bool withTimestamp)
{
    return QString::fromStdString(qv::GetH5Url(page, withTimestamp));
}

// On the staging platform some pages show their debugging console.
QString withConsole(const QString &url)
{
    return isProduction() ? url : url + "&_vconsole";
}

// "a=1&b=2"
QString query(const Fields &fields)
{
    QStringList pairs;
    for (const auto &[name, value] : fields)
        pairs << QString(name) + '=' + QUrl::toPercentEncoding(value);
    return pairs.join('&');
}

// "<base>&a=1&b=2&"
QString link(const std::string &base, const Fields &fields)
{
    std::ostringstream text;
    cereal::QvPostFieldOutputArchive archive(text, "&");
    for (const auto &[name, value] : fields)
        archive(cereal::make_nvp(name, qv::UrlEncode(value.toStdString())));
    return QString::fromStdString(base + '&' + text.str());
}

} // namespace

QString authorisation(int page)
{
    constexpr qv::_H5URL_TYPE_E pages[] = {qv::H5URL_OR_VIDEO_PERMISSIONS, qv::H5URL_V_VIDEO_PERMISSIONS,
                                           qv::H5URL_EMAIL_AUTHENTICATION, qv::H5URL_ORGANIZATION_CERTIFICATION};
    return size_t(page) < std::size(pages) ? withConsole(servicePage(pages[page], true)) : QString();
}

QString systemManagement()
{
    return withConsole(servicePage(qv::H5URL_SYSTEM_MANAGE, false));
}

QString offlineAlarms()
{
    return servicePage(qv::H5URL_SYSTEM_MANAGE, false).replace("system-manage", "gj-manage");
}

QString alarmCentre()
{
    return servicePage(qv::H5URL_ALARM_CENTER, true);
}

QString voiceMail()
{
    const int role = JxPermissionsManager::Instance()->GetRoleType();
    const bool isViewer = role == JxPermissionsManager::User || role == JxPermissionsManager::Admin_Video;
    return qv::GetHostUrl(qv::HOST_CALLS) + QString("drev/voicemailms?") +
           query({{"pcPlatform", "1"},
                  {"phone", session().m_phone},
                  {"token", session().m_broadcastToken},
                  {"hideheader", "1"},
                  {"tag", data().GetRootBranchTag()},
                  {"ismorvelquist", isViewer ? "0" : "1"},
                  {"ua", "dorvik_pc"}});
}

QString userManual()
{
    return qv::GetHostUrl(qv::HOST_VIDEO) + QString("vantry/guide/");
}

QString emergencyPublicity(const QString &signOnId)
{
    return host("emergency") + (isProduction() ? "/e/logon?" : "/vantry/logon?") + query({{"id", signOnId}});
}

QString merrowDale()
{
    return host("screens") + "/promoteEdit/mdlOverview";
}

QString villageHome()
{
    return host("screens") + (isProduction() ? "/promoteEdit/appCenter?" : "/promoteEdit/appcenter?") +
           query({{"token", session().m_orgToken}, {"orgId", data().GetManagerOrgId()}});
}

QString villageManagement()
{
    return host("management") + (isProduction() ? "/lite/login?" : "/admin_dev/#/login?") +
           query({{"token", session().m_orgToken}, {"phone", session().m_phone}});
}

QString villageBigData(const QString &signOnToken)
{
    if (!isProduction())
        return "about:blank";
    return host("bigData") + "/mdlbigdatav2/#/home?" +
           ThirdNetClient::encryptParam(QString("token=%1&username=%2").arg(signOnToken, QString(session().m_phone)));
}

QString bigScreen(int screen)
{
    const QString token = session().m_orgToken;
    const QString partnerToken = session().m_authorizationToken;
    const QString orgId = data().GetManagerOrgId();
    switch (screen) {
    case WgtBigScreenSetting::DataScreen:
        return host("screens") + "/smartSecurityWeb/countryside?" +
               query({{"userId", data().getUserId()},
                      {"token", token},
                      {"anfangToken", partnerToken},
                      {"version", g_clientVersion}});
    case WgtBigScreenSetting::PartyScreen:
        return host("screens") + "/promoteEdit/party/?" +
               query({{"userId", data().getUserId()},
                      {"token", token},
                      {"orgId", orgId},
                      {"anfangToken", partnerToken},
                      {"videoToken", qv::GetCurVirtualToken()},
                      {"deviceId", GetComputerId()},
                      {"branchName", data().GetManagerOrgName()},
                      {"version", g_clientVersion}});
    case WgtBigScreenSetting::ModelEditor:
        return host("screens") + "/smartSecurityWeb/countrysideConfig/?" +
               query({{"branchId", orgId}, {"token", token}});
    case WgtBigScreenSetting::GovernanceScreen:
        return villageManagement() + "&menuType=bigScreen";
    case WgtBigScreenSetting::FireControlScreen:
        return host("screens") + "/smartSecurityWeb/sensor?" +
               query({{"userId", session().m_phone}, {"token", token}, {"branchId", orgId}});
    default:
        return {};
    }
}

int requestElderlyCare(QString &url)
{
    QJsonObject reply;
    const int code =
        ThirdNetClient::requestToken(session().m_orgToken, session().m_phone, reply, isProduction() ? 1 : 0);
    url = code == 200 ? GetJsonString(reply, "url") : QString();
    return code;
}

QString feedback()
{
    // The page knows no other system type for a desktop client.
    return link(qv::GetH5UrlTemp(qv::H5URL_FEEDBACK, true),
                {{"clientType", "pc"},
                 {"clientVersion", g_clientVersion},
                 {"systemType", "windows"},
                 {"systemVersion", QString::fromStdString(QvDataCore::GetOsVersionText())},
                 {"username", data().getUserId()},
                 {"name", data().GetAccountName()}});
}

QString map()
{
    QString lon = data().GetCurrentLongitude(false);
    QString lat = data().GetCurrentLatitude(false);
    if (qv::IsInvalidNumberPair(qUtf8Printable(lat), qUtf8Printable(lon)))
        lon = lat = QString();
    return link(qv::GetH5Url(qv::H5URL_MAP_VIEW, true), {{"rootStoreId", data().GetManagerOrgId()},
                                                         {"storeId", data().GetCurrentStoreId()},
                                                         {"deviceId", data().GetCurrentDeviceId()},
                                                         {"lon", lon},
                                                         {"lat", lat}});
}

QString coordinatePicker(const QString &id, const QString &name, int type, const QString &lon, const QString &lat)
{
    return link(qv::GetH5UrlTemp(qv::H5URL_COORDINATE, true), {{"token", session().m_orgToken},
                                                               {"userId", session().m_phone},
                                                               {"type", QString::number(type)},
                                                               {"id", id},
                                                               {"lon", lon},
                                                               {"lat", lat},
                                                               {"name", name},
                                                               {"zoom", "8"}});
}

} // namespace pageurls
