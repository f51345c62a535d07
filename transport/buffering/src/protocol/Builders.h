#pragma once

#include "common/ConnectParams.h"
#include "common/MsgListManager.h"
#include "protocol/Commands.h"

#include <string>
#include <string_view>

class RelayMessage;

// The messages that a client sends. Each builder returns a serialised RelayMessage without the length prefix.
namespace KESH {

struct UplinkPackage
{
    PackageType type = PACKAGE_AUDIO;
    std::string deviceId;
    std::string_view payload;
    std::uint32_t startTime = 0;
    std::uint32_t duration = 0;
    std::uint32_t sequence = 0;
    std::uint32_t number2 = 0;
    std::uint32_t number11 = 0; // left out when 0
    std::string fileName;       // left out when empty
};

// Attaches a request id to a message; nothing for an empty one.
void SetDeviceLog(RelayMessage &message, const std::string &deviceId, const std::string &requestId);

// `flags` are the stream's CreationFlag bits.
std::string SetRelayMessageRequestCmd(const ConnectParams &params, std::uint32_t flags);
// `thumbnailSize` is read for CLIENT_THUMBNAIL only.
std::string SetClientCmd(const ConnectParams &params, int command, const std::string &content,
                         const std::string &requestId, _Aspect_Ratio_ thumbnailSize = {-1, -1});
std::string SetMediaPackageCmd(const UplinkPackage &package);
std::string SetFaceCmd(const ConnectParams &params, int countMax, int timeSpanMax);
std::string SerializeXmppMsg(const ConnectParams &params, const OutgoingMessage &message);
// The same for a peer-to-peer session, which carries only requests and responses.
std::string SerializePeerCommand(const OutgoingMessage &message);
std::string MakePing();
std::string MakePong();

} // namespace KESH
