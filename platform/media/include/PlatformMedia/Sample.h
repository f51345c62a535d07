#pragma once

#include <PlatformMedia/Export.h>

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

// Compressed audio and video as the demuxers hand it out. Times are milliseconds.
namespace media {

using Bytes = std::vector<uint8_t>;

// Four characters, the first one in the most significant byte.
enum Codec : uint32_t {
    NoCodec = 0x6E6F6E65, // "none"
    H264 = 0x32363420,    // "264 "
    Hevc = 0x68657663,    // "hevc"
    Aac = 0x61616320,     // "aac "
    G711A = 0x37313161,   // "711a"
    G711U = 0x37313175,   // "711u"
    G726 = 0x37323620,    // "726 "
    Opus = 0x6F707573,    // "opus"
    Pcm = 0x70636D20      // "pcm ", 16 bits, little-endian
};

struct Format
{
    uint32_t codec = NoCodec;
    Bytes config; // video: the parameter sets in Annex B; audio: an AudioSpecificConfig, whatever the codec
    int width = 0;
    int height = 0;
    int rotation = 0;
    int sampleRate = 0;
    int channels = 0;

    bool operator==(const Format &other) const { return codec == other.codec && config == other.config; }
    bool operator!=(const Format &other) const { return !(*this == other); }
};

struct Sample
{
    enum Kind { Video, Audio, Detection };

    Kind kind = Video;
    bool isKey = false;
    int64_t time = 0; // from the first key frame on
    int64_t duration = 0;
    int64_t utc = 0; // since 1970; 0 when not known
    std::shared_ptr<const Bytes> data;
    std::shared_ptr<const Format> format; // null for a detection
    int64_t gap = 0;                      // how much of the recording is missing before it; `time` leaves that out
    int64_t closedGap = 0;                // the same, after what a relay server had kept for a new connection
    bool isRepeated = false;              // a key frame that is shown on during a static period

    int64_t end() const { return time + duration; }
};

// The format that the beginning of an MPEG-4 AudioSpecificConfig describes; for HE-AAC that of its core, which is what
// files and decoders need. Nothing for reserved values.
PLATFORMMEDIA_API std::optional<Format> parseAudioConfig(uint32_t codec, const Bytes &config);

// A format with a matching AudioSpecificConfig.
PLATFORMMEDIA_API Format makeAudioFormat(uint32_t codec, int sampleRate, int channels);

// The ADTS header of an AAC frame, for a receiver without the format's AudioSpecificConfig.
PLATFORMMEDIA_API Bytes makeAdtsHeader(const Format &format, size_t frameSize);

} // namespace media
