#include "cloudapi/facade/TokenStore.h"
#include "core/QvDataCore.h"
#include "globals/UsageEvents.h"
#include "records/DeviceMgr.h"
#include "records/JsonValues.h"
#include "restmgr/BmsResponse.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/tools/Credentials.h"

#include <Gorrin/TimeText.h>
#include <Tervain/Logger.h>
#include <Tervain/SystemInfo.h>

#include <QDateTime>

// Reports of what the user watched and downloaded, and the client version check.

namespace {

QString serialNoOf(const QString &deviceId)
{
    return DeviceMgr::Instance()->GetDevice(deviceId)->serialNo;
}

QVariantMap describe(const QString &mac, const QString &startTime, const QString &endTime)
{
    return {
        {"userId", QString(qv::GetCurUserId()).toInt()}, {"mac", mac}, {"startTime", startTime}, {"endTime", endTime}};
}

QDateTime parse(const QString &time)
{
    return QDateTime::fromString(time, Gorrin::timeFormat);
}

} // namespace

void BmsNetClient::commitPlayRecord(const QString &deviceId, const QString &startTime, const QString &endTime)
{
    const QString serialNo = serialNoOf(deviceId);
    if (serialNo.isEmpty())
        Log::error("BmsNetClient::commitPlayRecord", "{} strSerialNo is null", __LINE__);
    postJson("api/v1/cameras/commitPlayRecord", describe(serialNo.isEmpty() ? deviceId : serialNo, startTime, endTime));
}

void BmsNetClient::commitDownLoadRecord(const QString &deviceId, const QString &startTime, const QString &endTime)
{
    const QString serialNo = serialNoOf(deviceId);
    if (serialNo.isEmpty())
        Log::error("BmsNetClient::commitDownLoadRecord", "{} strSerialNo is null", __LINE__);
    else
        postJson("api/v1/cameras/commitDownLoadRecord", describe(serialNo, startTime, endTime));
}

void BmsNetClient::commitDownLoadRecordNew(const QString &deviceId, const QString &startTime, const QString &endTime,
                                           const QString &taskStartTime, const QString &taskEndTime)
{
    const QString serialNo = serialNoOf(deviceId);
    if (serialNo.isEmpty())
        Log::error("BmsNetClient::commitDownLoadRecordNew", "{} strSerialNo is null", __LINE__);
    QvDataCore *const data = QvDataCore::Instance();
    const QJsonObject extra = {{"managerOrgId", data->GetManagerOrgId()},
                               {"mac", serialNo.isEmpty() ? deviceId : serialNo},
                               {"startTime", startTime},
                               {"endTime", endTime},
                               {"taskStartTime", taskStartTime},
                               {"taskEndTime", taskEndTime}};
    data->PushContext({{"type", "generalRecordEvent"},
                       {"userId", QString(JxHttpData::Instance()->m_phone)},
                       {"eventDuration", parse(taskStartTime).msecsTo(parse(taskEndTime))},
                       {"eventId", g_usageEvents.pc_download},
                       {"extra", JsonObjectToString(extra, QJsonDocument::Compact)}},
                      false);
}

void BmsNetClient::addEventWithToken(const QVariantMap &event)
{
    postJson("event/statistic/addEventWithToken", event);
}

void BmsNetClient::postJson(const QString &path, const QVariantMap &params)
{
    QJsonObject ignored;
    httpRequest(PostJson, path, params, ignored);
}

QJsonObject BmsNetClient::checkVersionUpdate()
{
    SystemInfoDetail system;
    Base::GetSystemInfoDetail(system);
    QJsonObject reply;
    httpRequest(QueryJson, "ms/v1/checkVersionUpdate",
                {{"currentVersion", GetClientVersion()},
                 {"currentDeviceType", "PC"},
                 {"operateSystem", system.OSBit == "64位" ? 2 : 1}},
                reply);
    return reply;
}
