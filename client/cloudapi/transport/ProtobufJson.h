#pragma once

#include <google/protobuf/util/json_util.h>

#include <string>

// The conversion behind MessageJson.h and the request core, with all its options.
namespace iot {

// Accepts a message that lacks required fields: the service reports those.
std::string jsonOf(const google::protobuf::Message &message, const google::protobuf::util::JsonPrintOptions &options);

// Replaces the message. On failure returns false, sets the error and clears the message.
bool readJson(const std::string &json, google::protobuf::Message &message, std::string &error);

} // namespace iot
