#pragma once

#include <nlohmann/json.hpp>

#include <cstdint>
#include <limits>
#include <string>
#include <type_traits>

// Reads settings from a file's JSON object.
namespace config {

inline bool readValue(const nlohmann::json &json, std::string &value)
{
    if (json.is_string())
        value = json.get<std::string>();
    return json.is_string();
}

// Some switches are stored as numbers.
inline bool readValue(const nlohmann::json &json, bool &value)
{
    if (json.is_boolean())
        value = json.get<bool>();
    else if (json.is_number_integer())
        value = json != 0;
    return json.is_boolean() || json.is_number_integer();
}

template <typename Number, typename = std::enable_if_t<std::is_integral_v<Number>>>
bool readValue(const nlohmann::json &json, Number &value)
{
    using Limits = std::numeric_limits<Number>;
    if (!json.is_number_integer())
        return false;
    const bool isFitting = json.is_number_unsigned() ? json.get<std::uint64_t>() <= std::uint64_t{Limits::max()}
                                                     : json.get<std::int64_t>() >= std::int64_t{Limits::min()};
    if (isFitting)
        value = json.get<Number>();
    return isFitting;
}

// A missing member leaves the value unchanged, null clears it. Returns false, changing nothing, for a member of another
// type.
template <typename Value>
bool readMember(const nlohmann::json &object, const char *name, Value &value)
{
    const auto member = object.find(name);
    if (member == object.end())
        return true;
    if (!member->is_null())
        return readValue(*member, value);
    value = Value();
    return true;
}

} // namespace config
