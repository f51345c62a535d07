#pragma once

#include "CameraMedia.h"
#include "HttpServer.h"

// The video of second-family cameras, in containers over HTTP.
namespace testbed {

enum class Container { Flv, TransportStream, Mp4 };

// Times are in milliseconds since 1970. The stream begins with the key frame at or before `start`.
struct MediaSpan
{
    std::int64_t start = 0;
    std::int64_t end = 0; // 0 for a live stream, which is endless and sent in real time
    std::shared_ptr<const StreamLease> lease = nullptr;
};

// Encrypted when the camera's configuration says "encrypt".
Reply mediaStream(State &state, const Json &camera, Container container, MediaSpan span);

// An HLS playlist of transport streams that are `pieceSeconds` long. Times are in seconds.
Reply playlist(Call &call, const std::string &serial, std::int64_t start, std::int64_t end, int pieceSeconds,
               bool isLive);

} // namespace testbed
