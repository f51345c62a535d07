#pragma once

#include <PlatformMedia/Export.h>

#include <map>
#include <string>

namespace media {

// The headers that sign a request to the cloud's raw-data service: Accept-AccessKey, Accept-Time, Accept-Sign and
// Content-Type. `path` begins with a slash, as in "/timeline/raw/list".
PLATFORMMEDIA_API std::map<std::string, std::string> signRawDataRequest(const std::string &accessKey,
                                                                        const std::string &secretKey,
                                                                        const std::string &path,
                                                                        const std::string &body);

} // namespace media
