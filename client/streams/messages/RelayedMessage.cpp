#include "streams/messages/RelayedMessage.h"

#include <algorithm>
#include <climits>
#include <limits>

using nlohmann::json;

namespace {

const json *findValue(const json &object, const char *name)
{
    const auto found = object.find(name);
    return found == object.end() || found->is_null() ? nullptr : &*found;
}

void readField(const json &object, const char *name, std::string &field)
{
    if (const json *value = findValue(object, name))
        field = value->get<std::string>();
}

template <typename Integer>
void readField(const json &object, const char *name, Integer &field)
{
    using Limits = std::numeric_limits<Integer>;
    const json *value = findValue(object, name);
    if (!value)
        return;
    const bool fits = value->is_number_unsigned()
                          ? value->get<std::uint64_t>() <= std::uint64_t(Limits::max())
                          : value->is_number_integer() && value->get<std::int64_t>() >= Limits::min();
    if (!fits)
        throw std::range_error(name);
    field = value->get<Integer>();
}

} // namespace

void ZdrRelayXmppMessage::read(const std::string &text)
{
    const json object = strictjson::parseObject(text);
    readField(object, "error", error);
    readField(object, "request", request);
    readField(object, "type", type);
    readField(object, "deviceid", deviceid);
    readField(object, "eventfrom", eventfrom);
    readField(object, "relayxmppmsg", relayxmppmsg);
    readField(object, findValue(object, "cmdid") ? "cmdid" : "cmdId", cmdId);
}

void QvAppMessageReply::read(const std::string &text)
{
    const json object = strictjson::parseObject(text);
    readField(object, "msgCategory", msgCategory);
    const json *content = findValue(object, "msgContent");
    if (!content)
        return;
    if (!content->is_object())
        throw std::invalid_argument("msgContent");
    readField(*content, "response", response);
    readField(*content, "responseRequest", responseRequest);
    readField(*content, "responseSubRequest", responseSubRequest);
}

void ZdrSmbNotify::read(const std::string &text)
{
    const json object = strictjson::parseObject(text);
    readField(object, "code", code);
    readField(object, "reason", reason);
    readField(object, "tokens", tokens);
    readField(object, "userName", userName);
    readField(object, "type", type);
    readField(object, "userId", userId);
    readField(object, "extendInfo", extendInfo);
    readField(object, "time", time);
}

namespace strictjson {

json parseObject(const std::string &text)
{
    json object = json::parse(text);
    if (!object.is_object())
        throw std::invalid_argument("not a JSON object");
    return object;
}

std::string text(const json &object, const char *name)
{
    return object.at(name).get<std::string>();
}

int integer(const json &object, const char *name)
{
    const json &value = object.at(name);
    if (value.is_boolean())
        return value.get<bool>();
    return static_cast<int>(std::clamp<double>(value.get<double>(), INT_MIN, INT_MAX));
}

} // namespace strictjson
