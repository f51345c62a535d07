#pragma once

#include <nlohmann/json.hpp>

#include <cstdint>

// The clocks of the service, of its cameras and of this computer. In a test they all differ, as clients must
// expect. For people who try out the client they are the same.
namespace testbed {

// Milliseconds since 1970 by the service's clock.
std::int64_t now();

// By the clock of this camera, which dates all that it records and reports. Of two neighbours one is ahead of the
// computer and one behind.
std::int64_t timeOf(const nlohmann::json &camera);

// For what has to be of the same day as the client's "today".
std::int64_t computerTime();

void separateClocks();

} // namespace testbed
