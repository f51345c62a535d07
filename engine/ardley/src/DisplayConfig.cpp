/*
 * Keeps one value per display key and tells the key's observers when it is stored or read, and
 * when they register or unregister. setConfig copies its bytes through setConfigHelp into
 * setConfigData, which raises the events through doEvent. Callbacks run under the slot's mutex, on
 * the calling thread. DisplayConfigKit collects the handles of its registrations and drops them
 * together, so the config must outlive the kit.
 */
#include <Ardley/DisplayConfig.h>

#include <numeric>
#include <utility>

namespace vosk {
namespace {

void freeOwned(void *value, int size)
{
    // Size 0 marks a plain value, whose pointer is not an allocation; any other value must come
    // from new char[].
    if (size != 0)
        delete[] static_cast<char *>(value);
}

} // namespace

DisplayConfig::DisplayConfig() = default;

DisplayConfig::~DisplayConfig()
{
    for (DisplayConfigData &slot : m_slots) {
        freeOwned(slot.lastData, slot.lastSize);
        freeOwned(slot.data, slot.size);
    }
}

DisplayConfig::DisplayConfigData *DisplayConfig::slotOf(std::int64_t key)
{
    // The sum wraps at 32 bits: 0x90000001 + 0x70000000 leaves 1. A key below 0x90000000 gives a
    // huge index, which the range test refuses.
    const std::uint32_t index = std::uint32_t(key) + 0x70000000u;
    return index < m_slots.size() ? &m_slots[index] : nullptr;
}

DisplayConfigUserData *DisplayConfig::registObserver(std::int64_t key, const Callback &callback, void *user,
                                                     unsigned mask)
{
    DisplayConfigData *slot = slotOf(key);
    if (!slot || !callback || mask == 0 || mask >= 128)
        return nullptr;

    std::lock_guard lock(slot->mutex);
    // List elements stay in place, so this address can serve as the handle until unRegistObserver
    // removes it.
    DisplayConfigUserData &registration = slot->observers.emplace_back();
    registration.userData = user;
    registration.flag = mask;
    registration.slot = slot;
    registration.callback = callback;

    slot->configId = key;
    // An observer that arrives after the value was stored can ask for the present bit and catch up
    // at once.
    slot->state = DISPLAY_EVENT_REGISTERED | (slot->hasData ? DISPLAY_EVENT_PRESENT : 0u);
    if (mask & slot->state)
        callback(*this, registration);
    return &registration;
}

int DisplayConfig::unRegistObserver(DisplayConfigUserData *&handle)
{
    if (!handle)
        return -1;
    DisplayConfigData &slot = *handle->slot;
    std::lock_guard lock(slot.mutex);
    slot.state = DISPLAY_EVENT_UNREGISTERED;
    // The farewell callback runs before the removal, while its registration still exists.
    const int result = handle->flag & DISPLAY_EVENT_UNREGISTERED ? handle->callback(*this, *handle) : 0;
    slot.observers.remove_if([handle](const DisplayConfigUserData &each) { return &each == handle; });
    handle = nullptr;
    return result;
}

int DisplayConfig::setConfigData(std::int64_t key, void *value, int size)
{
    DisplayConfigData *slot = slotOf(key);
    if (!slot) {
        freeOwned(value, size);
        return -1;
    }
    std::lock_guard lock(slot->mutex);
    freeOwned(slot->lastData, slot->lastSize);
    // The replaced value lives until the next store, so a pointer from getConfig survives one
    // store but not two: after A, B and C, A is freed and B is kept.
    slot->lastData = std::exchange(slot->data, value);
    slot->lastSize = std::exchange(slot->size, size);

    // Pointers are compared, not contents, so a fresh copy of equal bytes counts as changed.
    const bool changed = !slot->hasData || value != slot->lastData;
    slot->hasData = true;
    doEvent(*slot, DISPLAY_EVENT_STORED | (changed ? DISPLAY_EVENT_CHANGED : 0u));
    return 0;
}

int DisplayConfig::setConfig(std::int64_t key, SizeHelp value)
{
    if (!value.data || value.size <= 0)
        return -1;
    return setConfigHelp(&value.data, 1, &value.size, key);
}

int DisplayConfig::setConfigHelp(const void *const *values, int count, const int *sizes, std::int64_t key)
{
    const int total = std::accumulate(sizes, sizes + count, 0);
    char *copy = new char[total];
    // Packs the values without gaps: sizes 4 and 4 make 8 bytes, the second value at offset 4.
    for (int i = 0, offset = 0; i < count; offset += sizes[i++])
        std::memcpy(copy + offset, values[i], sizes[i]);
    return setConfigData(key, copy, total);
}

std::pair<void *, int> DisplayConfig::getConfig(std::int64_t key)
{
    DisplayConfigData *slot = slotOf(key);
    if (!slot)
        return {nullptr, -1};
    std::lock_guard lock(slot->mutex);
    // Observers run before the value is fetched, so they can store a fresh one for this read.
    doEvent(*slot, DISPLAY_EVENT_READ);
    return {slot->data, slot->hasData ? 0 : -1};
}

void DisplayConfig::doEvent(DisplayConfigData &slot, int event)
{
    slot.state = event;
    for (DisplayConfigUserData &registration : slot.observers) {
        if (registration.flag & event) {
            registration.callback(*this, registration);
            slot.state = event; // the callback may have registered another observer
        }
    }
}

DisplayConfigKit::DisplayConfigKit(DisplayConfig *config) : m_config(config) {}

DisplayConfigKit::~DisplayConfigKit()
{
    unRegistAll();
}

int DisplayConfigKit::regist(std::int64_t key, const DisplayConfig::Callback &callback, unsigned mask)
{
    // A refused registration adds a null handle, which unRegistObserver skips.
    m_handles.push_back(m_config->registObserver(key, callback, nullptr, mask));
    return 0;
}

int DisplayConfigKit::unRegistAll()
{
    for (DisplayConfigUserData *&handle : m_handles)
        m_config->unRegistObserver(handle);
    m_handles.clear();
    return 0;
}

} // namespace vosk
