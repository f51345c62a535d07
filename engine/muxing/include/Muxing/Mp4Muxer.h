#pragma once

#include <PlatformMedia/Sample.h>

#include <functional>
#include <string>

// The MP4 muxer that Jorvale and Gildry offer, each under names and codes of its own.
namespace muxing {

// Each library adds these to its own base number.
enum Failure { NoFailure = 0, SetupFailed = 1, InvalidPacket = 4, WriteFailed = 5, FilterFailed = 6, NoFont = 7 };

enum PacketType : uint8_t { AudioFrame = 1, VideoFrame = 2, AudioConfig = 3, VideoConfig = 4 };

struct Packet
{
    PacketType type = VideoFrame;
    bool isKey = false;
    uint64_t time = 0; // ms
    media::Bytes data;
};

struct WaterMark
{
    int64_t startTime = 0; // of position 0, in ms since 1970
    std::string fontPath;
};

// Changes decoded audio before it is encoded. It may hold samples back until its next call.
using SampleFilter = std::function<void(std::vector<int16_t> &samples)>;

struct Settings
{
    uint32_t videoCodec = media::H264;
    uint32_t audioCodec = media::Aac;
    std::optional<WaterMark> waterMark;

    // The time between the first two key frames counts as the length of a GOP from `shortestGop` on; shorter ones are
    // added up. One above `longestGop` is a camera that has set its clock, and counts as a second.
    uint64_t shortestGop = 1000;
    uint64_t longestGop = 60000;

    std::function<SampleFilter(int sampleRate)> makeSampleFilter; // optional; may return null
};

// The time in ms since 1970, later at each call: muxers that begin within the same millisecond must not write to the
// same file.
int64_t uniqueTime();

// Writes compressed frames to an MP4 file, on a thread of its own. Any thread may call it.
class Mp4Muxer
{
public:
    // `onError` is called on the thread that finds the error, `onProgress` on the muxing thread with the media time
    // written so far. Neither may call start or stop.
    Mp4Muxer(Settings settings, std::function<void(Failure)> onError, std::function<void(uint64_t)> onProgress);
    ~Mp4Muxer();

    // False when it runs already. `hasFragments` lets the file be played even if it is never finished. `keepsGaps`
    // leaves sections without video in the file, as a picture that stands still.
    bool start(const std::string &file, bool hasFragments = false, bool keepsGaps = false);

    struct Result
    {
        Failure failure = SetupFailed; // without a file: why the last attempt to begin one failed
        bool hasFile = false;
    };
    // Writes what is queued and closes the file. Nothing when it does not run.
    std::optional<Result> stop();

    // Copies the data. Blocks while 300 packets wait for a file that can take them. Configurations may come before
    // the start, frames are ignored then.
    Failure send(PacketType type, uint64_t time, bool isKey, const uint8_t *data, size_t size);

private:
    class Impl;
    std::unique_ptr<Impl> m_impl;
};

} // namespace muxing
