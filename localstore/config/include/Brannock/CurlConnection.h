#pragma once

#include <Brannock/Export.h>

#include <curl/curl.h>

#include <cstdint>

// A pool of reusable HTTP handles. A request borrows one and returns it together with the flag it came with:
//
//     std::uint16_t isPooled = 0;
//     CURL *handle = InvokeCurlConnection(isPooled);
//     ...
//     const CURLcode result = PerformRequest(handle);
//     RevokeCurlConnection(handle, isPooled);
//
// A handle comes with time-outs, verified TLS and the deployment's extra certificate, and with nothing else set.
// Any thread may borrow between InitializeCurl and UnInitializeCurl.

// Also initialises libcurl for the process, so call it before any other use of libcurl.
BRANNOCK_API void InitializeCurl();

// Call it after the last handle has been returned.
BRANNOCK_API void UnInitializeCurl();

// Waits at most 200 ms for a pooled handle, then creates a temporary one. Returns null when that fails.
BRANNOCK_API CURL *InvokeCurlConnection(std::uint16_t &isPooled);
BRANNOCK_API void RevokeCurlConnection(CURL *handle, std::uint16_t isPooled);

// Like curl_easy_perform(), but fails at once when nobody needs the response any more (see AbortableRequests).
BRANNOCK_API CURLcode PerformRequest(CURL *handle);
