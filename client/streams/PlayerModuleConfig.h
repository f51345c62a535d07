#pragma once

#include "core/QvPlayerEnv.h"
#include "records/SharedValue.h"

#include <atomic>
#include <cstdint>
#include <map>
#include <string>

// What the stream sessions and the players share for the whole process. Any thread may read and write the members.
struct QvPlayerModuleConfig
{
    std::atomic<std::int32_t> environment{0}; // 0 production, 1 staging, 2 and 3 the same overseas
    SharedValue<QvPlayerEnv> env;
    std::atomic<std::int32_t> playerLogLevel{0};
    std::atomic<std::int32_t> tcpBufferLogLevel{0};
    std::atomic<std::int32_t> reservedLevel{0};

    // For the downloader of cloud recordings. Empty until qv::InitializePlayerEnv.
    SharedValue<std::string> serviceAccessKey;
    SharedValue<std::string> serviceSigningSecret;
    SharedValue<std::string> certificateFile;
};

// The microphone format of a device's talk channel mode. Codecs are four-character codes.
inline const std::map<int, std::uint32_t> talkAudioCodecs{
    {0, 0x61616320}, // "aac "
    {1, 0x37323620}, // "726 "
    {2, 0x37313161}, // "711a"
    {3, 0x37313175}, // "711u"
};
inline const std::map<int, int> talkSampleRates{{0, 48000}, {1, 16000}, {2, 8000}, {3, 8000}};

// The link policy of memory-card playback for a device that announces a policy but brings none.
inline constexpr char defaultP2pOption[] =
    R"({"version":"1.0","option":{"preP2PEnable":false,"candidates":[{"type":"relay","timeout":5000}]}})";

// The states in relayed device notifications.
inline const std::map<std::string, int> deviceStateNames{{"delete", 0}, {"insert", 1}, {"online", 4}, {"offline", 5}};

namespace qv {

QvPlayerModuleConfig &GetPlayerModuleConfig();

std::string GetProgramFolder();
std::string GetCertificatePath();
std::string GetCloudIniPath();

// Meant to derive the key and IV of an access-point link. No derivation is known: it yields nothing and returns 1.
int ProcessDeviceEncryptInfo(std::string secret, std::string deviceId, std::string first, std::string second,
                             std::string salt);

} // namespace qv
