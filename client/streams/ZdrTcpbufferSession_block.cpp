#include "streams/FieldWriter.h"
#include "streams/PlayerModuleConfig.h"
#include "streams/RelayLookup.h"
#include "streams/ZdrTcpbufferSession.h"

#include <Deployment/Deployment.h>

static_assert(sizeof(KESH::_TCPBufferConnectParam) == 3484);

namespace {

constexpr std::size_t apKeyLength = 24;

std::string firstNonEmpty(const std::string &first, const std::string &second)
{
    return first.empty() ? second : first;
}

} // namespace

bool ZdrTcpbufferSession::BuildConnectBlock(KESH::_TCPBufferConnectParam *block, const ZdrSessionParam *param)
{
    FieldWriter fields("ZdrTcpbufferSession::BuildConnectBlock");
    block->mode = param->shareId.empty() ? 0 : 1;
    block->longtime = 1;
    block->reserved = 1;
    block->channelno = -1;

    if (param->apMode) {
        fields.set("servername", block->servername, param->apHost);
        block->port = param->apPort;
        fields.set("key", block->key, param->apKey.substr(0, apKeyLength));
        deriveApKeys(*param);
    } else {
        // The stream buffer splits this at "http": a relay to try first, then the URL of the lookup.
        fields.set("servername", block->servername,
                   param->relayListUrl.empty() ? std::string() : param->serverHost + param->relayListUrl);
        block->port = param->serverPort;
        fields.set("key", block->key, deployment::text("streams.sessionKey"));
    }
    fields.set("ipv6servername", block->ipv6servername, param->serverHostV6);
    fields.set("streamname", block->streamname, relayChannel);

    const std::string clientId = param->clientId + (param->apMode ? "_lan" : "");
    fields.set("username", block->username,
               firstNonEmpty(param->account, firstNonEmpty(param->accountAlt, "testAccount")));
    fields.set("password", block->password, firstNonEmpty(param->password, "******"));
    fields.set("devicename", block->devicename, clientId);
    fields.set("deviceid", block->deviceid, clientId);
    fields.set("dstdeviceid", block->dstdeviceid, param->deviceId);
    fields.set("cloudtoken", block->cloudtoken, param->cloudToken);
    fields.set("unifiedid", block->unifiedid, param->unifiedId);
    fields.set("shareid", block->shareid, param->shareId);
    fields.set("productkey", block->productkey, param->productKey);
    fields.set("purchaseinitpath", block->purchaseinitpath, param->cloudIniPath);
    fields.set("certificatepath", block->certificatepath, param->certificatePath);
    return fields.isComplete();
}

// The derivation yields nothing, so the key and IV fields of the stream buffer's records stay empty.
void ZdrTcpbufferSession::deriveApKeys(const ZdrSessionParam &param)
{
    qv::ProcessDeviceEncryptInfo(param.apText3, param.deviceId, param.apText1, param.apText2, param.apText2);
    qv::ProcessDeviceEncryptInfo(param.apText3, param.deviceId, param.apText1, param.apText2, param.apText1);
    PlayerLog::warn("ZdrTcpbufferSession::deriveApKeys",
                    "the access-point link of device {} is encrypted with an all-zero key", param.deviceId);
}
