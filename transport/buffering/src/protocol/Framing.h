#pragma once

#include <optional>
#include <string>
#include <string_view>

class RelayMessage;

// A frame is a big-endian length of 2 or 4 bytes followed by one serialised RelayMessage.
namespace KESH {

constexpr std::size_t defaultHeadLength = 4;
constexpr std::size_t largestReceivedBody = 819200;
constexpr std::size_t largestSentFrame = 1048576;

// Nothing when the frame would be too large to send or its length does not fit the prefix.
std::optional<std::string> MakeFrame(std::string_view body, std::size_t headLength = defaultHeadLength);

// Both drop unknown fields. The strict one fails unless the whole body parses and every required field is there; the
// lenient one does without required fields, and keeps what it could read when it fails.
bool DecodeStrict(std::string_view body, RelayMessage &message);
bool DecodeLenient(std::string_view body, RelayMessage &message);

} // namespace KESH
