#include "relay/channelTable.h"

namespace KESHP2P {

channelBinding *channelTable::find(std::uint16_t number, std::int64_t now)
{
    const auto found = m_bindings.find(number);
    if (found == m_bindings.end())
        return nullptr;
    if (found->second.expiry >= now)
        return &found->second;
    m_bindings.erase(found);
    return nullptr;
}

channelBinding *channelTable::find(const KESHBase::socketAddress &peer, std::int64_t now)
{
    for (const auto &[number, binding] : m_bindings) {
        if (binding.peer == peer)
            return find(number, now);
    }
    return nullptr;
}

channelBinding &channelTable::findOrCreate(const KESHBase::socketAddress &peer, std::int64_t now)
{
    if (channelBinding *existing = find(peer, now))
        return *existing;
    m_number = m_number < lastNumber ? m_number + 1 : firstNumber;
    return m_bindings[m_number] = {m_number, peer, now + channelBinding::lifetime};
}

std::vector<KESHBase::socketAddress> channelTable::takeDueForRefresh(std::int64_t now)
{
    std::vector<KESHBase::socketAddress> peers;
    for (auto &[number, binding] : m_bindings) {
        if (binding.refreshDue == 0 || binding.refreshDue > now)
            continue;
        binding.refreshDue = 0;
        if (binding.expiry >= now)
            peers.push_back(binding.peer);
    }
    return peers;
}

} // namespace KESHP2P
