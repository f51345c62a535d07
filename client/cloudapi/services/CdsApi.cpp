#include "cloudapi/services/CdsApi.h"

#include "cloudapi/text/Encoding.h"
#include "cloudapi/transport/ReplyStatus.h"

#include <charconv>
#include <cstdint>

namespace iot {

namespace {

template <typename Number>
bool isNumber(const std::string &text, Number &number)
{
    const char *const end = text.data() + text.size();
    const auto result = std::from_chars(text.data(), end, number);
    return result.ec == std::errc() && result.ptr == end;
}

// Ids are unsigned 64-bit numbers. Some services write the large ones as negative numbers.
bool readId(const std::string &text, std::int64_t &id)
{
    std::uint64_t unsignedId = 0;
    if (isNumber(text, id))
        return true;
    if (!isNumber(text, unsignedId))
        return false;
    id = static_cast<std::int64_t>(unsignedId);
    return true;
}

// False when the request names no device.
bool fillTimeline(const api::SectionEventListReq &request, vrs::TimeLineReqData &wanted)
{
    std::int64_t device = 0;
    if (!readId(request.cloud_did(), device))
        return false;
    wanted.set_clouddid(device);
    wanted.set_starttime(request.start_time());
    wanted.set_endtime(request.end_time());
    return true;
}

void fillEvent(const vrs::EventItemVrs &from, const std::string &host, api::EventListItem &event)
{
    event.set_region(host);
    event.set_start_time(from.starttime());
    event.set_end_time(from.endtime());
    event.set_event_id(std::to_string(from.eventid()));
    event.set_event_type(from.eventtype());
    event.set_name(from.name());
    event.set_status(std::to_string(from.status()));
}

} // namespace

CdsApi::CdsApi(const std::string &accessKey, const std::string &secret, const std::string &host)
    : BaseApi(accessKey, secret, host), m_recordService(accessKey, secret)
{
}

void CdsApi::UpdateToken(const std::string &token)
{
    BaseApi::UpdateToken(token);
    m_recordService.UpdateToken(token);
}

int CdsApi::SectionList(const api::SectionEventListReq &request, api::SectionListResp &response,
                        const std::string &host) const
{
    vrs::TimelineVrsReq timeline;
    if (!fillTimeline(request, *timeline.mutable_data()))
        return NotSent;
    vrs::SectionListVrsRsp reply;
    const int status = m_recordService.SectionList(timeline, reply, host, request.token());
    api::SectionListData &data = *response.mutable_data();
    data.set_has_more(reply.data().next());
    if (status != 0)
        return status;

    response.set_code(reply.code());
    response.set_msg(reply.msg());
    for (const vrs::SectionItemVrs &from : reply.data().sections()) {
        api::SectionListItem &section = *data.add_section_list();
        section.set_section_id(from.sectionid());
        section.set_start_time(from.starttime());
        section.set_end_time(from.endtime());
    }
    return 0;
}

int CdsApi::EventList(const api::SectionEventListReq &request, api::EventListResp &response,
                      const std::string &host) const
{
    vrs::TimelineVrsReq timeline;
    vrs::TimeLineReqData &wanted = *timeline.mutable_data();
    if (!fillTimeline(request, wanted))
        return NotSent;
    if (request.page_size() != 0) {
        wanted.set_pagesize(request.page_size());
        if (!request.eventtypes().empty() && request.eventtypes(0) != 0)
            *wanted.mutable_eventtypes() = request.eventtypes();
    }
    vrs::EventListVrsRsp reply;
    const int status = m_recordService.EventList(timeline, reply, host, request.token());
    api::EventListData &data = *response.mutable_data();
    data.set_has_more(reply.data().next());
    if (status != 0)
        return status;

    response.set_code(reply.code());
    response.set_msg(reply.msg());
    data.set_device_id(request.device_id());
    const auto &events = reply.data().eventlist();
    if (!events.empty()) {
        data.set_start_time(events.begin()->starttime());
        data.set_end_time(events.rbegin()->endtime());
    }
    for (const vrs::EventItemVrs &event : events)
        fillEvent(event, host, *data.add_event_list());
    return 0;
}

int CdsApi::EventThumbnail(api::EventThumbnailReq &request, api::EventThumbnailResp &response,
                           const std::string &host) const
{
    request.set_client_id(credentials().accessKey);
    std::int64_t device = 0, event = 0;
    if (!readId(request.cloud_did(), device) || !readId(request.event_id(), event))
        return NotSent;
    vrs::EventThumbnailVrsReq wanted;
    wanted.mutable_data()->set_clouddid(device);
    wanted.mutable_data()->set_eventid(event);
    wanted.mutable_data()->set_size(request.size());
    vrs::EventThumbnailVrsRsp reply;
    const int status = m_recordService.EventThumbnail(wanted, reply, host, request.token());
    if (status != 0)
        return status;

    response.set_code(reply.code());
    if (!reply.data().data().empty())
        response.set_data(qv::Base64Decode(reply.data().data()));
    return 0;
}

int CdsApi::EventThumbnailV2(const api::EventThumbnailV2Req &request, api::EventThumbnailV2Resp &response,
                             const std::string &host) const
{
    return m_recordService.EventThumbnailV2(request, response, host, request.data().token());
}

} // namespace iot
