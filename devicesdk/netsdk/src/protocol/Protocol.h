#pragma once

#include <cstdint>
#include <cstring>
#include <optional>
#include <string>
#include <string_view>

// The messages that cameras of this family exchange with us: a header and a body, all numbers little-endian. Direct
// TCP, the relay and the peer-to-peer session share the header and these codes; bodies differ where it says so.
namespace netsdk {

static_assert(__BYTE_ORDER__ == __ORDER_LITTLE_ENDIAN__, "The structures below are sent as they are");

constexpr std::string_view commandMagic = "MO_O";
constexpr std::string_view mediaMagic = "MO_V";

enum CommandCode : std::int16_t {
    Login_Req = 0,
    Login_Resp = 1,
    Verify_Req = 2,
    Verify_Resp = 3,
    Video_Start_Req = 4,
    Video_Start_Resp = 5,
    Video_Stop_Req = 6,
    Audio_Start_Req = 8,
    Audio_Start_Resp = 9,
    Audio_Stop_Req = 10,
    Talk_Start_Req = 11,
    Talk_Start_Resp = 12,
    Talk_Stop_Req = 13,
    Decoder_Control_Req = 14, // moves the camera
    Keep_Alive = 255
};

enum MediaCode : std::int16_t {
    Video_Login_Req = 0, // the first message on a direct session's media connection
    Video_Data = 1,
    Audio_Data = 2,
    Talk_Data = 3
};

#pragma pack(push, 1)

struct MessageHeader
{
    char magic[4];
    std::int16_t code;
    std::uint8_t flag; // these two only mean something to the peer-to-peer session
    std::uint8_t reserved[8];
    std::int32_t bodyLength; // 0 or less: there is none
    std::int32_t extra;
};
static_assert(sizeof(MessageHeader) == 23);

// The start of every response. Only video, audio and talk have a channel.
struct StartResponse
{
    std::int16_t result; // 0 is success
    std::int32_t channel;
};

// Strings are padded with zeros; one of 13 characters is not null-terminated.
struct VerifyRequest
{
    char userName[13];
    char password[13];
};

// In front of the sound on a direct session's media connection. What the device fills in is of no use here.
struct DirectAudioHeader
{
    std::uint32_t time; // seconds since 1970
    std::uint32_t sequenceNumber;
    std::uint32_t sameTime;
    std::uint8_t format; // 0
    std::uint32_t length;
};
static_assert(sizeof(DirectAudioHeader) == 17);

struct RelayLoginRequest
{
    char deviceId[32];
    char stream[36];
    char credentials[32]; // MD5 in lower-case hexadecimal digits
};

struct RelayVideoStartRequest
{
    char stream[32];
    std::uint8_t reserved;
};

struct RelayTalkStartRequest
{
    char stream[32];
    std::uint32_t channels;
    std::uint32_t sampleRate;
    std::uint32_t bitsPerSample;
    std::uint32_t reserved;
};

// In front of every picture and sound that passes through a relay.
struct RelayMediaHeader
{
    char reserved[32];
    std::uint64_t timeStamp;
    std::uint32_t frameType; // see isKeyFrame()
    std::uint32_t time;      // only in what we send: seconds since 1970
    std::uint32_t length;    // only in what we send
};
static_assert(sizeof(RelayMediaHeader) == 52);

#pragma pack(pop)

constexpr bool isKeyFrame(std::uint32_t frameType)
{
    return frameType != 3;
}

// The codes of Decoder_Control_Req for presets, on direct and relayed sessions.
constexpr std::uint8_t presetCode(int preset, int mode)
{
    return std::uint8_t(preset + (mode == 0 ? 50 : 150));
}

// Copies what fits and fills the rest with zeros.
template <std::size_t size>
void setField(char (&field)[size], std::string_view text)
{
    std::memset(field, 0, size);
    text.copy(field, size);
}

// The bytes of a structure above, or of a number.
template <typename T>
std::string_view bytesOf(const T &value)
{
    return {reinterpret_cast<const char *>(&value), sizeof value};
}

// The structure at the start of `bytes`, or nothing when there are too few.
template <typename T>
std::optional<T> readAs(std::string_view bytes)
{
    T value;
    if (bytes.size() < sizeof value)
        return std::nullopt;
    std::memcpy(&value, bytes.data(), sizeof value);
    return value;
}

// A whole message, ready to be sent.
std::string makeMessage(std::string_view magic, std::int16_t code, std::string_view body = {}, std::uint8_t flag = 0,
                        std::int32_t extra = 0);

} // namespace netsdk
