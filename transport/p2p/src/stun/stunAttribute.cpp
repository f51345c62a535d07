#include "stun/stunAttribute.h"

#include "base/byteOrder.h"
#include "base/log.h"

namespace KESHP2P {

namespace {

const int stunFamilyIPv4 = 1, stunFamilyIPv6 = 2;

template <typename Attribute>
std::unique_ptr<stunAttribute> createIf(bool isLengthValid, std::uint16_t type)
{
    return isLengthValid ? std::make_unique<Attribute>(type) : nullptr;
}

} // namespace

std::unique_ptr<stunAttribute> stunAttribute::create(std::uint16_t type, std::uint16_t length)
{
    switch (type) {
    case STUN_ATTR_MAPPED_ADDRESS:
    case STUN_ATTR_RESPONSE_ADDRESS:
    case STUN_ATTR_SOURCE_ADDRESS:
    case STUN_ATTR_CHANGED_ADDRESS:
    case STUN_ATTR_REFLECTED_FROM:
    case STUN_ATTR_ALTERNATE_ADDRESS:
    case STUN_ATTR_DESTINATION_ADDRESS:
    case STUN_ATTR_PEER_ADDRESS:
    case STUN_ATTR_XOR_RELAYED_ADDRESS:
    case STUN_ATTR_XOR_MAPPED_ADDRESS:
    case STUN_ATTR_OLD_XOR_MAPPED_ADDRESS:
        return createIf<stunAddressAttribute>(length == 8 || length == 20, type);
    case STUN_ATTR_CHANGE_REQUEST:
    case STUN_ATTR_LIFETIME:
    case STUN_ATTR_BANDWIDTH:
    case STUN_ATTR_RELAY_OPTIONS:
        return createIf<stunUInt32Attribute>(length == 4, type);
    case STUN_ATTR_USERNAME:
    case STUN_ATTR_PASSWORD:
    case STUN_ATTR_RELAY_COOKIE:
    case STUN_ATTR_RELAY_EXTENSION_1:
    case STUN_ATTR_RELAY_EXTENSION_2:
        return createIf<stunByteStringAttribute>(length % 4 == 0, type);
    case STUN_ATTR_MESSAGE_INTEGRITY:
        return createIf<stunByteStringAttribute>(length == 20, type);
    case STUN_ATTR_DATA:
    case STUN_ATTR_REALM:
    case STUN_ATTR_NONCE:
    case STUN_ATTR_SOFTWARE:
        return std::make_unique<stunByteStringAttribute>(type);
    case STUN_ATTR_ERROR_CODE:
        return length >= 4 ? std::make_unique<stunErrorCodeAttribute>() : nullptr;
    case STUN_ATTR_UNKNOWN_ATTRIBUTES:
        return createIf<stunUInt16ListAttribute>(length % 2 == 0, type);
    case STUN_ATTR_CHANNEL_NUMBER:
        return createIf<stunTransportPrefsAttribute>(length == 4 || length == 12, type);
    default:
        return nullptr;
    }
}

bool stunAddressAttribute::read(byteBuffer &buffer, std::size_t length)
{
    std::uint16_t familyWord, portNumber;
    if (!buffer.readUInt16(familyWord) || !buffer.readUInt16(portNumber))
        return false;
    const int family = familyWord & 0xFF;
    char bytes[16];
    if (!((family == stunFamilyIPv4 && length == 8) || (family == stunFamilyIPv6 && length == 20)) ||
        !buffer.readBytes(bytes, length - 4))
        return false;
    address = socketAddress(KESHBase::IPAddress(family == stunFamilyIPv4 ? AF_INET : AF_INET6, bytes), portNumber);
    return true;
}

void stunAddressAttribute::write(byteBuffer &buffer) const
{
    if (address.ip().isNone())
        return;
    buffer.writeUInt16(address.family() == AF_INET ? stunFamilyIPv4 : stunFamilyIPv6);
    buffer.writeUInt16(address.port());
    buffer.writeBytes(address.ip().bytes(), address.ip().size());
}

socketAddress stunAddressAttribute::applyXor(const socketAddress &address, const std::string &transactionId)
{
    std::string mask = transactionId;
    mask.resize(16);
    KESHBase::storeBigEndian32(mask.data(), stunMagicCookie);
    for (std::size_t i = 0; i < address.ip().size(); ++i)
        mask[i] ^= address.ip().bytes()[i];
    return socketAddress(KESHBase::IPAddress(address.family(), mask.data()), address.port() ^ (stunMagicCookie >> 16));
}

void stunErrorCodeAttribute::setPeerCode(int code)
{
    errorClass = (code >> 8) & 7;
    number = code & 0xFF;
}

bool stunErrorCodeAttribute::read(byteBuffer &buffer, std::size_t length)
{
    std::uint32_t word;
    if (!buffer.readUInt32(word))
        return false;
    if (word > 0x7FF)
        P2P_LOG(ERROR, "error-code bits not zero");
    setPeerCode(word & 0x7FF);
    return buffer.readString(reason, length - 4);
}

void stunErrorCodeAttribute::write(byteBuffer &buffer) const
{
    buffer.writeUInt32(peerCode());
    buffer.writeString(reason);
}

bool stunUInt16ListAttribute::read(byteBuffer &buffer, std::size_t length)
{
    for (std::size_t i = 0; i < length / 2; ++i) {
        if (!buffer.readUInt16(values.emplace_back()))
            return false;
    }
    return true;
}

void stunUInt16ListAttribute::write(byteBuffer &buffer) const
{
    for (const std::uint16_t value : values)
        buffer.writeUInt16(value);
}

bool stunTransportPrefsAttribute::read(byteBuffer &buffer, std::size_t length)
{
    std::uint32_t word;
    if (!buffer.readUInt32(word))
        return false;
    if (word > 7)
        P2P_LOG(ERROR, "transport-preferences bits not zero");
    preallocate = word & 4;
    preferenceType = word & 3;
    if (preallocate && preferenceType == 3)
        P2P_LOG(ERROR, "transport-preferences imcompatible P and Typ");
    return preallocate ? length > 4 && address.read(buffer, length - 4) : length == 4;
}

void stunTransportPrefsAttribute::write(byteBuffer &buffer) const
{
    buffer.writeUInt32((preallocate ? 4 : 0) | preferenceType);
    if (preallocate)
        address.write(buffer);
}

} // namespace KESHP2P
