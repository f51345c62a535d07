#pragma once

#include "CameraStream.h"

#include <optional>

class RelayMessage;

// How a camera responds to the queries and messages that reach it through the relay.
namespace testbed {

// Memory-card sections and events, the card's size, suspension, features. Nothing for an unknown query.
std::optional<RelayMessage> replyToQuery(const CameraMedia &camera, const std::string &query);

// The sections as an access point lists them.
Json replyToSectionQuery(const CameraMedia &camera, const Json &query);

// A face that the camera has seen.
RelayMessage replyToFaceQuery(const CameraMedia &camera, const std::string &clientId);

// Carries out a command such as a turn, a change of quality or formatting the card, and returns the reply's text.
std::string replyToDeviceMessage(Json &camera, const std::string &text);

RelayMessage serverCommand(unsigned command);
RelayMessage mediaPackage(unsigned type, std::string payload);
RelayMessage mediaPackage(CameraStream::Package package);

} // namespace testbed
