#pragma once

#include <Footage/Export.h>

#include <cstdint>
#include <string>
#include <vector>

// What the testbed's cameras see and hear: short loops that are encoded at build time. Any thread may call this.
namespace footage {

// The first seven are in the order of the labels of organisation.json.
enum class Scene { Entrance, Till, Shop, Kitchen, Stockroom, CarPark, Office, Yard };
constexpr int sceneCount = 8;

// 640x360 and 1280x720; with 25 frames a second and the noise of real cameras, 1920x1080 and 3840x2160.
enum class Quality { Standard, High, FullHd, UltraHd };
enum class VideoCodec { H264, H265 };
enum class AudioCodec { Aac, G711A }; // mono; 16 kHz, 8 kHz

// Of the two lower qualities. All have a key frame every two seconds.
constexpr int framesPerSecond = 15;
constexpr int framesPerGop = 30;
constexpr int framesPerLoop = 120;
constexpr uint32_t loopDuration = framesPerLoop * 1000 / framesPerSecond; // ms

struct Frame
{
    std::string data;      // video: Annex B, with the parameter sets in front of every key frame; AAC: without ADTS
    uint32_t time = 0;     // ms from the start of the clip
    uint32_t duration = 0; // ms
    bool isKey = false;    // false for audio
};

// One track. It can be repeated seamlessly, and a video clip starts with a key frame.
struct FOOTAGE_API Clip
{
    uint32_t codec = 0; // four characters, the first in the highest byte: "264 ", "hevc", "aac ", "711a"
    std::string config; // video: the parameter sets in Annex B; audio: an AudioSpecificConfig, also for G.711
    int width = 0;
    int height = 0;
    uint32_t duration = 0; // ms
    std::vector<Frame> frames;

    // The clip repeated for ever: frame number `index` and its time.
    const Frame &frameAt(uint64_t index) const { return frames[index % frames.size()]; }
    uint64_t timeOf(uint64_t index) const { return index / frames.size() * duration + frameAt(index).time; }

    // The number of the last frame, or key frame, that starts at or before `time`.
    uint64_t indexAt(uint64_t time) const;
    uint64_t keyIndexAt(uint64_t time) const;
};

// Every frame carries its number within the loop (see FrameMark.h), in the two higher qualities that of the frame that
// the lower ones show at its time. H.265 is ready for CarPark and Yard; for the other scenes the first call encodes it,
// which takes a second or two. The two higher qualities are encoded by the first call on this machine, which may take a
// minute, and kept in files.
FOOTAGE_API const Clip &video(Scene scene, Quality quality = Quality::Standard, VideoCodec codec = VideoCodec::H264);

// A quiet hum with a 100 ms beep at every key frame; as long as the video loops.
FOOTAGE_API const Clip &audio(AudioCodec codec);

// The first half minute of any video file, encoded at the first call as a camera would. Null when it cannot be read.
FOOTAGE_API const Clip *videoFromFile(const std::string &path, Quality quality = Quality::Standard,
                                      VideoCodec codec = VideoCodec::H264);

// A JPEG of the scene, 640x360.
FOOTAGE_API const std::string &still(Scene scene);

// The scene that suits a camera with this first label; outdoor cameras differ by their id.
FOOTAGE_API Scene sceneFor(int label, int64_t cameraId);

// One packet of a stream buffer or raw file: the 16-byte header and the payload.
FOOTAGE_API std::string packet(uint8_t type, uint8_t kind, uint16_t duration, uint32_t time, uint32_t sequence,
                               const std::string &payload);

// The payload of a configuration packet (type 4 with the video clip's config, type 3 with the audio clip's): the video
// and the audio codec code, then `config`. `audio` is null for a camera without sound.
FOOTAGE_API std::string configPayload(const Clip &video, const Clip *audio, const std::string &config);

// A raw file or the content of a stream buffer: both configurations, then the frames of `duration` ms in order of
// time. It begins with the key frame at or before `start` in the repeated clips, which gets the time `firstTime`.
FOOTAGE_API std::string rawStream(const Clip &video, const Clip *audio, uint32_t duration, uint64_t start = 0,
                                  uint32_t firstTime = 0);

} // namespace footage
