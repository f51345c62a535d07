#pragma once

#include <nlohmann/json.hpp>

#include <cstdint>
#include <string>

// Reads the messages that the websocket session receives. Every function throws a std::exception for a text that is no
// JSON object or a member of the wrong type. The records accept members that are missing or null.

// The stream buffer's envelope around a message from a device or the service.
struct ZdrRelayXmppMessage
{
    void read(const std::string &text);

    std::int32_t error = 0;
    std::int32_t request = 0;
    std::int32_t type = 0;
    std::string deviceid;
    std::string eventfrom;
    std::string relayxmppmsg; // the message itself, JSON
    std::int64_t cmdId = 0;
};

// A camera's reply to an app message.
struct QvAppMessageReply
{
    void read(const std::string &text);

    std::string msgCategory;
    std::int32_t response = 0;
    std::int32_t responseRequest = 0;
    std::int32_t responseSubRequest = 0;
};

// A notification about the store. After an error it holds the members read until then.
struct ZdrSmbNotify
{
    void read(const std::string &text);

    std::string code, reason, tokens, userName, type, userId, extendInfo, time;
};

// Here a missing member is an error too.
namespace strictjson {

nlohmann::json parseObject(const std::string &text);
std::string text(const nlohmann::json &object, const char *name);
// Also accepts a boolean, and cuts off a fraction.
int integer(const nlohmann::json &object, const char *name);

} // namespace strictjson
