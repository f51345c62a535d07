#pragma once

#include "stun/stunAttribute.h"

namespace KESHP2P {

// Classic is RFC 3489: whole message types, no padding. RFC 5389 splits the type into class and method and pads.
enum stunFraming { FRAMING_CLASSIC = 0, FRAMING_RFC5389 = 1 };

enum stunMessageType : std::uint16_t {
    STUN_BINDING_REQUEST = 0x0001,
    STUN_SHARED_SECRET_REQUEST = 0x0002,
    STUN_ALLOCATE = 0x0003,
    STUN_REFRESH = 0x0004,
    STUN_SEND_REQUEST = 0x0004, // classic framing
    STUN_DATA = 0x0007,
    STUN_CHANNEL_BIND = 0x0009,
    STUN_BINDING_RESPONSE = 0x0101,
    STUN_SEND_RESPONSE = 0x0104,
    STUN_BINDING_ERROR_RESPONSE = 0x0111,
    STUN_DATA_INDICATION = 0x0115
};

enum stunClass : std::uint16_t {
    STUN_CLASS_REQUEST = 0x000,
    STUN_CLASS_INDICATION = 0x010,
    STUN_CLASS_SUCCESS = 0x100,
    STUN_CLASS_ERROR = 0x110
};

enum stunError {
    STUN_ERROR_BAD_REQUEST = 400,
    STUN_ERROR_UNAUTHORIZED = 401,
    STUN_ERROR_UNKNOWN_ATTRIBUTE = 420,
    STUN_ERROR_STALE_CREDENTIALS = 430,
    STUN_ERROR_INTEGRITY_CHECK_FAILURE = 431,
    STUN_ERROR_MISSING_USERNAME = 432,
    STUN_ERROR_USE_TLS = 433,
    STUN_ERROR_STALE_NONCE = 438,
    STUN_ERROR_SERVER_ERROR = 500,
    STUN_ERROR_GLOBAL_FAILURE = 600
};
const char *stunErrorReason(stunError code);

class stunMessage
{
public:
    static constexpr std::size_t headerSize = 20, transactionIdSize = 16;
    static constexpr std::size_t integritySize = 24; // of the whole MESSAGE-INTEGRITY attribute

    // Reads one message in `framing`. An unknown attribute makes it unreadable.
    bool read(byteBuffer &buffer);
    void write(byteBuffer &buffer) const;
    std::string toBytes() const;
    std::size_t length() const { return m_length; }

    // The framing must be set before.
    template <typename Attribute>
    void addAttribute(Attribute attribute)
    {
        m_length += 4 + attribute.length() + padding(attribute.length());
        m_attributes.push_back(std::make_unique<Attribute>(std::move(attribute)));
    }
    void addBytes(std::uint16_t attributeType, std::string bytes);
    // Must be the last attribute.
    void addIntegrity(const std::string &key);

    // The first attribute of a type, or null.
    const stunAttribute *getAttribute(std::uint16_t attributeType) const;
    const socketAddress *getAddress(std::uint16_t attributeType) const;
    const std::uint32_t *getUInt32(std::uint16_t attributeType) const;
    const std::string *getBytes(std::uint16_t attributeType) const;
    const stunErrorCodeAttribute *getErrorCode() const;
    bool hasServerError(stunError code) const { return getErrorCode() && getErrorCode()->isServerCode(code); }

    // What `type` is in a response to this request.
    std::uint16_t successResponseType() const;
    std::uint16_t errorResponseType() const;

    stunFraming framing = FRAMING_CLASSIC;
    std::uint16_t classBits = 0; // RFC 5389 framing only
    std::uint16_t type = 0;      // the method alone in RFC 5389 framing
    std::string transactionId = std::string(transactionIdSize, '0');

private:
    std::size_t padding(std::size_t valueLength) const { return framing == FRAMING_RFC5389 ? -valueLength % 4 : 0; }

    std::uint16_t m_length = 0;
    std::vector<std::unique_ptr<stunAttribute>> m_attributes;
};

} // namespace KESHP2P
