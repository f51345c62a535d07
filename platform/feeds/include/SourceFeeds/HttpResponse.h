#pragma once

#include <SourceFeeds/Feed.h>

#include <curl/curl.h>

namespace feeds {

struct HttpRequest
{
    std::string url;
    std::vector<std::string> headers; // "name: value"
    std::string body;                 // makes it a POST
    int64_t offset = 0;               // how many bytes of the file to leave out
};

// The response to a request. It is received on the calling thread, while that asks for more. All responses of a thread
// share their connections.
class HttpResponse
{
public:
    HttpResponse(const HttpRequest &request, FeedOutput &output);
    ~HttpResponse();
    HttpResponse(const HttpResponse &) = delete;
    HttpResponse &operator=(const HttpResponse &) = delete;

    // Waits for more and appends it to `bytes`. False at the end, after a failure, and when the feed is cancelled.
    bool receive(std::string &bytes);

    // What Feed::run would return for it. Valid once receive has returned false.
    int result() const;

    // Of the whole file; -1 when the server does not tell. Valid once something was received.
    int64_t fileSize() const;

    // Whether the server can send a part of the file. Some send the whole file when that is what the part is. The same.
    bool canSendParts() const;

    // Whether the request failed because the server sent the whole file in place of the part from `offset` on.
    bool hasIgnoredOffset() const { return m_outcome == CURLE_RANGE_ERROR; }

private:
    static size_t store(char *data, size_t, size_t size, void *user);
    void work();

    FeedOutput &m_output;
    const int64_t m_offset;
    CURL *const m_curl;
    curl_slist *m_headers = nullptr;
    std::string m_unread;
    bool m_isPaused = false;
    std::optional<CURLcode> m_outcome;
};

} // namespace feeds
