#pragma once

#include <cstdint>

// Plain numbers under the names by which they travel through signals.
using QvBoolean = std::int16_t; // 0 or 1
using QvUInt32 = std::uint32_t;
using QvInt64 = std::int64_t;
using QvStatus = std::int32_t; // 0 is success
