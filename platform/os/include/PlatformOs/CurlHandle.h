#pragma once

#include <curl/curl.h>

namespace os {

// For CURLOPT_PROXYAUTH: how to log in to a proxy whose address has a user name and password. libcurl's default is
// Basic alone, which some proxies refuse. Not Negotiate: libcurl prefers it to the others, and it needs a Kerberos
// ticket.
constexpr long proxyLogins = CURLAUTH_BASIC | CURLAUTH_DIGEST | CURLAUTH_NTLM;

// For requests that have a connection of their own; those of the REST clients share some (Brannock/CurlConnection.h).
// Inline, so that only its users link libcurl.
inline CURL *createCurlHandle()
{
    CURL *const handle = curl_easy_init();
    curl_easy_setopt(handle, CURLOPT_PROXYAUTH, proxyLogins);
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L); // a name lookup that hangs must not outlast the request
    return handle;
}

} // namespace os
