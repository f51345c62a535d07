/*
 * Chooses the controller class by player family: Own gets the Qv controllers and any other value
 * gets the Jx ones, each made anew and owned by the caller, so nothing is kept here between calls.
 */
#include "PlayControllerFactory.h"

#include "video/controllers/JxPlaybackController.h"
#include "video/controllers/JxPreviewController.h"
#include "video/controllers/QvPlaybackController.h"
#include "video/controllers/QvPreviewController.h"

std::unique_ptr<AbstractPreviewController> PlayControllerFactory::createPreviewController(PlayerFamily family)
{
    if (family == PlayerFamily::Own)
        return std::make_unique<QvPreviewController>();
    return std::make_unique<JxPreviewController>();
}

std::unique_ptr<AbstractPlaybackController> PlayControllerFactory::createPlaybackController(PlayerFamily family)
{
    if (family == PlayerFamily::Own)
        return std::make_unique<QvPlaybackController>();
    return std::make_unique<JxPlaybackController>();
}
