#pragma once

#include "cloudapi/schema/BmsDeviceApi.pb.h"
#include "cloudapi/schema/BmsStarApi.pb.h"
#include "cloudapi/services/BaseApi.h"

namespace iot {

// Keeps the cameras that the user has marked as favourites. All operations return a status (ReplyStatus.h).
class BmsStarApi : public BaseApi
{
public:
    using BaseApi::BaseApi;

    int StarCamera(const bms::StarCameraReq &request, bms::CommonResp &response) const;
    int UnStarCamera(const bms::StarCameraReq &request, bms::CommonResp &response) const;
    int GetStarCameraList(bms::GetStarCameraListResp &response) const;
    int GetStarCameraInfo(const bms::GetStarCameraInfoReq &request, bms::GetStarCameraInfoResp &response) const;
};

} // namespace iot
