#pragma once

#include <Brannock/Export.h>

#include <curl/curl.h>

#include <cstdint>

// The process's reusable HTTP handles. A request borrows one and gives it back with the mark it came with:
//
//     std::uint16_t isPooled = 0;
//     CURL *handle = InvokeCurlConnection(isPooled);
//     ...
//     RevokeCurlConnection(handle, isPooled);
//
// A handle comes with time-outs, verified TLS and the deployment's extra certificate, and with nothing else set.
// Any thread may borrow between InitializeCurl and UnInitializeCurl.

// Sets libcurl up for the process too, so it comes before any other use of it.
BRANNOCK_API void InitializeCurl();

// Comes after the last handle has been given back.
BRANNOCK_API void UnInitializeCurl();

// Waits at most 200 ms for a handle of the pool, then makes one that lives until it is given back. Null when there is
// none to be had.
BRANNOCK_API CURL *InvokeCurlConnection(std::uint16_t &isPooled);
BRANNOCK_API void RevokeCurlConnection(CURL *handle, std::uint16_t isPooled);
