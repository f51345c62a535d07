#pragma once

#include <string>

namespace google::protobuf {
class Message;
}

namespace iot {

// Fills an empty message from JSON in the usual form, which nearly every response has, in a tenth of protobuf's time.
// Returns false for anything unusual or wrong, which protobuf must then parse; the message may be partly filled.
bool readPlainJson(const std::string &json, google::protobuf::Message &message);

} // namespace iot
