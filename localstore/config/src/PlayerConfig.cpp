#include <Brannock/PlayerConfig.h>

#include "JsonMember.h"

#include <PlatformOs/Folders.h>

namespace qv {

namespace {

struct PlayerConfig
{
    std::int32_t decodeMode = PLAYER_DECODE_DEFAULT;
    std::int32_t streamMode = TCPBUFFER_STREAM_STEADY;
    std::uint32_t retryTimes = 2;
    std::uint32_t playTimeout = 10;
    std::uint32_t maxWindowsInHighDefinition = 2;
    std::uint32_t isSwitchingDefinition = 1;
};

// Settings after an error keep their defaults.
PlayerConfig readFile()
{
    using config::readMember;
    PlayerConfig player;
    std::string content;
    os::readFile(os::settingsFile("player_config.json"), content);
    const nlohmann::json file = nlohmann::json::parse(content, nullptr, false);
    static_cast<void>(file.is_object() && readMember(file, "DecodeMode", player.decodeMode) &&
                      readMember(file, "StreamMode", player.streamMode) &&
                      readMember(file, "P2PToRelayRetryTime", player.retryTimes) &&
                      readMember(file, "PlayerPlayTimeout", player.playTimeout) &&
                      readMember(file, "SplitNumSwitchHDSD", player.maxWindowsInHighDefinition) &&
                      readMember(file, "AutoHDSD", player.isSwitchingDefinition));
    return player;
}

const PlayerConfig &player()
{
    static const PlayerConfig fromFile = readFile();
    return fromFile;
}

} // namespace

_PLAYER_DECODE_MODE GetDecodeMode()
{
    return static_cast<_PLAYER_DECODE_MODE>(player().decodeMode);
}

_TCPBUFFER_STREAM_MODE GetStreamMode()
{
    return static_cast<_TCPBUFFER_STREAM_MODE>(player().streamMode);
}

std::uint32_t PlayerRetryTime()
{
    return player().retryTimes;
}

std::uint32_t PlayerPlayTimeout()
{
    return player().playTimeout;
}

std::uint32_t GetSplitModeToHDSD()
{
    return player().maxWindowsInHighDefinition;
}

std::uint16_t CheckAutoHDSD()
{
    return static_cast<std::uint16_t>(player().isSwitchingDefinition);
}

} // namespace qv
