#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Json {
class Value;
}

// Every datagram is one enciphered JSON object, in both directions.

// A key and an IV for AES-128-CBC.
struct CipherPair
{
    std::string key, iv;
};

// For everything but requests about a camera's users. The cameras have it built in.
const CipherPair &discoveryPair();

// What a datagram from a camera is about: its member "response".
enum ReplyKind { DeviceReply = 1, UserCheckReply = 6, PasswordReply = 7, DeviceNotice = 10 };

// Both return an empty string after a failure.
std::string EncryptDatagram(const CipherPair &pair, const std::string &text);
std::string DecryptDatagram(const CipherPair &pair, const std::string &datagram);

// The text of a request. `members` follow the number of the request and the time, in this order.
std::string buildRequest(int kind, int hoursAheadOfUtc,
                         const std::vector<std::pair<std::string_view, std::string>> &members);
std::string BuildDiscoveryRequest();

// Null when the text is not a JSON object.
Json::Value parseObject(const std::string &text);
// The kind of a reply, if it has one.
std::optional<int> kindOf(const Json::Value &reply);
// Members of another type count as missing: they give an empty text or 0.
std::string textIn(const Json::Value &object, const char *name);
int numberIn(const Json::Value &object, const char *name);
// The member "code" is 0, or null.
bool isAccepted(const Json::Value &reply);
