#pragma once

#include "base/byteBuffer.h"
#include "net/socketAddress.h"

#include <vector>

namespace KESHP2P {

using KESHBase::byteBuffer;
using KESHBase::socketAddress;

const std::uint32_t stunMagicCookie = 0x2112A442;

enum stunAttributeType : std::uint16_t {
    STUN_ATTR_MAPPED_ADDRESS = 0x0001,
    STUN_ATTR_RESPONSE_ADDRESS = 0x0002,
    STUN_ATTR_CHANGE_REQUEST = 0x0003,
    STUN_ATTR_SOURCE_ADDRESS = 0x0004,
    STUN_ATTR_CHANGED_ADDRESS = 0x0005,
    STUN_ATTR_USERNAME = 0x0006,
    STUN_ATTR_PASSWORD = 0x0007,
    STUN_ATTR_MESSAGE_INTEGRITY = 0x0008,
    STUN_ATTR_ERROR_CODE = 0x0009,
    STUN_ATTR_UNKNOWN_ATTRIBUTES = 0x000A,
    STUN_ATTR_REFLECTED_FROM = 0x000B,
    STUN_ATTR_CHANNEL_NUMBER = 0x000C, // read as transport preferences
    STUN_ATTR_LIFETIME = 0x000D,
    STUN_ATTR_ALTERNATE_ADDRESS = 0x000E,
    STUN_ATTR_RELAY_COOKIE = 0x000F,
    STUN_ATTR_BANDWIDTH = 0x0010,
    STUN_ATTR_DESTINATION_ADDRESS = 0x0011,
    STUN_ATTR_PEER_ADDRESS = 0x0012, // XORed in RFC 5389 framing
    STUN_ATTR_DATA = 0x0013,
    STUN_ATTR_REALM = 0x0014,
    STUN_ATTR_NONCE = 0x0015,
    STUN_ATTR_XOR_RELAYED_ADDRESS = 0x0016,
    STUN_ATTR_REQUESTED_TRANSPORT = 0x0019, // written only
    STUN_ATTR_XOR_MAPPED_ADDRESS = 0x0020,
    STUN_ATTR_RELAY_OPTIONS = 0x8001,
    STUN_ATTR_OLD_XOR_MAPPED_ADDRESS = 0x8020,
    STUN_ATTR_SOFTWARE = 0x8022,
    STUN_ATTR_RELAY_EXTENSION_1 = 0x8600,
    STUN_ATTR_RELAY_EXTENSION_2 = 0x8601
};

// One attribute of a STUN message. `read` and `write` handle the value, without header or padding.
struct stunAttribute
{
    // For reading: null for an unknown type or a length that the type does not allow.
    static std::unique_ptr<stunAttribute> create(std::uint16_t type, std::uint16_t length);

    explicit stunAttribute(std::uint16_t attributeType) : type(attributeType) {}
    virtual ~stunAttribute() = default;
    virtual bool read(byteBuffer &buffer, std::size_t length) = 0;
    virtual void write(byteBuffer &buffer) const = 0;
    virtual std::size_t length() const = 0;

    std::uint16_t type;
};

struct stunAddressAttribute : stunAttribute
{
    stunAddressAttribute(std::uint16_t type, socketAddress value = {}) : stunAttribute(type), address(value) {}
    bool read(byteBuffer &buffer, std::size_t length) override;
    void write(byteBuffer &buffer) const override;
    std::size_t length() const override { return address.ip().isNone() ? 0 : 4 + address.ip().size(); }

    // The XOR rule of RFC 5389; applying it twice restores the address.
    static socketAddress applyXor(const socketAddress &address, const std::string &transactionId);

    socketAddress address;
};

struct stunUInt32Attribute : stunAttribute
{
    stunUInt32Attribute(std::uint16_t type, std::uint32_t initial = 0) : stunAttribute(type), value(initial) {}
    bool read(byteBuffer &buffer, std::size_t) override { return buffer.readUInt32(value); }
    void write(byteBuffer &buffer) const override { buffer.writeUInt32(value); }
    std::size_t length() const override { return sizeof value; }

    std::uint32_t value;
};

struct stunByteStringAttribute : stunAttribute
{
    stunByteStringAttribute(std::uint16_t type, std::string value = {}) : stunAttribute(type), bytes(std::move(value))
    {
    }
    bool read(byteBuffer &buffer, std::size_t length) override { return buffer.readString(bytes, length); }
    void write(byteBuffer &buffer) const override { buffer.writeString(bytes); }
    std::size_t length() const override { return bytes.size(); }

    std::string bytes;
};

struct stunErrorCodeAttribute : stunAttribute
{
    stunErrorCodeAttribute() : stunAttribute(STUN_ATTR_ERROR_CODE) {}
    bool read(byteBuffer &buffer, std::size_t length) override;
    void write(byteBuffer &buffer) const override;
    std::size_t length() const override { return 4 + reason.size(); }

    // Peers pack the codes of connectivity checks in binary (400 is class 1, number 144); relay servers in decimal.
    int peerCode() const { return errorClass * 256 + number; }
    bool isServerCode(int code) const { return errorClass == code / 100 && number == code % 100; }
    void setPeerCode(int code);

    std::uint8_t errorClass = 0;
    std::uint8_t number = 0;
    std::string reason;
};

struct stunUInt16ListAttribute : stunAttribute
{
    using stunAttribute::stunAttribute;
    bool read(byteBuffer &buffer, std::size_t length) override;
    void write(byteBuffer &buffer) const override;
    std::size_t length() const override { return 2 * values.size(); }

    std::vector<std::uint16_t> values;
};

struct stunTransportPrefsAttribute : stunAttribute
{
    using stunAttribute::stunAttribute;
    bool read(byteBuffer &buffer, std::size_t length) override;
    void write(byteBuffer &buffer) const override;
    std::size_t length() const override { return 4 + (preallocate ? address.length() : 0); }

    bool preallocate = false;
    std::uint8_t preferenceType = 0;
    stunAddressAttribute address{0};
};

} // namespace KESHP2P
