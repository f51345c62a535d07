#include "player/StreamUrls.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/schema/CasApi.pb.h"
#include "streams/PlayerLog.h"
#include "streams/PrettyJson.h"

#include <Brannock/PlayerConfig.h>

#include <json/json.h>

#include <QJsonDocument>
#include <QJsonValue>

using namespace KESH;

namespace streamurls {

namespace {

constexpr std::string_view cloudScheme = "ipcamera://";

} // namespace

std::string liveUrl(const char *prefix, void *streamHandle)
{
    return prefix + std::to_string(reinterpret_cast<std::intptr_t>(streamHandle));
}

std::string cloudUrl(const Qv_DEVICE_INFO &device, const std::string &host)
{
    const QvDeviceDetailInfo &detail = device.detail;
    const std::string productKey = qv::GetPkByDeviceId(device.deviceId);
    Json::Value source;
    source["clientId"] = productKey;
    source["cloudDid"] = Json::Int64(std::strtoull(detail.cloudId, nullptr, 10)); // signed, as in all requests
    source["deviceId"] = device.deviceId;
    source["host"] = host;
    source["secretKey"] = qv::GetProductSecret(productKey);
    source["token"] = detail.shareId[0] != '\0' ? qv::GetTokenByKey(detail.shareId) : detail.token;
    return std::string(cloudScheme) + Json::writeString(Json::StreamWriterBuilder(), source);
}

std::string describe(const std::string &url)
{
    if (url.compare(0, cloudScheme.size(), cloudScheme) != 0)
        return url;
    const auto source = QJsonDocument::fromJson(url.c_str() + cloudScheme.size());
    return std::string(cloudScheme) +
           (source["deviceId"].toString() + " at " + source["host"].toString()).toStdString();
}

std::array<std::int64_t, 3> timeline(std::int64_t start, std::int64_t end)
{
    return {1, start, end != 0 ? end : start};
}

std::optional<Regions> fetchRegions(const Qv_DEVICE_INFO &device, const char *logName)
{
    if (!device.IsCloudSource() || device.nationalStandard)
        return Regions();
    iot::api::RegionListReq request;
    request.set_device_id(device.deviceId);
    request.set_token(device.detail.token);
    iot::api::RegionListResp response;
    if (const int status = CRestApiInterface::Instance()->RegionList(request, response); status != 0) {
        PlayerLog::error(logName, "RequestRegionList fail,status:{}", status);
        return std::nullopt;
    }
    Regions regions;
    for (const iot::api::RegionData &region : response.data()) {
        regions.push_back(
            {region.start_time(), region.end_time(), region.vrs_url().empty() ? region.cds_url() : region.vrs_url()});
    }
    return regions;
}

std::deque<ZdrPlaySection> regionsIn(const Regions &regions, std::int64_t start, std::int64_t end)
{
    std::deque<ZdrPlaySection> found;
    for (const ZdrPlaySection &region : regions) {
        if (region.startTime <= end && (region.endTime == 0 || start < region.endTime))
            found.push_front(region);
    }
    return found;
}

std::deque<ZdrPlaySection> sectionsIn(const Regions &regions, std::int64_t start, std::int64_t end)
{
    std::deque<ZdrPlaySection> sections;
    for (const ZdrPlaySection &region : regions) {
        const bool isOpen = region.endTime == 0;
        // A region that only touches the range is left out: to the engine, an empty section is one without an end.
        if (region.startTime > end || (region.startTime == end && start < end))
            continue;
        if (!isOpen && region.endTime <= start)
            break;
        sections.push_front(
            {std::max(start, region.startTime), isOpen ? end : std::min(end, region.endTime), region.url});
    }
    return sections;
}

ZdrStreamRequest memoryCardRequest(const Qv_DEVICE_INFO &device, const QvSeekParam &range, const char *logName)
{
    const bool hasPolicy = device.abilities.hasSdPlaybackPolicy;
    PlayerLog::info(logName, hasPolicy ? "sd playback support auto-policy." : "sd playback not support auto-policy.");
    return {hasPolicy ? CHANNEL_MODE_AUTO_SELECT : CHANNEL_MODE_P2P_DYNAMIC, range.startTime, playbackParam(range), {}};
}

std::string playbackParam(const QvSeekParam &range)
{
    return toPrettyJson(cereal::make_nvp("hd_sd", range.hdSd), cereal::make_nvp("start_time", range.startTime),
                        cereal::make_nvp("end_time", range.endTime));
}

} // namespace streamurls

ZdrLinkPlan::ZdrLinkPlan(const Qv_DEVICE_INFO &device, int streamMode)
{
    if (device.apMode)
        m_links.fill(CHANNEL_MODE_P2P_DYNAMIC);
    else if (device.abilities.newP2p && !device.nationalStandard && streamMode != qv::TCPBUFFER_STREAM_STEADY)
        m_links[device.abilities.cloudSource ? 1 : 0] = CHANNEL_MODE_P2P_DYNAMIC;
}
