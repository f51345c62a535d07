#include "CurlHttpDownload.h"

#include <PlatformOs/ProxyLogins.h>

#include <curl/curl.h>

#include <algorithm>
#include <memory>

namespace vosk {
namespace {

std::string trimmed(const std::string &text)
{
    const std::size_t first = text.find_first_not_of(' ');
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(' ') + 1 - first);
}

std::size_t receiveHeader(char *data, std::size_t, std::size_t length, void *user)
{
    const auto &request = *static_cast<const HttpDownloadParam *>(user);
    if (length <= 3 || !request.onHeader)
        return length;
    const std::string line(data, length - 2);
    const std::size_t colon = line.find(':'), space = line.find(' ');
    if (colon != std::string::npos && colon > 0 && colon + 1 < line.size()) {
        std::string key = trimmed(line.substr(0, colon));
        std::transform(key.begin(), key.end(), key.begin(), [](unsigned char letter) { return std::tolower(letter); });
        request.onHeader(key, trimmed(line.substr(colon + 1)));
    } else if (line.rfind("HTTP/", 0) == 0 && space != std::string::npos) {
        request.onHeader("__status_code", line.substr(space + 1, line.find(' ', space + 1) - space - 1));
    }
    return length;
}

std::size_t receiveBody(char *data, std::size_t, std::size_t length, void *user)
{
    if (const auto &request = *static_cast<const HttpDownloadParam *>(user); request.onResponse)
        request.onResponse(data, length);
    return length;
}

CURLM *createMultiHandle()
{
    static const CURLcode initialised = curl_global_init(CURL_GLOBAL_ALL);
    return initialised == CURLE_OK ? curl_multi_init() : nullptr;
}

} // namespace

CurlHttpDownload::CurlHttpDownload() : m_multi(createMultiHandle()) {}

CurlHttpDownload::~CurlHttpDownload()
{
    curl_multi_cleanup(m_multi);
}

int CurlHttpDownload::download(const HttpDownloadParam &request)
{
    const std::unique_ptr<CURL, decltype(&curl_easy_cleanup)> handle(curl_easy_init(), curl_easy_cleanup);
    CURL *const easy = handle.get();
    if (!m_multi || !easy)
        return -1;
    curl_slist *headers = nullptr;
    for (const auto &[key, value] : request.headers) {
        if (const std::string line = key + ':' + value; line.find_first_of("\r\n") == std::string::npos)
            headers = curl_slist_append(headers, line.c_str());
    }
    curl_easy_setopt(easy, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(easy, CURLOPT_PROXYAUTH, os::proxyLogins);
    curl_easy_setopt(easy, CURLOPT_HTTPHEADER, headers);
    if (!request.body.empty())
        curl_easy_setopt(easy, CURLOPT_POSTFIELDS, request.body.c_str());
    if (!request.caFile.empty())
        curl_easy_setopt(easy, CURLOPT_CAINFO, request.caFile.c_str());
    curl_easy_setopt(easy, CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L); // a proxy's request to log in is no failure
    curl_easy_setopt(easy, CURLOPT_HEADERFUNCTION, receiveHeader);
    curl_easy_setopt(easy, CURLOPT_HEADERDATA, &request);
    curl_easy_setopt(easy, CURLOPT_WRITEFUNCTION, receiveBody);
    curl_easy_setopt(easy, CURLOPT_WRITEDATA, &request);
    curl_easy_setopt(easy, CURLOPT_CONNECTTIMEOUT, long(request.timeout));
    curl_easy_setopt(easy, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(easy, CURLOPT_LOW_SPEED_TIME, long(request.timeout));
    curl_easy_setopt(easy, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(easy, CURLOPT_QUICK_EXIT, 1L); // a name lookup that hangs must not delay a stop

    curl_multi_add_handle(m_multi, easy);
    const int result = run();
    curl_multi_remove_handle(m_multi, easy);
    curl_slist_free_all(headers);
    return result;
}

int CurlHttpDownload::run()
{
    for (int running = 1; !m_isStopped;) {
        if (curl_multi_perform(m_multi, &running) != CURLM_OK)
            return -1;
        if (running == 0)
            return 0;
        if (curl_multi_poll(m_multi, nullptr, 0, 1000, nullptr) != CURLM_OK)
            return -1;
    }
    return -2;
}

void CurlHttpDownload::stop()
{
    m_isStopped = true;
    curl_multi_wakeup(m_multi);
}

} // namespace vosk
