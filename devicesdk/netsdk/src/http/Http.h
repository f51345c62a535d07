#pragma once

#include <string>

namespace netsdk {

// Percent-encodes a name or password for a URL.
std::string urlEncoded(const std::string &text);

// The start of the response, up to 1 KB; empty when there is none. For the look-ups of the peer-to-peer library.
std::string shortResponse(const std::string &url);

} // namespace netsdk
