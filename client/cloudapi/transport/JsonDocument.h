#pragma once

#include <json/json.h>

#include <optional>
#include <string>

namespace iot {

// For JSON that matches no message. Empty when the string is not JSON or nests too deeply for the library. The content
// may have any form: check isObject() before reading a member.
std::optional<Json::Value> readDocument(const std::string &text);

} // namespace iot
