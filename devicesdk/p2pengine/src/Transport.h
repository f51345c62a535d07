#pragma once

#include <Wendal/P2PClient.h>

#include <mutex>
#include <shared_mutex>
#include <utility>

namespace zarn {

// Shared by all calls into the transport. Whoever has it alone may create and destroy a client.
extern std::shared_mutex transportLock;

template <typename Function, typename... Arguments>
auto callTransport(Function function, KESHP2P::_KESHP2PClient *client, Arguments &&...arguments)
{
    const std::shared_lock lock(transportLock);
    return function(client, std::forward<Arguments>(arguments)...);
}

} // namespace zarn
