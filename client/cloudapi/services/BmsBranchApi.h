#pragma once

#include "cloudapi/schema/BmsBranchApi.pb.h"
#include "cloudapi/services/BaseApi.h"

namespace iot {

// Reads the tree of an organisation's branches and their cameras. All operations return a status (ReplyStatus.h).
class BmsBranchApi : public BaseApi
{
public:
    using BaseApi::BaseApi;

    int GetBranchInfo(const bms::GetBranchInfoReq &request, bms::GetBranchInfoResp &response) const;
    int GetBranchChildrenList(const bms::GetBranchInfoReq &request, bms::GetBranchChildrenListResp &response) const;
    int GetRootBranchList(bms::GetBranchChildrenListResp &response) const;
    int GetBranchCamerasList(const bms::GetBranchInfoReq &request, bms::GetBranchCamerasListResp &response) const;
};

} // namespace iot
