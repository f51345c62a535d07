#pragma once

#include <netinet/in.h>

#include <map>
#include <optional>
#include <string>

namespace testbed {

std::string bigEndian(std::uint32_t value, int byteCount);
std::uint32_t fromBigEndian(std::string_view bytes);

// A STUN message as RFC 5389 defines it.
struct StunPacket
{
    enum Attribute {
        MappedAddress = 0x0001,
        Username = 0x0006,
        MessageIntegrity = 0x0008,
        ErrorCode = 0x0009,
        ChannelNumber = 0x000C,
        Lifetime = 0x000D,
        XorPeerAddress = 0x0012,
        Realm = 0x0014,
        Nonce = 0x0015,
        XorRelayedAddress = 0x0016,
        RequestedTransport = 0x0019
    };

    static std::optional<StunPacket> parse(std::string_view datagram);
    static std::string addressValue(const sockaddr_in &address);
    static std::string xorAddress(std::string value);

    // Empty when the attribute is absent.
    std::string value(Attribute attribute) const;
    bool isSignedWith(const std::string &key) const;
    // With MESSAGE-INTEGRITY when a key is given.
    std::string toBytes(const std::string &key = "") const;

    unsigned type = 0;
    std::string transactionId; // with the magic cookie
    std::map<unsigned, std::string> attributes = {};
    std::string signedBytes = {}; // of a parsed message: all before MESSAGE-INTEGRITY
};

} // namespace testbed
