#pragma once

#include <cstdint>

// Integer aliases, named as they appear in signal signatures.
using QvBoolean = std::int16_t; // 0 or 1
using QvUInt32 = std::uint32_t;
using QvInt64 = std::int64_t;
using QvStatus = std::int32_t; // 0 is success
