#include "cloudapi/facade/CRestApi.h"

#include "cloudapi/transport/NetworkLog.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <vector>

using namespace iot;

namespace {

// What differs between the two kinds of recordings.
struct Sections
{
    using List = api::SectionListData;
    using Page = api::SectionListResp;
    static constexpr char function[] = "CRestApi::SectionList";
    static constexpr char nationalStandardType[] = "time";
    static constexpr int largestPage = std::numeric_limits<int>::max();
    static constexpr bool isPartEnough = false; // whether the other regions' results count when a region fails

    static auto &itemsOf(List &list) { return *list.mutable_section_list(); }
    static int ask(const CdsApi &client, const api::SectionEventListReq &request, Page &page, const std::string &host)
    {
        return client.SectionList(request, page, host);
    }
    static void complete(api::SectionListItem &) {}
};

struct Events
{
    using List = api::EventListData;
    using Page = api::EventListResp;
    static constexpr char function[] = "CRestApi::EventList";
    static constexpr char nationalStandardType[] = "alarm";
    static constexpr int largestPage = 100;
    static constexpr bool isPartEnough = true;

    static auto &itemsOf(List &list) { return *list.mutable_event_list(); }
    static int ask(const CdsApi &client, const api::SectionEventListReq &request, Page &page, const std::string &host)
    {
        return client.EventList(request, page, host);
    }
    static void complete(api::EventListItem &event) { event.set_event_type(1); }
};

// A decimal number of seconds; 0 for anything else.
std::int64_t millisecondsOf(const std::string &seconds)
{
    constexpr long long largest = std::numeric_limits<std::int64_t>::max() / 1000;
    return std::clamp(std::strtoll(seconds.c_str(), nullptr, 10), -largest, largest) * 1000;
}

// The regions that overlap the requested time, newest first.
std::vector<api::RegionData> regionsOf(const api::RegionListResp &regions, const api::SectionEventListReq &request)
{
    std::vector<api::RegionData> found;
    for (const api::RegionData &region : regions.data()) {
        if (region.end_time() != 0 && region.end_time() < request.start_time())
            break;
        if (region.start_time() <= request.end_time())
            found.push_back(region);
    }
    return found;
}

} // namespace

int CRestApi::SectionList(const api::SectionEventListReq &request, api::SectionListData &response)
{
    return recordings<Sections>(request, response);
}

int CRestApi::EventList(const api::SectionEventListReq &request, api::EventListData &response)
{
    return recordings<Events>(request, response);
}

template <typename Kind>
int CRestApi::recordings(const api::SectionEventListReq &request, typename Kind::List &list)
{
    if (request.has_device_id() && request.device_id().empty()) {
        NetworkLog::error(Kind::function, "error, deviceid  is null\n");
        return NotSent;
    }
    if (!m_isStarted)
        return NotStarted;
    if (request.gb_flag() == "true")
        return recordingsOfNationalStandard<Kind>(request, list);
    if (request.has_token() && request.token().empty()) {
        NetworkLog::error(Kind::function, "error, deviceid or token is null\n");
        return NotSent;
    }

    api::RegionListReq regionRequest;
    regionRequest.set_device_id(request.device_id());
    regionRequest.set_token(request.token());
    api::RegionListResp regions;
    const int status = RegionList(regionRequest, regions);
    if (status != 0) {
        NetworkLog::error(Kind::function, "RequestRegionList fail,status:{}", status);
        return status;
    }

    return recordingsIn<Kind>(regionsOf(regions, request), request, list);
}

template <typename Kind>
int CRestApi::recordingsIn(const std::vector<api::RegionData> &regions, const api::SectionEventListReq &request,
                           typename Kind::List &list)
{
    auto &items = Kind::itemsOf(list);
    api::SectionEventListReq query = request;
    query.set_page_size(std::min(request.page_size(), Kind::largestPage));
    const int wanted = query.page_size(); // 0 for all
    int failure = 0;
    list.set_has_more(false);
    for (auto region = regions.begin(); region != regions.end(); ++region) {
        query.set_start_time(std::max(request.start_time(), region->start_time()));
        query.set_end_time(region->end_time() == 0 ? request.end_time()
                                                   : std::min(request.end_time(), region->end_time()));
        // Each page is older than the one before.
        for (bool isMore = true; isMore;) {
            typename Kind::Page page;
            const int status = Kind::ask(m_clients->recordings, query, page, region->vrs_url());
            if (status != 0)
                failure = status;
            auto &found = Kind::itemsOf(*page.mutable_data());
            if (status != 0 || (!found.empty() && found.rbegin()->start_time() > query.end_time()))
                break;
            list.set_has_more(page.data().has_more());
            if (found.empty())
                break;
            const std::int64_t oldest = found.rbegin()->start_time();
            items.MergeFrom(found);
            if (wanted > 0 && items.size() >= wanted) {
                list.set_has_more(list.has_more() || items.size() > wanted || std::next(region) != regions.end());
                items.DeleteSubrange(wanted, items.size() - wanted);
                return 0;
            }
            query.set_end_time(oldest - 1);
            isMore = page.data().has_more() && query.end_time() >= query.start_time();
        }
    }
    return Kind::isPartEnough && !items.empty() ? 0 : failure;
}

template <typename Kind>
int CRestApi::recordingsOfNationalStandard(const api::SectionEventListReq &request, typename Kind::List &list)
{
    gb::GBTimelineReq query;
    gb::GBTimelineReqData &wanted = *query.mutable_data();
    wanted.set_accessid(request.device_id());
    wanted.set_type(Kind::nationalStandardType);
    wanted.set_starttime(std::to_string(request.start_time() / 1000));
    wanted.set_endtime(std::to_string(request.end_time() / 1000));
    gb::GBTimelineResp response;
    const int status = GBRecordQuery(query, response);
    for (const gb::GBTimelineItem &from : response.data().recordlist()) {
        auto &item = *Kind::itemsOf(list).Add();
        item.set_start_time(millisecondsOf(from.starttime()));
        item.set_end_time(millisecondsOf(from.endtime()));
        Kind::complete(item);
    }
    return status;
}

int CRestApi::RegionList(api::RegionListReq &request, api::RegionListResp &response)
{
    if ((request.has_device_id() && request.device_id().empty()) || (request.has_token() && request.token().empty())) {
        NetworkLog::error("CRestApi::RegionList", "error, deviceid or token is null\n");
        return NotSent;
    }
    if (!m_isStarted)
        return NotStarted;
    if (!request.has_uid())
        request.set_uid(std::to_string(GetVirtualUid()));
    std::vector<zarn::region::RegionAddr> regions = m_regions.KnownRegions(request.device_id());
    int status = 0;
    if (regions.empty()) {
        bms::RegionListV2Req query;
        query.mutable_data()->set_deviceid(request.device_id());
        bms::RegionListV2Rsp reply;
        status = m_clients->gateway.RegionList(request.token(), query, reply);
        if (status == 0)
            m_regions.Store(request.device_id(), reply);
        regions = m_regions.KnownRegions(request.device_id());
    }
    for (const zarn::region::RegionAddr &from : regions) {
        api::RegionData &region = *response.add_data();
        region.set_start_time(from.startTime);
        region.set_end_time(from.endTime);
        region.set_region(from.region);
        region.set_cds_url(from.cds_server);
        region.set_vrs_url(from.vrs_server);
    }
    return status;
}

int CRestApi::EventThumbnailV2(const std::string &host, const api::EventThumbnailV2Req &request,
                               api::EventThumbnailV2Resp &response)
{
    constexpr int largestRequest = 50;

    if (!m_isStarted)
        return NotStarted;
    if (request.data().events_size() > largestRequest) {
        NetworkLog::error("CRestApi::EventThumbnailV2", "error, Exceeded maximum request limit 50\n");
        return NotSent;
    }
    return m_clients->recordings.EventThumbnailV2(request, response, host);
}
