#include "http/Urls.h"

#include <curl/curl.h>

#include <memory>

namespace netsdk {

std::string urlEncoded(const std::string &text)
{
    const std::unique_ptr<char, void (*)(void *)> encoded(curl_easy_escape(nullptr, text.data(), int(text.size())),
                                                          curl_free);
    return encoded ? encoded.get() : "";
}

} // namespace netsdk
