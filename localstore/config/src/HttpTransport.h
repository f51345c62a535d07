#pragma once

#include <Brannock/RequestEffect.h>

#include <curl/curl.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <future>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

// A request on its way. Its handle belongs to the transport until the result is there.
struct Transfer
{
    Transfer(CURL *handle, RequestEffect effect, std::function<void()> onEnd)
        : handle(handle), effect(effect), onEnd(std::move(onEnd))
    {
    }

    void end(CURLcode code)
    {
        if (onEnd)
            onEnd();
        result.set_value(code);
    }

    CURL *const handle;
    const RequestEffect effect;
    const std::function<void()> onEnd;
    std::promise<CURLcode> result;
    std::atomic<bool> isUnwanted{false};
    int timesSent = 0; // of the transport's thread
};

// Carries requests on a thread of its own, which starts with the first one. They share open connections, TLS sessions
// and the addresses of hosts.
//
// The number of connections has no limit, so no request ever waits for another one. HTTP/2 isn't used: it would put all
// requests to a service onto one connection, where a lost packet delays all of them, and libcurl would repeat those
// that the service drops.
class HttpTransport
{
public:
    HttpTransport();
    ~HttpTransport();
    HttpTransport(const HttpTransport &) = delete;
    HttpTransport &operator=(const HttpTransport &) = delete;

    // Any thread may call these.
    void start(const std::shared_ptr<Transfer> &transfer);
    void abort(Transfer &transfer);

    // Whether the connections to the host of this URL have probably been closed since their last use. The first caller
    // is supposed to open one.
    bool expectUse(const std::string &url);

    // Ends the thread. Running requests fail, and so do later ones.
    void stop();

private:
    void run();
    bool acceptNew();
    void add(const std::shared_ptr<Transfer> &transfer);
    void endUnwanted();
    void finish(CURL *handle, CURLcode result);

    CURLM *const m_connections = curl_multi_init();
    CURLSH *const m_sessions = curl_share_init();

    // Of the thread alone.
    std::map<CURL *, std::shared_ptr<Transfer>> m_running;
    std::chrono::steady_clock::time_point m_trustedSince; // connections that have been idle for longer may be dead

    std::mutex m_mutex; // guards the members below
    std::vector<std::shared_ptr<Transfer>> m_new;
    std::map<std::string, std::chrono::steady_clock::time_point> m_lastUses; // of expected hosts, by URL
    bool m_isStopped = false;
    std::thread m_thread;
};
