#include "cloudapi/facade/CRestApi.h"

using namespace iot;

int CRestApi::GetRootBranchList(bms::GetBranchChildrenListResp &response)
{
    if (!m_isStarted)
        return NotStarted;
    const int status = m_clients->branches.GetRootBranchList(response);
    if (status == 0)
        replaceDeviceCounts(response);
    return status;
}

int CRestApi::GetBranchChildrenList(const bms::GetBranchInfoReq &request, bms::GetBranchChildrenListResp &response)
{
    if (!m_isStarted)
        return NotStarted;
    const int status = m_clients->branches.GetBranchChildrenList(request, response);
    if (status == 0)
        replaceDeviceCounts(response);
    return status;
}

void CRestApi::replaceDeviceCounts(bms::GetBranchChildrenListResp &response) const
{
    if (m_deviceCounts.empty())
        return;
    for (bms::BranchInfo &branch : *response.mutable_data()->mutable_resultlist()) {
        const auto count = m_deviceCounts.find(branch.name());
        if (count != m_deviceCounts.end())
            branch.set_devicecount(count->second);
    }
}

int CRestApi::GetBranchCamerasList(const bms::GetBranchInfoReq &request, bms::GetBranchCamerasListResp &response)
{
    if (!m_isStarted)
        return NotStarted;
    if (request.branchid() != GetRootBranchId())
        return m_clients->branches.GetBranchCamerasList(request, response);
    response = m_importedCameras;
    return 0;
}
