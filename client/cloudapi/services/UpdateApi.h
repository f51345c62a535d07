#pragma once

#include "cloudapi/schema/UpdateApi.pb.h"
#include "cloudapi/services/BaseApi.h"

namespace iot {

// Asks the update service for new versions of the client and of cameras. Both operations return a status
// (ReplyStatus.h).
class UpdateApi : public BaseApi
{
public:
    using BaseApi::BaseApi;

    // The request gets the client's access key as its product key.
    int CheckUpdate(api::CheckUpdateReq &request, api::CheckUpdateResp &response) const;

    int GetCameraVersion(const api::CameraInfoV2Req &request, api::CameraInfoV2Resp &response) const;
};

} // namespace iot
