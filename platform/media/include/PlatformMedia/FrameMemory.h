#pragma once

#include <PlatformMedia/Export.h>

struct AVCodecContext;

namespace media {

// Lets a video decoder put its frames into memory that all decoders of the process share. On a wall of many videos this
// needs less memory than a pool for each, and what one of them reuses is often still in the processor's cache.
PLATFORMMEDIA_API void shareFrameMemory(AVCodecContext &decoder);

} // namespace media
