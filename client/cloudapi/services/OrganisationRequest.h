#pragma once

#include "cloudapi/services/BaseApi.h"
#include "cloudapi/transport/HttpClient.h"
#include "cloudapi/transport/SignedRequests.h"

namespace iot {

// The organisation service identifies the client by its keys and the user by a token.
inline int askOrganisation(const BaseApi &client, qv::HttpClient::Method method, const std::string &path,
                           const Message &request, Message &response)
{
    const Credentials own = client.credentials();
    return ProtoBufPostHMACSHA256New(method, own.host, path, request, response, own.accessKey, own.secret, own.token);
}

inline int askOrganisation(const BaseApi &client, qv::HttpClient::Method method, const std::string &path,
                           Message &response)
{
    const Credentials own = client.credentials();
    return ProtoBufPostHMACSHA256NewNoReq(method, own.host, path, response, own.accessKey, own.secret, own.token);
}

} // namespace iot
