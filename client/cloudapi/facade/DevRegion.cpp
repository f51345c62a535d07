#include "cloudapi/facade/DevRegion.h"

#include "cloudapi/facade/CRestApiInterface.h"
#include "cloudapi/schema/GatewayApi.pb.h"
#include "cloudapi/transport/NetworkLog.h"
#include "cloudapi/transport/ReplyStatus.h"

#include <Brannock/RequestTimeLimit.h>

#include <utility>

namespace zarn::region {

namespace {

// Without a region, the lookup service that all regions share is asked.
constexpr std::chrono::seconds longestWait{5};

RegionAddr read(const iot::bms::RegionListV2RspData &from)
{
    const iot::bms::AddrV2 &servers = from.serveraddresses();
    return {servers.cds_server(),  servers.vds_server(),    servers.vrs_server(),
            servers.face_server(), servers.lookup_server(), from.region(),
            from.starttime(),      from.endtime(),          from.supportedge()};
}

} // namespace

DevRegion::DevRegion(std::chrono::milliseconds timeToLive) : m_timeToLive(timeToLive) {}

int DevRegion::GetRegion(const std::string &deviceId, const std::string &deviceToken, RegionAddr &region)
{
    constexpr int attempts = 3;

    int status = 0;
    for (int attempt = 0; attempt < attempts; ++attempt) {
        std::int64_t oldest = 0;
        bool isKnown = false;
        {
            const std::lock_guard<std::mutex> lock(m_mutex);
            const auto device = m_devices.find(deviceId);
            isKnown = device != m_devices.end();
            if (isKnown && std::chrono::steady_clock::now() <= device->second.end) {
                region = device->second.regions.front();
                return 0;
            }
            if (isKnown)
                oldest = device->second.regions.back().startTime;
        }
        status = BuildCache(deviceId, deviceToken, oldest);
        if (status == iot::NotSent || (status != 0 && !isKnown))
            break;
    }
    return status;
}

int DevRegion::BuildCache(const std::string &deviceId, const std::string &deviceToken, std::int64_t startTime)
{
    iot::bms::RegionListV2Req request;
    request.mutable_data()->set_deviceid(deviceId);
    if (startTime != 0)
        request.mutable_data()->set_starttime(startTime);
    iot::bms::RegionListV2Rsp response;
    const auto status = m_requests.get(deviceId + ' ' + std::to_string(startTime), [&] {
        const RequestTimeLimit limit(longestWait);
        const int status = CRestApiInterface::Instance()->RegionListV2(deviceToken, request, response);
        NetworkLog::info("zarn::region::DevRegion::BuildCache", "BuildRegionCache deviceId {} code {} size {}",
                         deviceId, status, response.data_size());
        if (status == 0)
            Store(deviceId, response);
        return status;
    });
    return status.value_or(iot::NotSent);
}

std::vector<RegionAddr> DevRegion::KnownRegions(const std::string &deviceId)
{
    const std::lock_guard lock(m_mutex);
    const auto device = m_devices.find(deviceId);
    const bool isKnown = device != m_devices.end() && std::chrono::steady_clock::now() <= device->second.end;
    return isKnown ? device->second.regions : std::vector<RegionAddr>();
}

std::set<std::string> DevRegion::LookupServers()
{
    std::set<std::string> servers;
    const std::lock_guard lock(m_mutex);
    for (const auto &[id, device] : m_devices) {
        if (const std::string &server = device.regions.front().lookup_server; !server.empty())
            servers.insert(server);
    }
    return servers;
}

void DevRegion::Store(const std::string &deviceId, const iot::bms::RegionListV2Rsp &response)
{
    if (response.data().empty())
        return;
    std::vector<RegionAddr> regions;
    for (const iot::bms::RegionListV2RspData &region : response.data())
        regions.push_back(read(region));
    const std::lock_guard lock(m_mutex);
    Device &device = m_devices[deviceId];
    for (RegionAddr &former : device.regions) {
        if (former.startTime < regions.back().startTime)
            regions.push_back(std::move(former));
    }
    device = {std::move(regions), std::chrono::steady_clock::now() + m_timeToLive};
}

} // namespace zarn::region
