#pragma once

#include "protocol/Protocol.h"

// What peer-to-peer sessions add to the protocol. Commands and their responses travel on channel 0, media on channels
// that the responses name.
namespace netsdk {

enum PeerCommandCode : std::int16_t {
    Record_Search_Req = 15,
    Record_Search_Resp = 16,
    Download_Start_Req = 17,
    Download_Start_Resp = 18,
    EDownloadVideoStop = 19,
    Record_State_Req = 20,
    Record_Play_Req = 21,
    Record_Seek_Req = 22,
    Record_Play_Resp = 23,
    Record_Speed_Req = 24,
    Wifi_Set_Req = 31,
    Alarm_Status_Req = 32,
    Wifi_List_Req = 33,
    Wifi_List_Resp = 34,
    Password_Modify_Req = 35,
    Password_Modify_Resp = 36,
    Camera_Reset_Req = 45,
    Record_Stop_Req = 50,
    Record_Stop_Resp = 51,
    Video_Timestamp_Req = 52,
    Record_Status_Req = 53,
    Record_Status_Resp = 54,
    Osd_Set_Req = 57,
    Alarm_Email_Req = 58,
    Alarm_Email_Resp = 59,
    Alarm_Sensitivity_Req = 60,
    Record_Pause_Req = 70,
    // Logins with credential blocks, and media with keys.
    Verify_Req_V2 = 80,
    Login_Resp_Ex = 81,
    Enc_Login_Req = 85,
    Enc_Resp = 86,
    Enc_Video_Start_Req = 87,
    Enc_Video_Start_Resp = 88,
    Enc_Audio_Start_Req = 89,
    Enc_Audio_Start_Resp = 90,
    Enc_Talk_Start_Req = 91,
    Enc_Talk_Start_Resp = 92,
    Enc_Record_Play_Req = 93,
    Enc_Record_Play_Resp = 94
};

enum PeerMediaCode : std::int16_t { Enc_Video_Data = 10, Enc_Audio_Data = 11, Enc_Talk_Data = 12 };

#pragma pack(push, 1)

struct PeerLoginResponse
{
    std::int16_t result;
    char reserved[21];
    char version[4]; // "001", or else: byte 1 is the frame rate of the main stream, byte 3 that of the sub-stream
};
static_assert(sizeof(PeerLoginResponse) == 27);

struct CredentialsRequest
{
    char block1[32];
    std::int32_t length1;
    char block2[32];
    std::int32_t length2;
};

struct CredentialsResponse
{
    std::int16_t number;
    std::int16_t result;
};

// For video, the last byte of the key block is the stream.
struct EncryptedStartRequest
{
    std::int32_t mode;
    char keyBlock[34];
};

struct EncryptedPlayRequest
{
    std::int32_t mode;
    char keyBlock[33];
    char path[128];
};

struct EncryptedPlayResponse
{
    std::int16_t reserved;
    std::int32_t length;
};

// In front of each frame. Without a frame it tells the time and type of the encrypted one that follows.
struct PeerVideoHeader
{
    std::int32_t time;
    char reserved1[4];
    std::int8_t frameType; // see isKeyFrame()
    char reserved2[4];
    std::int32_t length;
};
static_assert(sizeof(PeerVideoHeader) == 17);

// In front of A-law, in both directions.
struct PeerAudioHeader
{
    std::int32_t time;
    char reserved1[8];
    std::uint8_t format; // 1 in what we send
    char reserved2;
    std::int32_t sameLength;
    std::int32_t length;
};
static_assert(sizeof(PeerAudioHeader) == 22);

struct EncryptionHeader
{
    std::int32_t mode; // 0 clear, 1 AES-128, other AES-256
    char reserved1[5];
    std::int64_t time;
    std::int32_t plainLength;
    std::int32_t encryptedLength;
    char reserved2[4];
};
static_assert(sizeof(EncryptionHeader) == 29);

struct SearchRequest
{
    std::uint16_t number1;
    char text1[16];
    char text2[16];
    std::uint16_t number2;
    std::uint16_t number3;
};

// The response to a search has their number in 16 bits, and then these.
struct FoundRecording
{
    char path[128];
    char time[16];
    std::int32_t size;
};

struct DownloadStartRequest
{
    char path[128];
    std::int32_t value;
    std::int32_t context;
};

struct DownloadStartResponse
{
    std::int16_t result;
    std::uint16_t channel;
    std::int32_t context;
};

// In front of the bytes on a download's channel.
struct DownloadPacket
{
    std::int32_t index;
    std::int32_t length; // 0 at the end
};

// These follow the response that tells their number, outside its body.
struct WifiNetwork
{
    char name[32];
    std::int32_t quality;
    std::int32_t authentication;
    std::int32_t encryption;
    std::int32_t mode;
};

struct WifiSetRequest
{
    char name[32];
    char key[32];
    std::int32_t number1;
    std::int32_t number3;
    std::int32_t number4;
    std::int32_t number2;
};

struct RecordStatusResponse
{
    std::int32_t isRecording;
    std::int32_t hasStorage;
    std::int32_t storageSize;
};

#pragma pack(pop)

} // namespace netsdk
