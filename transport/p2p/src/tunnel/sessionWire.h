#pragma once

#include <cstdint>
#include <string>
#include <vector>

// The two kinds of message inside a channel's byte stream:
//
//     signal: "QTRV", type (2), session id (4, little-endian), length (2), attributes of type (1), length (1), value
//     data:   session id (4), flags (4, little-endian), length (2), payload
//
// Other numbers are big-endian.

namespace KESHP2P {

enum sessionSignalType : std::uint16_t {
    SESSION_SYN = 1,
    SESSION_FIN = 2,
    SESSION_RESET = 3,
    SESSION_REJECT = 4,
    SESSION_SYNACK = 0x0100,
    SESSION_SYNWITHACK = 0x0101
};

struct sessionAttribute
{
    enum : std::uint8_t { ALGORITHMS = 1, CHOSEN_ALGORITHM = 2, SESSION_KEY = 3, LIMIT_MODE = 4 };

    std::uint8_t type;
    std::string value;
};

struct sessionSignal
{
    std::string toBytes() const;

    std::uint16_t type;
    std::uint32_t sessionId;
    std::vector<sessionAttribute> attributes = {};
};

struct sessionData
{
    void appendTo(std::string &bytes) const;

    std::uint32_t sessionId;
    bool isEncrypted;
    std::string_view payload;
};

// Not 0, and not an id that would make a data message look like a signal.
bool isUsableSessionId(std::uint32_t id);

// The size of the message at the start of `bytes`, or 0 while it is incomplete.
std::size_t completeMessageSize(std::string_view bytes);

// These take one complete message.
bool isSessionSignal(std::string_view message);
// On failure the header and the attributes before the bad one are filled.
bool handleSessionSignal(std::string_view message, sessionSignal &signal);
sessionData parseSessionData(std::string_view message);

} // namespace KESHP2P
