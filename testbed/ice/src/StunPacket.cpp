#include "StunPacket.h"

#include <openssl/hmac.h>

namespace testbed {

namespace {

const std::size_t headerSize = 20, integritySize = 24;

std::string hmacSha1(const std::string &key, const std::string &bytes)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    HMAC(EVP_sha1(), key.data(), static_cast<int>(key.size()), reinterpret_cast<const unsigned char *>(bytes.data()),
         bytes.size(), digest, &size);
    return std::string(digest, digest + size);
}

std::string attributeBytes(unsigned type, const std::string &value)
{
    return bigEndian(type, 2) + bigEndian(value.size(), 2) + value + std::string(-value.size() % 4, 0);
}

} // namespace

std::string bigEndian(std::uint32_t value, int byteCount)
{
    std::string bytes;
    while (byteCount-- > 0)
        bytes += static_cast<char>(value >> 8 * byteCount);
    return bytes;
}

std::uint32_t fromBigEndian(std::string_view bytes)
{
    std::uint32_t value = 0;
    for (const unsigned char byte : bytes)
        value = value << 8 | byte;
    return value;
}

std::optional<StunPacket> StunPacket::parse(std::string_view datagram)
{
    if (datagram.size() < headerSize || datagram.size() != headerSize + fromBigEndian(datagram.substr(2, 2)) ||
        datagram.size() % 4 != 0)
        return std::nullopt;
    StunPacket packet{fromBigEndian(datagram.substr(0, 2)), std::string(datagram.substr(4, 16))};
    for (std::size_t at = headerSize; at < datagram.size();) {
        const unsigned type = fromBigEndian(datagram.substr(at, 2));
        const std::size_t length = fromBigEndian(datagram.substr(at + 2, 2));
        if (at + 4 + length > datagram.size())
            return std::nullopt;
        if (type == MessageIntegrity)
            packet.signedBytes = datagram.substr(0, at);
        packet.attributes.emplace(type, datagram.substr(at + 4, length));
        at += 4 + length + -length % 4;
    }
    return packet;
}

std::string StunPacket::addressValue(const sockaddr_in &address)
{
    return bigEndian(1, 2) + bigEndian(ntohs(address.sin_port), 2) + bigEndian(ntohl(address.sin_addr.s_addr), 4);
}

std::string StunPacket::xorAddress(std::string value)
{
    const std::string mask = bigEndian(0x2112, 4) + bigEndian(0x2112A442, 4);
    for (std::size_t i = 0; i < std::min(value.size(), mask.size()); ++i)
        value[i] ^= mask[i];
    return value;
}

std::string StunPacket::value(Attribute attribute) const
{
    const auto found = attributes.find(attribute);
    return found != attributes.end() ? found->second : "";
}

bool StunPacket::isSignedWith(const std::string &key) const
{
    return value(MessageIntegrity) == hmacSha1(key, signedBytes);
}

std::string StunPacket::toBytes(const std::string &key) const
{
    std::string body;
    for (const auto &[attribute, content] : attributes)
        body += attributeBytes(attribute, content);
    const std::string bytes =
        bigEndian(type, 2) + bigEndian(body.size() + (key.empty() ? 0 : integritySize), 2) + transactionId + body;
    return key.empty() ? bytes : bytes + attributeBytes(MessageIntegrity, hmacSha1(key, bytes));
}

} // namespace testbed
