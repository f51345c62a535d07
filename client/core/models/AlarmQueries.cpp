/*
 * Requests alarms from two services and turns both kinds of answer into the same event record. For
 * the second family a period is split into calendar days, which are requested from the newest back
 * to the oldest; for the own families one request covers the whole period. The request functions
 * return the success with the events, and the fetch functions decide what to keep after a failure.
 * All of them block until the service has answered.
 */
#include "core/models/AlarmQueries.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/CdsApi.pb.h"
#include "core/devices/DeviceToken.h"
#include "globals/GlobalObj.h"
#include "records/JsonValues.h"
#include "records/ModelDeviceInfo.h"
#include "records/Qv_DEVICE_INFO.h"
#include "restmgr/BmsNetClient.h"
#include "restmgr/BmsResponse.h"
#include "restmgr/JxHttpData.h"
#include "restmgr/RequestGuard.h"

#include <Pennock/TextField.h>
#include <Tervain/Logger.h>

namespace {

AlarmEvent jxAlarm(const QJsonObject &item)
{
    AlarmEvent alarm;
    alarm.startTime = GetJsonInt64(item, "vStartTime");
    alarm.endTime = GetJsonInt64(item, "vEndTime");
    alarm.eventId = GetJsonString(item, "alarmId");
    alarm.picUrl = GetJsonString(item, "imageUrl");
    alarm.videoUrl = GetJsonString(item, "videoUrl");
    alarm.typeCode = GetJsonString(item, "alarmType");
    alarm.typeName = GlobalObj::Instance()->GetServerAlarmType(alarm.typeCode);
    return alarm;
}

// The image and video URLs stay empty here; `region` is filled instead, which jxAlarm leaves
// empty.
AlarmEvent larrowEvent(const iot::api::EventListItem &item)
{
    AlarmEvent event;
    event.startTime = item.start_time();
    event.endTime = item.end_time();
    event.eventId = QString::fromStdString(item.event_id());
    event.typeCode = QString::number(item.event_type());
    event.typeName = GlobalObj::Instance()->GetEventTypeName(item.event_type());
    event.region = item.region();
    return event;
}

} // namespace

// Asks the service only if the record has no id, so the call may block. The result is empty when
// the request fails or brings no camera.
QString cloudIdOf(const Qv_DEVICE_INFO &device)
{
    const QString known = textOf(device.detail.cloudId);
    if (!known.isEmpty()) {
        Log::info("cloudIdOf", "strCloudDid={}", known.toStdString());
        return known;
    }
    std::shared_ptr<ModelDeviceInfo> camera;
    if (!BmsNetClient::fetchCloudIdByMacId(textOf(device.deviceId), camera) || !camera)
        return {};
    Log::info("cloudIdOf", "cloudId={}", camera->cloudId.toStdString());
    return camera->cloudId;
}

// Rounds up to the next full second, so that events within the chosen second are included:
// 10:15:30.400 becomes 10:15:31. The result stays on the same day: 23:59:59.500 becomes
// 23:59:59.999 and not midnight, which would cost fetchJxAlarms a request for one more day.
QDateTime endToInclude(const QDateTime &time)
{
    const QDateTime second = QDateTime::fromSecsSinceEpoch(time.toSecsSinceEpoch());
    return qMin(second.addSecs(1), QDateTime(time.date(), QTime(23, 59, 59, 999)));
}

AlarmBatch requestJxAlarms(const QString &deviceId, const AlarmPeriod &period, int count, const QString &alarmType)
{
    QJsonObject reply;
    BmsNetClient::fetchJxAlarmList({{"phone", QString(JxHttpData::Instance()->m_phone)},
                                    {"mac", deviceId},
                                    {"startTime", period.start.toMSecsSinceEpoch()},
                                    {"endTime", period.end.toMSecsSinceEpoch()},
                                    {"alarmType", alarmType},
                                    {"pageSize", count},
                                    {"lastId", ""}},
                                   reply);
    AlarmBatch batch{isSuccess(reply), {}};
    for (const QJsonValue &item : GetJsonArray(reply, "data"))
        batch.alarms.push_back(jxAlarm(item.toObject()));
    // The response itself holds signed image and video URLs.
    Log::info("requestJxAlarms", "getAlarmList result info: code {}, {} alarms", GetJsonInt(reply, "code"),
              batch.alarms.size());
    return batch;
}

// `count` is tested between days, while each request may bring that many. With a count of 20, 15
// alarms today and 20 yesterday give 35, so the result can be longer than `count`.
std::vector<AlarmEvent> fetchJxAlarms(const QString &deviceId, const AlarmPeriod &period, int count, QString alarmType,
                                      const RequestGuard &guard)
{
    std::vector<AlarmEvent> alarms;
    QDateTime end = period.end;
    while (end >= period.start && int(alarms.size()) < count && guard.isWanted()) {
        // A period from 1 May 10:00 to 3 May 12:00 gives three requests: 3 May until 12:00, the
        // whole of 2 May, and 1 May from 10:00.
        const QDateTime dayStart = end.date().startOfDay();
        const AlarmBatch batch = requestJxAlarms(deviceId, {qMax(period.start, dayStart), end}, count, alarmType);
        // The alarms of the newer days are kept, and the caller is not told that older ones are
        // missing.
        if (!batch.isSuccess)
            break;
        alarms.insert(alarms.end(), batch.alarms.begin(), batch.alarms.end());
        // The last millisecond of the day before, so that the days neither overlap nor leave a
        // gap.
        end = dayStart.addMSecs(-1);
    }
    return alarms;
}

AlarmBatch requestLarrowEvents(const Qv_DEVICE_INFO &device, const QString &cloudId, const AlarmPeriod &period,
                               int count, int eventType)
{
    iot::api::SectionEventListReq request;
    request.set_device_id(device.deviceId);
    request.set_start_time(period.start.toMSecsSinceEpoch());
    request.set_end_time(period.end.toMSecsSinceEpoch());
    request.set_token(device.detail.token);
    request.set_page_size(count);
    request.set_cloud_did(cloudId.toStdString());
    // An event type of 0 stands for no filter.
    if (eventType != 0)
        request.add_eventtypes(eventType);
    request.set_gb_flag(device.nationalStandard ? "true" : "false");

    iot::api::EventListData reply;
    // The request is captured by reference, so a token that sendWithValidToken writes into it goes
    // out with the next call of `send`.
    const auto send = [&] { return CRestApiInterface::Instance()->EventList(request, reply); };
    AlarmBatch batch{sendWithValidToken(request.device_id(), *request.mutable_token(), send) == 0, {}};
    for (const iot::api::EventListItem &item : reply.event_list())
        batch.alarms.push_back(larrowEvent(item));
    return batch;
}

// After a failure nothing is returned, even if the reply holds events. Events without an id are
// dropped.
std::vector<AlarmEvent> fetchLarrowEvents(const Qv_DEVICE_INFO &device, const QString &cloudId,
                                          const AlarmPeriod &period, int count, int eventType)
{
    const AlarmBatch batch = requestLarrowEvents(device, cloudId, period, count, eventType);
    std::vector<AlarmEvent> events;
    for (const AlarmEvent &event : batch.alarms) {
        if (batch.isSuccess && !event.eventId.isEmpty())
            events.push_back(event);
    }
    return events;
}
