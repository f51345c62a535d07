#pragma once

#include "relay/relayEntry.h"

namespace KESHP2P {

// A transaction with the relay server: five transmissions within 3200 ms. With TURN, error responses also reach
// `onResponse`, since a message's type is then its method alone.
class relayRequest : public stunRequest
{
protected:
    explicit relayRequest(relayEntry &entry);
    int getNextDelay() override;
    void addCredentials(stunMessage &request) const;

    relayEntry &m_entry;
    const relayAccount &m_account;
    relayAllocation &m_allocation;
    channelTable &m_channels;
};

class allocateRequest : public relayRequest
{
public:
    enum purpose { ALLOCATE, REFRESH, DEALLOCATE };
    allocateRequest(relayEntry &entry, purpose wanted) : relayRequest(entry), m_purpose(wanted) {}

private:
    void prepare(stunMessage &request) override;
    void onResponse(const stunMessage &response) override;
    void onErrorResponse(const stunMessage &response) override;
    void onTimeout() override;
    bool takeLifetime(const stunMessage &response);

    const purpose m_purpose;
};

class channelBindRequest : public relayRequest
{
public:
    channelBindRequest(relayEntry &entry, const channelBinding &binding)
        : relayRequest(entry), m_number(binding.number), m_peer(binding.peer)
    {
    }

private:
    void prepare(stunMessage &request) override;
    void onResponse(const stunMessage &response) override;
    void onErrorResponse(const stunMessage &response) override;
    void onTimeout() override;

    const std::uint16_t m_number;
    const socketAddress m_peer;
};

} // namespace KESHP2P
