#pragma once

#include "cloudapi/schema/BmsStarApi.pb.h"
#include "cloudapi/services/BaseApi.h"

namespace iot {

// Describes organisations.
class BmsOrgApi : public BaseApi
{
public:
    using BaseApi::BaseApi;

    // The schema has no messages for this: the request's one number is the organisation's id, and the response is any
    // message that fits what the caller wants to know. Gives back a status (ReplyStatus.h).
    int GetOrgsInfo(const bms::StarCameraReq &request, google::protobuf::Message &response) const;
};

} // namespace iot
