#pragma once

#include "video/controllers/PlayEnvironment.h"

// By how much a camera's clock may differ from this computer's.
constexpr std::chrono::minutes clockTolerance(5);

// How far back a playback from the toolbar begins. Nothing may have been recorded then, so no upload is awaited.
constexpr int lookBackSeconds = 300;

// How old a recording may be before the cloud must have it: its time by the camera's clock, now by this computer's.
inline std::chrono::milliseconds longestUploadDelay()
{
    return playEnvironment().uploadLimit + clockTolerance;
}
