#pragma once

#include <Wendal/P2PClient.h>

#include <atomic>

namespace KESHP2P {

// The caller's functions. They may be set from any thread while the library's threads call them.
struct clientCallbacks
{
    template <typename Callback>
    static bool setOnce(std::atomic<Callback> &stored, Callback callback)
    {
        Callback none = nullptr;
        return callback && stored.compare_exchange_strong(none, callback);
    }

    // False when there is nobody to call.
    template <typename Callback, typename... Arguments>
    bool call(const std::atomic<Callback> &stored, Arguments &&...arguments) const
    {
        const Callback callback = stored;
        _KESHP2PClient *const user = record;
        if (callback && user)
            callback(user, arguments...);
        return callback && user;
    }

    std::atomic<_KESHP2PClient *> record{nullptr};
    std::atomic<P2PSignalHandler> signalHandler{nullptr};
    std::atomic<P2PChanStatusCb> channelStatus{nullptr};
    std::atomic<P2PChanRTTCb> rtt{nullptr};
    std::atomic<P2PSessionStatusCb> sessionStatus{nullptr};
    std::atomic<P2PSessionRecvCb> sessionData{nullptr};
};

} // namespace KESHP2P
