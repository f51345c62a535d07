#pragma once

#include <string>

namespace google::protobuf {
class Message;
}

// The one conversion between the messages of schema/ and JSON. Members are named as the fields, 64-bit numbers are
// texts, and members that a message does not know are skipped. Any thread may call.

// Without `omitDefaults` every number, text and flag appears, unset ones with their defaults; with it only what is set.
std::string ProtoToJson(const google::protobuf::Message &message, bool omitDefaults);

// Every number, text and flag, with line breaks for people.
std::string ProtoToJsonIndented(const google::protobuf::Message &message);

// Replaces the whole message. Returns 0, or 260 when the JSON does not match or lacks a required field; the message
// must not be used then. Line feeds and tabs are removed, also inside strings.
int JsonToProto(const std::string &json, google::protobuf::Message &message);

// ["deviceId","name"]
std::string MessageFieldNamesJson(const google::protobuf::Message &message);
