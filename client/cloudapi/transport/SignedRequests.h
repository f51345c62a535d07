#pragma once

#include <Brannock/RequestEffect.h>

#include <string>
#include <vector>

namespace google::protobuf {
class Message;
}

// Requests to the cloud services: each sends one message, waits for the response and returns its status
// (ReplyStatus.h). Any thread may call.
//
// `host` is a string for BaseUrl(); without a host nothing is sent. `path` has no slash at its start; what comes from
// outside goes into it through PathSegment(). Most requests only read, but each has to say so.
namespace iot {

using google::protobuf::Message;
using Headers = std::vector<std::string>; // whole lines: "userToken:" + token

// "https://h:1/" for "h:1", "https://h:1" and "https://h:1/". Empty for an empty host.
std::string BaseUrl(const std::string &host);

// Escapes an id for use as one path segment.
std::string PathSegment(const std::string &id);

// Requests with a signature in the headers: organisation, gateway, record and national-standard services. The methods
// are those of qv::HttpClient. A GET has the message's set fields as its query, other requests have them as JSON.

// Adds the user's token. Without a token only sign-in requests are sent.
int ProtoBufPostHMACSHA256New(int method, const std::string &host, const std::string &path, const Message &request,
                              Message &response, const std::string &accessKey, const std::string &secret,
                              const std::string &token);

// With the user's token and an empty body.
int ProtoBufPostHMACSHA256NewNoReq(int method, const std::string &host, const std::string &path, Message &response,
                                   const std::string &accessKey, const std::string &secret, const std::string &token);

// With headers of the caller, to which the signature is appended.
int ProtoBufPostHMACSHA256NewHeaders(int method, const std::string &host, const std::string &path,
                                     const Message &request, Message &response, const std::string &accessKey,
                                     Headers &headers, const std::string &secret, RequestEffect effect = MayChange);

// Asks for a device's attributes, whose reply fits no message.
int ProtoBufPostHMACSHA256NewRetStr(const std::string &host, const Message &request, std::string &reply,
                                    const std::string &accessKey, Headers &headers, const std::string &secret);

// Forms with an MD5 signature in the parameter `signName`: lookup, device and store services. The variants that return
// the raw response report only whether the transfer succeeded, and leave the string unchanged when it did not.

// Unset fields are sent as empty ones.
int ProtoBufPostSignedForm(const std::string &host, const std::string &path, const Message &request, Message &response,
                           const std::string &secret, const std::string &signName, RequestEffect effect = MayChange);
int ProtoBufPostSignedFormRetStr(const std::string &host, const std::string &path, const Message &request,
                                 std::string &reply, const std::string &secret, const std::string &signName,
                                 RequestEffect effect = MayChange);

// Unset fields are left out.
int ProtoBufPostSignedFormV2(const std::string &host, const std::string &path, const Message &request,
                             Message &response, const std::string &secret, const std::string &signName,
                             RequestEffect effect = MayChange);

// Forms with the whole message as JSON in the parameter "jsonObject".

// Encrypted: device and lookup services.
int ProtoBufPostDes(const std::string &host, const std::string &path, const Message &request, Message &response,
                    RequestEffect effect = MayChange);
int ProtoBufPostDesRetStr(const std::string &host, const Message &request, std::string &reply); // the relay list

// Plain: update service, which only reads.
int ProtoBufPostJsonObject(const std::string &host, const std::string &path, const Message &request, Message &response,
                           const Headers &headers, bool isDatalist);
int ProtoBufPostCheckMultiCamera(const std::string &host, const Message &request, Message &response);

// Requests without a message.

// `body` is the service discovery form.
int PostGlobalAddress(const std::string &host, const std::string &body, Message &response);
int PostGlobalAddressWithHeaders(const std::string &host, const std::string &body, Message &response,
                                 const Headers &headers);

int PostGetUtcTime(const std::string &host, Message &response);

// 0, or 1 when the transfer failed.
int HttpGetText(const std::string &url, std::string &reply);

// Returns 0, or -1 when the message can't be serialised. Missing required fields are left for the service to report.
int CheckParam(const Message &request);

} // namespace iot
