#include "http/Http.h"

#include <curl/curl.h>
#include <udt_trans/PlainNetwork.h>

#include <memory>

namespace netsdk {

std::string urlEncoded(const std::string &text)
{
    const std::unique_ptr<char, void (*)(void *)> encoded(curl_easy_escape(nullptr, text.data(), int(text.size())),
                                                          curl_free);
    return encoded ? encoded.get() : "";
}

std::string shortResponse(const std::string &url)
{
    char response[1024 + 1] = {}; // the library may fill all that it expects
    return http_get(url.c_str(), response) == -1 ? "" : response;
}

} // namespace netsdk
