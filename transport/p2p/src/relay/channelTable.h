#pragma once

#include "net/socketAddress.h"

#include <map>
#include <vector>

namespace KESHP2P {

const std::size_t channelDataHeaderSize = 4; // channel number and length

// A TURN channel: a number that stands for one peer. Times are seconds of the monotonic clock.
struct channelBinding
{
    static constexpr int lifetime = 600, refreshInterval = 240;

    std::uint16_t number = 0;
    KESHBase::socketAddress peer;
    std::int64_t expiry = 0;
    std::int64_t refreshDue = 0; // 0 while nothing is due
    bool confirmed = false;
};

// The channel bindings of one relay port. A lookup drops a binding that has expired.
class channelTable
{
public:
    static constexpr std::uint16_t firstNumber = 0x4000, lastNumber = 0x7FFF;

    explicit channelTable(std::uint16_t previousNumber) : m_number(previousNumber) {}

    channelBinding *find(std::uint16_t number, std::int64_t now);
    channelBinding *find(const KESHBase::socketAddress &peer, std::int64_t now);
    channelBinding &findOrCreate(const KESHBase::socketAddress &peer, std::int64_t now);
    // Returns each peer once per confirmation.
    std::vector<KESHBase::socketAddress> takeDueForRefresh(std::int64_t now);
    void clear() { m_bindings.clear(); }

private:
    std::uint16_t m_number;
    std::map<std::uint16_t, channelBinding> m_bindings;
};

} // namespace KESHP2P
