#pragma once

#include <PlatformMedia/Sample.h>

#include <string>

// The packets that cameras send, stream buffers hand out and raw files consist of: a header and a payload.
namespace media {

struct PLATFORMMEDIA_API RawHeader
{
    static constexpr size_t byteCount = 16;
    static constexpr uint32_t maxPayloadSize = 0xFF000;

    enum Type : uint8_t {
        AudioFrame = 1,
        VideoFrame = 2,
        AudioConfig = 3, // the video and the audio codec code, then an AudioSpecificConfig
        VideoConfig = 4, // the two codes, possibly followed by the parameter sets
        SegmentStart = 5,
        Utc = 6, // from a stream buffer; in a raw file this type describes a GOP
        Detection = 13,
        UntimedDetection = 17,
        PlaybackStart = 200,
        PlaybackEnd = 201
    };
    enum Kind : uint8_t { KeyFrame = 1, StaticFrame = 3 };

    uint8_t type = 0;
    uint8_t kind = 0;
    uint16_t duration = 0;
    uint32_t size = 0;
    uint32_t time = 0;
    uint32_t sequence = 0;

    static RawHeader parse(const uint8_t *bytes);

    // The time of a Utc packet takes the place of two fields.
    int64_t utc() const { return int64_t(uint64_t(sequence) << 32 | time); }
};

struct RawPacket
{
    RawHeader header;
    Bytes payload;
    bool followsDamage = false;
};

// Cuts bytes that arrive in pieces of any size into packets. After a damaged header it skips to the next key frame.
class PLATFORMMEDIA_API RawPacketParser
{
public:
    void append(const uint8_t *data, size_t size);
    std::optional<RawPacket> next();

private:
    Bytes m_pending;
    size_t m_position = 0;
    bool m_isSearching = false;
};

PLATFORMMEDIA_API uint32_t readLittleEndian32(const uint8_t *bytes);

// Whether a raw file can begin with these bytes, of which there must be a whole header. Gateways that want somebody to
// sign in respond to any request with a web page.
PLATFORMMEDIA_API bool beginsRawFile(const std::string &bytes);

} // namespace media
