#pragma once

#include "KeyExchange.h"

// An encrypted segment:
//
//     0  start marker      8  version, which selects the key   14  MD5 checksum        38  payload
//     7  escape byte       9  algorithm                        30  encrypted length    -7  end marker
//                         10  four unused bytes                34  original length
namespace zeddon {

constexpr std::string_view startMarker = "JXWLWAQ";
constexpr std::string_view endMarker = "QAWLWXJ";

// Undoes the escapes in `segment` and decrypts it into `result`, which holds `size` bytes. Returns a ZeddonResult.
int decryptSegment(const KeyRequest &request, uint8_t *segment, size_t size, uint8_t *result, size_t &resultSize);

} // namespace zeddon
