#pragma once

#include "Crypto.h"

namespace zeddon {

struct KeyRequest
{
    std::string userId;
    std::string deviceId;
    std::string extParam;
};

// One key for each of the content versions 1 to 3.
using StreamKeys = std::array<Block, 3>;

// Asks the key server for the device key and derives the stream keys. Returns a ZeddonResult or the server's code.
int fetchStreamKeys(const KeyRequest &request, StreamKeys &keys);

} // namespace zeddon
