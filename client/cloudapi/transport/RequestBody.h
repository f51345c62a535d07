#pragma once

#include "cloudapi/text/Encoding.h"

#include <map>
#include <string>
#include <vector>

namespace google::protobuf {
class Message;
}

// Builds and signs request bodies. Nothing is percent-encoded: the services expect and sign the raw form.
namespace iot {

using google::protobuf::Message;
using qv::HexLower;

// Names and values of a message's fields, in the order in which they are signed.
using Params = std::map<std::string, std::string>;

// Adds the fields of a message. Floating-point fields are left out.
void FlattenMessage(const Message &message, Params &params, bool includeUnset);

// "a=1&b=2" for the separator "&".
std::string JoinParams(const Params &params, const std::string &separator);
std::string JoinNonEmptyParams(Params params, const std::string &separator);

// Appends the signature headers for `body` and `path`.
void SignRequest(const std::string &accessKey, const std::string &secret, const std::string &path,
                 const std::string &body, std::vector<std::string> &headers);

// The set fields, as JSON and as a query.
std::string RequestJsonBody(const Message &request);
std::string RequestQueryText(const Message &request);

// Forms with a signature of the name `signName`, with and without the unset fields.
std::string BuildSignedForm(const Message &request, const std::string &secret, const std::string &signName);
std::string BuildSignedFormV2(const Message &request, const std::string &secret, const std::string &signName);

// Forms with all fields as JSON, plain and encrypted.
std::string JsonObjectForm(const Message &request);
std::string DesJsonObjectForm(const Message &request);

} // namespace iot
