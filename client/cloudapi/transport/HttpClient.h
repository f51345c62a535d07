#pragma once

#include <Brannock/RequestEffect.h>

#include <string>
#include <vector>

namespace qv {

// HTTPS requests and downloads. Each call blocks its thread until the transfer is over; any thread may call. Handles
// come from the pool of <Brannock/CurlConnection.h>, so InitializeCurl comes before the first request.
//
// A request succeeds when its transfer completes and the body carries the service's result, be it a refusal. An HTTP
// status from 400 on is a failure unless the body says with which code the service refused. So are 502 to 504 in any
// case, with which a gateway says that it could not reach the service. The response is appended to `reply`; one of more
// than 64 MB is a failure. A header is a whole line, and may have an empty value ("token:").
class HttpClient
{
public:
    enum Method { MethodPost = 1, MethodPut = 2, MethodGet = 3, MethodDelete = 4 };

    // `total` is 0 as long as it is not known. Called on the downloading thread.
    using Progress = void (*)(void *userData, double total, double received);

    struct DownloadContext;

    // Sends `body` to `host` + `path` as a form. 0, or -1 when the transfer failed.
    static int Post(const std::string &host, const std::string &path, const std::string &body, std::string &reply,
                    const std::vector<std::string> &headers = {}, RequestEffect effect = MayChange);

    // The same for any method. The body is JSON; that of a GET is its query: "a=1&ids=[1,2]", not encoded yet. A GET
    // always only reads.
    static int HttpOperate(int method, const std::string &host, const std::string &path, const std::string &body,
                           std::string &reply, const std::vector<std::string> &headers = {},
                           RequestEffect effect = MayChange);

    // 0, or 1 when the transfer failed.
    static int Get(const std::string &url, std::string &reply);

    // Downloads a file, replacing an existing one. Returns 0, libcurl's error code (42 after a cancel, 22 when the
    // server has no such file), or -1 when it could not start. A failure leaves no file.
    static int DownLoadFile(const std::string &url, const std::string &file, Progress progress, void *userData);

    // The same without progress and cancel, one at a time in the whole process.
    static bool DownLoadFileW(const std::string &url, const std::wstring &file);

    // Ends the download that DownLoadFile began last, if it still runs.
    static void CancelDownLoad();
};

} // namespace qv
