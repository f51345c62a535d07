#pragma once

#include <PlatformMedia/InputStream.h>

#include <functional>
#include <optional>

namespace media {

// Whether a path or URL names an HLS playlist.
bool isPlaylist(const std::string &url);

// Whether a stream holds an HLS playlist, whatever its name. Call it before anything is read.
bool beginsPlaylist(InputStream &stream);

// Whether a playlist is complete and has fragments of MP4. FFmpeg can't seek in those.
bool hasFragments(const std::string &playlist);

// Whether a playlist is complete and its segments' times begin anew somewhere, as after a restart of the camera. FFmpeg
// can't seek behind that either.
bool hasTimeLines(const std::string &playlist);

// The playlist without the segments that end at or before `time` (ms). `start` receives when the first of the others
// begins. A playlist that names further ones stays as it is.
std::string playlistFrom(const std::string &playlist, int64_t time, int64_t &start);

// Everything that a stream holds. Nothing after a failure, or when it is too long for a playlist.
std::optional<std::string> readPlaylist(InputStream &stream);

// A stream of these bytes.
std::unique_ptr<InputStream> makeStream(std::string bytes);

// Opens local files for playlists, which must not reach the network.
std::unique_ptr<InputOpener> localFiles(const std::function<bool()> &isInterrupted);

} // namespace media
