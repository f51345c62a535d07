#include "PlayControllerFactory.h"

#include "video/controllers/QvPlaybackController.h"
#include "video/controllers/QvPreviewController.h"

std::unique_ptr<AbstractPreviewController> PlayControllerFactory::createPreviewController(PlayerFamily family)
{
    if (family == PlayerFamily::Own)
        return std::make_unique<QvPreviewController>();
    return nullptr; // PLACEHOLDER: JxPreviewController, once its player exists.
}

std::unique_ptr<AbstractPlaybackController> PlayControllerFactory::createPlaybackController(PlayerFamily family)
{
    if (family == PlayerFamily::Own)
        return std::make_unique<QvPlaybackController>();
    return nullptr; // PLACEHOLDER: JxPlaybackController, once its player exists.
}
