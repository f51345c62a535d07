#pragma once

#include <google/protobuf/util/json_util.h>

#include <string>

// The conversion behind MessageJson.h and the request core, with all its options.
namespace iot {

// Also of a message that lacks required fields: it is for the service to tell.
std::string jsonOf(const google::protobuf::Message &message, const google::protobuf::util::JsonPrintOptions &options);

// Replaces the message. False, what was wrong, and an empty message when the text is no such message.
bool readJson(const std::string &json, google::protobuf::Message &message, std::string &error);

} // namespace iot
