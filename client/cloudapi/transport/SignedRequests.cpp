#include "cloudapi/transport/SignedRequests.h"

#include "cloudapi/transport/HttpClient.h"
#include "cloudapi/transport/NetworkLog.h"
#include "cloudapi/transport/ReplyStatus.h"
#include "cloudapi/transport/RequestBody.h"

#include <google/protobuf/message.h>

#include <exception>

namespace iot {

namespace {

using qv::HttpClient;

// A URL without a host must not reach libcurl, which would take the first path segment for the host.
bool findBase(const std::string &host, const std::string &path, std::string &base)
{
    base = BaseUrl(host);
    if (base.empty())
        NetworkLog::error("iot::BaseUrl", "error, no host for {}", path);
    return !base.empty();
}

int operate(int method, const std::string &host, const std::string &path, const std::string &body, std::string &reply,
            const Headers &headers, RequestEffect effect)
{
    std::string base;
    return findBase(host, path, base) ? HttpClient::HttpOperate(method, base, path, body, reply, headers, effect)
                                      : NotSent;
}

int operate(int method, const std::string &host, const std::string &path, const std::string &body, Message &response,
            const Headers &headers, RequestEffect effect)
{
    std::string reply;
    return operate(method, host, path, body, reply, headers, effect) == 0 ? ParseResponse(reply, response, false)
                                                                          : NotSent;
}

int post(const std::string &host, const std::string &path, const std::string &body, std::string &text,
         RequestEffect effect, const Headers &headers = {})
{
    std::string base, reply;
    if (!findBase(host, path, base) || HttpClient::Post(base, path, body, reply, headers, effect) != 0)
        return NotSent;
    text = reply;
    return 0;
}

int post(const std::string &host, const std::string &path, const std::string &body, Message &response,
         RequestEffect effect, const Headers &headers = {}, bool isDatalist = false)
{
    std::string reply;
    return post(host, path, body, reply, effect, headers) == 0 ? ParseResponse(reply, response, isDatalist) : NotSent;
}

bool signsIn(const std::string &path)
{
    return path == "ms/v1/users/sessions/pre" || path == "api/v1/users/sessions";
}

} // namespace

std::string BaseUrl(const std::string &host)
{
    const std::size_t schemeEnd = host.find("://");
    const std::size_t start = schemeEnd == std::string::npos ? 0 : schemeEnd + 3;
    const std::size_t end = host.find_last_not_of('/') + 1;
    if (start >= end || host[start] == '/')
        return {};
    return (start ? host.substr(0, start) : "https://") + host.substr(start, end - start) + "/";
}

std::string PathSegment(const std::string &id)
{
    const bool isStep = id == "." || id == ".."; // libcurl would resolve these as relative steps
    std::string segment;
    for (const char character : qv::UrlEncode(id)) {
        if (character == '+')
            segment += "%20";
        else if (character == '.' && isStep)
            segment += "%2E";
        else
            segment += character;
    }
    return segment;
}

int CheckParam(const Message &request)
{
    try {
        request.SerializePartialAsString();
        return 0;
    } catch (const std::exception &exception) {
        NetworkLog::error("iot::CheckParam", "exception {}", exception.what());
        return NotSent;
    }
}

int ProtoBufPostHMACSHA256New(int method, const std::string &host, const std::string &path, const Message &request,
                              Message &response, const std::string &accessKey, const std::string &secret,
                              const std::string &token)
{
    if (CheckParam(request) != 0)
        return NotSent;
    if (token.empty() && !signsIn(path)) {
        NetworkLog::error("iot::ProtoBufPostHMACSHA256New", "error, token is empty\n");
        return NotSent;
    }
    const std::string body = method == HttpClient::MethodGet ? RequestQueryText(request) : RequestJsonBody(request);
    Headers headers;
    SignRequest(accessKey, secret, path, body, headers);
    headers.push_back("token:" + token);
    return operate(method, host, path, body, response, headers, MayChange);
}

int ProtoBufPostHMACSHA256NewNoReq(int method, const std::string &host, const std::string &path, Message &response,
                                   const std::string &accessKey, const std::string &secret, const std::string &token)
{
    Headers headers;
    SignRequest(accessKey, secret, path, "", headers);
    headers.push_back("token:" + token);
    return operate(method, host, path, "", response, headers, MayChange);
}

int ProtoBufPostHMACSHA256NewHeaders(int method, const std::string &host, const std::string &path,
                                     const Message &request, Message &response, const std::string &accessKey,
                                     Headers &headers, const std::string &secret, RequestEffect effect)
{
    if (CheckParam(request) != 0)
        return NotSent;
    const std::string body = RequestJsonBody(request);
    SignRequest(accessKey, secret, path, body, headers);
    return operate(method, host, path, body, response, headers, effect);
}

int ProtoBufPostHMACSHA256NewRetStr(const std::string &host, const Message &request, std::string &reply,
                                    const std::string &accessKey, Headers &headers, const std::string &secret)
{
    const std::string path = "kolva/device/entity/get", body = RequestJsonBody(request);
    SignRequest(accessKey, secret, path, body, headers);
    if (operate(HttpClient::MethodPost, host, path, body, reply, headers, OnlyReads) != 0)
        return NotSent;
    return ParseResponseStatus(reply);
}

int ProtoBufPostSignedForm(const std::string &host, const std::string &path, const Message &request, Message &response,
                           const std::string &secret, const std::string &signName, RequestEffect effect)
{
    return CheckParam(request) == 0 ? post(host, path, BuildSignedForm(request, secret, signName), response, effect)
                                    : NotSent;
}

int ProtoBufPostSignedFormRetStr(const std::string &host, const std::string &path, const Message &request,
                                 std::string &reply, const std::string &secret, const std::string &signName,
                                 RequestEffect effect)
{
    return CheckParam(request) == 0 ? post(host, path, BuildSignedForm(request, secret, signName), reply, effect)
                                    : NotSent;
}

int ProtoBufPostSignedFormV2(const std::string &host, const std::string &path, const Message &request,
                             Message &response, const std::string &secret, const std::string &signName,
                             RequestEffect effect)
{
    return CheckParam(request) == 0 ? post(host, path, BuildSignedFormV2(request, secret, signName), response, effect)
                                    : NotSent;
}

int ProtoBufPostDes(const std::string &host, const std::string &path, const Message &request, Message &response,
                    RequestEffect effect)
{
    return CheckParam(request) == 0 ? post(host, path, DesJsonObjectForm(request), response, effect) : NotSent;
}

int ProtoBufPostDesRetStr(const std::string &host, const Message &request, std::string &reply)
{
    return CheckParam(request) == 0 ? post(host, "lookup/getRelayIPList", DesJsonObjectForm(request), reply, OnlyReads)
                                    : NotSent;
}

int ProtoBufPostJsonObject(const std::string &host, const std::string &path, const Message &request, Message &response,
                           const Headers &headers, bool isDatalist)
{
    return CheckParam(request) == 0
               ? post(host, path, JsonObjectForm(request), response, OnlyReads, headers, isDatalist)
               : NotSent;
}

int ProtoBufPostCheckMultiCamera(const std::string &host, const Message &request, Message &response)
{
    return ProtoBufPostJsonObject(host, "auto-update/checkMultiCameraV2", request, response, {}, true);
}

int PostGlobalAddress(const std::string &host, const std::string &body, Message &response)
{
    return PostGlobalAddressWithHeaders(host, body, response, {});
}

int PostGlobalAddressWithHeaders(const std::string &host, const std::string &body, Message &response,
                                 const Headers &headers)
{
    return post(host, "service/platform/global/address", body, response, OnlyReads, headers);
}

int PostGetUtcTime(const std::string &host, Message &response)
{
    return post(host, "pavro/service/support/getUtcTime", "", response, OnlyReads);
}

int HttpGetText(const std::string &url, std::string &reply)
{
    return HttpClient::Get(url, reply);
}

} // namespace iot
