#pragma once

#include <Brakka/Export.h>

#include <Ardley/DisplayConfig.h>
#include <Ardley/GlobalConfiger.h>

#include <memory>

// The renderer of the fish-eye view. While the fish-eye mode is not 0, it draws the frames that are published on
// `board` into the board's window, with zoom and drag but without dewarping, and fills snapshot requests.
// `board` and `configuration` must outlive the result.
BRAKKA_API std::shared_ptr<vosk::DisplayConfigKit> CreateVoskDisplay(vosk::DisplayConfig *board,
                                                                     vosk::GlobalConfiger *configuration);
