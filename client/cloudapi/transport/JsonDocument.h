#pragma once

#include <json/json.h>

#include <optional>
#include <string>

namespace iot {

// For JSON that fits no message. Nothing when the text is no JSON, or is nested so deeply that the library gives up.
// What is inside may have any form: ask isObject() before a member.
std::optional<Json::Value> readDocument(const std::string &text);

} // namespace iot
