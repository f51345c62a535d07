/*
 * Gathers from a camera's record what is needed to play its footage, and changes the parts of the
 * record that clients control. The constructor reads the state once, and video and audio later
 * pick clips from the copied members alone. The setters write into the record itself, so a
 * CameraMedia made earlier keeps its old values.
 */
#include "CameraMedia.h"

#include "Cameras.h"

#include <filesystem>

namespace testbed {

namespace {

constexpr char qualityAttribute[] = "1042";

footage::Quality highQualityOf(const Json &camera)
{
    const std::string clip = camera.value("clip", "");
    if (clip == "4K25")
        return footage::Quality::UltraHd;
    return clip == "1080p25" ? footage::Quality::FullHd : footage::Quality::High;
}
constexpr std::int64_t timeKeptOnCard = 3LL * 24 * 60 * 60 * 1000;

} // namespace

CameraMedia::CameraMedia(State &state, const Json &camera)
{
    const std::int64_t id = camera.at("id");
    const Json &labels = camera.at("labels");
    deviceId = camera.at("deviceId");
    scene = footage::sceneFor(labels.empty() ? 0 : labels[0].get<int>(), id);
    codec = camera.value("codec", "h264") == "h265" ? footage::VideoCodec::H265 : footage::VideoCodec::H264;
    // attributesOf merges in the organisation's defaults, so these count for a camera without a
    // quality of its own.
    const Json quality = attributesOf(state, camera)[qualityAttribute];
    const bool isHigh =
        quality.is_object() && (quality.value("value", Json()) == 1 || quality.value("value", Json()) == 2);
    liveQuality = isHigh ? highQualityOf(camera) : footage::Quality::Standard;
    clockSpeed = camera.value("clockSpeed", 1.0);
    audioCodec = camera.value("audio", "aac");
    if (camera.contains("video"))
        videoFile = std::filesystem::path(state.folder) / camera["video"].get<std::string>();
    // Cameras with neighbouring ids are 733 apart in the loop, until the remainder wraps.
    phase = id * 733 % footage::loopDuration;
    present = timeOf(camera);
    // The card reaches back three days, or to its last formatting if that is later.
    cardStart = std::max(present - timeKeptOnCard, camera.value("cardFormattedAt", std::int64_t{0}));
    cardPageSize = camera.value("cardPageSize", 1000);
}

const footage::Clip &CameraMedia::video(footage::Quality quality) const
{
    if (!videoFile.empty()) {
        // A file that cannot be read costs only a message; the camera's scene takes its place.
        if (const footage::Clip *clip = footage::videoFromFile(videoFile, quality, codec))
            return *clip;
        std::fprintf(stderr, "Camera %s shows its scene: %s cannot be read.\n", deviceId.c_str(), videoFile.c_str());
    }
    return footage::video(scene, quality, codec);
}

const footage::Clip *CameraMedia::audio() const
{
    if (audioCodec == "none")
        return nullptr;
    return &footage::audio(audioCodec == "g711" ? footage::AudioCodec::G711A : footage::AudioCodec::Aac);
}

void setQuality(Json &camera, int quality)
{
    // Attribute and setting are written together because clients may read either. The attribute's
    // former content is replaced as a whole.
    camera["attributes"][qualityAttribute] = {{"value", quality}};
    camera["settings"]["HDVideo"] = quality == 1 || quality == 2 ? "On" : "Off";
}

void setAttribute(Json &camera, int id, const Json &value)
{
    camera["attributes"][std::to_string(id)] = value;
    // The two attributes carry the quality under different names, "value" and "status". If it is
    // missing, 0 switches to standard.
    if (id == 1042 || id == 2016)
        setQuality(camera, value.value(id == 1042 ? "value" : "status", 0));
}

void formatMemoryCard(Json &camera)
{
    // Uses the camera's own clock, as cardStart is compared with that.
    camera["cardFormattedAt"] = timeOf(camera);
}

} // namespace testbed
