/*
 * Maps the C-style functions onto TalkCapture objects. A handle is the object's address, but it
 * serves only as a key in the registry and is not dereferenced. The registry's lock covers the
 * lookup alone, while the call that follows relies on the shared pointer.
 */
#include "TalkCapture.h"

#include <map>

namespace {

// Handles are looked up, because a stream may detach from a buffer that its owner has just freed.
struct Registry
{
    std::mutex mutex; // guards `buffers`
    std::map<void *, std::shared_ptr<TalkCapture>> buffers;
};

Registry &registry()
{
    // Never deleted, so that calls made while the process exits still find it.
    static auto *const instance = new Registry;
    return *instance;
}

std::shared_ptr<TalkCapture> find(void *handle)
{
    // The copied pointer keeps the capture alive for the caller, even if another thread erases the
    // entry meanwhile.
    const std::lock_guard lock(registry().mutex);
    const auto found = registry().buffers.find(handle);
    return found == registry().buffers.end() ? nullptr : found->second;
}

} // namespace

namespace KESH {

void *KQ_audio_buffer_init(int sampleRate, long codec, char *)
{
    // A trial encoder, dropped at once: it only shows whether the format works, and start()
    // creates its own.
    if (!TalkEncoder::create(sampleRate, static_cast<std::uint32_t>(codec)))
        return nullptr;
    const auto buffer = std::make_shared<TalkCapture>(sampleRate, static_cast<std::uint32_t>(codec));
    const std::lock_guard lock(registry().mutex);
    registry().buffers[buffer.get()] = buffer;
    return buffer.get();
}

void KQ_audio_buffer_uninit(void *handle)
{
    // Comes before the lock, since it takes the same non-recursive mutex in find().
    KQ_audio_buffer_stop(handle);
    const std::lock_guard lock(registry().mutex);
    registry().buffers.erase(handle);
}

int KQ_audio_buffer_set_recorder_config(void *handle, unsigned, void *)
{
    return find(handle) ? 0 : -1;
}

int KQ_audio_buffer_start(void *handle, char *, AudioOutput *output)
{
    const auto buffer = find(handle);
    return buffer && buffer->start(output) ? 0 : -1;
}

int KQ_audio_buffer_stop(void *handle)
{
    const auto buffer = find(handle);
    if (buffer)
        buffer->stop();
    return buffer ? 0 : -1;
}

int KQ_audio_buffer_is_unplugged(void *handle)
{
    const auto buffer = find(handle);
    return buffer && buffer->isUnplugged();
}

long KQ_audio_buffer_get_recorder_audio_decibel(void *handle)
{
    const auto buffer = find(handle);
    return buffer ? buffer->level() : 0;
}

void KQ_audio_buffer_set_record_cb(void *handle, AudioRecordCallback callback, void *user)
{
    if (const auto buffer = find(handle))
        buffer->setCallback(callback, user);
}

} // namespace KESH
