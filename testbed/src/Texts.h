#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace testbed {

std::vector<std::string> split(const std::string &text, char separator);

// Letters of the Latin alphabet match in either case.
bool containsIgnoringCase(const std::string &text, const std::string &part);

// "%2C" becomes ","; a "+" stays, as the client never writes one for a space.
std::string decodePercent(const std::string &text);

// All but letters, digits, "-._~" and slashes.
std::string encodePercent(const std::string &text);

// The low `width` bytes of a number, the highest first.
std::string bigEndian(std::uint64_t value, std::size_t width);

} // namespace testbed
