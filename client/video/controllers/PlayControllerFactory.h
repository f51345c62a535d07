#pragma once

#include "video/controllers/AbstractPlaybackController.h"
#include "video/controllers/AbstractPreviewController.h"

#include <memory>

// Makes the controllers of the real players. Called on the windows' worker threads. A window that gets no controller
// reports a failed play.
class PlayControllerFactory
{
public:
    virtual ~PlayControllerFactory() = default;

    virtual std::unique_ptr<AbstractPreviewController> createPreviewController(PlayerFamily family);
    virtual std::unique_ptr<AbstractPlaybackController> createPlaybackController(PlayerFamily family);
};
