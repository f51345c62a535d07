#pragma once

#include <memory>
#include <string>
#include <vector>

// The streams of the process. A handle names a stream; whoever works with one holds it by a shared pointer, so that
// destroying the handle meanwhile only shuts the stream down. Thread-safe.
namespace KESH {

class AudioVideoManager;
using StreamPtr = std::shared_ptr<AudioVideoManager>;

// With `shouldCheckHandles` off, every later handle that is not null is trusted.
void *RegisterInstance(StreamPtr stream, bool shouldCheckHandles);
// Frees the handle and returns its stream; null for an invalid handle.
StreamPtr UnregisterInstance(void *handle);

bool IsInstanceValid(void *handle);
// Null for an invalid handle.
StreamPtr GetInstance(void *handle);
std::vector<StreamPtr> GetAllInstances();

// The first stream between these two ends, or the first websocket stream for the peer "server"; null when none matches.
StreamPtr GetInstanceByPeerId(const std::string &localId, const std::string &peerId);
void MoveInstanceToEnd(void *handle);

// While it is held (recursively), no stream is registered or unregistered.
void LockInstanceRegistry();
void UnlockInstanceRegistry();

} // namespace KESH
