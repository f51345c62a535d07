#pragma once

#include <string>

struct Qv_DEVICE_INFO;
struct ZdrRelayRequest;

// Remembers which relay servers the cameras of family 0 had last, so that a stream can connect at once. The stream
// buffer looks the relay up when it isn't the right one any more. Any thread may call these functions.
namespace knownrelays {

struct Address
{
    std::string host; // empty when not known
    std::string hostV6;
    int port = 0;
};

Address find(const std::string &deviceId);

// For a relay that has accepted a connection but sent nothing: the camera may have moved to another one.
void forget(const std::string &deviceId);

// Asks the cloud and returns its response.
std::string request(const ZdrRelayRequest &request);

// Asks in the background for a camera that is about to be played, unless its relay is known. A stream that needs the
// relay meanwhile waits for this response.
void prepare(const Qv_DEVICE_INFO &device);

} // namespace knownrelays
