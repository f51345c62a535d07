#pragma once

#include <string>

namespace netsdk {

// Percent-encodes a name or password for a URL.
std::string urlEncoded(const std::string &text);

} // namespace netsdk
