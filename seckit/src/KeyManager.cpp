#include "KeyManager.h"

#include <PlatformOs/Threads.h>
#include <Zeddon/Zeddon.h>

namespace zeddon {
namespace {

constexpr size_t slotCount = 512;

} // namespace

KeyManager &KeyManager::instance()
{
    static auto *const manager = new KeyManager;
    return *manager;
}

int KeyManager::status(const KeyRequest &request, StreamKeys *keys)
{
    const std::lock_guard lock(m_mutex);
    const auto slot = m_slots.find(cacheKeyOf(request));
    if (slot == m_slots.end())
        return ZEDDON_ERR_NOT_INITED;
    if (!slot->second.keys)
        return ZEDDON_INITING;
    if (keys)
        *keys = *slot->second.keys;
    return ZEDDON_OK;
}

int KeyManager::checkStart(const CacheKey &key) const
{
    if (const auto slot = m_slots.find(key); slot != m_slots.end())
        return slot->second.keys ? ZEDDON_OK : ZEDDON_INITING;
    return m_slots.size() < slotCount ? ZEDDON_ERR_NOT_INITED : ZEDDON_ERR_CACHE_FULL;
}

bool KeyManager::isReserved(const CacheKey &key, uint64_t fetchId) const
{
    const auto slot = m_slots.find(key);
    return slot != m_slots.end() && slot->second.fetchId == fetchId;
}

int KeyManager::fetch(const KeyRequest &request)
{
    {
        const std::lock_guard lock(m_mutex);
        if (const int state = checkStart(cacheKeyOf(request)); state != ZEDDON_ERR_NOT_INITED)
            return state;
    }
    return fetchAndStore(request);
}

int KeyManager::fetchAsync(const KeyRequest &request, std::chrono::seconds interval, int maxAttempts)
{
    const CacheKey key = cacheKeyOf(request);
    const std::lock_guard lock(m_mutex);
    if (const int state = checkStart(key); state != ZEDDON_ERR_NOT_INITED)
        return state;

    const uint64_t fetchId = m_slots[key].fetchId = ++m_lastFetchId;
    try {
        os::startThread("key fetch", [=] { zeddon_req_thread(request, fetchId, interval, maxAttempts); }).detach();
    } catch (const std::exception &) {
        m_slots.erase(key);
        return ZEDDON_ERR_INTERNAL;
    }
    return ZEDDON_OK;
}

int KeyManager::fetchAndStore(const KeyRequest &request)
try {
    StreamKeys keys;
    if (const int result = fetchStreamKeys(request, keys); result != ZEDDON_OK)
        return result;
    const CacheKey key = cacheKeyOf(request);
    const std::lock_guard lock(m_mutex);
    if (checkStart(key) == ZEDDON_ERR_CACHE_FULL)
        return ZEDDON_ERR_CACHE_FULL;
    m_slots[key] = {keys, 0};
    return ZEDDON_OK;
} catch (const std::exception &) {
    return ZEDDON_ERR_INTERNAL;
}

void KeyManager::zeddon_req_thread(const KeyRequest &request, uint64_t fetchId, std::chrono::seconds interval,
                                   int maxAttempts)
{
    const CacheKey key = cacheKeyOf(request);
    const auto isOver = [&] { return !isReserved(key, fetchId); };
    auto nextAttempt = std::chrono::steady_clock::now();
    std::unique_lock lock(m_mutex);
    for (int64_t attempt = 1; maxAttempts <= 0 || attempt <= maxAttempts; ++attempt) {
        if (m_slotRemoved.wait_until(lock, nextAttempt, isOver))
            return;
        nextAttempt = std::chrono::steady_clock::now() + interval;
        lock.unlock();
        const int result = fetchAndStore(request);
        lock.lock();
        if (result == ZEDDON_ERR_CACHE_FULL)
            break;
    }
    if (!isOver())
        m_slots.erase(key);
}

void KeyManager::stop(const KeyRequest *request)
{
    remove(request, false);
}

void KeyManager::release(const KeyRequest *request)
{
    remove(request, true);
}

void KeyManager::remove(const KeyRequest *request, bool includesFinished)
{
    const std::lock_guard lock(m_mutex);
    auto [slot, end] = request ? m_slots.equal_range(cacheKeyOf(*request)) : std::pair(m_slots.begin(), m_slots.end());
    while (slot != end)
        slot = includesFinished || !slot->second.keys ? m_slots.erase(slot) : std::next(slot);
    m_slotRemoved.notify_all();
}

} // namespace zeddon
