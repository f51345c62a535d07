#pragma once

#include <rapidjson/document.h>

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace google::protobuf {
class Message;
}

// Reads device attributes, whose values are small JSON documents. A long device list has hundreds of thousands of them.
namespace iot {

// Fills an empty document; it stays null when `json` is malformed. Comments are allowed.
bool readDocument(const std::string &json, rapidjson::Document &document);

// Null when there is no such member.
const rapidjson::Value &memberOf(const rapidjson::Value &object, const char *name);

// The number in {"value":3} for the member "value"; of a 64-bit number, the low half. Empty when there is none.
std::optional<std::int32_t> numberIn(const std::string &json, const char *member);

// The string in {"title":"Gate"}. Empty when there is none.
std::string textIn(const std::string &json, const char *member);

// The words in {"desc":[1,2]}. Empty when the string is not JSON, and none when one of them can't be read.
std::optional<std::vector<std::int64_t>> capabilityWords(const std::string &json);

// Replaces the message. Returns false and clears it when the JSON does not match.
bool readAttribute(const std::string &json, google::protobuf::Message &message);

} // namespace iot
