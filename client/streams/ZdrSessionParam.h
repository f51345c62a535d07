#pragma once

#include <string>

struct Qv_DEVICE_INFO;

// The connection parameters of a device stream or of the websocket stream.
struct ZdrSessionParam
{
    static ZdrSessionParam forDevice(const Qv_DEVICE_INFO &device);
    static ZdrSessionParam forWebSocket();
    // Only the device id and the access-point members.
    static ZdrSessionParam forAccessPoint(const Qv_DEVICE_INFO &device);

    std::string deviceId;
    std::string productKey;
    std::string userName;
    std::string password;
    std::string unifiedId;
    std::string cloudToken;
    std::string serverHost; // a relay server to try before the lookup, if one is known
    std::string serverHostV6;
    int serverPort = 0;
    std::string relayListUrl;
    std::string certificatePath;
    std::string cloudIniPath;
    std::string clientId;
    std::string reserved1;
    std::string account;
    std::string accountAlt;
    std::string shareId;
    bool apMode = false;
    std::string apText1; // salt of the IV
    std::string apText2; // salt of the key
    std::string apKey;
    std::string apHost;
    int apPort = 0;
    std::string apText3; // secret for both
    std::string reserved2;
    std::string sdPlaybackPolicy; // JSON
    std::string livePolicy;       // JSON
    bool hasSdPlaybackPolicy = false;
};

namespace qv {

// Also replaces occurrences that a replacement creates, unless the replacement contains the pattern. An empty pattern
// changes nothing.
std::string &StringReplaceAll(std::string &text, const std::string &pattern, const std::string &replacement);

} // namespace qv
