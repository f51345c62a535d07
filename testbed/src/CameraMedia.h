#pragma once

#include "Call.h"

#include <Footage/Footage.h>

// What a camera sees and hears. In organisation.json a camera may have the members "codec" ("h264", "h265"), "audio"
// ("aac", "g711", "none"), "video" (a file to show in place of its scene), "clip" ("1080p25", "4K25": what it sends in
// high quality) and "clockSpeed" (1.01 for a clock that gains 1%).
namespace testbed {

// A copy of what the organisation says, so it stays usable without the service's lock.
struct CameraMedia
{
    CameraMedia(State &state, const Json &camera);

    // The first call for a file, or for H.265, may have to encode it.
    const footage::Clip &video(footage::Quality quality) const;
    // Null for a camera without sound.
    const footage::Clip *audio() const;

    std::string deviceId;
    footage::Scene scene;
    footage::VideoCodec codec;
    footage::Quality liveQuality;
    double clockSpeed;
    std::string audioCodec;
    std::string videoFile;
    // Added to the time of day to get the place in the loop, so that cameras are not in step with each other.
    std::int64_t phase;
    // What the camera's clock said when this was made.
    std::int64_t present;
    // When the oldest recording on the memory card starts, by the same clock.
    std::int64_t cardStart;
    // How many recordings the camera lists at a time, at most.
    std::int64_t cardPageSize;
};

// Clients switch the quality through an attribute, a setting or a message; all three end here. 0 is standard, 1 high.
void setQuality(Json &camera, int quality);

// Stores a numbered attribute. Two of them switch the quality.
void setAttribute(Json &camera, int id, const Json &value);

void formatMemoryCard(Json &camera);

} // namespace testbed
