#include "protocol/Protocol.h"

namespace netsdk {

std::string makeMessage(std::string_view magic, std::int16_t code, std::string_view body)
{
    MessageHeader header{};
    std::memcpy(header.magic, magic.data(), sizeof header.magic);
    header.code = code;
    header.bodyLength = std::int32_t(body.size());
    std::string message(bytesOf(header));
    message += body;
    return message;
}

} // namespace netsdk
