#pragma once

#include <Brannock/JoinedRequests.h>

#include <chrono>
#include <cstdint>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <vector>

namespace iot::bms {
class RegionListV2Rsp;
}

namespace zarn::region {

// A period in which a device's recordings were stored in one region, and that region's services.
struct RegionAddr
{
    std::string cds_server;
    std::string vds_server;
    std::string vrs_server;
    std::string face_server;
    std::string lookup_server;
    std::string region;
    std::int64_t startTime = 0;
    std::int64_t endTime = 0;
    std::int32_t supportEdge = 0;
};

// Caches the regions of devices for some minutes. Thread-safe: a call for an unknown device waits for the gateway
// without blocking calls for others.
class DevRegion
{
public:
    explicit DevRegion(std::chrono::milliseconds timeToLive = std::chrono::minutes(3));
    virtual ~DevRegion() = default;

    // The current region of a device. Returns a status (ReplyStatus.h); on success the region is left unchanged if the
    // gateway knows none.
    int GetRegion(const std::string &deviceId, const std::string &deviceToken, RegionAddr &region);

    // Asks the gateway for the regions since `startTime`, or for all of them when it is 0.
    int BuildCache(const std::string &deviceId, const std::string &deviceToken, std::int64_t startTime);

    // All regions of a device, the current one first. Empty when they are not cached.
    std::vector<RegionAddr> KnownRegions(const std::string &deviceId);

    // Those of all devices that are or were cached.
    std::set<std::string> LookupServers();

    // Caches what somebody else has asked for. Regions that are older than all of these are kept.
    void Store(const std::string &deviceId, const iot::bms::RegionListV2Rsp &response);

private:
    struct Device
    {
        std::vector<RegionAddr> regions;
        std::chrono::steady_clock::time_point end;
    };

    const std::chrono::milliseconds m_timeToLive;
    JoinedRequests<int> m_requests;          // give the status
    std::mutex m_mutex;                      // guards the devices; not held while the gateway is asked
    std::map<std::string, Device> m_devices; // by id
};

} // namespace zarn::region
