#pragma once

#include "ports/port.h"

namespace KESHP2P {

// One entry of the server list that the signalling service hands out.
struct iceServer
{
    enum { TYPE_STUN = 1, TYPE_RELAY = 2 };

    int type = 0;
    int proto = 0;
    int port = 0;
    std::string address;
    std::string username;
    std::string password;
};

enum allocatorFlag : std::uint32_t {
    ALLOCATOR_DISABLE_UDP = 0x01,
    ALLOCATOR_DISABLE_STUN = 0x02,
    ALLOCATOR_DISABLE_RELAY = 0x04,
    ALLOCATOR_DISABLE_TCP = 0x08, // has no effect: there are no TCP ports
    ALLOCATOR_ENABLE_SHAKE = 0x10 // destroys all connections now and then, to exercise recovery
};

// Gathers the local ports of one channel, on the thread that calls `getInitialPorts`.
class portAllocatorSession : public sigslot::hasSlots
{
public:
    virtual ~portAllocatorSession() = default;

    // Host and server-reflexive ports.
    virtual void getInitialPorts() = 0;
    // Relay ports too.
    virtual void startGetAllPorts() = 0;
    virtual void stopGetAllPorts() = 0;
    virtual bool isGettingAllPorts() const = 0;
    virtual void setIceServers(const std::vector<iceServer> &servers) = 0;

    std::uint32_t generation = 0;
    sigslot::signal<portAllocatorSession *, port *> signalPortReady;
    sigslot::signal<portAllocatorSession *, const std::vector<candidate> &> signalCandidatesReady;
};

class portAllocator
{
public:
    virtual ~portAllocator() = default;

    virtual std::unique_ptr<portAllocatorSession> createSession() = 0;
    // May be called from any thread; existing sessions keep their list.
    virtual void setIceServers(const std::vector<iceServer> &servers) = 0;
    // Whether peers may offer loopback addresses.
    virtual bool usesLoopback() const = 0;

    std::uint32_t flags = 0;
};

} // namespace KESHP2P
