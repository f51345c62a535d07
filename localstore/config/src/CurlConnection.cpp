#include <Brannock/AbortableRequests.h>
#include <Brannock/CurlConnection.h>

#include <Deployment/Deployment.h>

#include <chrono>
#include <condition_variable>
#include <csignal>
#include <mutex>
#include <queue>

namespace {

// A handle that was used before keeps its open connections, but no option.
void prepare(CURL *handle)
{
    curl_easy_reset(handle);
    curl_easy_setopt(handle, CURLOPT_TIMEOUT, 20L);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, 10L);
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_SSL_VERIFYPEER, 1L);
    curl_easy_setopt(handle, CURLOPT_SSL_VERIFYHOST, 2L);
    const std::string certificate = deployment::extraCertificateFile();
    if (!certificate.empty()) // trusted in addition to the system's CAs, which libcurl finds in their own folder
        curl_easy_setopt(handle, CURLOPT_CAINFO, certificate.c_str());
}

CURL *makeHandle()
{
    CURL *handle = curl_easy_init();
    if (handle)
        prepare(handle);
    return handle;
}

// A thread-safe pool of handles, which are created on demand.
class CurlConnectionPool
{
public:
    ~CurlConnectionPool()
    {
        for (; !m_idle.empty(); m_idle.pop())
            curl_easy_cleanup(m_idle.front());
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

// libcurl asks at least once a second.
int endIfUnwanted(void *, curl_off_t, curl_off_t, curl_off_t, curl_off_t)
{
    return AbortableRequests::areUnwanted();
}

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
    if (handle && AbortableRequests::exist()) {
        curl_easy_setopt(handle, CURLOPT_NOPROGRESS, 0L);
        curl_easy_setopt(handle, CURLOPT_XFERINFOFUNCTION, endIfUnwanted);
    }
    return handle;
}

void RevokeCurlConnection(CURL *handle, std::uint16_t isPooled)
{
    if (!isPooled || !pool)
        curl_easy_cleanup(handle);
    else if (handle)
        pool->takeBack(handle);
}
