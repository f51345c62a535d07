#pragma once

#include <Corvane/Types.h>

#include <map>
#include <mutex>

namespace KESH {

// The client's callbacks of one stream, shared by all its sessions. Callers take a copy and call without a lock.
class StreamCallbacks
{
public:
    struct Set
    {
        void *user = nullptr;
        PlayerCallback status = nullptr;
        PlayerTypeCallback typed = nullptr;
        PlayerCommonCallback common = nullptr;
        PlayerCommonCallback websocket = nullptr;
        PlayerInternalCallback internal = nullptr;
        PlayerStreamCallback stream = nullptr;
        void *streamUser = nullptr;
        PlayerHostResolver resolver = nullptr; // stored only
    };

    Set get() const;
    // The callback registered for relayed messages of this type, or null.
    PlayerCommonCallback forMessageType(int type) const;

    void SetCbUserData(void *user);
    void SetCallback(PlayerCallback callback);
    void SetTypeCallback(PlayerTypeCallback callback);
    void SetCommonCallback(PlayerCommonCallback callback, int messageType);
    void SetWebSocketCommonCallback(PlayerCommonCallback callback);
    void SetInternalCallback(PlayerInternalCallback callback);
    void SetStreamCallback(PlayerStreamCallback callback, void *user);
    void SetHostResolver(PlayerHostResolver resolver);

private:
    mutable std::mutex m_mutex; // guards all below
    Set m_set;
    std::map<int, PlayerCommonCallback> m_byMessageType;
};

} // namespace KESH
