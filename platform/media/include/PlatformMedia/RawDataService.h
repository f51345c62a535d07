#pragma once

#include <PlatformMedia/Export.h>

#include <cstddef>
#include <map>
#include <string>

namespace media {

// More than the cloud's raw-data service ever sends: for a raw file, and for a list of them or an error.
constexpr size_t maxRawFileSize = 256 << 20, maxRawListSize = 4 << 20;

// The headers that sign a request to the cloud's raw-data service: Accept-AccessKey, Accept-Time, Accept-Sign and
// Content-Type. `path` begins with a slash, as in "/timeline/raw/list".
PLATFORMMEDIA_API std::map<std::string, std::string> signRawDataRequest(const std::string &accessKey,
                                                                        const std::string &secretKey,
                                                                        const std::string &path,
                                                                        const std::string &body);

// Whether this error of the service may be over soon.
PLATFORMMEDIA_API bool isTemporaryRefusal(const std::string &response);

} // namespace media
