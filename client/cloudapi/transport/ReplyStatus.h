#pragma once

#include <string>

namespace google::protobuf {
class Message;
}

namespace iot {

// Every request to the cloud returns one number, which all callers pass on as it is: 0 for success, one of these, or
// `ServiceCode` plus the code with which the service refused.
enum Status : int {
    NotSent = -1, // or the transfer failed, or what arrived is not JSON
    NotStarted = 261,
    WithoutStatus = 0x7EFFFFFF,
    ServiceCode = 0x7F000000,
    UnreadableReply = 0x7F000002
};

// Reads the response into the message and returns its status. A response that is a bare array becomes the message's
// "datalist", which has no status of its own.
int ParseResponse(const std::string &reply, google::protobuf::Message &response, bool isDatalist);

// For responses that fit no message.
int ParseResponseStatus(const std::string &reply);

} // namespace iot
