#pragma once

#include <json/value.h>

#include <optional>
#include <string>
#include <string_view>

// Reading outside JSON without exceptions: a member of the wrong type, or of something that is no object, counts as
// missing.
namespace KESH {

// Nothing unless the text is a JSON object.
std::optional<Json::Value> ParseJsonObject(std::string_view text);

// A null value when it is missing.
const Json::Value &Member(const Json::Value &object, const char *name);

std::optional<std::string> StringMember(const Json::Value &object, const char *name);
std::optional<int> IntMember(const Json::Value &object, const char *name);
std::optional<long long> Int64Member(const Json::Value &object, const char *name);
// Numbers count too: 0 is false.
std::optional<bool> BoolMember(const Json::Value &object, const char *name);

// Compact, on one line.
std::string JsonToText(const Json::Value &value);

Json::Value JsonObject(std::initializer_list<std::pair<const char *, Json::Value>> members = {});

inline Json::Value JsonInt64(long long value)
{
    return static_cast<Json::Int64>(value);
}

} // namespace KESH
