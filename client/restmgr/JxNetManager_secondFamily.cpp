#include "cloudapi/text/Crypto.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/tools/Credentials.h"
#include "restmgr/tools/RequestTexts.h"

#include <Brannock/QvHostConfig.h>
#include <Brannock/QvLocalConfig.h>
#include <Pennock/Folders.h>
#include <PlatformObjectStore/Bucket.h>
#include <Tervain/Logger.h>

#include <QDateTime>
#include <QDebug>
#include <QRandomGenerator>
#include <QSettings>

#include <optional>

// The service of the second device family. It knows cameras by tokens of their own, and the recordings that they keep
// in object storage.

namespace {

constexpr int refused = -1;
constexpr int maxClips = 10000;
constexpr int week = 7 * 24 * 60 * 60; // in seconds

int ask(const QString &path, const QVariantMap &params, const QString &headerLine, QString *reply)
{
    const QString url = qv::GetHostUrl(qv::HOST_SECOND_FAMILY) + path + '?' + JxNetManager::buildEscapedQuery(params);
    return JxNetManager::curlRequest(0, url, {headerLine}, {}, reply);
}

const char formHeader[] = "Content-Type: application/x-www-form-urlencoded";

// Empty when there is none.
QString tokenOf(const QString &deviceId, const char *function)
{
    JxNetManager *const manager = JxNetManager::Instance();
    const SharedText &sessionToken = JxHttpData::Instance()->m_authorizationToken;
    const QString sentToken = sessionToken;
    const RequestGuard guard;
    QString token;
    if (manager->loginAndCheckToken(deviceId, &token) == refused && guard.isWanted()) {
        // The session's token may have expired. This service does not say so, but a request to the platform renews it.
        manager->fetchCameraCurrentRegions({deviceId});
        if (guard.isWanted() && sessionToken.get() != sentToken)
            manager->loginAndCheckToken(deviceId, &token);
    }
    if (token.isEmpty())
        Log::info(function, "fetchCreskDeviceStatus get token is null");
    return token;
}

// The URL for the preferred streaming protocol.
QString liveAddressMember()
{
    const QSettings settings(QString::fromStdString(qv::GetModulePath()) + "/live_info.ini", QSettings::IniFormat);
    const QString mode = settings.value("url_live/mode").toString();
    return mode == "rtsp" || mode == "rtmp" ? mode : "m3u8";
}

// "rec20240131235910_000010.mp4" holds the local start time, then the end as a time of day.
std::optional<JxTimeSection> clipNamed(const QString &name)
{
    const QDateTime start = QDateTime::fromString(name.mid(3, 14), "yyyyMMddhhmmss");
    const QTime endTime = QTime::fromString(name.mid(18, 6), "hhmmss");
    if (name.size() <= 24 || !start.isValid() || !endTime.isValid())
        return std::nullopt;
    const bool endsNextDay = endTime < start.time();
    JxTimeSection clip;
    clip.startTime = start.toMSecsSinceEpoch();
    clip.endTime = QDateTime(start.date().addDays(endsNextDay), endTime).toMSecsSinceEpoch();
    clip.sourceType = JxTimeSection::InCloudStorage;
    return clip;
}

} // namespace

int JxNetManager::loginAndCheckToken(const QString &deviceId, QString *token)
{
    const std::string agent =
        localConfigInstance()->IsOnlinePlatForm() ? "deviceAgents.production." : "deviceAgents.staging.";
    const JxHttpData *const session = JxHttpData::Instance();
    const RequestGuard guard;
    QString reply;
    const int status = ask("agent/loginAndCheckToken",
                           {{"username", QString::fromStdString(deployment::text(agent + "user"))},
                            {"password", QString::fromStdString(deployment::text(agent + "password"))},
                            {"phone", QString(session->m_phone)},
                            {"appName", GetAppName()},
                            {"deviceId", deviceId},
                            {"version", GetClientVersion()},
                            {"checkToken", QString(session->m_authorizationToken)}},
                           formHeader, &reply);
    if (status != 0)
        return status;
    if (!guard.isWanted()) // the token is the former user's
        return -1;
    *token = GetJsonString(GetJsonObject(JsonObjectFromString(reply), "data"), "token");
    if (token->isEmpty())
        return -1;
    DeviceMgr::Instance()->GetDevice(deviceId)->jwtoken = *token;
    return 0;
}

int JxNetManager::fetchCreskDeviceStatus(const QStringList &deviceIds, std::map<QString, int> *status)
{
    if (deviceIds.isEmpty())
        return -1;
    const QString first = deviceIds.first();
    if (deviceIds.size() == 1) {
        int found = 0;
        const int result = fetchCreskDdnsStatus(first, found);
        if (result == 0)
            (*status)[first] = found;
        return result;
    }

    QString token;
    for (const QString &deviceId : deviceIds.mid(0, maxTokenTries)) {
        if (token.isEmpty())
            token = tokenOf(deviceId, "JxNetManager::fetchCreskDeviceStatus");
    }
    if (token.isEmpty())
        return -1;
    QString digits; // one for each
    const int result =
        ask("api/assign/ddns/getStatus", {{"type", 1}, {"uid", deviceIds.join(',')}}, "token:" + token, &digits);
    if (result != 0)
        return result;
    if (digits.size() != deviceIds.size()) {
        qDebug() << "get cresk device status is not equal" << digits.size() << deviceIds.size();
        return -1;
    }
    for (int i = 0; i < digits.size(); ++i)
        (*status)[deviceIds[i]] = digits.mid(i, 1).toInt();
    return 0;
}

int JxNetManager::fetchCreskDdnsStatus(const QString &uid, int &status)
{
    const QString token = tokenOf(uid, "JxNetManager::fetchCreskDdnsStatus");
    if (token.isEmpty())
        return -1;
    QString reply;
    const int result = ask("api/assign/ddns/getStatus", {{"type", 1}, {"uid", uid}}, "token:" + token, &reply);
    if (result != 0)
        return result;
    bool isNumber = false;
    const int found = reply.toInt(&isNumber);
    if (!isNumber)
        return -1;
    status = found;
    return 0;
}

int JxNetManager::fetchCreskLiveAddress(const QString &deviceId, QString *address)
{
    const QString token = tokenOf(deviceId, "JxNetManager::fetchCreskLiveAddress");
    if (token.isEmpty())
        return -1;
    QString reply;
    const int result = ask("api/assign/ddns/getAllAddress", {{"uid", deviceId}}, "token:" + token, &reply);
    if (result != 0)
        return result;
    const QString found = GetJsonString(JsonObjectFromString(reply), liveAddressMember());
    if (found.isEmpty())
        return -1;
    *address = found;
    return 0;
}

int JxNetManager::fetchCreskGetCloudState(const QString &deviceId, qint64 start, qint64,
                                          std::vector<JxTimeSection> *sections)
{
    if (tokenOf(deviceId, "JxNetManager::fetchCreskGetCloudState").isEmpty())
        return -1;
    const QString data = "{uid:\"" + deviceId + "\"}";
    const QString sign = Md5Hex("appid=1007data=" + data.toLower() + "type=1appsecretkey=" + GetPlatformAppSecret());
    QString reply;
    const int result = ask("api/vandrel/getcloudstate",
                           {{"Appid", "1007"}, {"Type", "1"}, {"Data", data}, {"Sign", sign}}, formHeader, &reply);
    return result != 0 ? result : listCloudRecords(reply, start, *sections);
}

int JxNetManager::listCloudRecords(const QString &cloudStateReply, qint64 dayTime, std::vector<JxTimeSection> &records)
{
    const QJsonObject reply = JsonObjectFromString(cloudStateReply), data = GetJsonObject(reply, "Data");
    const int code = GetJsonInt(reply, "Code");
    if (code != 0 || data.isEmpty())
        return code != 0 ? code : -1;
    const QJsonObject place = GetJsonArray(data, "CloudDevices").last().toObject();
    const auto text = [&](const char *member) { return GetJsonString(place, member); };

    const QString endpoint = text("EndPoint"), keyId = text("AccessKeyId"), serialNo = text("DeviceSn");
    const Bucket bucket({endpoint.contains("://") ? endpoint : "http://" + endpoint, text("SignRegion"), keyId,
                         text("AccessSecretKey")},
                        text("Bucket"));
    const QString day = QDateTime::fromMSecsSinceEpoch(dayTime).toString("yyyy/MM/dd");
    const std::optional<QStringList> keys = bucket.list(keyId + '/' + serialNo + '/' + day, maxClips);
    if (!keys)
        return -1;
    for (const QString &key : *keys) {
        std::optional<JxTimeSection> clip = clipNamed(key.section('/', -1));
        if (!clip || key.indexOf(serialNo) < 1 || key.indexOf(".mp4") < 1)
            continue;
        clip->url = bucket.downloadAddress(key, week);
        records.push_back(*clip);
    }
    return 0;
}

QString JxNetManager::getPlaybackUrl(const QString &base, const QString &deviceId)
{
    const JxHttpData *const session = JxHttpData::Instance();
    QVariantMap params = {{"AppName", "ostrevan"},
                          {"AuthorizationToken", QString(session->m_authorizationToken)},
                          {"DeviceId", session->getComputerId()},
                          {"mac_id", deviceId},
                          {"nonce", QRandomGenerator::global()->bounded(1000, 10000)},
                          {"time", QDateTime::currentMSecsSinceEpoch()}};
    QStringList texts = {'/' + deviceId + "/playback" + GetPlatformAppKey()};
    for (auto param = params.begin(); param != params.end(); ++param)
        texts.append(param.key() + param.value().toString());
    texts.sort();
    params["sign"] = QString::fromStdString(qv::Md5Hex(texts.join("").toStdString()));
    return base + (base.contains('?') ? '&' : '?') + buildEscapedQuery(params);
}
