/*
 * Implements the C interface on top of Mp4MuxManager. A handle is a number that the registry maps
 * to a recorder. Most functions go through call, which looks the handle up, notes the calling
 * thread while the manager works, and gives a fallback value for a closed handle. Closing first
 * removes the handle, so that no new call gets in, then closes the manager and waits for the calls
 * of other threads.
 */
#include "DebugOutput.h"
#include "Mp4MuxManager.h"

#include <algorithm>
#include <condition_variable>
#include <map>
#include <thread>

namespace {

struct Recorder
{
    Mp4MuxManager manager;
    kesh::StreamDataCallback stream;
    std::vector<std::thread::id> callers; // one for each running call
};

// Handles are numbers that are looked up, because a camera may deliver a packet to a recorder that has just been
// closed.
struct Registry
{
    std::mutex mutex; // guards the other members, and the callers of each recorder
    std::condition_variable callEnded;
    std::map<void *, std::shared_ptr<Recorder>> recorders;
    uintptr_t lastHandle = 0;
};

Registry &registry()
{
    // Never deleted, so a packet that arrives while the process exits still finds the mutex and
    // the map.
    static auto *const instance = new Registry;
    return *instance;
}

// Keeps a recorder alive while a thread calls it.
class Call
{
public:
    // Lookup and registration share one lock. A call is thus either noted before uninit removes
    // the handle, and waited for, or it finds nothing.
    explicit Call(void *handle)
    {
        const std::lock_guard lock(registry().mutex);
        const auto found = registry().recorders.find(handle);
        if (found == registry().recorders.end())
            return;
        m_recorder = found->second;
        m_recorder->callers.push_back(std::this_thread::get_id());
    }

    // Removes one entry of this thread. Nested calls leave several equal ones, and it does not
    // matter which goes. The lock is released before m_recorder is, so if this was the last
    // reference, the recorder is destroyed without holding up the registry.
    ~Call()
    {
        if (!m_recorder)
            return;
        const std::lock_guard lock(registry().mutex);
        auto &callers = m_recorder->callers;
        callers.erase(std::find(callers.begin(), callers.end(), std::this_thread::get_id()));
        registry().callEnded.notify_all();
    }

    Call(const Call &) = delete;

    const std::shared_ptr<Recorder> &recorder() const { return m_recorder; }

private:
    std::shared_ptr<Recorder> m_recorder;
};

// Returns `failure` for a handle that is not open, and when memory is short.
template <typename Result, typename Function>
Result call(void *handle, Result failure, Function function)
{
    const Call current(handle);
    try {
        return current.recorder() ? function(current.recorder()->manager) : failure;
    } catch (const std::exception &) {
        // Exceptions must not pass into callers that use the C interface.
        return failure;
    }
}

int onPacket(kesh::RecorderCBData *packet, void *user)
{
    if (!user)
        return 1;
    // 1 stands for a closed recorder, 2 for a null packet on an open one.
    return call(user, 1, [&](Mp4MuxManager &manager) { return packet ? manager.StreamDataCb(*packet) : 2; });
}

template <typename Pointer>
unsigned long long shown(Pointer pointer)
{
    // Takes object and function pointers alike, and gives the type that %llx expects.
    return reinterpret_cast<uintptr_t>(pointer);
}

} // namespace

namespace kesh {

void *KQ_mp4mux_proxy_init()
{
    void *handle = nullptr;
    try {
        const auto recorder = std::make_shared<Recorder>();
        const std::lock_guard lock(registry().mutex);
        // Starts at 1, so no handle is null, and counts up, so a packet with an old handle cannot
        // reach a newer recorder.
        handle = reinterpret_cast<void *>(++registry().lastHandle);
        recorder->stream = {handle, onPacket};
        registry().recorders[handle] = recorder;
    } catch (const std::bad_alloc &) {
        return nullptr;
    }
    debugOutput("KQ_mp4mux_proxy_init mp4mux handle:0x%llx, lenth of uint:%d\n", shown(handle), int(sizeof(unsigned)));
    return handle;
}

int KQ_mp4mux_proxy_uninit(void *handle)
{
    debugOutput("handle:0x%llx, uninit.\n", shown(handle));
    std::shared_ptr<Recorder> recorder;
    {
        const std::lock_guard lock(registry().mutex);
        const auto found = registry().recorders.find(handle);
        if (found == registry().recorders.end())
            return 0;
        // This reference keeps the recorder alive for the steps below, after the map has let go of
        // it. A second uninit finds nothing and returns at once.
        recorder = std::move(found->second);
        registry().recorders.erase(found);
    }
    // Called without the mutex, because running calls need it in order to end.
    recorder->manager.close();

    // A callback may close its own recorder: that call cannot end before this one.
    std::unique_lock lock(registry().mutex);
    // With callers {A, B} and A closing from its callback, this waits until B has left and ignores
    // A. The recorder is then freed when A's outer call ends. Waiting for A as well would never
    // finish.
    registry().callEnded.wait(lock, [&] {
        const auto isOther = [](std::thread::id caller) { return caller != std::this_thread::get_id(); };
        return std::none_of(recorder->callers.begin(), recorder->callers.end(), isOther);
    });
    return 0;
}

int KQ_mp4mux_proxy_set_av_type(void *handle, int audioType, int videoType)
{
    debugOutput("handle:0x%llx, audiotype:%d, videotype:%d\n", shown(handle), audioType, videoType);
    return call(handle, 0, [&](Mp4MuxManager &manager) {
        manager.SetAudioVideoType(audioType, videoType);
        return 1;
    });
}

void KQ_mp4mux_proxy_set_callback(void *handle, MP4MUXCBPROC function, void *user)
{
    debugOutput("handle:0x%llx, setcb, pfncb:0x%llx, usrdata:0x%llx.\n", shown(handle), shown(function), shown(user));
    // call needs a result, so functions without one return a 0 that nobody reads.
    call(handle, 0, [&](Mp4MuxManager &manager) {
        manager.SetCallback(function, user);
        return 0;
    });
}

int KQ_mp4mux_proxy_setlibrary(void *handle, const char *location)
{
    debugOutput("handle:0x%llx, path:%s\n", shown(handle), location ? location : "");
    return call(handle, 0, [&](Mp4MuxManager &manager) { return int(manager.SetMp4Library(location)); });
}

const StreamDataCallback *KQ_mp4mux_proxy_getcb(void *handle)
{
    debugOutput("handle:0x%llx\n", shown(handle));
    // Does not use call, because it needs the recorder's stream and not its manager. The pointer
    // leads into the recorder and ends with it.
    const Call current(handle);
    if (!current.recorder())
        return nullptr;
    const StreamDataCallback &stream = current.recorder()->stream;
    debugOutput("Mp4MuxManager: GetStreamDataCb %llx, this is %llx, pfnCB is %llx...\n", shown(&stream),
                shown(&current.recorder()->manager), shown(stream.function));
    return &stream;
}

void KQ_mp4mux_proxy_startrecord(void *handle)
{
    debugOutput("handle:0x%llx, start\n", shown(handle));
    call(handle, 0, [](Mp4MuxManager &manager) {
        manager.StartRecordViaCb();
        return 0;
    });
}

const char *KQ_mp4mux_proxy_stoprecord(void *handle)
{
    debugOutput("handle:0x%llx, stop\n", shown(handle));
    // The result type is spelled out, since nullptr alone would not give const char *. A closed
    // handle yields null, not "".
    return call<const char *>(handle, nullptr, [](Mp4MuxManager &manager) { return manager.StopRecordViaCb(); });
}

int KQ_mp4mux_proxy_startgildry(void *handle, const char *sourcePath, const char *destinationPath)
{
    debugOutput("handle:0x%llx, start gildry, sourcePath:%s, dstPath:%s\n", shown(handle), sourcePath ? sourcePath : "",
                destinationPath ? destinationPath : "");
    return call(handle, 0,
                [&](Mp4MuxManager &manager) { return int(manager.ConvertRawFile(sourcePath, destinationPath)); });
}

void KQ_mp4mux_proxy_cancelgildry(void *handle)
{
    debugOutput("handle:0x%llx, cancel gildry.\n", shown(handle));
    call(handle, 0, [](Mp4MuxManager &manager) {
        manager.cancelConversion();
        return 0;
    });
}

const char *KQ_mp4mux_proxy_get_version()
{
    return "1.0.0.11";
}

const char *KQ_mp4mux_get_version()
{
    return mp4::GetPackerVersion();
}

} // namespace kesh
