#pragma once

#include "AvcSps.h"

// The parameter sets of H.265.

// The size is the coded one: the conformance window is not applied. Nothing when the set is damaged.
std::optional<SpsInfo> ParseHevcSps(const media::NalUnit &unit);

// Whether this is an intact picture parameter set.
bool isHevcPps(const media::NalUnit &unit);
