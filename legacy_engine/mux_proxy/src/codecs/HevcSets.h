#pragma once

#include "AvcSps.h"

// Reads an H.265 sequence parameter set. The size is the coded one: the conformance window is not applied. Nothing when
// the set is damaged.
std::optional<SpsInfo> ParseHevcSps(const media::NalUnit &unit);

// Whether this is an intact H.265 picture parameter set.
bool isHevcPps(const media::NalUnit &unit);
