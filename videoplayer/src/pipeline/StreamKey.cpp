/*
 * Decrypts packets in place with a key that the security kit fetches in the background. The
 * constructor starts the fetch, and Decrypt polls until the key is there, starting further fetches
 * when the kit has none under way. A process-wide count of users per key tells which keys can be
 * released when the kit's cache is full. A rejected key is released by ForgetFailures or the
 * destructor, not by Decrypt.
 */
#include "StreamKey.h"

#include <PlatformMedia/Ffmpeg.h>
#include <Zeddon/Zeddon.h>

#include <cjson/cJSON.h>

#include <map>

namespace {

constexpr int retrySeconds = 1;
constexpr int attemptsPerFetch = 5;
constexpr auto betweenFetches = 5s;
constexpr auto longestWait = 50s;

// How many players and downloads use each key that the kit may hold. The kit never evicts one by itself.
class KeyUsers
{
public:
    static KeyUsers &Instance()
    {
        // Never deleted, so that it still exists when a StreamKey is destroyed during program
        // exit.
        static auto *const users = new KeyUsers;
        return *users;
    }

    void Add(const std::string &userId, const std::string &macId, int change)
    {
        const std::lock_guard lock(m_mutex);
        // An entry whose count falls to 0 stays, as a note that the kit may still hold the key. A
        // later user can then find it there.
        m_counts[{userId, macId}] += change;
    }

    void ReleaseUnused()
    {
        const std::lock_guard lock(m_mutex);
        for (auto key = m_counts.begin(); key != m_counts.end();) {
            // The release comes before the erase, because the strings belong to the entry.
            if (key->second == 0)
                zeddon_release(key->first.first.c_str(), key->first.second.c_str(), nullptr);
            key = key->second == 0 ? m_counts.erase(key) : std::next(key);
        }
    }

private:
    std::mutex m_mutex; // guards m_counts
    std::map<std::pair<std::string, std::string>, int> m_counts;
};

std::string MakeRequest(const std::string &userId, const std::string &macId, const std::string &deviceId,
                        const std::string &token)
{
    const std::unique_ptr<cJSON, decltype(&cJSON_Delete)> object(cJSON_CreateObject(), cJSON_Delete);
    cJSON_AddStringToObject(object.get(), "userId", userId.c_str());
    cJSON_AddStringToObject(object.get(), "macId", macId.c_str());
    cJSON_AddStringToObject(object.get(), "deviceId", deviceId.c_str());
    cJSON_AddStringToObject(object.get(), "token", token.c_str());
    const std::unique_ptr<char, decltype(&cJSON_free)> text(cJSON_PrintUnformatted(object.get()), cJSON_free);
    // The request is empty if the JSON could not be printed.
    return text ? text.get() : "";
}

} // namespace

StreamKey::StreamKey(std::string userId, std::string macId, const std::string &deviceId, const std::string &token,
                     Logger logger)
    : m_userId(std::move(userId))
    , m_macId(std::move(macId))
    , m_request(MakeRequest(m_userId, m_macId, deviceId, token))
    , m_logger(std::move(logger))
{
    // Counted before the fetch, so that ReleaseUnused cannot release this key when the cache is
    // full.
    KeyUsers::Instance().Add(m_userId, m_macId, 1);
    m_startResult = StartFetch();
}

StreamKey::~StreamKey()
{
    KeyUsers::Instance().Add(m_userId, m_macId, -1);
    ReleaseIfRejected();
}

// The camera may have got a new key, and the kit would keep the old one for good.
bool StreamKey::ReleaseIfRejected()
{
    if (m_wasRejected)
        zeddon_release(m_userId.c_str(), m_macId.c_str(), nullptr);
    return std::exchange(m_wasRejected, false);
}

void StreamKey::ForgetFailures()
{
    m_hasTimedOut = false;
    if (ReleaseIfRejected())
        StartFetch();
}

int StreamKey::StartFetch()
{
    // Set even if the fetch fails to start, so that Decrypt waits five seconds before the next
    // one.
    m_lastFetch = Clock::now();
    const auto start = [this] {
        return zeddon_init_async(m_userId.c_str(), m_macId.c_str(), m_request.c_str(), retrySeconds, attemptsPerFetch);
    };
    if (const int result = start(); result != ZEDDON_ERR_CACHE_FULL)
        return result;
    // Only a full cache is worth a second try, after making room. The result of that try is final.
    KeyUsers::Instance().ReleaseUnused();
    return start();
}

StreamKey::Outcome StreamKey::Decrypt(AVPacket &packet, const std::function<bool()> &isStopped)
{
    m_plain.resize(std::max<size_t>(m_plain.size(), packet.size));
    const Clock::time_point deadline = Clock::now() + longestWait;
    int size = 0;
    for (bool isFirstTry = true;; isFirstTry = false) {
        const int result = zeddon_decrypt_frame(m_userId.c_str(), m_macId.c_str(), m_request.c_str(), packet.data,
                                                packet.size, m_plain.data(), &size);
        if (result == ZEDDON_OK)
            break;
        // These two results mean that the key is not there yet. Any other failure ends the wait at
        // once.
        if (result != ZEDDON_INITING && result != ZEDDON_ERR_NOT_INITED) {
            m_wasRejected = true;
            return Rejected;
        }
        if (result == ZEDDON_ERR_NOT_INITED && Clock::now() - m_lastFetch >= betweenFetches)
            StartFetch();
        // After a time-out, later packets get one try each and do not block for 50 seconds again.
        // A key that arrives late is still used.
        if (m_hasTimedOut || isStopped())
            return NoKey;
        if (Clock::now() >= deadline) {
            m_logger("zeddon_is_inited() out of time, return value:" + std::to_string(result));
            zeddon_stop_init(m_userId.c_str(), m_macId.c_str(), m_request.c_str());
            m_hasTimedOut = true;
            return NoKey;
        }
        if (isFirstTry)
            m_logger("zeddon_is_inited() return unsuccess.");
        // A stop is noticed after about 100 ms at most, apart from the time the kit's calls take.
        std::this_thread::sleep_for(100ms);
    }

    if (size == packet.size)
        return Decrypted; // it held no segment
    if (size == 0)
        return Damaged;
    // Other references may share the data, as clones do, and must not see it change. A failure
    // here does not mark the key as rejected, so it is not released.
    if (av_packet_make_writable(&packet) < 0)
        return Rejected;
    m_plain.copy(packet.data, size);
    // Also clears the padding behind the shorter data, which FFmpeg's decoders expect to be zero.
    av_shrink_packet(&packet, size);
    return Decrypted;
}
