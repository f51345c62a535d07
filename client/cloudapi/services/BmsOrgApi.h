#pragma once

#include "cloudapi/schema/BmsStarApi.pb.h"
#include "cloudapi/services/BaseApi.h"

namespace iot {

// Describes organisations.
class BmsOrgApi : public BaseApi
{
public:
    using BaseApi::BaseApi;

    // The schema has no messages for this: the request's only number is the organisation's id, and the response is any
    // message with the fields that the caller needs. Returns a status (ReplyStatus.h).
    int GetOrgsInfo(const bms::StarCameraReq &request, google::protobuf::Message &response) const;
};

} // namespace iot
