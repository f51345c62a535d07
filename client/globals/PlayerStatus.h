#pragma once

#include <cstdint>
#include <optional>
#include <set>
#include <utility>

// With these messages the player of the first device family says that a stream can't be played.
inline const std::set<std::int32_t> g_playFailureCodes{28676, 28681, 60012, 60018};

// How a controller handles such a message: it reports a failed play with this value, and may have to stop playing.
struct PlayFailure
{
    std::int32_t value;
    bool needsStop;
};

// Nothing for other messages.
inline std::optional<PlayFailure> playFailure(std::int32_t code)
{
    if (!g_playFailureCodes.count(code))
        return std::nullopt;
    return PlayFailure{code + 0x7E000000, code == 28676 || code == 28681};
}

// Hands a status report of that player, with the code that came with it, to the member of the controller that handles
// it. Other reports are ignored. The controllers of live view and of playback have the same members for this.
template <typename Controller>
void routePlayerStatus(Controller &controller, std::int32_t status, std::int32_t code)
{
    using Handler = void (Controller::*)(std::int32_t status, std::int32_t code);
    static constexpr std::pair<std::int32_t, Handler> handlers[] = {
        {0, &Controller::handlePlayerStatusNullCallBack},   {1, &Controller::handlePlayerStatusPlayCallBack},
        {2, &Controller::handlePlayerStatusPauseCallBack},  {3, &Controller::handlePlayerStatusStopCallBack},
        {4, &Controller::handlePlayerStatusReadyCallBack},  {5, &Controller::handlePlayerStatusVideoSizeChange},
        {6, &Controller::handlePlayerStatusRenderingStart}, {7, &Controller::handlePlayerStatusMessage},
        {11, &Controller::handlePlayerStatusAutoCurise},    {12, &Controller::handlePlayerStatusFeCurrentStatus},
        {13, &Controller::handlePlayerStatusEdgeReached},   {14, &Controller::handlePlayerStatusPlaybackComplete},
        {15, &Controller::handlePlayerStatusEdge},          {17, &Controller::handlePlayerStatusConnecting},
        {18, &Controller::handlePlayerStatusBuffering},     {20, &Controller::handlePlayerStatusStoping},
    };
    for (const auto &[handled, handler] : handlers) {
        if (handled == status)
            (controller.*handler)(status, code);
    }
}
