#pragma once

#include "common/MsgListManager.h"

#include <Corvane/Types.h>

namespace Json {
class Value;
}

namespace KESH {

struct APModeStartParam
{
    std::string localId;
    std::string peerId;
    std::string keyText;
    std::string ivText;
    std::string deviceKey;
    std::string serverAddress;
    int port = 0;
};

// The UDP link to a camera that is its own access point. It takes the place of the relay connection.
// PLACEHOLDER: it never connects.
class ApModeManager
{
public:
    enum MessageKind { LinkStatus = 1, Timeline = 2, DeviceMessage = 3 };
    using Callback = std::function<void(MessageKind kind, const Json::Value &message)>;

    void SetMsgCallback(Callback callback) { m_callback = std::move(callback); }
    void SetMsgListManager(MsgListManager *list) { m_list = list; }

    // Runs the link on the calling thread until Stop.
    int startAPModeProc(const APModeStartParam &) { return 0; }
    void Stop() {}
    int UpdateAPModeParam(const _APModeUpdateParam &) { return 0; }

private:
    Callback m_callback;
    MsgListManager *m_list = nullptr;
};

} // namespace KESH
