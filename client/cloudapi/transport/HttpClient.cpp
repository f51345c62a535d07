#include "cloudapi/transport/HttpClient.h"

#include "cloudapi/transport/ReplyText.h"
#include "globals/LogExcerpt.h"

#include <Brannock/CurlConnection.h>
#include <Tervain/Logger.h>

#include <algorithm>
#include <chrono>
#include <functional>
#include <memory>
#include <thread>

namespace qv {

namespace {

const char module[] = "QvNetworkNew";

// Throttles callers that retry in a loop.
constexpr std::chrono::milliseconds pause{30};

using Headers = std::unique_ptr<curl_slist, void (*)(curl_slist *)>;

Headers listOf(const std::vector<std::string> &lines)
{
    Headers headers(nullptr, curl_slist_free_all);
    for (std::string line : lines) {
        // libcurl leaves out a header without a value unless it is written in this way.
        const std::size_t colon = line.find(':');
        if (colon != std::string::npos && line.find_first_not_of(' ', colon + 1) == std::string::npos)
            line.replace(colon, std::string::npos, ";");
        curl_slist *const longer = curl_slist_append(headers.get(), line.c_str());
        headers.release();
        headers.reset(longer);
    }
    return headers;
}

std::string percentEncoded(const std::string &text)
{
    const std::unique_ptr<char, void (*)(void *)> encoded(
        curl_easy_escape(nullptr, text.c_str(), static_cast<int>(text.size())), curl_free);
    return encoded ? encoded.get() : "";
}

// "a=1&ids=[1,2]" becomes "a=1&ids=[1%2C2]".
std::string queryOf(const std::string &pairs)
{
    std::string query;
    for (std::size_t start = 0; start <= pairs.size();) {
        const std::size_t end = std::min(pairs.find('&', start), pairs.size());
        const std::size_t sign = pairs.find('=', start);
        if (sign > start && sign < end) {
            const std::string value = pairs.substr(sign + 1, end - sign - 1);
            const bool isList = value.size() > 1 && value.front() == '[' && value.back() == ']';
            query.append(pairs, start, sign + 1 - start);
            query += isList ? "[" + percentEncoded(value.substr(1, value.size() - 2)) + "]" : percentEncoded(value);
        }
        query += '&';
        start = end + 1;
    }
    query.pop_back();
    return query;
}

// A handle of the pool for one transfer.
class RequestHandle
{
public:
    explicit RequestHandle(std::string &reply) : m_handle(InvokeCurlConnection(m_isPooled))
    {
        set(CURLOPT_WRITEFUNCTION, AppendToReply);
        set(CURLOPT_WRITEDATA, &reply);
        set(CURLOPT_TIMEOUT_MS, 30000L);
        set(CURLOPT_CONNECTTIMEOUT_MS, 5000L);
    }
    ~RequestHandle() { RevokeCurlConnection(m_handle, m_isPooled); }
    RequestHandle(const RequestHandle &) = delete;
    RequestHandle &operator=(const RequestHandle &) = delete;

    template <typename Value>
    void set(CURLoption option, Value value)
    {
        curl_easy_setopt(m_handle, option, value);
    }

    // The string must outlive the transfer.
    void setBody(const std::string &body)
    {
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
        set(CURLOPT_POSTFIELDS, body.c_str());
    }

    CURLcode transfer()
    {
        const CURLcode result = m_handle ? PerformRequest(m_handle) : CURLE_FAILED_INIT;
        long status = 0;
        if (result == CURLE_OK)
            curl_easy_getinfo(m_handle, CURLINFO_RESPONSE_CODE, &status);
        return status >= 502 && status <= 504 ? CURLE_HTTP_RETURNED_ERROR : result;
    }

private:
    std::uint16_t m_isPooled = 0;
    CURL *const m_handle;
};

constexpr int retries = 0; // A request is tried once.

// `prepare` sets the transfer's options. The body is passed only for the log.
CURLcode request(const char *function, const std::string &url, const std::string &body, std::string &reply,
                 const std::vector<std::string> &headers, const std::function<void(RequestHandle &)> &prepare)
{
    CURLcode result = CURLE_OK;
    {
        const Headers list = listOf(headers);
        RequestHandle handle(reply);
        handle.set(CURLOPT_URL, url.c_str());
        handle.set(CURLOPT_HTTPHEADER, list.get());
        prepare(handle);
        result = handle.transfer();
    }
    Log::write(spdlog::level::info, module, function, "Post url:{},request:{},response:{},retry time:{}", url, body,
               logExcerpt(reply), retries);
    return result;
}

int statusOf(CURLcode result, const char *function)
{
    if (result == CURLE_OK)
        return 0;
    Log::write(spdlog::level::warn, module, function, "Try curl send request fail, errCode:[{}],retry time:[{}]",
               static_cast<int>(result), retries);
    std::this_thread::sleep_for(pause);
    Log::write(spdlog::level::err, module, function, "Curl Send Request Fail, errCode:[{}]", static_cast<int>(result));
    return -1;
}

} // namespace

int HttpClient::Post(const std::string &host, const std::string &path, const std::string &body, std::string &reply,
                     const std::vector<std::string> &headers)
{
    const char *const function = "qv::HttpClient::Post";
    const CURLcode result = request(function, host + path, body, reply, headers, [&](RequestHandle &handle) {
        handle.setBody(body);
        handle.set(CURLOPT_BUFFERSIZE, 20480L);
    });
    return statusOf(result, function);
}

int HttpClient::HttpOperate(int method, const std::string &host, const std::string &path, const std::string &body,
                            std::string &reply, const std::vector<std::string> &headers)
{
    const char *const function = "qv::HttpClient::HttpOperate";
    std::string url = host + path;
    std::vector<std::string> lines = headers;
    if (method < MethodPost || method > MethodDelete)
        url.clear(); // libcurl refuses the request
    else if (method != MethodGet)
        lines.push_back("Content-Type:application/json");
    else if (!body.empty())
        url += "?" + queryOf(body);

    const CURLcode result = request(function, url, body, reply, lines, [&](RequestHandle &handle) {
        if (method != MethodGet)
            handle.setBody(body);
        if (method == MethodPut || method == MethodDelete)
            handle.set(CURLOPT_CUSTOMREQUEST, method == MethodPut ? "PUT" : "DELETE");
    });
    Log::write(spdlog::level::info, module, function, "{}", logExcerpt(reply));
    return statusOf(result, function);
}

int HttpClient::Get(const std::string &url, std::string &reply)
{
    CURLcode result = CURLE_OK;
    {
        RequestHandle handle(reply);
        handle.set(CURLOPT_URL, url.c_str());
        result = handle.transfer();
    }
    std::this_thread::sleep_for(pause);
    return result == CURLE_OK ? 0 : 1;
}

} // namespace qv
