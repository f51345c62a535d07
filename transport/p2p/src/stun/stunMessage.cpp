#include "stun/stunMessage.h"

#include "base/encrypt.h"
#include "base/log.h"

namespace KESHP2P {

const char *stunErrorReason(stunError code)
{
    static const std::pair<int, const char *> reasons[] = {{400, "BAD REQUEST"},
                                                           {401, "UNAUTHORIZED"},
                                                           {420, "UNKNOWN ATTRIBUTE"},
                                                           {430, "STALE CREDENTIALS"},
                                                           {431, "INTEGRITY CHECK FAILURE"},
                                                           {432, "MISSING USERNAME"},
                                                           {433, "USE TLS"},
                                                           {500, "SERVER ERROR"},
                                                           {600, "GLOBAL FAILURE"}};
    for (const auto &[number, reason] : reasons) {
        if (number == code)
            return reason;
    }
    return "";
}

bool stunMessage::read(byteBuffer &buffer)
{
    if (!buffer.readUInt16(type) || !buffer.readUInt16(m_length) ||
        !buffer.readString(transactionId, transactionIdSize) || buffer.length() < m_length)
        return false;
    if (framing == FRAMING_RFC5389) {
        classBits = type & STUN_CLASS_ERROR;
        type &= 0x000F;
    }

    const std::size_t rest = buffer.length() - m_length;
    m_attributes.clear();
    while (buffer.length() > rest) {
        std::uint16_t attributeType, valueLength;
        if (!buffer.readUInt16(attributeType) || !buffer.readUInt16(valueLength))
            return false;
        auto attribute = stunAttribute::create(attributeType, valueLength);
        if (!attribute || !attribute->read(buffer, valueLength))
            return false;
        buffer.skip(padding(valueLength));
        m_attributes.push_back(std::move(attribute));
    }
    if (buffer.length() == rest)
        return true;
    P2P_LOG(ERROR, "wrong message length(%d != %d)", static_cast<int>(rest), static_cast<int>(buffer.length()));
    return false;
}

void stunMessage::write(byteBuffer &buffer) const
{
    buffer.writeUInt16(framing == FRAMING_RFC5389 ? type | classBits : type);
    buffer.writeUInt16(m_length);
    buffer.writeString(transactionId);
    for (const auto &attribute : m_attributes) {
        buffer.writeUInt16(attribute->type);
        buffer.writeUInt16(static_cast<std::uint16_t>(attribute->length()));
        attribute->write(buffer);
        buffer.writeString(std::string(padding(attribute->length()), 0));
    }
}

std::string stunMessage::toBytes() const
{
    byteBuffer buffer;
    write(buffer);
    return std::string(buffer.data(), buffer.length());
}

void stunMessage::addBytes(std::uint16_t attributeType, std::string bytes)
{
    addAttribute(stunByteStringAttribute(attributeType, std::move(bytes)));
}

void stunMessage::addIntegrity(const std::string &key)
{
    // The signed header already counts the attribute that is about to be added.
    m_length += integritySize;
    std::string digest = KESHBase::computeHmacSha1(key, toBytes());
    m_length -= integritySize;
    addBytes(STUN_ATTR_MESSAGE_INTEGRITY, std::move(digest));
}

const stunAttribute *stunMessage::getAttribute(std::uint16_t attributeType) const
{
    for (const auto &attribute : m_attributes) {
        if (attribute->type == attributeType)
            return attribute.get();
    }
    return nullptr;
}

const socketAddress *stunMessage::getAddress(std::uint16_t attributeType) const
{
    const auto *attribute = dynamic_cast<const stunAddressAttribute *>(getAttribute(attributeType));
    return attribute ? &attribute->address : nullptr;
}

const std::uint32_t *stunMessage::getUInt32(std::uint16_t attributeType) const
{
    const auto *attribute = dynamic_cast<const stunUInt32Attribute *>(getAttribute(attributeType));
    return attribute ? &attribute->value : nullptr;
}

const std::string *stunMessage::getBytes(std::uint16_t attributeType) const
{
    const auto *attribute = dynamic_cast<const stunByteStringAttribute *>(getAttribute(attributeType));
    return attribute ? &attribute->bytes : nullptr;
}

const stunErrorCodeAttribute *stunMessage::getErrorCode() const
{
    return dynamic_cast<const stunErrorCodeAttribute *>(getAttribute(STUN_ATTR_ERROR_CODE));
}

std::uint16_t stunMessage::successResponseType() const
{
    switch (type) {
    case STUN_SHARED_SECRET_REQUEST:
        return type | STUN_CLASS_SUCCESS;
    case STUN_ALLOCATE:
    case STUN_REFRESH:
        return framing == FRAMING_RFC5389 ? type : type | STUN_CLASS_SUCCESS;
    case STUN_CHANNEL_BIND:
        return type;
    default:
        return STUN_BINDING_RESPONSE;
    }
}

std::uint16_t stunMessage::errorResponseType() const
{
    if (type >= STUN_SHARED_SECRET_REQUEST && type <= STUN_REFRESH)
        return type | STUN_CLASS_ERROR;
    return STUN_BINDING_ERROR_RESPONSE;
}

} // namespace KESHP2P
