#pragma once

#include "allocator/allocationSequence.h"
#include "allocator/basicPortAllocator.h"

namespace KESHP2P {

// Chooses the servers for one channel and runs an allocation sequence on every network.
class basicPortAllocatorSession : public portAllocatorSession, public KESHBase::messageHandler
{
public:
    explicit basicPortAllocatorSession(basicPortAllocator &owner) : m_allocator(owner), m_flags(owner.flags) {}
    ~basicPortAllocatorSession() override;

    void getInitialPorts() override;
    void startGetAllPorts() override;
    void stopGetAllPorts() override;
    bool isGettingAllPorts() const override { return m_running; }
    void setIceServers(const std::vector<iceServer> &servers) override { m_iceServers = servers; }
    void onMessage(KESHBase::message *msg) override;

    basicPortAllocator &allocator() const { return m_allocator; }
    KESHBase::thread &getThread() const { return *m_thread; }
    bool hasFlag(allocatorFlag flag) const { return m_flags & flag; }
    // Takes ownership of the port.
    void addAllocatedPort(port *added, float preference, allocationSequence &sequence, bool prepare);
    void onProtocolEnabled(const allocationSequence &sequence, protocolType protocol);

private:
    enum { MSG_CONFIG_START = 1, MSG_CONFIG_READY = 2, MSG_ALLOCATE = 3, MSG_SHAKE = 5 };

    struct portEntry
    {
        port *allocated; // owned until it announces its own destruction
        allocationSequence *sequence;
        bool ready;
    };

    void buildConfiguration();
    void useDefaultConfiguration();
    void onAllocate();
    void scheduleShake();
    void onShake();
    std::vector<portEntry>::iterator findEntry(const port *wanted);
    void onAddressReady(port *ready);
    void onPortDestroyed(port *destroyed);
    void onConnectionCreated(port *, connection *created);
    void onConnectionStateChange(connection *changed);

    basicPortAllocator &m_allocator;
    const std::uint32_t m_flags;
    KESHBase::thread *m_thread = nullptr;
    bool m_running = false;
    std::vector<iceServer> m_iceServers;
    std::vector<std::unique_ptr<portConfiguration>> m_configurations;
    std::vector<std::unique_ptr<allocationSequence>> m_sequences;
    std::vector<portEntry> m_ports;
};

} // namespace KESHP2P
