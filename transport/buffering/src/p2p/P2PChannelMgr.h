#pragma once

#include "p2p/CMsgList.h"

#include <optional>
#include <string>

namespace KESH {

// A signalling message that waited for the websocket stream to connect.
struct P2PCacheMsg
{
    int type = 0;
    std::string toId;
    std::string payload;
};

// The process's one client of the peer-to-peer transport, and its channels.
// PLACEHOLDER: it has no transport client; only the timers work. The library's set-up does not call SetMsgCallback yet.
class P2PChannelMgr
{
public:
    static P2PChannelMgr &GetInstance()
    {
        static auto *instance = new P2PChannelMgr;
        return *instance;
    }

    void SetServerAddr(const std::string & /*stunHost*/, int /*stunPort*/, const std::string & /*turnHost*/,
                       int /*turnPort*/)
    {
    }
    void Init() {}
    int StartP2PClient() { return 0; }
    void Uninit() { m_msgList.Stop(); }

    void HandleP2PMsg(int /*type*/, const std::string & /*message*/) {}
    std::optional<P2PCacheMsg> GetCacheP2PMsg() { return std::nullopt; }

    CMsgList &msgList() { return m_msgList; }

private:
    CMsgList m_msgList;
};

} // namespace KESH
