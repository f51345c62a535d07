#include "relay/DeviceQueries.h"

#include "common/Strings.h"
#include "protocol/Builders.h"

#include <algorithm>
#include <cinttypes>
#include <cstdlib>
#include <utility>

namespace KESH {

namespace {

constexpr std::chrono::milliseconds deviceTimeout(15000);
constexpr long long megabyte = 1024 * 1024;

void fill(TimelineSection &section, const TimelineReply::Entry &entry)
{
    std::snprintf(section.id, sizeof section.id, "%" PRIu64, entry.id);
    section.starttime = entry.start;
    section.endtime = entry.end;
}

void fill(TimelineEvent &event, const TimelineReply::Entry &entry)
{
    std::snprintf(event.id, sizeof event.id, "%" PRIu64, entry.id);
    std::snprintf(event.type, sizeof event.type, "%" PRIu32, entry.eventType);
    event.starttime = entry.start;
    event.endtime = entry.end;
}

// A reply does not say which query it answers. One without a section in the range asked for has come too late for an
// earlier query. When a list goes on where the former one ended, some cameras begin with that one's last section.
bool answers(const TimelineReply &reply, const _TCP_INTIMELINEPARAM &range)
{
    const auto isInRange = [&](const TimelineReply::Entry &entry) {
        return entry.start < range.endtime && (entry.start >= range.starttime || entry.end >= range.starttime);
    };
    return reply.entries.empty() || std::any_of(reply.entries.begin(), reply.entries.end(), isInRange);
}

// The array is on the C heap, for KQ_player_release_timeline_list. An empty reply leaves the pointer alone.
template <typename Item>
int handOut(const TimelineReply &reply, Item *&items, std::int32_t &count, std::int32_t &hasMore)
{
    if (!reply.entries.empty()) {
        items = static_cast<Item *>(std::calloc(reply.entries.size(), sizeof(Item)));
        if (!items)
            return ERR_NO_MEMORY;
    }
    for (std::size_t i = 0; i < reply.entries.size(); ++i)
        fill(items[i], reply.entries[i]);
    count = static_cast<std::int32_t>(reply.entries.size());
    hasMore = reply.hasMore;
    return 0;
}

} // namespace

DeviceQueries::DeviceQueries(const SessionContext &session, MsgListManager &messages)
    : m_session(session), m_messages(messages)
{
}

int DeviceQueries::GetTimelineSectionList(const _TCP_INTIMELINEPARAM *in, _TCP_OUTTIMELINEPARAM *out,
                                          const char *requestId, int timeout)
{
    if (!in || !out) {
        SESSION_LOG(m_session, "input param is null!!!\n");
        return ERR_NULL_RECORD;
    }
    SESSION_LOG(m_session,
                "start to get timeline section list, starttime=%" PRId64 ", endtime=%" PRId64 ", page size=%" PRId64
                ", timeout=%d\n",
                in->starttime, in->endtime, in->pagesize, timeout);
    TimelineReply reply;
    const int result = queryTimeline(m_sections, *in, requestId, timeout, reply);
    return result != 0 ? result : handOut(reply, out->sections, out->sectioncount, out->hasmore);
}

int DeviceQueries::GetTimelineEventList(const _TCP_INTIMELINEPARAM *in, _TCP_OUTTIMELINEPARAM *out,
                                        const char *requestId, int timeout)
{
    if (!in || !out) {
        SESSION_LOG(m_session, "input param is null!!!\n");
        return ERR_NULL_RECORD;
    }
    SESSION_LOG(m_session,
                "start to get timeline event list, starttime=%" PRId64 ", endtime=%" PRId64 ", page size=%" PRId64
                ",  timeout=%d\n",
                in->starttime, in->endtime, in->pagesize, timeout);
    TimelineReply reply;
    const int result = queryTimeline(m_events, *in, requestId, timeout, reply);
    return result != 0 ? result : handOut(reply, out->events, out->eventcount, out->hasmore);
}

int DeviceQueries::queryTimeline(TimelineQuery &query, const _TCP_INTIMELINEPARAM &in, const char *requestId,
                                 int timeout, TimelineReply &reply)
{
    std::unique_lock lock(m_mutex);
    if (query.isRunning) {
        SESSION_LOG(m_session, "already in query proc\n");
        return ERR_QUERY_RUNNING;
    }
    if (m_session.isStopping())
        return ERR_STOPPING;

    const bool usesAccessPoint = &query == &m_sections && m_session.has(FLAG_AP_MODE);
    query = {true, !usesAccessPoint, in, RequestId(requestId), {}};
    const MsgListManager::RecordPtr queued = usesAccessPoint ? apGetTimelineSectionList(in, timeout) : nullptr;
    m_session.wake();
    m_changed.wait_for(lock, std::chrono::milliseconds(timeout), [&] { return query.reply || isInterrupted(); });
    if (queued)
        m_messages.ReleaseRecord(queued);

    const int result = query.reply ? 0 : isInterrupted() ? ERR_QUERY_STOPPED : ERR_QUERY_TIMEOUT;
    reply = std::exchange(query, {}).reply.value_or(TimelineReply());
    m_changed.notify_all();
    SESSION_LOG(m_session, "get timeline[%" PRId64 "~%" PRId64 "], err=%d, section num:%zu\n", in.starttime, in.endtime,
                result != 0 ? result : reply.error, reply.entries.size());
    return result;
}

MsgListManager::RecordPtr DeviceQueries::apGetTimelineSectionList(const _TCP_INTIMELINEPARAM &in, int timeout)
{
    const auto params = m_session.params();
    OutgoingMessage message;
    message.kind = OutgoingMessage::AccessPointQuery;
    message.dstid = params->dstdeviceid;
    message.data = JsonToText(JsonObject({{"type", QUERY_SECTIONS},
                                          {"startTime", in.starttime},
                                          {"endTime", in.endtime},
                                          {"pageSize", in.pagesize},
                                          {"clientId", params->deviceid}}));
    SESSION_LOG(m_session, "to send get timeline section msg to %s, msg is %s, timeout %d\n", message.dstid.c_str(),
                message.data.c_str(), timeout);
    return m_messages.AddMsg(std::move(message), true);
}

int DeviceQueries::GetSDCardStatus(SDCardInfo_t *info, const char *requestId)
{
    if (!info)
        return ERR_NULL_RECORD;
    std::unique_lock lock(m_mutex);
    if (m_sdCard.isRunning)
        return ERR_QUERY_RUNNING;
    if (m_session.isStopping())
        return ERR_STOPPING;
    m_sdCard = {true, true, RequestId(requestId), {}, {}};
    SESSION_LOG(m_session, "start to get sdcard status, reqid:%s\n", m_sdCard.requestId.c_str());
    m_session.wake();
    m_changed.wait_for(lock, deviceTimeout, [&] { return m_sdCard.result || isInterrupted(); });

    const SDCardQuery query = std::exchange(m_sdCard, {});
    m_changed.notify_all();
    int result = ERR_DEVICE_TIMEOUT;
    if (query.result)
        result = *query.result != 0 ? 0 : ERR_NO_SDCARD;
    else if (isInterrupted())
        result = m_stopRequests > 0 ? ERR_QUERY_STOPPED : ERR_STOPPING;
    if (result == 0)
        *info = query.info;
    SESSION_LOG(m_session, "get sdcard info, ret=%d, total:%lld(MB), free:%lld(MB)\n", result,
                query.info.totalsize / megabyte, query.info.freesize / megabyte);
    return result;
}

int DeviceQueries::RemoteSuspend()
{
    SESSION_LOG(m_session, "start remote suspend\n");
    std::unique_lock lock(m_mutex);
    m_suspendResult.reset();
    m_isSuspendPending = true;
    m_session.wake();
    m_changed.wait_for(lock, deviceTimeout, [&] { return m_suspendResult || m_session.isStopping(); });
    m_isSuspendPending = false;
    SESSION_LOG(m_session, "finished remote suspend,bGotResult=%d,result=%d\n", m_suspendResult.has_value(),
                m_suspendResult.value_or(0));
    if (!m_suspendResult)
        return m_session.isStopping() ? ERR_STOPPING : ERR_DEVICE_TIMEOUT;
    return *m_suspendResult != 0 ? 0 : ERR_SUSPEND_REFUSED;
}

int DeviceQueries::getFaceImage(int count, int span)
{
    SESSION_LOG(m_session, "count:%d, span:%d\n", count, span);
    if (count <= 0 || span <= 0) {
        SESSION_LOG(m_session, "param invalid\n");
        return -1;
    }
    const std::lock_guard lock(m_mutex);
    m_faceRequest = {count, span};
    m_session.wake();
    return 0;
}

void DeviceQueries::StopQuery()
{
    SESSION_LOG(m_session, "stop query\n");
    std::unique_lock lock(m_mutex);
    ++m_stopRequests;
    m_changed.notify_all();
    m_changed.wait(lock, [&] { return !m_sections.isRunning && !m_events.isRunning && !m_sdCard.isRunning; });
    --m_stopRequests;
    SESSION_LOG(m_session, "stop query end\n");
}

void DeviceQueries::askForFeatures()
{
    const std::lock_guard lock(m_mutex);
    m_isFeatureQueryPending = true;
}

std::string DeviceQueries::nextMessage()
{
    const std::lock_guard lock(m_mutex);
    if (std::exchange(m_sections.isRequestPending, false))
        return timelineRequest(m_sections, QUERY_SECTIONS, "to query timeline section");
    if (std::exchange(m_events.isRequestPending, false))
        return timelineRequest(m_events, QUERY_EVENTS, "to query timeline event");
    if (std::exchange(m_sdCard.isRequestPending, false))
        return cameraRequest(QUERY_SDCARD, {}, m_sdCard.requestId, "to query sdcard info");
    if (std::exchange(m_isSuspendPending, false))
        return cameraRequest(QUERY_SUSPEND, {}, {}, "remote suspend");
    if (const auto request = std::exchange(m_faceRequest, std::nullopt)) {
        std::string message = SetFaceCmd(*m_session.params(), request->first, request->second);
        SESSION_LOG(m_session, " send face cmd to server, size %zu\n", message.size());
        return message;
    }
    if (std::exchange(m_isFeatureQueryPending, false))
        return cameraRequest(QUERY_FEATURES, {}, {}, "to query dev p2p thumb support");
    return {};
}

std::string DeviceQueries::timelineRequest(TimelineQuery &query, CameraQuery type, const char *purpose) const
{
    const _TCP_INTIMELINEPARAM &range = query.range;
    return cameraRequest(
        type, JsonObject({{"starttime", range.starttime}, {"endtime", range.endtime}, {"pagesize", range.pagesize}}),
        query.requestId, purpose);
}

std::string DeviceQueries::cameraRequest(CameraQuery type, Json::Value request, const std::string &requestId,
                                         const char *purpose) const
{
    const auto params = m_session.params();
    request["type"] = type;
    request["clientid"] = params->deviceid;
    const std::string text = JsonToText(request);
    SESSION_LOG(m_session, " send client cmd 4 %s, msg content:%s\n", purpose, text.c_str());
    return SetClientCmd(*params, CLIENT_QUERY, text, requestId);
}

void DeviceQueries::DealwithCameraCmd(const std::string &json)
{
    SESSION_LOG(m_session, "receive json string:%s.\n", json.c_str());
    const Json::Value reply = ParseJsonObject(json).value_or(Json::Value());
    const std::optional<int> result = IntMember(reply, "result");

    const std::lock_guard lock(m_mutex);
    switch (IntMember(reply, "type").value_or(0)) {
    case REPLY_SDCARD:
        m_sdCard.result = result.value_or(0);
        m_sdCard.info = {Int64Member(reply, "freesize").value_or(0), Int64Member(reply, "totalsize").value_or(0),
                         IntMember(reply, "bwriting").value_or(BoolMember(reply, "bwriting").value_or(false))};
        SESSION_LOG(m_session, "receive sdcard size info, result:%d, total size:%lld(MB), free size:%lld(MB).\n",
                    *m_sdCard.result, m_sdCard.info.totalsize / megabyte, m_sdCard.info.freesize / megabyte);
        break;
    case REPLY_SUSPEND:
        SESSION_LOG(m_session, "receive remote suspend ack\n");
        m_suspendResult = result.value_or(0);
        break;
    case REPLY_FEATURES:
        if (result) {
            m_supportsP2PThumbnails = *result & 1;
            SESSION_LOG(m_session, "feature ack:%d, p2p thumbnail:%d\n", *result, *result & 1);
        }
        break;
    }
    m_changed.notify_all();
}

void DeviceQueries::handleTimelineReply(std::string_view payload, bool isEventList)
{
    storeTimeline(isEventList ? m_events : m_sections, isEventList ? "Event" : "Section",
                  ParseTimelineReply(payload, isEventList));
}

void DeviceQueries::handleAPModeTimeline(const Json::Value &json)
{
    storeTimeline(m_sections, "Section", ParseAPModeTimeline(json));
}

void DeviceQueries::storeTimeline(TimelineQuery &query, const char *name, std::optional<TimelineReply> reply)
{
    if (!reply)
        return;
    const std::lock_guard lock(m_mutex);
    if (!query.isRunning) {
        SESSION_LOG(m_session, "m_timeline%sInfo is already released!!!\n", name);
    } else if (query.reply) {
        SESSION_LOG(m_session, "m_timeline%sInfo is already GotResult!!!\n", name);
    } else if (!answers(*reply, query.range)) {
        SESSION_LOG(m_session, "dropped a late %s list.\n", name);
    } else {
        SESSION_LOG(m_session, "get %s num:%zu.\n", &query == &m_events ? "event" : "section", reply->entries.size());
        query.reply = std::move(reply);
        m_changed.notify_all();
    }
}

} // namespace KESH
