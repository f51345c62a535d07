#pragma once

#include <json/value.h>

#include <string_view>

namespace KESHP2P {

enum signalMessageType { SIGNAL_INITIATE = 1, SIGNAL_ACCEPT, SIGNAL_REJECT, SIGNAL_CANDIDATES, SIGNAL_TERMINATE };

bool parseJson(std::string_view text, Json::Value &value);

// Whether `message` is an object in which every known member, at any depth, has the right type. jsoncpp throws on a
// wrong type, so outside JSON passes this check before anything reads it. Absent members read as empty or zero.
bool isWellFormed(const Json::Value &message);

// The signalling service reports failure with a "failflag" other than "0".
bool reportsFailure(const Json::Value &message);

// Styled text without keys and passwords.
std::string toLogText(Json::Value message);

Json::Value makeSignalMessage(signalMessageType type, const std::string &from, const std::string &to,
                              const std::string &transId);

} // namespace KESHP2P
