#pragma once

namespace KESH {

enum PrivateCommand {
    PRIVATE_CHANNEL_STATUS = 0, // the value is non-zero while the peer-to-peer channel is normal
    PRIVATE_TIME_OFFSET = 1,    // the value is the offset in ms after a camera restarted its clock
    PRIVATE_NOT_IN_LAN = 2,
};

// What the relay session and the peer-to-peer session report to their stream manager, from their own threads.
class SessionOwner
{
public:
    virtual void PrivateCb(PrivateCommand command, int value) = 0;

protected:
    ~SessionOwner() = default;
};

} // namespace KESH
