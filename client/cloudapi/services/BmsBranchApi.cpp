#include "cloudapi/services/BmsBranchApi.h"

#include "cloudapi/services/FailedRequest.h"
#include "cloudapi/services/OrganisationRequest.h"

using qv::HttpClient;

namespace iot {

namespace {

std::string pathOf(const bms::GetBranchInfoReq &request)
{
    return "api/v1/branches/" + PathSegment(request.branchid());
}

} // namespace

int BmsBranchApi::GetBranchInfo(const bms::GetBranchInfoReq &request, bms::GetBranchInfoResp &response) const
{
    return reportFailure(askOrganisation(*this, HttpClient::MethodGet, pathOf(request), request, response),
                         "iot::BmsBranchApi::GetBranchInfo", "GetBranch fail,ret:{}");
}

int BmsBranchApi::GetBranchChildrenList(const bms::GetBranchInfoReq &request,
                                        bms::GetBranchChildrenListResp &response) const
{
    return reportFailure(
        askOrganisation(*this, HttpClient::MethodGet, pathOf(request) + "/children", request, response),
        "iot::BmsBranchApi::GetBranchChildrenList", "GetBranchChildren fail,ret:{}");
}

int BmsBranchApi::GetRootBranchList(bms::GetBranchChildrenListResp &response) const
{
    return reportFailure(askOrganisation(*this, HttpClient::MethodGet, "api/v1/branches/root", response),
                         "iot::BmsBranchApi::GetRootBranchList", "GetRootBranch fail,ret:{}");
}

int BmsBranchApi::GetBranchCamerasList(const bms::GetBranchInfoReq &request,
                                       bms::GetBranchCamerasListResp &response) const
{
    return reportFailure(askOrganisation(*this, HttpClient::MethodGet, pathOf(request) + "/cameras", request, response),
                         "iot::BmsBranchApi::GetBranchCamerasList", "GetBranchCameras fail,ret:{}");
}

} // namespace iot
