#include <SourceFeeds/HttpResponse.h>

#include <Ardley/Results.h>
#include <PlatformOs/CurlHandle.h>
#include <PlatformOs/Folders.h>

#include <cstdlib>
#include <cstring>
#include <utility>

namespace feeds {

using namespace vosk;

namespace {

constexpr size_t maxUnread = 1 << 20;
constexpr long maxRedirects = 10;
constexpr int pollInterval = 50; // milliseconds, in which a cancellation is noticed

CURLM *transfers()
{
    thread_local const std::unique_ptr<CURLM, CURLMcode (*)(CURLM *)> handle(curl_multi_init(), curl_multi_cleanup);
    return handle.get();
}

curl_slist *appendHeaders(curl_slist *list, const std::vector<std::string> &headers)
{
    for (const std::string &header : headers) {
        if (header.find_first_of("\r\n") == std::string::npos)
            list = curl_slist_append(list, header.c_str());
    }
    return list;
}

} // namespace

HttpResponse::HttpResponse(const HttpRequest &request, FeedOutput &output)
    : m_output(output), m_offset(request.offset), m_curl(os::createCurlHandle())
{
    const Timeouts timeouts = output.timeouts();
    const HttpOptions options = output.httpOptions();
    m_headers = appendHeaders(appendHeaders(m_headers, request.headers), options.headers);
    curl_easy_setopt(m_curl, CURLOPT_PRIVATE, this);
    curl_easy_setopt(m_curl, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(m_curl, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(m_curl, CURLOPT_HTTPHEADER, m_headers);
    if (request.body.empty()) {
        curl_easy_setopt(m_curl, CURLOPT_FOLLOWLOCATION, 1L);
        curl_easy_setopt(m_curl, CURLOPT_MAXREDIRS, maxRedirects);
        curl_easy_setopt(m_curl, CURLOPT_RESUME_FROM_LARGE, curl_off_t(request.offset));
    } else {
        curl_easy_setopt(m_curl, CURLOPT_COPYPOSTFIELDS, request.body.c_str());
    }
    curl_easy_setopt(m_curl, CURLOPT_WRITEFUNCTION, store);
    curl_easy_setopt(m_curl, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(m_curl, CURLOPT_CONNECTTIMEOUT_MS, long(timeouts.connect.count()));
    curl_easy_setopt(m_curl, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(m_curl, CURLOPT_LOW_SPEED_TIME, (long(timeouts.receive.count()) + 999) / 1000);
    // libcurl finds the system's CAs in their own folder.
    std::string authorities;
    for (const std::string &file : options.caFiles) {
        if (std::string content; os::readFile(file, content))
            authorities += content + '\n';
    }
    curl_blob blob{authorities.data(), authorities.size(), CURL_BLOB_COPY};
    if (!authorities.empty())
        curl_easy_setopt(m_curl, CURLOPT_CAINFO_BLOB, &blob);
    if (!m_curl || curl_multi_add_handle(transfers(), m_curl) != CURLM_OK)
        m_outcome = CURLE_OUT_OF_MEMORY;
}

HttpResponse::~HttpResponse()
{
    curl_multi_remove_handle(transfers(), m_curl);
    curl_easy_cleanup(m_curl);
    curl_slist_free_all(m_headers);
}

size_t HttpResponse::store(char *data, size_t, size_t size, void *user)
{
    auto &self = *static_cast<HttpResponse *>(user);
    if (self.m_unread.size() > maxUnread) {
        self.m_isPaused = true;
        return CURL_WRITEFUNC_PAUSE;
    }
    self.m_unread.append(data, size);
    return size;
}

bool HttpResponse::receive(std::string &bytes)
{
    while (m_unread.empty() && !m_outcome && !m_output.isCancelled())
        work();
    long status = 0;
    curl_easy_getinfo(m_curl, CURLINFO_RESPONSE_CODE, &status);
    if (m_unread.empty() || m_output.isCancelled() || status / 100 != 2)
        return false;
    bytes += m_unread;
    m_unread.clear();
    return true;
}

void HttpResponse::work()
{
    if (std::exchange(m_isPaused, false))
        curl_easy_pause(m_curl, CURLPAUSE_CONT);
    int count = 0;
    if (curl_multi_perform(transfers(), &count) != CURLM_OK)
        m_outcome = CURLE_FAILED_INIT;
    while (const CURLMsg *message = curl_multi_info_read(transfers(), &count)) {
        HttpResponse *response = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &response);
        response->m_outcome = message->data.result;
    }
    if (m_unread.empty() && !m_outcome)
        curl_multi_poll(transfers(), nullptr, 0, pollInterval, nullptr);
}

int HttpResponse::result() const
{
    long status = 0;
    curl_easy_getinfo(m_curl, CURLINFO_RESPONSE_CODE, &status);
    const CURLcode outcome = m_outcome.value_or(CURLE_OK);
    if (status >= 300 && (outcome == CURLE_OK || outcome == CURLE_RANGE_ERROR))
        return status >= 400 ? int(status) : VERR_PLAYBACK_SOURCE;
    if (outcome == CURLE_OK)
        return VERR_NONE;
    m_output.log(std::string("no response: ") + curl_easy_strerror(outcome));
    return outcome == CURLE_OPERATION_TIMEDOUT ? VERR_RECV_TIMEOUT
           : outcome == CURLE_OUT_OF_MEMORY    ? VERR_NO_MEMORY
                                               : VERR_NETWORK_CONNECT;
}

int64_t HttpResponse::fileSize() const
{
    // "bytes 0-999/5000": the part may end anywhere.
    curl_header *range = nullptr;
    if (curl_easy_header(m_curl, "Content-Range", 0, CURLH_HEADER, -1, &range) == CURLHE_OK) {
        const char *const size = std::strchr(range->value, '/');
        if (size && size[1] >= '0' && size[1] <= '9')
            return std::strtoll(size + 1, nullptr, 10);
    }
    curl_off_t length = -1;
    curl_easy_getinfo(m_curl, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    return length < 0 ? -1 : m_offset + length;
}

bool HttpResponse::canSendParts() const
{
    constexpr long partialContent = 206;
    long status = 0;
    curl_easy_getinfo(m_curl, CURLINFO_RESPONSE_CODE, &status);
    curl_header *units = nullptr;
    return status == partialContent ||
           (curl_easy_header(m_curl, "Accept-Ranges", 0, CURLH_HEADER, -1, &units) == CURLHE_OK &&
            std::string_view(units->value) == "bytes");
}

} // namespace feeds
