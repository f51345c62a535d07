#pragma once

#include <string>
#include <vector>

namespace testbed {

std::vector<std::string> split(const std::string &text, char separator);

// "%2C" becomes ","; a "+" stays, as the client never writes one for a space.
std::string decodePercent(const std::string &text);

// All but letters, digits, "-._~" and slashes.
std::string encodePercent(const std::string &text);

} // namespace testbed
