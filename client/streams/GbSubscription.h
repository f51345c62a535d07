#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

// The subscription to a woken stream of a national-standard (GB) device. It never changes: a new wake-up gives a new
// one.
struct GBDeviceExt
{
    std::string subscribeId;
    std::string subscribeToken;
    std::string wanRelayIp;
    std::string wanRelayIpV6;
    std::string accessId; // the device id
    std::int32_t sslRelayPort = 0;
};
using GbIds = std::shared_ptr<const GBDeviceExt>;

// The cloud requests that start, control and end such streams. They block.
namespace gbstream {

// Null when the request fails. Times are milliseconds since the epoch.
GbIds wakeLive(const std::string &accessId);
GbIds wakePlayback(const std::string &accessId, std::int64_t start, std::int64_t end);
// Runs `wake` on a worker. Returns null as soon as `isCancelled` is true; a stream that is woken after that is stopped.
GbIds wakeUnless(const std::function<bool()> &isCancelled, std::function<GbIds()> wake);

// `type` is "pause", "resume" or "speed"; only the last has a `scale`. Returns the REST status.
int control(const GBDeviceExt &ids, const std::string &type, const std::string &scale = {});
void stop(const GBDeviceExt &ids);
// Returns after a second at the latest, so that a slow cloud cannot hold up a closing window. A worker does the rest.
void stopAll(std::vector<GbIds> subscriptions);
// Waits for the requests that were left to workers.
void waitForAll();

// The standard's code for the directions 1 to 4 of the own protocol; nothing for other values.
std::optional<int> ptzCode(int direction);
// Pans or tilts at full speed; code 0 stops. `ids` may be null. Returns the REST status, or -1 when that is not known
// after a second.
int movePtz(const std::string &accessId, const GbIds &ids, int code);

} // namespace gbstream
