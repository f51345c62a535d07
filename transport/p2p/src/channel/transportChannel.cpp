/*
 * Logs the address of a channel implementation at construction and destruction, so that the two
 * can be matched.
 */
#include "channel/transportChannel.h"

#include "base/log.h"

namespace KESHP2P {

transportChannelImpl::transportChannelImpl()
{
    P2P_LOG(INFO, "construct transportChannelImpl(%p)#####", this);
}

transportChannelImpl::~transportChannelImpl()
{
    P2P_LOG(INFO, "destroy transportChannelImpl(%p)#####", this);
}

} // namespace KESHP2P
