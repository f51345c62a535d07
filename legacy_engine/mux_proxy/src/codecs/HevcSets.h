#pragma once

#include "AvcSps.h"

// The parameter sets of H.265.

struct HevcSps : SpsInfo
{
    int blockCount = 0; // coding tree blocks in a picture
};

// The size is the coded one: the conformance window is not applied. Nothing when the set is damaged.
std::optional<HevcSps> ParseHevcSps(const media::NalUnit &unit);

struct HevcPps
{
    bool hasDependentSlices = false;
    int extraSliceHeaderBits = 0;
};

std::optional<HevcPps> ParseHevcPps(const media::NalUnit &unit);
