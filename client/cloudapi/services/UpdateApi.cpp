#include "cloudapi/services/UpdateApi.h"

#include "cloudapi/services/FailedRequest.h"
#include "cloudapi/transport/SignedRequests.h"

namespace iot {

int UpdateApi::CheckUpdate(api::CheckUpdateReq &request, api::CheckUpdateResp &response) const
{
    const Credentials own = credentials();
    request.set_productkey(own.accessKey);
    return reportFailure(
        ProtoBufPostJsonObject(own.host, "auto-update/checkCompatibility", request, response, {FlowInfo()}, false),
        "iot::UpdateApi::CheckUpdate");
}

int UpdateApi::GetCameraVersion(const api::CameraInfoV2Req &request, api::CameraInfoV2Resp &response) const
{
    return reportFailure(ProtoBufPostCheckMultiCamera(credentials().host, request, response),
                         "iot::UpdateApi::GetCameraVersion");
}

} // namespace iot
