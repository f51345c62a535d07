#pragma once

#include "KeyExchange.h"

#include <chrono>
#include <condition_variable>
#include <map>
#include <mutex>

namespace zeddon {

// The process's cache of stream keys, and the threads that fill it. Thread-safe; results are ZeddonResults.
class KeyManager
{
public:
    // Never destroyed, as fetch threads may outlive the static objects.
    static KeyManager &instance();

    // Fills `keys` when the result is ZEDDON_OK.
    int status(const KeyRequest &request, StreamKeys *keys = nullptr);

    int fetch(const KeyRequest &request);
    int fetchAsync(const KeyRequest &request, std::chrono::seconds interval, int maxAttempts);

    // Without a request, these apply to all keys.
    void stop(const KeyRequest *request);
    void release(const KeyRequest *request);

private:
    using CacheKey = std::pair<std::string, std::string>;

    // Either finished, or reserved by a fetch thread. That thread stops when its reservation disappears.
    struct zeddon_cache_item
    {
        std::optional<StreamKeys> keys;
        uint64_t fetchId = 0;
    };

    static CacheKey cacheKeyOf(const KeyRequest &request) { return {request.userId, request.deviceId}; }

    // ZEDDON_ERR_NOT_INITED when a fetch may start. These two need the lock.
    int checkStart(const CacheKey &key) const;
    bool isReserved(const CacheKey &key, uint64_t fetchId) const;

    int fetchAndStore(const KeyRequest &request);
    void zeddon_req_thread(const KeyRequest &request, uint64_t fetchId, std::chrono::seconds interval, int maxAttempts);
    void remove(const KeyRequest *request, bool includesFinished);

    std::mutex m_mutex; // guards the members below; not held during a request
    std::condition_variable m_slotRemoved;
    std::map<CacheKey, zeddon_cache_item> m_slots;
    uint64_t m_lastFetchId = 0;
};

} // namespace zeddon
