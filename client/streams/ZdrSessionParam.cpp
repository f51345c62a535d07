/*
 * Assembles connection parameters from the device record, the shared player environment and paths
 * of the program. forDevice() lays them down in layers: access-point members, then client members,
 * then the device's own values and a known relay. forWebSocket() needs only the client layer plus
 * the id and token of the virtual user.
 */
#include "streams/ZdrSessionParam.h"

#include "cloudapi/facade/TokenStore.h"
#include "cloudapi/files/Machine.h"
#include "records/Qv_DEVICE_INFO.h"
#include "streams/KnownRelays.h"
#include "streams/PlayerModuleConfig.h"

#include <Brannock/QvHostConfig.h>

namespace {

constexpr int defaultRelayPort = 50921;

std::string relayListUrl()
{
    std::string url = std::string(qv::GetHostUrl(qv::HOST_RELAY_LIST)) + "pavro/service/device/getRelayIPList";
    // Outside staging the marker is cut from the host, so "a.stg.b" becomes "a.b".
    if (!qv::IsStgUrl())
        qv::StringReplaceAll(url, ".stg.", ".");
    return url;
}

// Overwrites serverPort and clientId, so it must run before a caller adjusts either.
void addClient(ZdrSessionParam &param, const QvPlayerEnv &env)
{
    param.productKey = qv::GetDecryptedProductKey();
    param.userName = env.virtualUserName;
    param.password = env.virtualPassword;
    param.account = env.account;
    param.serverPort = defaultRelayPort;
    param.relayListUrl = relayListUrl();
    param.certificatePath = qv::GetCertificatePath();
    param.cloudIniPath = qv::GetCloudIniPath();
    param.clientId = qv::GetMacAddress();
}

} // namespace

ZdrSessionParam ZdrSessionParam::forDevice(const Qv_DEVICE_INFO &device)
{
    ZdrSessionParam param = forAccessPoint(device);
    addClient(param, qv::GetPlayerModuleConfig().env.get());
    // Keeps sessions of one device apart: client id "M" with tag "2" becomes "M_2".
    if (device.sessionTag[0] != '\0')
        param.clientId += std::string("_") + device.sessionTag;
    param.cloudToken = device.detail.token;
    param.shareId = device.detail.shareId;
    param.apMode = device.apMode;
    param.sdPlaybackPolicy = device.detail.sdPlaybackPolicy;
    param.livePolicy = device.detail.livePolicy;
    param.hasSdPlaybackPolicy = device.abilities.hasSdPlaybackPolicy;
    // Without a known relay, or in access-point mode, the host stays empty and the port keeps its
    // default.
    if (const knownrelays::Address relay = knownrelays::find(device.deviceId); !relay.host.empty() && !param.apMode) {
        param.serverHost = relay.host;
        param.serverHostV6 = relay.hostV6;
        param.serverPort = relay.port;
    }
    return param;
}

ZdrSessionParam ZdrSessionParam::forWebSocket()
{
    const QvPlayerEnv env = qv::GetPlayerModuleConfig().env.get();
    ZdrSessionParam param;
    addClient(param, env);
    param.unifiedId = env.virtualUserId;
    param.cloudToken = env.virtualToken;
    return param;
}

ZdrSessionParam ZdrSessionParam::forAccessPoint(const Qv_DEVICE_INFO &device)
{
    ZdrSessionParam param;
    param.deviceId = device.deviceId;
    param.apText1 = device.lan.ivSalt;
    param.apText2 = device.lan.keySalt;
    param.apKey = device.lan.key;
    param.apText3 = device.lan.secret;
    param.apHost = device.lan.address;
    param.apPort = device.lan.port;
    return param;
}

std::string &qv::StringReplaceAll(std::string &text, const std::string &pattern, const std::string &replacement)
{
    if (pattern.empty())
        return text;
    // Replacing "a" by "aa" would never end if the new text were searched again, so the search
    // continues behind it. Otherwise it restarts at the beginning: "aa" to "a" turns "aaaa" into
    // "aaa", "aa" and finally "a".
    const bool isSinglePass = replacement.find(pattern) != std::string::npos;
    for (std::size_t at = text.find(pattern); at != std::string::npos;) {
        text.replace(at, pattern.size(), replacement);
        at = text.find(pattern, isSinglePass ? at + replacement.size() : 0);
    }
    return text;
}
