#pragma once

#include <curl/curl.h>

namespace os {

// For CURLOPT_PROXYAUTH: how to log in to a proxy whose address has a user name and password. libcurl's default is
// Basic alone, which some proxies refuse. Not Negotiate: libcurl prefers it to the others, and it needs a Kerberos
// ticket.
constexpr long proxyLogins = CURLAUTH_BASIC | CURLAUTH_DIGEST | CURLAUTH_NTLM;

} // namespace os
