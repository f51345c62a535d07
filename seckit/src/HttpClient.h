#pragma once

#include <optional>
#include <string>

namespace zeddon {

constexpr char sdkVersion[] = "ZEDDON_WINDOWSV1.0.4.2_PRODUCT_IPV4";

// Posts JSON over a new IPv4 connection. Returns the body of the response, or what has come of it, whatever its status
// code; nothing when no response has begun, or when it is too long.
std::optional<std::string> post(const std::string &url, const std::string &json);

} // namespace zeddon
