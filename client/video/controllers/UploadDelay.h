#pragma once

#include "video/controllers/PlayEnvironment.h"

// Between the clocks of a camera and of this computer.
constexpr std::chrono::minutes clockTolerance(5);

// How long the cloud may lack a recording, from the time that the camera gives it to this computer's present.
inline std::chrono::milliseconds longestUploadDelay()
{
    return playEnvironment().uploadLimit + clockTolerance;
}
