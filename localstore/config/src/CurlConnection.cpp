#include <Brannock/AbortableRequests.h>
#include <Brannock/CurlConnection.h>

#include "HttpTransport.h"

#include <Deployment/Deployment.h>
#include <PlatformOs/CurlHandle.h>
#include <PlatformOs/KeepAlive.h>

#include <fcntl.h>

#include <csignal>
#include <cstdlib>
#include <queue>

namespace {

constexpr std::chrono::milliseconds checkInterval{50}; // in which an abortion is noticed

int prepareSocket(void *, curl_socket_t socket, curlsocktype)
{
    os::enableKeepAlive(socket);        // after a change of the network, the former connections are silent
    fcntl(socket, F_SETFD, FD_CLOEXEC); // the relay program would keep the connection open
    return CURL_SOCKOPT_OK;
}

void prepare(CURL *handle)
{
    curl_easy_setopt(handle, CURLOPT_COOKIEFILE, nullptr); // the reset keeps cookies, and leaks these names
    curl_easy_reset(handle);
    curl_easy_setopt(handle, CURLOPT_TIMEOUT, 20L); // each REST client sets limits of its own
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, 10L);
    curl_easy_setopt(handle, CURLOPT_SOCKOPTFUNCTION, prepareSocket);
    curl_easy_setopt(handle, CURLOPT_PROXYAUTH, os::proxyLogins);
    curl_easy_setopt(handle, CURLOPT_SSL_VERIFYPEER, 1L);
    curl_easy_setopt(handle, CURLOPT_SSL_VERIFYHOST, 2L);
    const std::string certificate = deployment::extraCertificateFile();
    if (!certificate.empty()) // trusted in addition to the system's CAs, which libcurl finds in their own folder
        curl_easy_setopt(handle, CURLOPT_CAINFO, certificate.c_str());
    else if (curl_version_info(CURLVERSION_NOW)->cainfo)
        // These are in one file, too, which takes as long to read as ten requests. libcurl keeps what it has read
        // unless it has a folder to look into.
        curl_easy_setopt(handle, CURLOPT_CAPATH, nullptr);
}

CURL *makeHandle()
{
    CURL *const handle = curl_easy_init();
    if (handle)
        prepare(handle);
    return handle;
}

// The handles that are lent, and what carries their requests. Thread-safe.
class CurlConnectionPool
{
public:
    ~CurlConnectionPool()
    {
        for (; !m_idle.empty(); m_idle.pop())
            curl_easy_cleanup(m_idle.front());
    }

    // False when as many as the pool may hold are lent.
    bool lend(CURL *&handle)
    {
        const std::lock_guard<std::mutex> lock(m_mutex);
        if (!m_idle.empty()) {
            handle = m_idle.front();
            m_idle.pop();
        } else if (m_created < maximum) {
            handle = makeHandle();
            m_created += handle ? 1 : 0;
        } else {
            return false;
        }
        return true;
    }

    void takeBack(CURL *handle)
    {
        prepare(handle);
        const std::lock_guard<std::mutex> lock(m_mutex);
        m_idle.push(handle);
    }

    HttpTransport transport;

private:
    static constexpr int maximum = 10;

    std::mutex m_mutex; // guards the members below
    std::queue<CURL *> m_idle;
    int m_created = 0;
};

using SharedPool = std::shared_ptr<CurlConnectionPool>;
SharedPool &currentPool = *new SharedPool; // never destroyed, as requests may be sent while the process exits

} // namespace

void InitializeCurl()
{
    if (std::atomic_load(&currentPool))
        return;
    // With CURLOPT_NOSIGNAL libcurl no longer ignores SIGPIPE, which would end the process.
    std::signal(SIGPIPE, SIG_IGN);
    curl_global_init(CURL_GLOBAL_ALL);
    std::atomic_store(&currentPool, std::make_shared<CurlConnectionPool>());
    static const int isRegistered = std::atexit(UnInitializeCurl); // runs before the clean-up of libcurl's libraries
    static_cast<void>(isRegistered);
}

// libcurl itself stays initialised: others use it, too.
void UnInitializeCurl()
{
    if (const SharedPool pool = std::atomic_exchange(&currentPool, SharedPool()))
        pool->transport.stop();
}

CURL *InvokeCurlConnection(std::uint16_t &isPooled)
{
    isPooled = 0;
    const SharedPool pool = std::atomic_load(&currentPool);
    if (!pool)
        return nullptr;
    CURL *handle = nullptr;
    isPooled = pool->lend(handle);
    return isPooled ? handle : makeHandle();
}

void RevokeCurlConnection(CURL *handle, std::uint16_t isPooled)
{
    const SharedPool pool = std::atomic_load(&currentPool);
    if (handle && isPooled && pool)
        pool->takeBack(handle);
    else
        curl_easy_cleanup(handle);
}

void PrepareConnection(const std::string &url)
{
    const SharedPool pool = std::atomic_load(&currentPool);
    CURL *const handle = pool && pool->transport.expectUse(url) ? makeHandle() : nullptr;
    if (!handle)
        return;
    curl_easy_setopt(handle, CURLOPT_URL, url.c_str());
    curl_easy_setopt(handle, CURLOPT_NOBODY, 1L);
    pool->transport.start(std::make_shared<Transfer>(handle, OnlyReads, [handle] { curl_easy_cleanup(handle); }));
}

struct RunningRequest::Private
{
    const SharedPool pool;
    const std::shared_ptr<Transfer> transfer;
    std::future<CURLcode> result;
};

RunningRequest::RunningRequest(CURL *handle, RequestEffect effect, std::function<void()> onEnd)
    : m_private(
          new Private{std::atomic_load(&currentPool), std::make_shared<Transfer>(handle, effect, std::move(onEnd)), {}})
{
    m_private->result = m_private->transfer->result.get_future();
    if (m_private->pool)
        m_private->pool->transport.start(m_private->transfer);
    else
        m_private->transfer->end(CURLE_FAILED_INIT);
}

RunningRequest::~RunningRequest()
{
    if (m_private->result.valid())
        end();
}

CURLcode RunningRequest::end()
{
    if (!endsWithin({}))
        m_private->pool->transport.abort(*m_private->transfer);
    return m_private->result.get();
}

bool RunningRequest::endsWithin(std::chrono::milliseconds time) const
{
    return m_private->result.wait_for(time) == std::future_status::ready;
}

CURLcode PerformRequest(CURL *handle, RequestEffect effect)
{
    const auto sent = AbortableRequests::Clock::now();
    if (AbortableRequests::areUnwanted(sent))
        return CURLE_ABORTED_BY_CALLBACK;
    RunningRequest request(handle, effect, {});
    while (!request.endsWithin(checkInterval) && !AbortableRequests::areUnwanted(sent)) {
    }
    return request.end();
}
