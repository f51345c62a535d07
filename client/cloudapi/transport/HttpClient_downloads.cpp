/*
 * Downloads a URL to a file through libcurl, blocking the calling thread until the transfer is
 * over. Both entry points drive a Download in the same order: check the handle, create the file,
 * set further options, then transfer, which also closes the file. DownLoadFile publishes its
 * context, so that CancelDownLoad on another thread can set a flag which the progress callback
 * turns into an abort. DownLoadFileW has no such context; it logs libcurl's trace and lets one
 * caller in at a time.
 */
#include "cloudapi/transport/HttpClient.h"

#include "cloudapi/text/Conversion.h"
#include "cloudapi/transport/NetworkLog.h"
#include "globals/LogExcerpt.h"

#include <Brannock/AbortableRequests.h>
#include <Deployment/Deployment.h>
#include <PlatformOs/CurlHandle.h>

#include <curl/curl.h>

#include <atomic>
#include <cstdio>
#include <filesystem>
#include <memory>
#include <mutex>

namespace qv {

// The state that a running download checks.
struct HttpClient::DownloadContext
{
    DownloadContext(Progress progress, void *userData) : progress(progress), userData(userData) {}

    const Progress progress;
    void *const userData;
    const AbortableRequests::Clock::time_point start = AbortableRequests::Clock::now();
    // Atomic, since CancelDownLoad sets it on one thread while the transfer reads it on another.
    std::atomic<bool> isCancelled{false};
};

namespace {

std::mutex currentDownloadMutex; // guards the next one
// Weak, so that it expires when DownLoadFile returns and a late cancel does nothing. A newer
// download replaces it, after which the older one can't be cancelled here.
std::weak_ptr<HttpClient::DownloadContext> currentDownload;

std::size_t WriteToFile(char *data, std::size_t size, std::size_t count, void *file)
{
    // With an item size of 1 the result is in bytes, as libcurl expects; fewer than it passed end
    // the transfer with CURLE_WRITE_ERROR.
    return std::fwrite(data, 1, size * count, static_cast<std::FILE *>(file));
}

int OnDownloadProgress(void *context, curl_off_t total, curl_off_t received, curl_off_t, curl_off_t)
{
    const auto &download = *static_cast<HttpClient::DownloadContext *>(context);
    // A nonzero result makes curl_easy_perform return CURLE_ABORTED_BY_CALLBACK.
    if (download.isCancelled || AbortableRequests::areUnwanted(download.start))
        return -1;
    if (download.progress)
        download.progress(download.userData, static_cast<double>(total), static_cast<double>(received));
    return 0;
}

int on_debug(CURL *, curl_infotype kind, char *data, std::size_t size, void *)
{
    const char *const formats[] = {"Connect:[{}]", "Response:{}", "Request:{}", "[DATA_IN]:{}", "[DATA_OUT]:{}"};
    static_assert(CURLINFO_TEXT == 0 && CURLINFO_HEADER_IN == 1 && CURLINFO_DATA_OUT == 4);
    // The kind is the index into formats, so the TLS kinds 5 and 6 must stay out.
    if (kind <= CURLINFO_DATA_OUT)
        Log::write(spdlog::level::trace, NetworkLog::module, "qv::on_debug", formats[kind], logExcerpt({data, size}));
    return 0;
}

// Downloads with a separate handle into a temporary file, which is kept only when it is complete.
class Download
{
public:
    // libcurl copies string options, so the url and the local certificate path need not outlive
    // this. FAILONERROR makes an HTTP status of 400 or more a failure, so that no error page is
    // kept as the file.
    Download(const std::string &url, const std::string &path) : m_path(path), m_handle(os::createCurlHandle())
    {
        set(CURLOPT_URL, url.c_str());
        set(CURLOPT_BUFFERSIZE, 10240L);
        set(CURLOPT_PROTOCOLS_STR, "http,https");
        set(CURLOPT_REDIR_PROTOCOLS_STR, "http,https");
        set(CURLOPT_FOLLOWLOCATION, 1L);
        set(CURLOPT_MAXREDIRS, 5L);
        set(CURLOPT_FAILONERROR, 1L);

        // It may last as long as data keep coming.
        set(CURLOPT_CONNECTTIMEOUT, 10L);
        set(CURLOPT_LOW_SPEED_LIMIT, 1L);
        set(CURLOPT_LOW_SPEED_TIME, 60L);

        const std::string certificate = deployment::extraCertificateFile();
        if (!certificate.empty())
            set(CURLOPT_CAINFO, certificate.c_str());
    }
    ~Download() { curl_easy_cleanup(m_handle); }
    Download(const Download &) = delete;
    Download &operator=(const Download &) = delete;

    bool hasHandle() const { return m_handle; }

    // The value passes through C variable arguments unconverted, so its type must be the one
    // libcurl reads: 10240L, not 10240.
    template <typename Value>
    void set(CURLoption option, Value value)
    {
        curl_easy_setopt(m_handle, option, value);
    }

    bool createFile()
    {
        std::error_code error;
        if (std::filesystem::is_directory(m_path, error))
            return false; // otherwise an empty folder would be removed
        // Mode x below fails on an existing file, so the old one goes first; it is lost even if
        // the transfer fails later.
        std::remove(m_path.c_str());
        // Close-on-exec: an installer cannot be run while a child process holds it open for writing.
        m_file = std::fopen(m_path.c_str(), "wbxe");
        return m_file;
    }

    CURLcode transfer()
    {
        set(CURLOPT_WRITEFUNCTION, WriteToFile);
        set(CURLOPT_WRITEDATA, m_file);
        CURLcode result = curl_easy_perform(m_handle);
        // fclose writes out what stdio still buffers, so a full disk may show up only here. An
        // earlier error is kept.
        if (std::fclose(m_file) != 0 && result == CURLE_OK)
            result = CURLE_WRITE_ERROR;
        if (result != CURLE_OK)
            std::remove(m_path.c_str());
        return result;
    }

private:
    const std::string m_path;
    CURL *const m_handle;
    std::FILE *m_file = nullptr;
};

} // namespace

// Returns 0, the positive CURLcode of a failed transfer, or -1 when none was started.
int HttpClient::DownLoadFile(const std::string &url, const std::string &file, Progress progress, void *userData)
{
    const char *const function = "qv::HttpClient::DownLoadFile";
    const auto context = std::make_shared<DownloadContext>(progress, userData);
    {
        const std::lock_guard<std::mutex> lock(currentDownloadMutex);
        currentDownload = context;
    }
    Download download(url, file);
    if (!download.hasHandle()) {
        NetworkLog::error(function, "Curl DownLoadFile fail");
        return -1;
    }
    if (!download.createFile()) {
        NetworkLog::error(function, "Curl DownLoadFile CreateFileA fail");
        return -1;
    }
    download.set(CURLOPT_NOPROGRESS, 0L);
    download.set(CURLOPT_XFERINFOFUNCTION, OnDownloadProgress);
    download.set(CURLOPT_XFERINFODATA, context.get());
    return download.transfer();
}

bool HttpClient::DownLoadFileW(const std::string &url, const std::wstring &file)
{
    static std::mutex oneAtATime;
    const std::lock_guard<std::mutex> lock(oneAtATime);
    Download download(url, WideToUtf8(file));
    if (!download.hasHandle() || !download.createFile())
        return false;
    download.set(CURLOPT_VERBOSE, 1L);
    download.set(CURLOPT_DEBUGFUNCTION, on_debug);
    return download.transfer() == CURLE_OK;
}

// Sets the flag without waiting: the file may still be open when this returns.
void HttpClient::CancelDownLoad()
{
    const std::lock_guard<std::mutex> lock(currentDownloadMutex);
    if (const auto download = currentDownload.lock())
        download->isCancelled = true;
}

} // namespace qv
