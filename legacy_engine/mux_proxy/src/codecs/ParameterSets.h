#pragma once

#include "AvcSps.h"

// The pictures that follow these parameter sets, which have start codes. `codec` is media::H264 or media::Hevc. Nothing
// without an intact sequence parameter set.
std::optional<SpsInfo> ParseHeader(uint32_t codec, const uint8_t *data, size_t size);

// Of the start code that the data begins with: 3, or 4 with a further zero. 0 when there is none.
int startCodeLength(const uint8_t *data, size_t size);

// Whether a packet has start codes but no picture. Some cameras send their parameter sets ahead of the picture that
// they belong to.
bool hasOnlyHeaders(uint32_t codec, const uint8_t *packet, size_t size);

// Whether decoding can begin with this picture.
bool isEntryPoint(uint32_t codec, const uint8_t *picture, size_t size);

// The units of `stored` whose kinds are missing in `sets`, with start codes.
media::Bytes missingSets(uint32_t codec, const media::Bytes &stored, const media::Bytes &sets);

// `sets` and what is missing there, in the order in which decoders need them.
media::Bytes completeSets(uint32_t codec, const media::Bytes &stored, const media::Bytes &sets);
