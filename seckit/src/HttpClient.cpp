#include "HttpClient.h"

#include "Crypto.h"

#include <Deployment/Deployment.h>
#include <PlatformOs/CurlHandle.h>

namespace zeddon {
namespace {

constexpr size_t maxResponseSize = 1024 * 1024;
constexpr long longestSilence = 20, longestRequest = 60; // seconds

size_t append(char *bytes, size_t, size_t count, void *response)
{
    auto &text = *static_cast<std::string *>(response);
    if (text.size() + count > maxResponseSize)
        return 0; // ends the request with CURLE_WRITE_ERROR
    text.append(bytes, count);
    return count;
}

} // namespace

std::optional<std::string> post(const std::string &url, const std::string &json)
{
    using namespace std::string_literals;
    curl_slist *lines = nullptr;
    for (const std::string &line : {"Accept: */*"s, "User-Agent: "s + sdkVersion, "Content-Type: application/json"s,
                                    "Connection: close"s, "Content-Length: " + std::to_string(json.size())})
        lines = curl_slist_append(lines, line.c_str());
    const Owned<curl_slist, curl_slist_free_all> headers(lines);
    // The key server expects an empty line after the body, which Content-Length does not count.
    const std::string body = json + "\r\n\r\n";
    const std::string certificate = deployment::extraCertificateFile();
    std::string response;

    const Owned<CURL, curl_easy_cleanup> handle(os::createCurlHandle());
    const auto set = [&](CURLoption option, auto value) { curl_easy_setopt(handle.get(), option, value); };
    set(CURLOPT_URL, url.c_str());
    set(CURLOPT_HTTP_VERSION, long(CURL_HTTP_VERSION_1_1));
    set(CURLOPT_IPRESOLVE, long(CURL_IPRESOLVE_V4));
    set(CURLOPT_HTTPHEADER, headers.get());
    set(CURLOPT_POSTFIELDSIZE, long(body.size()));
    set(CURLOPT_POSTFIELDS, body.c_str());
    set(CURLOPT_WRITEFUNCTION, append);
    set(CURLOPT_WRITEDATA, &response);
    set(CURLOPT_CONNECTTIMEOUT, longestSilence);
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    set(CURLOPT_LOW_SPEED_TIME, longestSilence);
    set(CURLOPT_TIMEOUT, longestRequest);
    // libcurl finds the system's CAs in their own folder. To read the file that holds them all would take longer than
    // the request.
    set(CURLOPT_CAINFO, certificate.empty() ? nullptr : certificate.c_str());
    const CURLcode result = curl_easy_perform(handle.get());

    long status = 0;
    curl_easy_getinfo(handle.get(), CURLINFO_RESPONSE_CODE, &status);
    return status == 0 || result == CURLE_WRITE_ERROR ? std::nullopt : std::optional(response);
}

} // namespace zeddon
