#include "PlayControllerFactory.h"

// PLACEHOLDER: QvPreviewController and JxPreviewController, once their players exist.
std::unique_ptr<AbstractPreviewController> PlayControllerFactory::createPreviewController(PlayerFamily)
{
    return nullptr;
}

// PLACEHOLDER: QvPlaybackController and JxPlaybackController, once their players exist.
std::unique_ptr<AbstractPlaybackController> PlayControllerFactory::createPlaybackController(PlayerFamily)
{
    return nullptr;
}
