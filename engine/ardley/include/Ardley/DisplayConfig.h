#pragma once

#include <Ardley/DisplayTypes.h>
#include <Ardley/Export.h>

#include <array>
#include <cstring>
#include <functional>
#include <list>
#include <mutex>
#include <type_traits>
#include <vector>

namespace vosk {

// An observer is called for an event that shares a bit with its mask.
enum DisplayEvent : unsigned {
    DISPLAY_EVENT_CHANGED = 0x01, // another value was stored
    DISPLAY_EVENT_STORED = 0x02,  // any value was stored
    DISPLAY_EVENT_READ = 0x04,
    DISPLAY_EVENT_REGISTERED = 0x08,
    DISPLAY_EVENT_UNREGISTERED = 0x10,
    DISPLAY_EVENT_PRESENT = 0x20, // there was a value when the observer registered
};

struct SizeHelp
{
    const void *data = nullptr;
    int size = 0;
};

class DisplayConfigUserData;

// Carries display settings and frames from the player to its renderer: a writer stores a value under a key, and the
// observers of that key are called at once, on the writer's thread and under the key's lock.
class ARDLEY_API DisplayConfig
{
public:
    using Callback = std::function<int(DisplayConfig &, DisplayConfigUserData &)>;

    DisplayConfig();
    ~DisplayConfig();

    // Returns null for an empty callback, an unknown key, or a mask outside 1 to 127.
    DisplayConfigUserData *registObserver(std::int64_t key, const Callback &callback, void *user, unsigned mask);
    int unRegistObserver(DisplayConfigUserData *&handle);

    // Stores a pointer or a small number as the value itself.
    template <typename T>
    int setPlain(std::int64_t key, T value)
    {
        static_assert(std::is_scalar_v<T> && sizeof(T) <= sizeof(void *));
        void *plain = nullptr;
        std::memcpy(&plain, &value, sizeof(T));
        return setConfigData(key, plain, 0);
    }
    // Stores a copy of the values, one after the other.
    template <typename... T>
    int setValues(std::int64_t key, T... values)
    {
        const void *addresses[] = {&values...};
        const int sizes[] = {int(sizeof(T))...};
        return setConfigHelp(addresses, sizeof...(T), sizes, key);
    }
    // Stores a copy of the bytes.
    int setConfig(std::int64_t key, SizeHelp value);
    // The value and 0, or null and -1 when none was stored.
    std::pair<void *, int> getConfig(std::int64_t key);

    static const void *getData(const char *text) { return text; }
    static int getSize(const char *text) { return int(std::strlen(text)) + 1; }
    static const void *getData(SizeHelp value) { return value.data; }
    static int getSize(SizeHelp value) { return value.size; }

private:
    friend class DisplayConfigUserData;

    struct DisplayConfigData
    {
        std::recursive_mutex mutex; // an observer may register another one for its own key
        std::int64_t configId = 0;
        void *data = nullptr;
        void *lastData = nullptr;
        int state = 0;
        bool hasData = false;
        int size = 0; // 0: the pointer is not owned
        int lastSize = 0;
        std::list<DisplayConfigUserData> observers;
    };

    DisplayConfigData *slotOf(std::int64_t key);
    int setConfigData(std::int64_t key, void *value, int size);
    int setConfigHelp(const void *const *values, int count, const int *sizes, std::int64_t key);
    void doEvent(DisplayConfigData &slot, int event);

    std::array<DisplayConfigData, 33> m_slots;
};

// One registration. Its observer may use the accessors while it is being called.
class DisplayConfigUserData
{
public:
    std::int64_t getConfigId() const { return slot->configId; }
    int getState() const { return slot->state; }
    void *getData() const { return slot->data; }
    void *lastData() const { return slot->lastData; }
    void *getUserData() const { return userData; }
    unsigned getFlag() const { return flag; }
    DisplayConfigUserData *getUnRegistHandle() { return this; }

    // The value that DisplayConfig::setPlain stored.
    template <typename T>
    T getPlain() const
    {
        T value;
        std::memcpy(&value, &slot->data, sizeof(T));
        return value;
    }

private:
    friend class DisplayConfig;

    void *userData = nullptr;
    unsigned flag = 0;
    DisplayConfig::DisplayConfigData *slot = nullptr;
    DisplayConfig::Callback callback;
};

// Registrations that end together with their owner.
class ARDLEY_API DisplayConfigKit
{
public:
    explicit DisplayConfigKit(DisplayConfig *config);
    DisplayConfigKit(const DisplayConfigKit &) = delete;
    DisplayConfigKit &operator=(const DisplayConfigKit &) = delete;
    virtual ~DisplayConfigKit();

    int regist(std::int64_t key, const DisplayConfig::Callback &callback, unsigned mask);

protected:
    // A derived class calls this first in its destructor, before the members that its callbacks use go away.
    int unRegistAll();

private:
    std::vector<DisplayConfigUserData *> m_handles;
    DisplayConfig *const m_config;
};

} // namespace vosk
