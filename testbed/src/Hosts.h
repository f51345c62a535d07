#pragma once

#include "Call.h"

#include <vector>

// Where clients find the services that have a host of their own, such as "gateway.localhost". "localhost" has them all.
namespace testbed {

// With the port, and without a scheme.
std::string hostOf(const Call &call, const std::string &name);

// Whether the request is for the host of a service, and not for that of a bucket.
bool isForService(const Request &request);

// Refuses a path that belongs to the host of another service.
void checkHost(const Request &request);

// The host that speaks to a device of the second family: "localhost" for numbers below 14000, and else "127.0.0.1".
std::string deviceHost(const Call &call, const Json &camera);

// Recordings are where they were made, on a host of the region's name.
struct Region
{
    std::string name;
    std::int64_t start;
    std::int64_t end; // 0 while cameras still record there
};

// All cameras moved to another region the day before yesterday.
std::vector<Region> regions();

// The region whose host the request is for; "localhost" has the recordings of all.
Region regionOf(const Request &request);

} // namespace testbed
