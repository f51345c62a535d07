#pragma once

#include <atomic>
#include <functional>
#include <list>
#include <map>
#include <memory>
#include <string>

namespace vosk {

struct HttpDownloadParam
{
    std::string url;
    std::string caFile;
    int timeout = 15; // seconds, for connecting and for a transfer that stalls
    std::map<std::string, std::string> headers;
    std::string body; // empty: a GET

    // The key is in lower case. The status line comes as the key "__status_code".
    std::function<void(const std::string &key, const std::string &value)> onHeader;
    std::function<void(const char *data, std::size_t length)> onResponse;
};

// Runs HTTP requests on the caller's thread, over connections that it keeps. The responses come one after the other,
// but later requests may be under way already.
class CurlHttpDownload
{
public:
    CurlHttpDownload();
    CurlHttpDownload(const CurlHttpDownload &) = delete;
    ~CurlHttpDownload();

    // Sends a request ahead of the download() with the same URL and body, which alone uses the callbacks. Until then
    // the response arrives while other downloads run, and only its first few MB. When that overloads the
    // service or the line, requests are sent one at a time from then on.
    void prepare(const HttpDownloadParam &request);
    void dropPrepared();

    // 0 when the transfer has ended, however it went: the callbacks show that. -1 when it could not run, -2 when it was
    // cancelled.
    int download(const HttpDownloadParam &request);

    // Cancels the running transfer and all later ones. Any thread may call it, and so may the callbacks.
    void stop();

private:
    class Transfer;
    int run(const Transfer &transfer, bool (Transfer::*isDone)() const);

    void *m_multi;
    std::list<std::unique_ptr<Transfer>> m_prepared;
    bool m_isOneAtATime = false;
    std::atomic<bool> m_isStopped{false};
};

} // namespace vosk
