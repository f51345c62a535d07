#include "cloudapi/text/Crypto.h"
#include "cloudapi/text/CurrentTime.h"
#include "records/JsonValues.h"
#include "records/JxPermissionsManager.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/JxResponse.h"
#include "restmgr/tools/Credentials.h"
#include "restmgr/tools/Times.h"

#include <QDebug>
#include <QRandomGenerator>

// Recordings of the second device family, on the cameras' memory cards and as the platform lists them.

namespace {

constexpr int alarms = 1; // the kind of events
constexpr int eventsOnPage = 35;
constexpr qint64 daySeconds = 24 * 60 * 60;

// Of `section` with its times in seconds or milliseconds.
JxTimeSection sectionOf(const QJsonObject &section, const char *start, const char *end)
{
    JxTimeSection found;
    found.startTime = NormalizeTimeUnit(GetJsonInt64(section, start), true);
    found.endTime = NormalizeTimeUnit(GetJsonInt64(section, end), true);
    found.sourceType = JxTimeSection::OnDevice;
    return found;
}

JxResponse askForEvents(const QString &macId, int kind, qint64 startTime, int page, int number)
{
    return {JxNetManager::Get,
            "camera/felmarsh/v3/bi/get_event_list",
            {{"mac_id", macId},
             {"type", kind == alarms ? "ALARM" : "VOICE"},
             {"start_time", startTime},
             {"end_time", startTime + daySeconds},
             {"page", qMax(page, 1)},
             {"number", qMax(number, 1)}},
            macId,
            JxResponse::Number};
}

void append(const QJsonArray &items, int kind, std::vector<JxTimeSection> &events)
{
    for (const QJsonValue &item : items) {
        events.push_back(sectionOf(GetJsonObject(item.toObject(), "data"), "event_start", "event_end"));
        events.back().eventKind = kind;
    }
}

} // namespace

int JxNetManager::closeTFLiveTransfer(const QString &macId)
{
    const int userId = JxPermissionsManager::Instance()->userId;
    return JxResponse(PostForm, "dcs/device/closeTFLiveTransfer", {{"macId", macId}, {"userId", userId}}, macId,
                      JxResponse::Number)
        .code();
}

QString JxNetManager::getTFLiveAddress(const QString &macId)
{
    const int userId = JxPermissionsManager::Instance()->userId;
    const JxResponse response(Get, "dcs/device/getTFLiveAddress", {{"macId", macId}, {"userId", userId}}, macId,
                              JxResponse::Number);
    return response.code() == 0 ? GetJsonString(response.data(), "flv_url") : QString();
}

int JxNetManager::getDeviceTFInfo(const QString &macId, int startSeconds, int endSeconds,
                                  std::vector<JxTimeSection> *sections)
{
    const JxResponse response(QueryForm, "dcs/device/getDeviceTFInfo",
                              {{"macId", macId}, {"startTime", startSeconds}, {"endTime", endSeconds}}, macId,
                              JxResponse::Number);
    if (response.codeOfData() != 0)
        return response.codeOfData();
    for (const QJsonValue &item : GetJsonArray(response.data(), "record_list")) {
        JxTimeSection section;
        section.startTime = GetJsonInt64(item.toObject(), "start_time") * 1000;
        section.endTime = GetJsonInt64(item.toObject(), "end_time") * 1000;
        sections->push_back(section);
    }
    return 0;
}

int JxNetManager::fetchLiveChannel(const QString &macId, qint64 startTime, qint64 endTime,
                                   std::vector<JxTimeSection> &sections)
{
    const JxResponse response(Get, "camera/playback/getLiveChannel",
                              {{"mac_id", macId},
                               {"start_time", NormalizeTimeUnit(startTime, false)},
                               {"end_time", NormalizeTimeUnit(endTime, false)}},
                              {}, JxResponse::Number);
    if (response.codeOfList() != 0)
        return response.codeOfList();
    const QJsonArray found = response.list(); // the newest first
    for (int i = found.size() - 1; i >= 0; --i)
        sections.push_back(sectionOf(found[i].toObject(), "start_time", "end_time"));
    return 0;
}

int JxNetManager::fetchPlaybackCalendar(const QString &macId, qint64 startTime, qint64 endTime)
{
    const JxResponse response(Get, "camera/playback/calendar",
                              {{"user_id", QString(JxHttpData::Instance()->m_phone)},
                               {"mac_id", macId},
                               {"start_time", NormalizeTimeUnit(startTime, true)},
                               {"end_time", NormalizeTimeUnit(endTime, true)}},
                              macId, JxResponse::Number);
    qDebug() << "Fetch Calendar: " << response.code();
    return response.code();
}

int JxNetManager::createPlayback(const QString &macId, qint64 startTime, qint64 endTime, QJsonObject &out)
{
    const JxResponse response(PostForm, "camera/playback/createPlayback",
                              {{"macId", macId}, {"startTime", startTime}, {"endTime", endTime}}, {},
                              JxResponse::Number);
    if (response.codeOfData() == 0)
        out = response.data();
    return response.codeOfData();
}

int JxNetManager::fetchSnapshotV2(const QString &macId, qint64 snapTime)
{
    return JxResponse(Get, "camera/playback/v2/snapshot", {{"macid", macId}, {"snaptime", snapTime}}, macId,
                      JxResponse::Number)
        .code();
}

// The player fetches the playlist itself, so the URL must carry all credentials.
QString JxNetManager::createPlayListUrl(const QString &macId, qint64 startTime, qint64 endTime)
{
    const QString path = "camera/playback/postPlayListS";
    const JxHttpData *const session = JxHttpData::Instance();
    const QList<QPair<QString, QString>> params = {
        {"mac_id", macId},
        {"start_time", QString::number(NormalizeTimeUnit(startTime, false))},
        {"end_time", QString::number(NormalizeTimeUnit(endTime, false))},
        {"AuthorizationToken", session->m_authorizationToken},
        {"AppName", GetAppName()},
        {"DeviceId", session->getComputerId()},
        {"nonce", QString::number(QRandomGenerator::global()->bounded(1000, 10000))},
        {"time", QString::number(qv::GetCurrentTimeMs())}};
    QStringList pairs, signedTexts;
    for (const auto &[name, value] : params) {
        pairs.append(name + '=' + value);
        signedTexts.append(name + value);
    }
    signedTexts.sort();
    const QString signedText = signedTexts.join("") + '/' + path + GetPlatformAppKey();
    pairs.insert(6, "sign=" + QString::fromStdString(qv::Md5Hex(signedText.toStdString())));
    return buildBaseUrl(path) + '?' + pairs.join('&');
}

int JxNetManager::fetchCreskEventList(const QString &macId, int kind, qint64 startTime, int page, int number,
                                      std::vector<JxTimeSection> &events)
{
    const JxResponse response = askForEvents(macId, kind, startTime, page, number);
    if (response.code() != 0)
        return response.code();
    append(response.list(), kind, events);
    return response.list().isEmpty() ? -1 : 0;
}

int JxNetManager::fetchAllCreskEvents(const QString &macId, int kind, qint64 startTime,
                                      std::vector<JxTimeSection> &events)
{
    const QString id = macId; // the caller's may change while a request waits
    std::vector<JxTimeSection> found;
    QJsonArray former;
    for (int page = 1;; ++page) {
        const JxResponse response = askForEvents(id, kind, startTime, page, eventsOnPage);
        if (response.code() != 0)
            return response.code();
        const QJsonArray items = response.list();
        if (items == former) // some services repeat the last page
            break;
        append(items, kind, found);
        if (items.size() < eventsOnPage)
            break;
        former = items;
    }
    events.insert(events.end(), found.begin(), found.end());
    return found.empty() ? -1 : 0;
}
