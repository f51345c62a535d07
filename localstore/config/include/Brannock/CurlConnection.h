#pragma once

#include <Brannock/Export.h>
#include <Brannock/RequestEffect.h>

#include <curl/curl.h>

#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

// HTTP requests. One thread carries those of the whole process, over shared connections. A request borrows a handle and
// returns it together with the flag it came with:
//
//     std::uint16_t isPooled = 0;
//     CURL *handle = InvokeCurlConnection(isPooled);
//     ...
//     const CURLcode result = PerformRequest(handle, OnlyReads);
//     RevokeCurlConnection(handle, isPooled);
//
// A handle comes with time-outs, verified TLS and the deployment's extra certificate, and with nothing else set. The
// functions that are set on it, such as CURLOPT_WRITEFUNCTION, are called on the thread that carries all requests, so
// they must not wait for anything.
//
// Any thread may send requests between InitializeCurl and UnInitializeCurl.

// Also initialises libcurl for the process, so call it before any other use of libcurl.
BRANNOCK_API void InitializeCurl();

// Running requests fail, and so do later ones. Also happens when the process exits.
BRANNOCK_API void UnInitializeCurl();

// Returns null when there is no pool, or no memory.
BRANNOCK_API CURL *InvokeCurlConnection(std::uint16_t &isPooled);
BRANNOCK_API void RevokeCurlConnection(CURL *handle, std::uint16_t isPooled);

// Like curl_easy_perform(), but fails at once when nobody needs the response any more (see AbortableRequests).
BRANNOCK_API CURLcode PerformRequest(CURL *handle, RequestEffect effect);

// Opens a connection to the host of this URL unless one is probably open, and returns at once. A request that is about
// to follow then takes one round trip in place of three. The host gets a HEAD request.
BRANNOCK_API void PrepareConnection(const std::string &url);

// A request whose caller does something else while it runs.
class BRANNOCK_API RunningRequest
{
public:
    // `onEnd` is called on the thread that carries all requests.
    RunningRequest(CURL *handle, RequestEffect effect, std::function<void()> onEnd);
    ~RunningRequest();
    RunningRequest(const RunningRequest &) = delete;
    RunningRequest &operator=(const RunningRequest &) = delete;

    // Aborts the request if it still runs. The handle is the caller's again.
    CURLcode end();

private:
    friend CURLcode PerformRequest(CURL *, RequestEffect);
    bool endsWithin(std::chrono::milliseconds time) const;

    struct Private;
    const std::unique_ptr<Private> m_private;
};
