#pragma once

#include <atomic>
#include <functional>
#include <map>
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

// Runs HTTP requests one at a time on the caller's thread, over a connection that it keeps.
class CurlHttpDownload
{
public:
    CurlHttpDownload();
    CurlHttpDownload(const CurlHttpDownload &) = delete;
    ~CurlHttpDownload();

    // 0 when the transfer has ended, however it went: the callbacks show that. -1 when it could not run, -2 when it was
    // cancelled.
    int download(const HttpDownloadParam &request);

    // Cancels the running transfer and all later ones. Any thread may call it, and so may the callbacks.
    void stop();

private:
    int run();

    void *m_multi;
    std::atomic<bool> m_isStopped{false};
};

} // namespace vosk
