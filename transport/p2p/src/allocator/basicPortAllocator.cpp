#include "allocator/basicPortAllocator.h"

#include "allocator/basicPortAllocatorSession.h"

namespace KESHP2P {

std::unique_ptr<portAllocatorSession> basicPortAllocator::createSession()
{
    auto created = std::make_unique<basicPortAllocatorSession>(*this);
    const std::lock_guard lock(m_lock);
    created->setIceServers(m_iceServers);
    return created;
}

void basicPortAllocator::setIceServers(const std::vector<iceServer> &servers)
{
    const std::lock_guard lock(m_lock);
    m_iceServers = servers;
}

void basicPortAllocator::noteWritableConnection(bool viaRelay)
{
    if (m_bestConnectionMarker != 0)
        m_bestConnectionMarker = viaRelay ? 1 : 0;
}

bool basicPortAllocator::prefersRelay() const
{
    return m_bestConnectionMarker >= 1 || (m_bestConnectionMarker == -1 && proxy.mayBlockUdp());
}

} // namespace KESHP2P
