#pragma once

#include <Testbed/Relay.h>

class RelayMessage;

// The frames that clients send, to the relay server or straight to a camera.
namespace testbed {

// False, with a line on stderr, unless the body is a complete message.
bool parseFrame(const std::string &body, RelayMessage &message);
RelayFrame describeFrame(const RelayMessage &message, const std::string &bytes);

} // namespace testbed
