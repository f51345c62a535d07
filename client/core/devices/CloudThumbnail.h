#pragma once

#include <string>

struct Qv_DEVICE_INFO;

namespace qv {

// Asks the cloud for the URL of an own-family device's latest thumbnail. Blocks the calling thread.
// Returns 0, or -1 with `url` unchanged.
int GetThumbnail(const Qv_DEVICE_INFO &device, std::string &url);

} // namespace qv
