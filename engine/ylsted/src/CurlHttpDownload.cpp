/*
 * Runs HTTP transfers on one curl multi handle, driven by whichever thread is inside download(). A
 * prepared request joins that handle at once and collects its headers and first bytes in its
 * Transfer. download() looks for a matching Transfer, waits until it has begun, hands over what
 * was collected and then runs it to its end; without a match it starts a new one. While run()
 * waits for one transfer, curl moves the others on too. The stop flag and curl's wakeup are the
 * means by which another thread reaches into this loop.
 */
#include "CurlHttpDownload.h"

#include <PlatformOs/CurlHandle.h>

#include <algorithm>
#include <utility>
#include <vector>

namespace vosk {
namespace {

constexpr std::size_t mostReceivedAhead = 4 << 20; // bytes of one response

// Removes spaces only, not tabs. For "  a b " the first letter is at 2 and the last at 4, so 4 + 1
// - 2 = 3 characters remain: "a b". Text made only of spaces gives an empty string.
std::string trimmed(const std::string &text)
{
    const std::size_t first = text.find_first_not_of(' ');
    return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(' ') + 1 - first);
}

CURLM *createMultiHandle()
{
    // The static makes curl's global setup run once, even when several threads create the first
    // objects together. If it failed, each object gets a null handle, which the constructor of
    // Transfer checks.
    static const CURLcode initialised = curl_global_init(CURL_GLOBAL_ALL);
    return initialised == CURLE_OK ? curl_multi_init() : nullptr;
}

} // namespace

// One request, and what has been received before anybody wanted it.
class CurlHttpDownload::Transfer
{
public:
    Transfer(CURLM *multi, const HttpDownloadParam &request);
    ~Transfer();
    // curl holds a pointer to this object for its callbacks, so it must stay at one address.
    Transfer(const Transfer &) = delete;

    // Headers are not compared: a prepared request goes out with the headers it had at prepare().
    bool isFor(const HttpDownloadParam &request) const
    {
        return request.url == m_request.url && request.body == m_request.body;
    }

    bool hasEnded() const { return !isRunning; }
    // A response without a body counts as begun only once it has ended, and so does a transfer
    // that failed.
    bool hasBegun() const { return !m_body.empty() || !isRunning; }

    // Whether the service or the connection seems to be overloaded.
    bool hasFailed() const;

    // Passes on what has been received, and from now on all that follows.
    void deliverTo(const HttpDownloadParam &request);

    // Set when curl accepts the transfer and cleared by run() when curl reports its end.
    bool isRunning = false;
    CURLcode result = CURLE_FAILED_INIT; // valid when it has run

private:
    static std::size_t receiveHeader(char *data, std::size_t, std::size_t length, void *self);
    static std::size_t receiveBody(char *data, std::size_t, std::size_t length, void *self);
    void addHeader(const std::string &key, const std::string &value);

    CURLM *const m_multi;
    CURL *const m_easy;
    curl_slist *m_headerLines = nullptr;
    HttpDownloadParam m_request; // the callbacks are those of deliverTo
    std::vector<std::pair<std::string, std::string>> m_headers;
    std::string m_body;
    bool m_isDelivering = false;
    bool m_isPaused = false;
};

// Without handles, isRunning stays false and result stays CURLE_FAILED_INIT, so the transfer
// counts as ended and failed.
CurlHttpDownload::Transfer::Transfer(CURLM *multi, const HttpDownloadParam &request)
    : m_multi(multi), m_easy(os::createCurlHandle()), m_request(request)
{
    if (!m_multi || !m_easy)
        return;
    for (const auto &[key, value] : request.headers) {
        // A line break inside a header would end it and begin another one, so such a header is
        // left out.
        if (const std::string line = key + ':' + value; line.find_first_of("\r\n") == std::string::npos)
            m_headerLines = curl_slist_append(m_headerLines, line.c_str());
    }
    curl_easy_setopt(m_easy, CURLOPT_PRIVATE, this);
    curl_easy_setopt(m_easy, CURLOPT_URL, request.url.c_str());
    curl_easy_setopt(m_easy, CURLOPT_PROTOCOLS_STR, "http,https");
    curl_easy_setopt(m_easy, CURLOPT_HTTPHEADER, m_headerLines);
    // curl does not copy the body, so the pointer must go to m_request, which lives as long as the
    // handle, and not to the caller's request.
    if (!request.body.empty())
        curl_easy_setopt(m_easy, CURLOPT_POSTFIELDS, m_request.body.c_str());
    if (!request.caFile.empty())
        curl_easy_setopt(m_easy, CURLOPT_CAINFO, request.caFile.c_str());
    curl_easy_setopt(m_easy, CURLOPT_SUPPRESS_CONNECT_HEADERS, 1L); // a proxy's request to log in is no failure
    curl_easy_setopt(m_easy, CURLOPT_HEADERFUNCTION, receiveHeader);
    curl_easy_setopt(m_easy, CURLOPT_HEADERDATA, this);
    curl_easy_setopt(m_easy, CURLOPT_WRITEFUNCTION, receiveBody);
    curl_easy_setopt(m_easy, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(m_easy, CURLOPT_CONNECTTIMEOUT, long(request.timeout));
    // Less than one byte per second for `timeout` seconds ends the transfer with an error. There
    // is no limit on the total time.
    curl_easy_setopt(m_easy, CURLOPT_LOW_SPEED_LIMIT, 1L);
    curl_easy_setopt(m_easy, CURLOPT_LOW_SPEED_TIME, long(request.timeout));
    isRunning = curl_multi_add_handle(m_multi, m_easy) == CURLM_OK;
}

CurlHttpDownload::Transfer::~Transfer()
{
    // The easy handle must leave the multi handle before its cleanup. The header list goes last
    // because curl uses it without copying it.
    curl_multi_remove_handle(m_multi, m_easy);
    curl_easy_cleanup(m_easy);
    curl_slist_free_all(m_headerLines);
}

// Also works on a running transfer, whose status is known before its body is complete. 429 and 500
// to 504 count as overload; a 404 does not and is delivered like any other answer.
bool CurlHttpDownload::Transfer::hasFailed() const
{
    constexpr long tooManyRequests = 429, internalError = 500, gatewayTimeout = 504;
    long status = 0;
    curl_easy_getinfo(m_easy, CURLINFO_RESPONSE_CODE, &status);
    return (!isRunning && result != CURLE_OK) || status == tooManyRequests ||
           (status >= internalError && status <= gatewayTimeout);
}

// The order keeps the response in sequence: headers, then the stored body, then the rest.
// Continuing comes last because curl may call receiveBody from within curl_easy_pause, and those
// bytes follow the stored ones.
void CurlHttpDownload::Transfer::deliverTo(const HttpDownloadParam &request)
{
    m_request.onHeader = request.onHeader;
    m_request.onResponse = request.onResponse;
    m_isDelivering = true;
    for (const auto &[key, value] : std::exchange(m_headers, {}))
        addHeader(key, value);
    if (const std::string body = std::exchange(m_body, {}); !body.empty() && request.onResponse)
        request.onResponse(body.data(), body.size());
    if (std::exchange(m_isPaused, false))
        curl_easy_pause(m_easy, CURLPAUSE_CONT);
}

std::size_t CurlHttpDownload::Transfer::receiveHeader(char *data, std::size_t, std::size_t length, void *self)
{
    // The empty line that ends the headers has just its two line end characters, which the next
    // step cuts off.
    if (length <= 3)
        return length;
    const std::string line(data, length - 2);
    const std::size_t colon = line.find(':'), space = line.find(' ');
    // "Content-Length: 5" becomes the key "content-length" with the value "5". In "HTTP/1.1 200
    // OK" the spaces are at 8 and 12, so the three characters from 9 on give "200". Without a
    // second space the rest of the line is taken.
    if (colon != std::string::npos && colon > 0 && colon + 1 < line.size()) {
        std::string key = trimmed(line.substr(0, colon));
        std::transform(key.begin(), key.end(), key.begin(), [](unsigned char letter) { return std::tolower(letter); });
        static_cast<Transfer *>(self)->addHeader(key, trimmed(line.substr(colon + 1)));
    } else if (line.rfind("HTTP/", 0) == 0 && space != std::string::npos) {
        const std::string status = line.substr(space + 1, line.find(' ', space + 1) - space - 1);
        static_cast<Transfer *>(self)->addHeader("__status_code", status);
    }
    return length;
}

void CurlHttpDownload::Transfer::addHeader(const std::string &key, const std::string &value)
{
    if (!m_isDelivering)
        m_headers.emplace_back(key, value);
    else if (m_request.onHeader)
        m_request.onHeader(key, value);
}

std::size_t CurlHttpDownload::Transfer::receiveBody(char *data, std::size_t, std::size_t length, void *user)
{
    auto &self = *static_cast<Transfer *>(user);
    if (self.m_isDelivering) {
        if (self.m_request.onResponse)
            self.m_request.onResponse(data, length);
    } else if (self.m_body.size() + length > mostReceivedAhead) {
        // curl keeps the refused piece and passes it again after CURLPAUSE_CONT, so it must not be
        // appended here as well.
        self.m_isPaused = true;
        return CURL_WRITEFUNC_PAUSE;
    } else {
        self.m_body.append(data, length);
    }
    return length;
}

CurlHttpDownload::CurlHttpDownload() : m_multi(createMultiHandle()) {}

CurlHttpDownload::~CurlHttpDownload()
{
    // The transfers take themselves off the multi handle when destroyed, so they must go before it
    // does.
    m_prepared.clear();
    curl_multi_cleanup(m_multi);
}

void CurlHttpDownload::prepare(const HttpDownloadParam &request)
{
    // A transfer that could not start is queued too. download() then finds it failed and sends the
    // request again.
    if (!m_isOneAtATime)
        m_prepared.push_back(std::make_unique<Transfer>(m_multi, request));
}

void CurlHttpDownload::dropPrepared()
{
    m_prepared.clear();
}

int CurlHttpDownload::download(const HttpDownloadParam &request)
{
    std::unique_ptr<Transfer> transfer;
    const auto prepared = std::find_if(m_prepared.begin(), m_prepared.end(),
                                       [&](const auto &candidate) { return candidate->isFor(request); });
    if (prepared != m_prepared.end()) {
        // Taken out of the list first, so that clearing the list below cannot destroy it.
        transfer = std::move(*prepared);
        m_prepared.erase(prepared);
        if (const int result = run(*transfer, &Transfer::hasBegun))
            return result;
        if (transfer->hasFailed()) { // some services refuse several requests at once, or let them wait for too long
            // Nothing of the failed answer has reached the callbacks yet, so the same request can
            // be sent again from the start. A failure of this second attempt is delivered as it
            // is.
            transfer.reset();
            m_prepared.clear();
            m_isOneAtATime = true;
        }
    }
    if (!transfer) {
        transfer = std::make_unique<Transfer>(m_multi, request);
        if (!transfer->isRunning)
            return -1;
    }
    if (!m_isStopped)
        transfer->deliverTo(request);
    return run(*transfer, &Transfer::hasEnded);
}

// Drives all transfers until isDone holds for this one, so the same loop can wait for the
// beginning or the end. A transfer that got far enough during an earlier download returns at once.
int CurlHttpDownload::run(const Transfer &transfer, bool (Transfer::*isDone)() const)
{
    for (int count = 0; !m_isStopped;) {
        if ((transfer.*isDone)())
            return 0;
        if (curl_multi_perform(m_multi, &count) != CURLM_OK)
            return -1;
        // The ended transfer may be another one than that waited for. CURLINFO_PRIVATE leads back
        // to its Transfer, which would otherwise seem to run forever.
        while (const CURLMsg *message = curl_multi_info_read(m_multi, &count)) {
            Transfer *ended = nullptr;
            curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &ended);
            ended->isRunning = false;
            ended->result = message->data.result;
        }
        // Tests again, since the last step may have finished the transfer and waiting would then
        // waste up to a second. Network activity or stop() ends the wait early.
        if (!(transfer.*isDone)() && curl_multi_poll(m_multi, nullptr, 0, 1000, nullptr) != CURLM_OK)
            return -1;
    }
    return -2;
}

void CurlHttpDownload::stop()
{
    // The flag must be set before the wakeup, or the loop could wake, find it unset and wait
    // again.
    m_isStopped = true;
    curl_multi_wakeup(m_multi);
}

} // namespace vosk
