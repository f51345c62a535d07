#pragma once

#include <cstdint>

namespace qv {

// Milliseconds since 1970 UTC.
std::int64_t GetCurrentTimeMs();

} // namespace qv
