/*
 * Maps the Host header of a request to a service, the beginnings of its paths and its region of
 * recordings. The name is what stands before ".localhost"; names outside the table, and plain
 * "localhost", pass unchecked. Hosts that are handed to clients repeat the port of the current
 * request, so they fit whatever port the client used.
 */
#include "Hosts.h"

#include <algorithm>
#include <limits>

namespace testbed {

namespace {

// With the beginnings of their paths.
const std::map<std::string, std::vector<std::string>> hosts = {
    {"organisation", {"api", "app", "ms", "v1"}},
    {"gateway", {"current", "device", "gb", "kolva", "notify", "osd", "user", "xml"}},
    {"devices", {"lookup", "pavro"}},
    {"recordings", {"timeline"}},
    {"updates", {"auto-update"}},
    {"east", {"lookup", "timeline"}},
    {"north", {"lookup", "timeline"}},
};

// The part before ".localhost".
std::string nameIn(const Request &request)
{
    const std::string host = request.header("Host");
    const std::size_t end = host.find(".localhost");
    return end == std::string::npos ? "" : host.substr(0, end);
}

} // namespace

std::string hostOf(const Call &call, const std::string &name)
{
    const std::string here = call.request.header("Host");
    // Without a colon find() gives npos, which min() turns into the size, so nothing is appended;
    // "localhost:8443" yields ":8443".
    return name + ".localhost" + here.substr(std::min(here.find(':'), here.size()));
}

std::string deviceHost(const Call &call, const Json &camera)
{
    const std::string here = call.request.header("Host");
    return (camera.at("id") < 14000 ? "localhost" : "127.0.0.1") + here.substr(std::min(here.find(':'), here.size()));
}

bool isForService(const Request &request)
{
    return hosts.count(nameIn(request)) > 0;
}

void checkHost(const Request &request)
{
    if (!isForService(request))
        return;
    const std::vector<std::string> &beginnings = hosts.at(nameIn(request));
    const std::string beginning = request.path.substr(0, request.path.find('/'));
    if (std::find(beginnings.begin(), beginnings.end(), beginning) == beginnings.end())
        throw Refusal{NoSuchPath, "another host has this path"};
}

std::vector<Region> regions()
{
    constexpr std::int64_t minute = 60 * 1000, day = 24 * 60 * minute;
    // The integer division drops the time of day: on day 20000, the move is five minutes into day
    // 19998.
    const std::int64_t move = (computerTime() / day - 2) * day + 5 * minute; // between two recordings
    return {{"east", move, 0}, {"north", move - 365 * day, move}};
}

Region regionOf(const Request &request)
{
    // An open end becomes the largest number, so that times can be compared with it without a
    // special case for 0.
    constexpr std::int64_t never = std::numeric_limits<std::int64_t>::max();
    for (const Region &region : regions()) {
        if (region.name == nameIn(request))
            return {region.name, region.start, region.end == 0 ? never : region.end};
    }
    return {"", 0, never};
}

} // namespace testbed
