#pragma once

#include <PlatformOs/Export.h>

#include <cstddef>
#include <cstdint>
#include <string>

namespace os {

// For files that pile up by themselves, such as logs: removes the oldest ones of `folder` with this ending (".log")
// until the rest are no more than `maxCount` and have no more than `maxBytes`. The newest always stays. Sub-folders are
// left alone.
PLATFORMOS_API void removeOldFiles(const std::string &folder, const std::string &ending, std::uint64_t maxBytes,
                                   std::size_t maxCount = SIZE_MAX);

} // namespace os
