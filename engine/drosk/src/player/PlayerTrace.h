#pragma once

#include "Support.h"

// For the source files of CVoskPlayerMain.
#define PLAYER_TRACE(format, ...) VOSK_TRACE("[PlayerMain] " format "\r\n", ##__VA_ARGS__)
