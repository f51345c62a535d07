#pragma once

#include <cstdint>
#include <map>
#include <set>

// With these messages the player of the first device family says that a stream can't be played.
inline const std::set<std::int32_t> g_playFailureCodes{28676, 28681, 60012, 60018};

// Hands a status report of that player, with the code that came with it, to the member of the controller that handles
// it. Other reports are ignored. The controllers of live view and of playback have the same members for this.
template <typename Controller>
void routePlayerStatus(Controller &controller, std::int32_t status, std::int32_t code)
{
    using Handler = void (Controller::*)(std::int32_t status, std::int32_t code);
    static const std::map<std::int32_t, Handler> handlers{
        {0, &Controller::handlePlayerStatusNullCallBack},   {1, &Controller::handlePlayerStatusPlayCallBack},
        {2, &Controller::handlePlayerStatusPauseCallBack},  {3, &Controller::handlePlayerStatusStopCallBack},
        {4, &Controller::handlePlayerStatusReadyCallBack},  {5, &Controller::handlePlayerStatusVideoSizeChange},
        {6, &Controller::handlePlayerStatusRenderingStart}, {7, &Controller::handlePlayerStatusMessage},
        {11, &Controller::handlePlayerStatusAutoCurise},    {12, &Controller::handlePlayerStatusFeCurrentStatus},
        {13, &Controller::handlePlayerStatusEdgeReached},   {14, &Controller::handlePlayerStatusPlaybackComplete},
        {15, &Controller::handlePlayerStatusEdge},          {17, &Controller::handlePlayerStatusConnecting},
        {18, &Controller::handlePlayerStatusBuffering},     {20, &Controller::handlePlayerStatusStoping},
    };
    const auto found = handlers.find(status);
    if (found != handlers.end())
        (controller.*found->second)(status, code);
}
