#include "cloudapi/transport/HttpClient.h"

#include "cloudapi/transport/HttpHandle.h"
#include "cloudapi/transport/JsonDocument.h"
#include "cloudapi/transport/NetworkLog.h"
#include "cloudapi/transport/ReplyText.h"
#include "globals/LogExcerpt.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <functional>
#include <memory>
#include <thread>
#include <utility>

namespace qv {

namespace {

// Throttles callers that retry in a loop.
constexpr std::chrono::milliseconds pause{30};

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

// Whether the response to a failed request has the service's own code, which is for the caller to read. It comes as
// "code" or as "failflag", and most messages have only one of these fields: the missing one is added to the response.
bool findRefusal(std::string &reply)
{
    const std::optional<Json::Value> document = iot::readDocument(reply);
    if (!document || !document->isObject())
        return false;
    for (const auto &[name, other] : {std::pair("code", "failflag"), {"failflag", "code"}}) {
        const Json::Value value = document->get(name, 0);
        const int code = value.isString() ? std::atoi(value.asCString()) : value.isInt() ? value.asInt() : 0;
        if (code == 0 || code == 200)
            continue;
        if (!document->isMember(other))
            reply.insert(reply.find('{') + 1, '"' + std::string(other) + "\":\"" + std::to_string(code) + "\",");
        return true;
    }
    return false;
}

CURLcode transfer(HttpHandle &handle, RequestEffect effect, std::string &reply)
{
    handle.set(CURLOPT_WRITEFUNCTION, AppendToReply);
    handle.set(CURLOPT_WRITEDATA, &reply);
    handle.set(CURLOPT_TIMEOUT_MS, 30000L);
    handle.set(CURLOPT_CONNECTTIMEOUT_MS, 5000L);
    const CURLcode result = PerformRequest(handle.get(), effect);
    long status = 0;
    if (result == CURLE_OK)
        curl_easy_getinfo(handle.get(), CURLINFO_RESPONSE_CODE, &status);
    const bool isGatewayError = status >= 502 && status <= 504;
    return isGatewayError || (status >= 400 && !findRefusal(reply)) ? CURLE_HTTP_RETURNED_ERROR : result;
}

constexpr int retries = 0; // A request is tried once.

// `prepare` sets the transfer's options. The body is passed only for the log.
CURLcode request(const char *function, const std::string &url, const std::string &body, std::string &reply,
                 const std::vector<std::string> &headers, RequestEffect effect,
                 const std::function<void(HttpHandle &)> &prepare)
{
    CURLcode result = CURLE_OK;
    {
        HttpHandle handle(url);
        for (const std::string &line : headers)
            handle.addHeader(line);
        prepare(handle);
        result = transfer(handle, effect, reply);
    }
    NetworkLog::info(function, "Post url:{},request:{},response:{},retry time:{}", url, body, logExcerpt(reply),
                     retries);
    return result;
}

int statusOf(CURLcode result, const char *function)
{
    if (result == CURLE_OK)
        return 0;
    Log::write(spdlog::level::warn, NetworkLog::module, function,
               "Try curl send request fail, errCode:[{}],retry time:[{}]", static_cast<int>(result), retries);
    std::this_thread::sleep_for(pause);
    NetworkLog::error(function, "Curl Send Request Fail, errCode:[{}]", static_cast<int>(result));
    return -1;
}

} // namespace

int HttpClient::Post(const std::string &host, const std::string &path, const std::string &body, std::string &reply,
                     const std::vector<std::string> &headers, RequestEffect effect)
{
    const char *const function = "qv::HttpClient::Post";
    const CURLcode result = request(function, host + path, body, reply, headers, effect, [&](HttpHandle &handle) {
        handle.setBody(body.data(), body.size());
        handle.set(CURLOPT_BUFFERSIZE, 20480L);
    });
    return statusOf(result, function);
}

int HttpClient::HttpOperate(int method, const std::string &host, const std::string &path, const std::string &body,
                            std::string &reply, const std::vector<std::string> &headers, RequestEffect effect)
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

    const RequestEffect ownEffect = method == MethodGet ? OnlyReads : effect;
    const CURLcode result = request(function, url, body, reply, lines, ownEffect, [&](HttpHandle &handle) {
        if (method != MethodGet)
            handle.setBody(body.data(), body.size());
        if (method == MethodPut || method == MethodDelete)
            handle.set(CURLOPT_CUSTOMREQUEST, method == MethodPut ? "PUT" : "DELETE");
    });
    NetworkLog::info(function, "{}", logExcerpt(reply));
    return statusOf(result, function);
}

int HttpClient::Get(const std::string &url, std::string &reply)
{
    CURLcode result = CURLE_OK;
    {
        HttpHandle handle(url);
        result = transfer(handle, OnlyReads, reply);
    }
    std::this_thread::sleep_for(pause);
    return result == CURLE_OK ? 0 : 1;
}

} // namespace qv
