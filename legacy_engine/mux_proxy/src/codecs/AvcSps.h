#pragma once

#include "BitReader.h"

#include <PlatformMedia/AnnexB.h>

// What a sequence parameter set says about the pictures.
struct SpsInfo
{
    // Cameras have far smaller pictures, and buffers are sized by them.
    static constexpr uint32_t maxSide = 16384;

    int width = 0;
    int height = 0;
    int64_t frameInterval = 0; // in 100 ns; 0 when it is not told
};

// Reads an H.264 sequence parameter set, also one for a second view. Nothing when it is damaged or not of a profile
// that cameras use.
std::optional<SpsInfo> ParseAvcSps(const media::NalUnit &unit);

// Passes over what the usability information of H.264 and H.265 begins with: aspect ratio, overscan and colours.
void skipDisplayInfo(BitReader &bits);
