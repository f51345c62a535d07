#pragma once

#include <cstdint>
#include <string>

namespace vosk {

class COssory;

// The values of PlayerStatusData::wParam. The comments say what lParam holds.
enum PlayerStatus : std::int32_t {
    PLAYER_STATUS_NONE = 0,            // never delivered
    PLAYER_STATUS_PLAYING = 1,         // the position
    PLAYER_STATUS_PAUSED = 2,          // the position
    PLAYER_STATUS_STOPPED = 3,         // 0, or the error code
    PLAYER_STATUS_READY = 4,           // the duration
    PLAYER_STATUS_RENDERING_START = 6, // 0; the size is set
    PLAYER_STATUS_MESSAGE = 7,         // the message's code
    PLAYER_STATUS_RENDERER_MESSAGE = 11,
    PLAYER_STATUS_EDGE_REACHED = 13,
    PLAYER_STATUS_COMPLETED = 14,
    PLAYER_STATUS_EDGE_MESSAGE = 15, // the message's code; strData is set
    PLAYER_STATUS_OPENING = 17,
    PLAYER_STATUS_BUFFERING = 18, // BufferingStart or BufferingEnd
    PLAYER_STATUS_STOPPING = 20,
};

constexpr std::int32_t BufferingStart = 701;
constexpr std::int32_t BufferingEnd = 702;

struct PlayerStatusData
{
    std::int32_t wParam = PLAYER_STATUS_NONE;
    std::int32_t lParam = 0;
    std::int32_t dwWidth = 0;
    std::int32_t dwHeight = 0;
    std::string strData;
    COssory *pMediaPlayer = nullptr;
};

// Progress while recording, a path when a file is complete, or an error code.
struct Mp4RecordCallbackData
{
    std::int32_t dwProgress = 0; // milliseconds
    char szFilePath[4096] = {};
    std::int32_t dwErrorCode = 0;
};

struct DataCollectionData
{
    std::int32_t dwLogLevel = 0;
    char szJson[6144] = {};
};

// Implemented by the client.
class IOssoryCallback
{
public:
    // Called in order on the player's dispatch thread. It may call the player.
    virtual void onPlayerStatus(const PlayerStatusData &status) = 0;
    // These two are called on threads of the engine, and must not call the player.
    virtual void onMp4Record(Mp4RecordCallbackData *data) = 0;
    virtual void onDataCollection(DataCollectionData *data) = 0;

protected:
    ~IOssoryCallback() = default;
};

} // namespace vosk
