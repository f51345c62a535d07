/*
 * Makes the video types known to Qt by name, so that queued signals can copy them as arguments.
 */
#include "VideoTypes.h"

void registerVideoTypes()
{
    // An alias is no type of its own, so its name needs registering to be found in a signature.
    qRegisterMetaType<QvStatus>("QvStatus");
    qRegisterMetaType<QvBoolean>("QvBoolean");
    qRegisterMetaType<VIDEO_MODE>("VIDEO_MODE");
    qRegisterMetaType<VIDEO_QUALITY>("VIDEO_QUALITY");
    qRegisterMetaType<VIDEO_SPEED>("VIDEO_SPEED");
    qRegisterMetaType<VIEW_TIMELINE_TYPE_E>("VIEW_TIMELINE_TYPE_E");
    qRegisterMetaType<PLAY_STATUS_E>("PLAY_STATUS_E");
    qRegisterMetaType<POLL_TIME_E>("POLL_TIME_E");
    qRegisterMetaType<PTZ_DIRECTION>("PTZ_DIRECTION");
    qRegisterMetaType<SPECIFIC_REGION>("SPECIFIC_REGION");
    qRegisterMetaType<std::vector<SPECIFIC_REGION>>("std::vector<SPECIFIC_REGION>");
}
