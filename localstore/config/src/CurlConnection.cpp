#include <Brannock/AbortableRequests.h>
#include <Brannock/CurlConnection.h>

#include <Deployment/Deployment.h>
#include <PlatformOs/KeepAlive.h>
#include <PlatformOs/ProxyLogins.h>

#include <chrono>
#include <condition_variable>
#include <csignal>
#include <mutex>
#include <queue>
#include <unordered_map>

namespace {

constexpr int checkInterval = 50; // milliseconds, in which an abortion is noticed

// Each handle has a multi handle of its own, which holds its open connections. CURLOPT_PRIVATE could not hold it:
// borrowers may reset their handle. Never destroyed, as requests may still run when the program ends.
std::mutex connectionsMutex; // guards allConnections
auto &allConnections = *new std::unordered_map<CURL *, CURLM *>;

CURLM *connectionsOf(CURL *handle)
{
    const std::lock_guard<std::mutex> lock(connectionsMutex);
    const auto found = allConnections.find(handle);
    return found == allConnections.end() ? nullptr : found->second;
}

// After a change of the network, the connections of the former address are silent, and each would hold up a request
// until its time limit.
int watchConnection(void *, curl_socket_t socket, curlsocktype)
{
    os::enableKeepAlive(socket);
    return CURL_SOCKOPT_OK;
}

// A handle that was used before keeps its open connections, but no option.
void prepare(CURL *handle)
{
    curl_easy_reset(handle);
    // The reset keeps these two. The share goes first, or the borrower's shared cookies would be deleted.
    curl_easy_setopt(handle, CURLOPT_SHARE, nullptr);
    curl_easy_setopt(handle, CURLOPT_COOKIELIST, "ALL");
    curl_easy_setopt(handle, CURLOPT_TIMEOUT, 20L);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, 10L);
    curl_easy_setopt(handle, CURLOPT_SOCKOPTFUNCTION, watchConnection);
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L); // the end of a request does not wait for a name lookup that hangs
    curl_easy_setopt(handle, CURLOPT_PROXYAUTH, os::proxyLogins);
    curl_easy_setopt(handle, CURLOPT_SSL_VERIFYPEER, 1L);
    curl_easy_setopt(handle, CURLOPT_SSL_VERIFYHOST, 2L);
    const std::string certificate = deployment::extraCertificateFile();
    if (!certificate.empty()) // trusted in addition to the system's CAs, which libcurl finds in their own folder
        curl_easy_setopt(handle, CURLOPT_CAINFO, certificate.c_str());
}

CURL *makeHandle()
{
    CURL *handle = curl_easy_init();
    if (!handle)
        return nullptr;
    prepare(handle);
    const std::lock_guard<std::mutex> lock(connectionsMutex);
    allConnections[handle] = curl_multi_init();
    return handle;
}

void destroy(CURL *handle)
{
    CURLM *const connections = connectionsOf(handle);
    {
        const std::lock_guard<std::mutex> lock(connectionsMutex);
        allConnections.erase(handle);
    }
    curl_easy_cleanup(handle);
    curl_multi_cleanup(connections);
}

// A thread-safe pool of handles, which are created on demand.
class CurlConnectionPool
{
public:
    ~CurlConnectionPool()
    {
        for (; !m_idle.empty(); m_idle.pop())
            destroy(m_idle.front());
    }

    // Waits a while for a handle. False when all are still lent.
    bool lend(CURL *&handle)
    {
        const auto isOneFree = [this] { return !m_idle.empty() || m_created < maximum; };
        std::unique_lock<std::mutex> lock(m_mutex);
        if (!m_returned.wait_for(lock, longestWait, isOneFree))
            return false;
        if (m_idle.empty()) {
            handle = makeHandle();
            m_created += handle ? 1 : 0;
        } else {
            handle = m_idle.front();
            m_idle.pop();
        }
        return true;
    }

    void takeBack(CURL *handle)
    {
        prepare(handle);
        {
            const std::lock_guard<std::mutex> lock(m_mutex);
            m_idle.push(handle);
        }
        m_returned.notify_one();
    }

private:
    static constexpr int maximum = 10;
    static constexpr std::chrono::milliseconds longestWait{200};

    std::mutex m_mutex; // guards the members below
    std::condition_variable m_returned;
    std::queue<CURL *> m_idle;
    int m_created = 0;
};

CurlConnectionPool *pool = nullptr;

} // namespace

void InitializeCurl()
{
    if (pool)
        return;
    std::signal(SIGPIPE,
                SIG_IGN); // with CURLOPT_NOSIGNAL libcurl no longer ignores SIGPIPE, which would end the process
    curl_global_init(CURL_GLOBAL_ALL);
    pool = new CurlConnectionPool;
}

void UnInitializeCurl()
{
    if (!pool)
        return;
    delete pool;
    pool = nullptr;
    curl_global_cleanup();
}

CURL *InvokeCurlConnection(std::uint16_t &isPooled)
{
    isPooled = 0;
    if (!pool)
        return nullptr;
    CURL *handle = nullptr;
    isPooled = pool->lend(handle);
    if (!isPooled)
        handle = makeHandle();
    return handle;
}

void RevokeCurlConnection(CURL *handle, std::uint16_t isPooled)
{
    if (!handle)
        return;
    if (isPooled && pool)
        pool->takeBack(handle);
    else
        destroy(handle);
}

CURLcode PerformRequest(CURL *handle)
{
    const auto sent = AbortableRequests::Clock::now();
    CURLM *const connections = connectionsOf(handle);
    if (curl_multi_add_handle(connections, handle) != CURLM_OK)
        return CURLE_FAILED_INIT;
    CURLcode result = CURLE_OK;
    for (int running = 1; running > 0 && result == CURLE_OK;) {
        if (AbortableRequests::areUnwanted(sent))
            result = CURLE_ABORTED_BY_CALLBACK;
        else if (curl_multi_perform(connections, &running) != CURLM_OK)
            result = CURLE_FAILED_INIT;
        else if (running > 0)
            curl_multi_poll(connections, nullptr, 0, checkInterval, nullptr);
    }
    int rest = 0;
    if (const CURLMsg *message = curl_multi_info_read(connections, &rest); message && result == CURLE_OK)
        result = message->data.result;
    curl_multi_remove_handle(connections, handle);
    return result;
}
