#pragma once

#include <string>

namespace google::protobuf {
class Message;
}

namespace iot {

// Fills an empty message from JSON in its usual form, as nearly every reply has it, in a tenth of the time that
// protobuf takes. False when something is written in another way, or wrong: that is for protobuf to tell. The message
// may then hold a part.
bool readPlainJson(const std::string &json, google::protobuf::Message &message);

} // namespace iot
