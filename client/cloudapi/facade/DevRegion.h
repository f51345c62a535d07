#pragma once

#include <chrono>
#include <cstdint>
#include <map>
#include <mutex>
#include <string>
#include <vector>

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
// without blocking other calls.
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

private:
    struct Device
    {
        std::vector<RegionAddr> regions; // the current one first
        std::chrono::steady_clock::time_point end;
    };

    const std::chrono::milliseconds m_timeToLive;
    std::mutex m_mutex;                      // guards the devices; not held while the gateway is asked
    std::map<std::string, Device> m_devices; // by id
};

} // namespace zarn::region
