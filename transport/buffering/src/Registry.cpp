#include "Registry.h"

#include "manager/AudioVideoManager.h"

#include <algorithm>
#include <list>

namespace KESH {

namespace {

struct TcpBufferHandle
{
    StreamPtr stream;
};

struct Registry
{
    std::list<TcpBufferHandle>::iterator find(const void *handle)
    {
        return std::find_if(handles.begin(), handles.end(),
                            [handle](const TcpBufferHandle &each) { return &each == handle; });
    }

    std::recursive_mutex mutex; // guards all below
    std::list<TcpBufferHandle> handles;
    bool shouldCheckHandles = true;
};

// Never destroyed: streams that the client leaves running still use it while the process exits.
Registry &registry()
{
    static auto *instance = new Registry;
    return *instance;
}

} // namespace

void *RegisterInstance(StreamPtr stream, bool shouldCheckHandles)
{
    const std::lock_guard lock(registry().mutex);
    registry().shouldCheckHandles = shouldCheckHandles;
    return &registry().handles.emplace_back(TcpBufferHandle{std::move(stream)});
}

StreamPtr UnregisterInstance(void *handle)
{
    const std::lock_guard lock(registry().mutex);
    const auto found = registry().find(handle);
    if (!IsInstanceValid(handle) || found == registry().handles.end())
        return nullptr;
    StreamPtr stream = std::move(found->stream);
    registry().handles.erase(found);
    return stream;
}

bool IsInstanceValid(void *handle)
{
    const std::lock_guard lock(registry().mutex);
    if (!registry().shouldCheckHandles) {
        if (!handle)
            CORVANE_LOG("instance is null.\n");
        return handle;
    }
    const bool isRegistered = registry().find(handle) != registry().handles.end();
    if (!isRegistered)
        CORVANE_LOG("instance invalid[%p].\n", handle);
    return isRegistered;
}

StreamPtr GetInstance(void *handle)
{
    const std::lock_guard lock(registry().mutex);
    return IsInstanceValid(handle) ? static_cast<TcpBufferHandle *>(handle)->stream : nullptr;
}

std::vector<StreamPtr> GetAllInstances()
{
    const std::lock_guard lock(registry().mutex);
    std::vector<StreamPtr> streams;
    for (const TcpBufferHandle &handle : registry().handles)
        streams.push_back(handle.stream);
    return streams;
}

StreamPtr GetInstanceByPeerId(const std::string &localId, const std::string &peerId)
{
    const std::lock_guard lock(registry().mutex);
    for (const auto &[stream] : registry().handles) {
        if ((stream->GetPeerId() == peerId && stream->GetLocalId() == localId) ||
            (peerId == "server" && stream->isServerStream())) {
            CORVANE_LOG("find instance[%p] by id:%s.\n", static_cast<void *>(stream.get()), peerId.c_str());
            return stream;
        }
    }
    return nullptr;
}

void MoveInstanceToEnd(void *handle)
{
    const std::lock_guard lock(registry().mutex);
    std::list<TcpBufferHandle> &handles = registry().handles;
    if (const auto found = registry().find(handle); found != handles.end())
        handles.splice(handles.end(), handles, found);
}

void LockInstanceRegistry()
{
    registry().mutex.lock();
}

void UnlockInstanceRegistry()
{
    registry().mutex.unlock();
}

} // namespace KESH
