#pragma once

#include "CurlHttpDownload.h"
#include "Support.h"

#include <Ylsted/RawDataDownloadParam.h>

#include <chrono>
#include <condition_variable>

namespace vosk {

// One run of a task's first phase: lists its raw files and downloads them into the download file. A failed transfer is
// repeated. One thread calls start; any other may call stop and getSpeed.
class VoskRawDataDownload
{
public:
    // Gets the record before each raw file, at the end, and after each error or retry.
    using Callback = std::function<int(const RawDataDownloadParam &)>;

    // Returns when the run is over: 0 unless it ended with an error.
    int start(const RawDataDownloadParam &task, const Callback &callback);

    // Makes start return soon, even if it has not been called yet.
    void stop();

    // Bytes per second.
    unsigned getSpeed();

private:
    // These return false when the run is over. After an error the record holds it.
    bool openFiles();
    bool downloadRawFiles();
    bool dropPartialRawFile();
    bool prepareRetry(const std::string &reason);
    bool getRawDataList();
    bool listRegion(RawDataRegion &region, std::int64_t from, std::int64_t to);
    bool readListPage(const std::string &page, const std::string &urlBase, bool &hasNext);
    bool fail(const std::string &text);

    HttpDownloadParam signedRequest(const std::string &urlBase, const std::string &path, const std::string &body) const;
    HttpDownloadParam fileRequest(const RawDataItem &item) const;
    void receive(HttpDownloadParam request, bool isList = false);
    void onHttpHeader(const std::string &key, const std::string &value);
    void onHttpResponse(const char *data, std::size_t length, bool isRawFile);
    void onError(const std::string &text, int code);
    void onFailure();
    void onComplete();
    bool isStopped();

    // Used by the run's thread only.
    RawDataDownloadParam m_task;
    Callback m_callback;
    File m_downloadFile, m_taskFile;
    std::string m_response;  // a body that is not raw data
    std::string m_fileStart; // the first bytes of the response to a request for a raw file

    CurlHttpDownload m_http;
    std::mutex m_mutex; // guards the members below
    std::condition_variable m_stopped;
    bool m_isStopped = false;
    std::uint64_t m_recentBytes = 0;
    unsigned m_speed = 0;
    std::chrono::steady_clock::time_point m_speedTime = std::chrono::steady_clock::now();
};

} // namespace vosk
