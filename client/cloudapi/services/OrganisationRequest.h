#pragma once

#include "cloudapi/services/BaseApi.h"
#include "cloudapi/transport/HttpClient.h"
#include "cloudapi/transport/SignedRequests.h"

namespace iot {

// The organisation service knows a client by its keys and the user by a token; the method says what to do with the
// resource that the path names.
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
