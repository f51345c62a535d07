#pragma once

#include "Call.h"

// Cameras and what they are set to. Settings lie in organisation.json: under "cameraSettings" and "cameraAttributes"
// for all of them, and under "settings" and "attributes" of a camera where it differs.
namespace testbed {

// A camera's device id is its serial number, unless it has a "mac".
Json &cameraWith(State &state, const std::string &serialNumber);

// The camera whose serial number the fields name. Their member "token" must be that of a signed-in user.
Json &cameraNamedIn(Call &call, const std::string &member);

// Removes the camera from everything that refers to it, too.
void removeCamera(State &state, const std::string &serialNumber);

// As the organisation's services list it, and as the device and store services do.
Json cameraRecord(State &state, const Json &camera);
Json deviceRecord(const Json &camera, const std::string &token);

std::string onlineStatus(const Json &camera);

// Elements of an XML document, by name, with what stands in them.
Json settingsOf(State &state, const Json &camera);

// Numbers as names, and JSON values.
Json attributesOf(State &state, const Json &camera);

} // namespace testbed
