/*
 * Drives many HTTP requests at once on one thread, through libcurl's multi interface. New
 * transfers wait in a queue until that thread adds them, and each one leaves through finish, which
 * delivers its result. While the thread runs, other threads use the multi handle only to wake it,
 * because libcurl doesn't allow more.
 */
#include "HttpTransport.h"

#include <PlatformOs/KeepAlive.h>
#include <PlatformOs/Threads.h>

#include <algorithm>
#include <utility>

namespace {

using Clock = std::chrono::steady_clock;

// Beyond these, the one that has been idle for longest is closed, whichever service it leads to. Sixteen live views
// that start together open about 130.
constexpr long mostConnections = 128;
constexpr std::chrono::seconds longestIdle = std::chrono::hours(1); // most services close a connection long before
constexpr std::chrono::seconds usualIdle(50);                       // which most services allow
constexpr int longestPause = 60 * 60 * 1000;                        // milliseconds; whatever happens ends it

// When a connection that was used before turns out to be closed, libcurl sends the request again. That one gets a new
// connection, so that it is the last.
int countSending(void *data, char *, char *, int, int)
{
    auto &transfer = *static_cast<Transfer *>(data);
    // finish takes a count above 1 as a sign that older connections are dead.
    ++transfer.timesSent;
    curl_easy_setopt(transfer.handle, CURLOPT_FRESH_CONNECT, 1L);
    return CURL_PREREQFUNC_OK;
}

// "https://example.com:443"
std::string originOf(const std::string &url)
{
    const std::size_t host = url.find("://");
    // The search starts behind "://", so that these slashes don't count. Without a path the whole
    // URL is the origin.
    return host == std::string::npos ? url : url.substr(0, url.find('/', host + 3));
}

} // namespace

HttpTransport::HttpTransport()
{
    curl_multi_setopt(m_connections, CURLMOPT_MAXCONNECTS, mostConnections);
    // Needs no lock functions, because handles are attached to it only while they belong to the
    // transport's thread.
    curl_share_setopt(m_sessions, CURLSHOPT_SHARE, CURL_LOCK_DATA_SSL_SESSION);
}

HttpTransport::~HttpTransport()
{
    stop();
    curl_multi_cleanup(m_connections);
    curl_share_cleanup(m_sessions);
}

void HttpTransport::start(const std::shared_ptr<Transfer> &transfer)
{
    std::unique_lock<std::mutex> lock(m_mutex);
    if (m_isStopped) {
        // end runs the caller's onEnd, which should not happen under this mutex.
        lock.unlock();
        return transfer->end(CURLE_ABORTED_BY_CALLBACK);
    }
    m_new.push_back(transfer);
    // A new thread looks into the queue first and needs no wake-up.
    if (m_thread.joinable())
        curl_multi_wakeup(m_connections);
    else
        m_thread = os::startThread("http", [this] { run(); });
}

void HttpTransport::abort(Transfer &transfer)
{
    // The flag comes before the wake-up, so that the thread finds it set.
    transfer.isUnwanted = true;
    curl_multi_wakeup(m_connections);
}

bool HttpTransport::expectUse(const std::string &url)
{
    const std::lock_guard<std::mutex> lock(m_mutex);
    const auto [lastUse, isFirst] = m_lastUses.try_emplace(originOf(url), Clock::now());
    // With a last use 20 seconds ago the answer is false. After 60 seconds it is true, and the
    // renewed time makes the next callers get false.
    if (!isFirst && Clock::now() - lastUse->second < usualIdle)
        return false;
    lastUse->second = Clock::now();
    return true;
}

void HttpTransport::stop()
{
    std::thread thread;
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_isStopped = true;
        // Taking the thread out under the lock leaves nothing to join for a second call. The join
        // itself must happen without the lock, which the thread needs to finish its work.
        thread.swap(m_thread);
    }
    curl_multi_wakeup(m_connections);
    if (thread.joinable())
        thread.join();
}

void HttpTransport::run()
{
    while (acceptNew()) {
        int count = 0;
        curl_multi_perform(m_connections, &count);
        // Removing the handle in finish invalidates the message, so its values are passed as
        // copies.
        while (const CURLMsg *message = curl_multi_info_read(m_connections, &count))
            finish(message->easy_handle, message->data.result);
        endUnwanted();
        // A wake-up that arrives before the poll starts isn't lost: the poll then returns at once.
        curl_multi_poll(m_connections, nullptr, 0, longestPause, nullptr);
    }
    // Includes transfers that were still queued at the stop, so that nobody waits for a result
    // that never comes.
    while (!m_running.empty())
        finish(m_running.begin()->first, CURLE_ABORTED_BY_CALLBACK);
}

// False when the thread should end.
bool HttpTransport::acceptNew()
{
    std::unique_lock<std::mutex> lock(m_mutex);
    const auto accepted = std::exchange(m_new, {});
    const bool isStopped = m_isStopped;
    lock.unlock();
    // Must run without the lock, since add may call finish, which locks the same mutex.
    for (const auto &transfer : accepted)
        add(transfer);
    return !isStopped;
}

void HttpTransport::add(const std::shared_ptr<Transfer> &transfer)
{
    CURL *const handle = transfer->handle;
    const auto trusted = std::chrono::duration_cast<std::chrono::seconds>(Clock::now() - m_trustedSince);
    // If a dead connection was noticed 30 seconds ago, only those idle for up to 30 seconds are
    // used again. After two hours the limit is 3600 seconds.
    curl_easy_setopt(handle, CURLOPT_MAXAGE_CONN, long(std::min(trusted, longestIdle).count()));
    curl_easy_setopt(handle, CURLOPT_FRESH_CONNECT, transfer->effect == OnlyReads ? 0L : 1L);
    curl_easy_setopt(handle, CURLOPT_PREREQFUNCTION, countSending);
    curl_easy_setopt(handle, CURLOPT_PREREQDATA, transfer.get());
    curl_easy_setopt(handle, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
    curl_easy_setopt(handle, CURLOPT_SHARE, m_sessions);
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L); // a name lookup that hangs must not hold up the other requests
    // Has to come before the handle is added, as finish expects to find it here even when adding
    // fails.
    m_running[handle] = transfer;
    if (curl_multi_add_handle(m_connections, handle) != CURLM_OK)
        finish(handle, CURLE_FAILED_INIT);
}

void HttpTransport::endUnwanted()
{
    for (auto next = m_running.begin(); next != m_running.end();) {
        // Moves on before finish erases the element, which would invalidate an iterator to it.
        const auto transfer = (next++)->second;
        if (transfer->isUnwanted)
            finish(transfer->handle, CURLE_ABORTED_BY_CALLBACK);
    }
}

void HttpTransport::finish(CURL *handle, CURLcode result)
{
    const auto transfer = m_running.extract(handle).mapped();
    if (transfer->timesSent > 1) // after a change of the network, all connections are dead
        m_trustedSince = Clock::now();
    curl_socket_t kept = CURL_SOCKET_BAD;
    if (curl_easy_getinfo(handle, CURLINFO_ACTIVESOCKET, &kept) == CURLE_OK && kept != CURL_SOCKET_BAD)
        os::expectPromptPeer(kept);
    const char *url = nullptr;
    // The text belongs to the handle, so it is read before end gives the handle away. Only hosts
    // that expectUse has entered are updated.
    if (curl_easy_getinfo(handle, CURLINFO_EFFECTIVE_URL, &url) == CURLE_OK && url && result == CURLE_OK) {
        const std::lock_guard<std::mutex> lock(m_mutex);
        if (const auto lastUse = m_lastUses.find(originOf(url)); lastUse != m_lastUses.end())
            lastUse->second = Clock::now();
    }
    curl_multi_remove_handle(m_connections, handle);
    // Detached while the handle is still the transport's. The next line may free it or hand it to
    // another thread, so nothing may touch it afterwards.
    curl_easy_setopt(handle, CURLOPT_SHARE, nullptr);
    transfer->end(result);
}
