#pragma once

#include <Ardley/IOssory.h>
#include <Drosk/Export.h>

extern "C" {
DROSK_API int CreateMediaPlayerInstance(vosk::IOssory **player);
// The player is destroyed unless somebody holds a copy of its getSharedSelf().
DROSK_API int ReleaseMediaPlayerInstance(vosk::IOssory *player);
}
