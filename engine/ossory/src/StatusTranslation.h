#pragma once

#include <Ardley/IOssory.h>
#include <Ossory/OssoryCallback.h>

namespace vosk {

// The client's status for a report of the engine; PLAYER_STATUS_NONE when the client is not told.
PlayerStatusData translateStatus(const _tag_player_callback_data &report);

// For the log.
const char *engineStatusName(std::uint32_t status);

} // namespace vosk
