#include "signalling/signalJson.h"

#include <json/reader.h>

#include <algorithm>
#include <map>
#include <memory>

namespace KESHP2P {

namespace {

using typeCheck = bool (*)(const Json::Value &);
using memberTypes = std::map<std::string, typeCheck>;

const typeCheck isText = [](const Json::Value &value) { return value.isString(); };
const typeCheck isInteger = [](const Json::Value &value) { return value.isInt(); };
const typeCheck isUnsigned = [](const Json::Value &value) { return value.isUInt(); };
const typeCheck isNumber = [](const Json::Value &value) { return value.isNumeric(); };
const typeCheck isFlag = [](const Json::Value &value) { return value.isBool(); };
const typeCheck isTextOrInteger = [](const Json::Value &value) { return value.isString() || value.isInt(); };

bool hasTypes(const Json::Value &object, const memberTypes &types)
{
    return object.isObject() && std::all_of(types.begin(), types.end(), [&](const auto &member) {
               return object[member.first].isNull() || member.second(object[member.first]);
           });
}

bool isArrayOf(const Json::Value &array, const memberTypes &types)
{
    return array.isArray() && std::all_of(array.begin(), array.end(), [&](const Json::Value &element) {
               return element.isNull() || hasTypes(element, types);
           });
}

bool isCandidateArray(const Json::Value &array)
{
    return isArrayOf(array, {{"address", isText},
                             {"port", isInteger},
                             {"preference", isNumber},
                             {"username", isText},
                             {"protocol", isText},
                             {"generation", isUnsigned},
                             {"password", isText},
                             {"type", isText}});
}

bool isServerArray(const Json::Value &array)
{
    return isArrayOf(array, {{"address", isText},
                             {"port", isInteger},
                             {"username", isText},
                             {"password", isText},
                             {"proto", isInteger},
                             {"type", isInteger},
                             {"lifetime", isInteger}});
}

void hideSecrets(Json::Value &value)
{
    for (auto member = value.begin(); member != value.end(); ++member) {
        if (member.name() == "chanEncryKey" || member.name() == "password")
            *member = "***";
        else
            hideSecrets(*member);
    }
}

} // namespace

bool parseJson(std::string_view text, Json::Value &value)
{
    Json::CharReaderBuilder builder;
    builder["stackLimit"] = 32;
    builder["collectComments"] = false;
    try {
        const std::unique_ptr<Json::CharReader> reader(builder.newCharReader());
        return reader->parse(text.data(), text.data() + text.size(), &value, nullptr);
    } catch (const Json::Exception &) {
        return false; // nested too deeply
    }
}

bool isWellFormed(const Json::Value &message)
{
    return hasTypes(message, {{"type", isInteger},
                              {"srcId", isText},
                              {"dstId", isText},
                              {"transId", isText},
                              {"timeout", isInteger},
                              {"stunConfusion", isFlag},
                              {"ipv6Support", isFlag},
                              {"chanEncryKey", isText},
                              {"reason", isText},
                              {"failflag", isTextOrInteger},
                              {"failmsg", isText},
                              {"candidates", isCandidateArray},
                              {"uris", isServerArray}});
}

bool reportsFailure(const Json::Value &message)
{
    return message.isMember("failflag") && message["failflag"].asString() != "0";
}

std::string toLogText(Json::Value message)
{
    hideSecrets(message);
    return message.toStyledString();
}

Json::Value makeSignalMessage(signalMessageType type, const std::string &from, const std::string &to,
                              const std::string &transId)
{
    Json::Value message;
    message["type"] = type;
    message["srcId"] = from;
    message["dstId"] = to;
    message["transId"] = transId;
    return message;
}

} // namespace KESHP2P
