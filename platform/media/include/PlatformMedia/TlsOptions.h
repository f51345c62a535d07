#pragma once

#include <PlatformMedia/Export.h>

struct AVDictionary;

namespace media {

// Adds the options that make FFmpeg verify a TLS server, against the system's CAs and the deployment's extra one.
PLATFORMMEDIA_API void requireVerifiedTls(AVDictionary **options);

} // namespace media
