/*
 * Builds a message by putting a filled-in header in front of the body.
 */
#include "protocol/Protocol.h"

namespace netsdk {

std::string makeMessage(std::string_view magic, std::int16_t code, std::string_view body, std::uint8_t flag,
                        std::int32_t extra)
{
    MessageHeader header{};
    // Copies four bytes unchecked, so the magic must have that many.
    std::memcpy(header.magic, magic.data(), sizeof header.magic);
    header.code = code;
    header.flag = flag;
    header.bodyLength = std::int32_t(body.size());
    header.extra = extra;
    std::string message(bytesOf(header));
    message += body;
    return message;
}

} // namespace netsdk
