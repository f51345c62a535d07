#pragma once

#include "video/controllers/PlayControllerFactory.h"
#include "video/controllers/PlayService.h"

#include <chrono>

// The players, the cloud service and the intervals that all video windows use. Tests replace them before the first
// window plays.
struct PlayEnvironment
{
    std::shared_ptr<PlayControllerFactory> controllers = std::make_shared<PlayControllerFactory>();
    std::shared_ptr<PlayService> service = std::make_shared<PlayService>();

    std::chrono::milliseconds retryDelay{10000};        // also of postponed downloads
    std::chrono::milliseconds outageRetryDelay{60000};  // when quick retries have not helped, or the camera is offline
    std::chrono::milliseconds heartbeatInterval{20000}; // VideoManager counts the time of a playback by it
    std::chrono::milliseconds positionInterval{500};
    // A camera goes on sending its memory card's recording during a pause, and the player keeps only so much of it.
    std::chrono::milliseconds longestCardPause{60000};
    std::chrono::milliseconds uploadLimit{120000}; // by then the cloud has what a camera has recorded
    std::chrono::milliseconds uploadCheckInterval{5000};
    std::chrono::milliseconds pollSwitchLimit{10000};
};

PlayEnvironment &playEnvironment();
