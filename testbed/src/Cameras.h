#pragma once

#include "Call.h"

// Cameras as the services list them, and what they are set to. Their streams come from relay/, p2p/ and MediaStream.h.
// Settings lie in organisation.json: under "cameraSettings" and "cameraAttributes" for all of them, and under
// "settings" and "attributes" of a camera where it differs.
namespace testbed {

// A camera has an id for each kind of service, and none of them accepts another one. organisation.json has the number
// (11101) and the device id, by which most services know it. The others are made from the number.
std::string serialNumberOf(const Json &camera); // SN11101; that of other makers' devices is the device id
std::string shareIdOf(const Json &camera);      // share-11101
std::int64_t cloudIdOf(const Json &camera);     // 81000011101
std::int64_t starIdOf(const Json &camera);      // 500011101

// They refuse the request when no camera has the id.
Json &cameraWith(State &state, const std::string &deviceId);
Json &cameraWithSerialNumber(State &state, const std::string &serialNumber);
Json &cameraWithShareId(State &state, const std::string &shareId);
Json &cameraWithCloudId(State &state, std::int64_t cloudId);
Json &cameraWithStarId(State &state, std::int64_t starId);

// Each camera has its own token, which is not valid for others. A user's token is valid for all cameras.
std::string openCamera(State &state, const Json &camera);
void checkToken(const Call &call, const std::string &token, const Json &camera);

// The camera whose device id the fields name. Their member "token" must be valid for it.
Json &cameraNamedIn(Call &call, const std::string &member);

// Removes the camera from everything that refers to it, too.
void removeCamera(State &state, const std::string &deviceId);

// As the organisation's services list it, and as the device and store services do.
Json cameraRecord(State &state, const Json &camera);

// The same as an item of a list, which may lack details.
Json listedCamera(State &state, const Json &camera);
Json deviceRecord(State &state, const Json &camera);

std::string onlineStatus(const Json &camera);

// Elements of an XML document, by name, with what stands in them.
Json settingsOf(State &state, const Json &camera);

// Numbers as names, and JSON values.
Json attributesOf(State &state, const Json &camera);

} // namespace testbed
